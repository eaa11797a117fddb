#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// One vector of samples for each channel.
using ZAudio = std::vector<std::vector<float>>;

// A plug-in as a host uses it, whatever its format. What goes wrong is thrown as std::runtime_error, with a
// text for the user.
//
//     auto tremolo = ZLoadPlugin("ZTremolo", ZPluginFormat::VST3);
//     tremolo->Start(48000, 512);
//     tremolo->Process(inputs, outputs, 512);
class ZHostedPlugin {
public:
    using State = std::vector<uint8_t>;

    virtual ~ZHostedPlugin() = default;

    virtual std::string GetName() = 0;
    // Of all buses together: the main input first, then the side-chain.
    virtual int GetInputCount() = 0;
    virtual int GetMainInputCount() = 0;
    virtual int GetOutputCount() = 0;
    virtual int GetLatency() = 0;

    // Positions in the range of a parameter go from 0 to 1.
    virtual int GetParameterCount() = 0;
    // The identifier by which hosts store the parameter in their projects.
    virtual uint32_t GetParameterNumber(int index) = 0;
    virtual std::string GetParameterName(int index) = 0;
    virtual std::string GetParameterText(int index) = 0;
    // Whether the parameter is only on or off. Always false in a format that does not tell.
    virtual bool IsSwitch(int /*index*/) { return false; }
    virtual double GetParameter(int index) = 0;
    virtual void SetParameter(int index, double position) = 0;
    // The user has moved a parameter in the editor.
    std::function<void(int index, double position)> onEdit;
    // The position that shows this text; nothing when the format or the plug-in reads no texts.
    virtual std::optional<double> FindPosition(int index, const std::string& text) = 0;

    virtual State SaveState() = 0;
    // Answers whether the plug-in has accepted the state.
    virtual bool LoadState(const State& state) = 0;

    // Blocks are processed between Start and Stop. No block should be longer than announced.
    virtual void Start(double sampleRate, int longestBlock) = 0;
    virtual void Stop() = 0;
    // The message belongs to the next block.
    virtual void SendMIDI(int delta, std::array<uint8_t, 3> message) = 0;
    virtual void Process(const float* const* inputs, float* const* outputs, int count) = 0;

    // The editor opens inside an X11 window of the host. A plug-in without an editor has no size.
    struct EditorSize {
        int width;
        int height;
    };
    virtual std::optional<EditorSize> GetEditorSize() = 0;
    virtual bool OpenEditor(uintptr_t hostWindow) = 0;
    virtual void CloseEditor() = 0;
    // The user has resized the host's window; answers the size that the editor accepts. Nothing in a format
    // that has no such call: the host then resizes the editor's window itself.
    virtual std::optional<EditorSize> SetEditorSize(EditorSize /*size*/) { return {}; }
    // To be called some fifty times a second while the editor is open.
    virtual void ServeEditor() = 0;
    // Answers whether the editor has used the key, which is a virtual one of the VST formats or a character.
    virtual bool SendKey(int virtualKey, char16_t character) = 0;
    // The editor asks for this size.
    std::function<void(int width, int height)> onEditorSize;

    // The song position advances with every block.
    void SetTempo(double beatsPerMinute) { tempo = beatsPerMinute; }
    // Whether the plug-in has reported a new latency since the last call.
    virtual bool HasLatencyChanged() = 0;

protected:
    void AdvanceSong(int samples, double sampleRate) { position += samples * tempo / 60 / sampleRate; }

    double tempo = 120;
    double position = 0;  // in quarter notes
};

enum class ZPluginFormat { VST2, VST3 };

// A plug-in of ours by its name, or any by the path of its file: a .vst3 folder or a .so file.
std::unique_ptr<ZHostedPlugin> ZLoadPlugin(const std::string& nameOrPath, ZPluginFormat format);
