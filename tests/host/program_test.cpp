#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <csignal>

#include "host/wave_file.h"
#include "tests/support/patience.h"

namespace {

struct Answer {
    std::string text;
    int exitCode;
};

// For a shell: the folder of the project may have blanks in its name. Completion adds a slash to folders.
const std::string program = "\"" HOST_PROGRAM "\"", plugin = "\"" TEST_MODULE "\" ",
                  tremolo = "\"" INSTALLED_MODULES "/.vst3/ZTremolo.vst3/\" ";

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
         {plugin + in + " " + out + " 'Gain=+12 dB'", plugin + in + " " + out + " gain=12 --save " + state,
          plugin + in + " " + out + " --load " + state,
          "--vst2 " + plugin + in + " " + out + " Gain=@0.75"}) {
        const Answer answer = RunProgram(arguments);
        EXPECT_EQ(answer.exitCode, 0) << answer.text;
        EXPECT_NEAR(GetPeak(out), 0.398f, 0.001f) << arguments;
    }
}

TEST(HostProgram, ReadsValuesAsThePluginShowsThem) {
    EXPECT_EQ(
        RunProgram(tremolo + "Rate=3 Rate='500 Hz' Depth=0.5 Length=1 Synchronization=1 Phase=@0.75").text,
        "ZTremolo\n  Rate = 3.00 Hz\n  Rate = 20.0 Hz\n  Depth = 0.50%\n  Length = 1\n"
        "  Synchronization = On\n  Phase = 270° (75.0%)\n");
}

std::filesystem::path FindSettingsFolder() {
    for (const auto& entry : std::filesystem::directory_iterator(std::filesystem::temp_directory_path()))
        if (entry.path().filename().string().starts_with("zhost-")) return entry;
    return {};
}

TEST(HostProgram, TakesItsSettingsFolderAwayWhenItIsInterrupted) {
    // The test never writes into this pipe, so the program waits for it until the signal comes.
    const std::string pipe = std::filesystem::temp_directory_path() / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        const pid_t host = fork();
        ASSERT_GE(host, 0);
        if (host == 0) {
            setpgid(0, 0);
            execl(HOST_PROGRAM, HOST_PROGRAM, TEST_MODULE, "--load", pipe.c_str(), nullptr);
            _exit(EXIT_FAILURE);
        }
        EXPECT_TRUE(Becomes([] { return exists(FindSettingsFolder() / "ZTremolopresets.xml"); }));
        // To the whole group, as a terminal does.
        kill(-host, signal);
        int status = 0;
        waitpid(host, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == signal);
        EXPECT_TRUE(Becomes([] { return FindSettingsFolder().empty(); }));
    }
}

TEST(HostProgram, SaysWhatItDoesNotUnderstand) {
    const struct {
        std::string arguments, answer;
    } cases[] = {
        {"ZNothing", "no plug-in \"ZNothing\""},
        {"/nowhere/Z.so", "no file"},
        {program, "cannot be loaded"},
        {plugin + " Grain=1", "no parameter \"Grain\""},
        {plugin + " Gain=@12", "from @0 to @1"},
        {plugin + " Mode=2", "no \"2\""},
        {tremolo + "Rate=0", "no \"0\""},
        {plugin + " 'Mode=Loud 2'", "no \"Loud 2\""},
        {plugin + " --vst2 'Gain=12 dB'", "such as @0.3"},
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
