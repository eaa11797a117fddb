#include <gtest/gtest.h>

#include "host/wave_file.h"

namespace {

struct Answer {
    std::string text;
    int exitCode;
};

// For a shell: the folder of the project may have blanks in its name.
const std::string program = "\"" HOST_PROGRAM "\"", plugin = "\"" TEST_MODULE "\" ";

Answer RunProgram(const std::string& arguments) {
    FILE* const pipe = popen((program + " " + arguments + " 2>&1").c_str(), "r");
    Answer answer;
    for (int character; (character = fgetc(pipe)) != EOF;) answer.text += char(character);
    answer.exitCode = WEXITSTATUS(pclose(pipe));
    return answer;
}

float GetPeak(const std::filesystem::path& path) {
    const ZWaveFile wave = ZWaveFile::Load(path);
    return *std::max_element(wave.channels[0].begin(), wave.channels[0].end());
}

TEST(HostProgram, PlaysThroughAPlugin) {
    const std::string in = "in.wav", out = "out.wav", state = "state";
    ZWaveFile{48000, {std::vector<float>(4800, 0.1f)}}.Save(in);

    for (const std::string& arguments :
         {plugin + in + " " + out + " 'Gain=+12 dB'", plugin + in + " " + out + " gain=0.75 --save " + state,
          plugin + in + " " + out + " --load " + state, "--vst2 " + plugin + in + " " + out + " Gain=0.75"}) {
        const Answer answer = RunProgram(arguments);
        EXPECT_EQ(answer.exitCode, 0) << answer.text;
        EXPECT_NEAR(GetPeak(out), 0.398f, 0.001f) << arguments;
    }
}

// Completion in a shell adds a slash to the names of folders.
TEST(HostProgram, FindsThePluginInItsFolder) {
    const Answer answer = RunProgram("\"" INSTALLED_MODULES "/.vst3/ZTremolo.vst3/\"");
    EXPECT_EQ(answer.exitCode, 0) << answer.text;
}

TEST(HostProgram, SaysWhatItDoesNotUnderstand) {
    const struct {
        std::string arguments, answer;
    } cases[] = {
        {"ZNothing", "no plug-in \"ZNothing\""},
        {"/nowhere/Z.so", "no file"},
        {program, "cannot be loaded"},
        {plugin + " Grain=1", "no parameter \"Grain\""},
        {plugin + " Gain=12", "from 0 to 1"},
        {plugin + " 'Mode=Loud 2'", "no \"Loud 2\""},
        {plugin + " --vst2 'Gain=12 dB'", "no texts"},
        {plugin + " /nowhere.wav", "/nowhere.wav"},
        {plugin + " --signal sin", "no test signal \"sin\""},
        {plugin + " --signal sine a.wav b.wav", "b.wav"},
        {plugin + " --block 0", "1 to"},
        {plugin + " --block 1.5", "whole"},
        {plugin + " --block", "missing"},
        {plugin + " --load " + program, "no state"},
        {plugin + " --loud", "no option --loud"},
        {"Gain=1", "before Gain=1"},
        {"--list", "Which plug-in"},
    };
    for (const auto& row : cases) {
        const Answer answer = RunProgram(row.arguments);
        EXPECT_EQ(answer.exitCode, 1) << row.arguments;
        EXPECT_NE(answer.text.find(row.answer), std::string::npos) << row.arguments << "\n" << answer.text;
    }
}

}  // namespace
