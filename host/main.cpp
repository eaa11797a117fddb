#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <stdexcept>

#include "core/text/string.h"
#include "host/play.h"
#include "host/test_signal.h"
#include "host/wave_file.h"
#include "host/window/editor_window.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* Help = R"(Sends sound through plug-ins into a file, as a workstation does.

    ./run [IN.wav] PLUGIN [PARAMETER=VALUE...] [PLUGIN...] [OUT.wav]

A plug-in is given by its name, or by the path of a .vst3 folder or a .so file. The sound goes through all of them in
turn. A value is what the plug-in shows, such as "2 kHz" or Saw; a number alone is in Hz, ms, dB, % and so on. A value
from @0 to @1 is a place in the parameter's range:

    ./run build/loop.wav ZFlanger Rate=@0.3 ZTremolo Rate=2 Depth=80 Shape=Saw out.wav

With one WAV file only, it is the input, or the output when there is a test signal.

    --list           shows the parameters of each plug-in and their values
    --vst2           uses the plug-ins by VST 2.4, not VST 3; values are then places such as @0.3
    --signal NAME    plays loop, sine, noise, impulse or silence
    --seconds N      of the test signal, else 8
    --rate N         of the test signal in Hz, else 48000
    --tempo N        of the song in beats per minute, else 120
    --block N        samples for each block, else 512
    --editor         shows the editor of the plug-in before it until the window is closed; meanwhile the
                     sound, or else the loop, goes through it again and again
    --load FILE      gives the plug-in before it a state that was saved
    --save FILE      saves the state of the plug-in before it
)";

// Thrown when the user asks for something that cannot be done.
struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Step {
    using Action = std::function<void(ZHostedPlugin&)>;
    std::string plugin;
    std::vector<Action> before;  // run before playing: settings, in the order given
    std::vector<Action> after;
    bool isEditorWanted = false;
};

struct Request {
    std::vector<Step> steps;
    std::vector<fs::path> files;
    std::string signal;
    double seconds = 8;
    int signalRate = 48000;
    ZPlaySettings settings;
    ZPluginFormat format = ZPluginFormat::VST3;
    bool isListWanted = false;
};

std::optional<double> ReadNumber(const std::string& text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// By its name, or by its number in the list.
int FindParameter(ZHostedPlugin& plugin, const std::string& name) {
    std::vector<int> found;
    for (int index = 0; index < plugin.GetParameterCount(); ++index) {
        if (name == std::to_string(index)) return index;
        if (ZString::FromUTF8(plugin.GetParameterName(index)).EqualsNoCase(ZString::FromUTF8(name)))
            found.push_back(index);
    }
    if (found.size() == 1) return found[0];
    const char* const problem = found.empty() ? " has no parameter \"" : " has several parameters \"";
    throw Refusal(plugin.GetName() + problem + name + "\"; --list shows them and their numbers.");
}

// "@0.3" is a place in the range of the parameter. Everything else is read by the plug-in.
double FindPosition(ZHostedPlugin& plugin, int index, const std::string& value) {
    if (value.starts_with('@')) {
        const std::optional<double> place = ReadNumber(value.substr(1));
        if (place && *place >= 0 && *place <= 1) return *place;
        throw Refusal("The range of a parameter goes from @0 to @1, and " + value + " is not in it.");
    }
    const std::optional<double> position = plugin.FindPosition(index, value);
    if (!position)
        throw Refusal(plugin.GetName() +
                      " reads no texts in this format: give a place in the range, such as @0.3.");
    if (*position != plugin.GetParameter(index)) return *position;
    // Some plug-ins answer the present position for a text that they do not understand. Then the answer
    // changes with the parameter.
    plugin.SetParameter(index, *position < 0.5);
    if (plugin.FindPosition(index, value) == position) return *position;
    throw Refusal(plugin.GetParameterName(index) + " knows no \"" + value + "\".");
}

// Distinguishes "20 Hz" from the name of a choice, which may contain numbers too.
bool IsNumberWithUnit(const std::string& text) {
    const char* const start = text.data() + std::min(text.find_first_not_of(" +"), text.size());
    const char* const end = text.data() + text.size();
    double number = 0;
    const auto [unit, error] = std::from_chars(start, end, number);
    return error == std::errc() && std::isfinite(number) &&
           std::string_view(unit, end).find_first_of("0123456789") == std::string_view::npos;
}

// A plug-in may take a name that it does not know for another one, so a choice must show the same name
// afterwards.
void SetParameter(ZHostedPlugin& plugin, const std::string& name, const std::string& value) {
    const int index = FindParameter(plugin, name);
    plugin.SetParameter(index, FindPosition(plugin, index, value));
    const std::string text = plugin.GetParameterText(index);
    const bool isName = !value.starts_with('@') && !IsNumberWithUnit(value);
    if (isName && !ZString::FromUTF8(value).Trim().EqualsNoCase(ZString::FromUTF8(text)))
        throw Refusal(name + " knows no \"" + value + "\"; it would become \"" + text + "\".");
    std::printf("  %s = %s\n", plugin.GetParameterName(index).c_str(), text.c_str());
}

void LoadState(ZHostedPlugin& plugin, const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    const ZHostedPlugin::State state{std::istreambuf_iterator<char>(stream), {}};
    if (!stream.is_open()) throw Refusal("Cannot read " + path);
    if (!plugin.LoadState(state)) throw Refusal(path + " holds no state for " + plugin.GetName() + ".");
}

void SaveState(ZHostedPlugin& plugin, const std::string& path) {
    const ZHostedPlugin::State state = plugin.SaveState();
    std::ofstream stream(path, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(state.data()), static_cast<std::streamsize>(state.size()));
    stream.close();
    if (!stream) throw Refusal("Cannot write " + path);
}

class Arguments {
public:
    Arguments(int count, char** values) : list(values + 1, values + count) {}

    Request Read() {
        while (next < list.size()) ReadArgument(list[next++]);
        if (request.steps.empty()) throw Refusal("Which plug-in? --help says more.");
        const size_t mostFiles = request.signal.empty() ? 2 : 1;
        if (request.files.size() > mostFiles)
            throw Refusal("What is " + request.files[mostFiles].string() +
                          " for? There is an output already.");
        return std::move(request);
    }

private:
    void ReadArgument(const std::string& argument) {
        const size_t equals = argument.find('=');
        const fs::path ending = fs::path(argument).extension();
        if (argument.starts_with("-")) {
            ReadOption(argument);
        } else if (ZString::FromUTF8(ending.string()).EqualsNoCase(".wav")) {
            request.files.push_back(argument);
        } else if (equals != std::string::npos) {
            GetStep(argument).before.push_back([name = argument.substr(0, equals),
                                                value = argument.substr(equals + 1)](ZHostedPlugin& plugin) {
                SetParameter(plugin, name, value);
            });
        } else if (!ending.empty() && ending != ".so" && fs::is_regular_file(argument)) {
            throw Refusal(argument + " is no WAV file.");
        } else {
            request.steps.push_back({argument});
        }
    }

    void ReadOption(const std::string& option) {
        if (option == "--list") {
            request.isListWanted = true;
        } else if (option == "--vst2") {
            request.format = ZPluginFormat::VST2;
        } else if (option == "--signal") {
            request.signal = GetValue(option);
        } else if (option == "--seconds") {
            request.seconds = GetNumber(option, 0, 3600);
        } else if (option == "--rate") {
            request.signalRate = GetWholeNumber(option, 1000, 768000);
        } else if (option == "--tempo") {
            request.settings.tempo = GetNumber(option, 1, 1000);
        } else if (option == "--block") {
            request.settings.blockSize = GetWholeNumber(option, 1, 1 << 20);
        } else if (option == "--editor") {
            GetStep(option).isEditorWanted = true;
        } else if (option == "--load") {
            GetStep(option).before.push_back(
                [path = GetValue(option)](ZHostedPlugin& plugin) { LoadState(plugin, path); });
        } else if (option == "--save") {
            GetStep(option).after.push_back(
                [path = GetValue(option)](ZHostedPlugin& plugin) { SaveState(plugin, path); });
        } else {
            throw Refusal("There is no option " + option + "; --help shows them.");
        }
    }

    std::string GetValue(const std::string& option) {
        if (next == list.size()) throw Refusal("Something is missing behind " + option + ".");
        return list[next++];
    }

    double GetNumber(const std::string& option, int minimum, int maximum) {
        const std::string value = GetValue(option);
        const std::optional<double> number = ReadNumber(value);
        if (number && *number >= minimum && *number <= maximum) return *number;
        throw Refusal(option + " takes a number from " + std::to_string(minimum) + " to " +
                      std::to_string(maximum) + ", not \"" + value + "\".");
    }

    int GetWholeNumber(const std::string& option, int minimum, int maximum) {
        const double number = GetNumber(option, minimum, maximum);
        if (number == std::floor(number)) return static_cast<int>(number);
        throw Refusal(option + " takes a whole number.");
    }

    Step& GetStep(const std::string& argument) {
        if (request.steps.empty()) throw Refusal("There is no plug-in before " + argument + ".");
        return request.steps.back();
    }

    const std::vector<std::string> list;
    size_t next = 0;
    Request request;
};

void ReportLevel(const std::string& name, const ZWaveFile& wave) {
    double peak = 0, energy = 0;
    size_t count = 0;
    for (const std::vector<float>& channel : wave.channels) {
        for (float sample : channel) {
            peak = std::max<double>(peak, std::abs(sample));
            energy += static_cast<double>(sample) * sample;
        }
        count += channel.size();
    }
    const double rms = std::sqrt(energy / static_cast<double>(std::max<size_t>(count, 1)));
    std::printf("%s: %.1f s, peak %.1f dB, average %.1f dB\n", name.c_str(),
                static_cast<double>(wave.channels[0].size()) / wave.sampleRate, 20 * std::log10(peak),
                20 * std::log10(rms));
}

ZWaveFile GetInput(const Request& request) {
    ZWaveFile input;
    std::string name = request.signal;
    if (!request.signal.empty()) {
        input = {request.signalRate, ZMakeTestSignal(request.signal, request.signalRate, request.seconds)};
    } else {
        input = ZWaveFile::Load(request.files[0]);
        name = request.files[0].string();
    }
    if (input.channels[0].empty()) throw Refusal("There is no sound in " + name + ".");
    ReportLevel(name, input);
    return input;
}

void ListParameters(ZHostedPlugin& plugin) {
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        std::printf("%4d  %-32s @%.3f  %s\n", index, plugin.GetParameterName(index).c_str(),
                    plugin.GetParameter(index), plugin.GetParameterText(index).c_str());
}

void ShowEditor(ZHostedPlugin& plugin, const ZAudio& sound, const Request& request) {
    const ZPlaySettings& settings = request.settings;
    const ZEndlessPlay play(plugin, sound.empty() ? ZMakeTestSignal("loop", settings.sampleRate, 8) : sound,
                            settings);
    ZShowEditor(plugin);
}

void Run(Request request) {
    const bool isPlaying = !request.signal.empty() || !request.files.empty();
    ZWaveFile wave;
    if (isPlaying) {
        wave = GetInput(request);
        request.settings.sampleRate = wave.sampleRate;
    }
    for (const Step& step : request.steps) {
        const std::unique_ptr<ZHostedPlugin> plugin = ZLoadPlugin(step.plugin, request.format);
        std::printf("%s\n", plugin->GetName().c_str());
        for (const Step::Action& action : step.before) action(*plugin);
        if (step.isEditorWanted) ShowEditor(*plugin, wave.channels, request);
        if (request.isListWanted) ListParameters(*plugin);
        if (isPlaying) {
            ZPlayed played = ZPlay(*plugin, wave.channels, request.settings);
            wave.channels = std::move(played.audio);
            std::printf("  %.2f ms for each second of audio, latency %d samples\n",
                        played.secondsPerSecond * 1000, plugin->GetLatency());
        }
        for (const Step::Action& action : step.after) action(*plugin);
    }
    if (!isPlaying) return;
    const size_t inputFiles = request.signal.empty() ? 1 : 0;
    const bool hasOutput = request.files.size() > inputFiles;
    if (hasOutput) wave.Save(request.files[inputFiles]);
    ReportLevel(hasOutput ? request.files[inputFiles].string() : "result", wave);
}

// Starts a process that removes the folder when this one ends, even if Ctrl+C or a crash ends it.
void RemoveAtEnd(const fs::path& folder) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0 || fork() != 0) return;
    close(ends[1]);
    // Nothing is ever written: read returns when the parent has ended, which closes its end of the pipe.
    char nothing;
    while (read(ends[0], &nothing, 1) > 0) continue;
    std::error_code ignored;
    fs::remove_all(folder, ignored);
    _exit(EXIT_SUCCESS);
}

// Replaces the user's settings folder by that of a new user, who has only the presets that products come
// with. So what the user has stored changes no result, and nothing is added to it.
void MoveToNewHome() {
    std::string folder = fs::temp_directory_path() / "zhost-XXXXXX";
    // The process that cleans up inherits the blocked signals, since Ctrl+C reaches it too. Here they wait
    // only until it has started.
    sigset_t all, usual;
    sigfillset(&all);
    sigprocmask(SIG_SETMASK, &all, &usual);
    if (!mkdtemp(folder.data()))
        throw Refusal("Cannot make a folder in " + fs::temp_directory_path().string());
    RemoveAtEnd(folder);
    sigprocmask(SIG_SETMASK, &usual, nullptr);

    // Sound needs no presets, so a failure here stops nothing.
    std::error_code ignored;
    for (const fs::path& file : fs::directory_iterator(PRESETS, ignored))
        if (file.extension() == ".zpresets")
            fs::copy_file(file, folder / file.stem().concat("presets.xml"), ignored);
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
}

}  // namespace

int main(int count, char** values) {
    if (count < 2 || std::find(values, values + count, std::string_view("--help")) != values + count) {
        std::fputs(Help, stdout);
        return EXIT_SUCCESS;
    }
    try {
        MoveToNewHome();
        Run(Arguments(count, values).Read());
        return EXIT_SUCCESS;
    } catch (const std::exception& failure) {
        std::fflush(stdout);
        std::fprintf(stderr, "%s\n", failure.what());
        return EXIT_FAILURE;
    }
}
