#pragma once

#include <atomic>
#include <mutex>

#include "host/module_file.h"
#include "host/plugin.h"
#include "plugin/vst3/interface.h"

// The host's side of VST 3, for plug-ins whose component and controller are one object.
class ZVST3Plugin final : public ZHostedPlugin {
public:
    explicit ZVST3Plugin(const std::filesystem::path& path);
    ~ZVST3Plugin() override;

    std::string GetName() override { return name; }
    int GetInputCount() override { return CountChannels(inputBuses); }
    int GetMainInputCount() override { return inputBuses.empty() ? 0 : inputBuses[0].numChannels; }
    int GetOutputCount() override { return CountChannels(outputBuses); }
    int GetLatency() override { return static_cast<int>(processor->getLatencySamples()); }

    int GetParameterCount() override { return static_cast<int>(parameters.size()); }
    uint32_t GetParameterNumber(int index) override { return parameters[index].id; }
    std::string GetParameterName(int index) override { return parameters[index].name; }
    std::string GetParameterText(int index) override;
    bool IsSwitch(int index) override { return parameters[index].stepCount == 1; }
    double GetParameter(int index) override { return controller->getParamNormalized(parameters[index].id); }
    void SetParameter(int index, double position) override;
    std::optional<double> FindPosition(int index, const std::string& text) override;

    State SaveState() override;
    bool LoadState(const State& state) override;

    void Start(double newRate, int longestBlock) override;
    void Stop() override;
    void SendMIDI(int delta, std::array<uint8_t, 3> message) override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;

    std::optional<EditorSize> GetEditorSize() override;
    bool OpenEditor(uintptr_t hostWindow) override;
    void CloseEditor() override;
    std::optional<EditorSize> SetEditorSize(EditorSize size) override;
    void ServeEditor() override { frame.Serve(); }
    bool SendKey(int virtualKey, char16_t character) override;

    bool HasLatencyChanged() override {
        return handler.restartFlags.exchange(0) & Vst3::IComponentHandler::kLatencyChanged;
    }

private:
    using Buses = std::vector<Vst3::AudioBusBuffers>;
    struct Parameter {
        uint32_t id;
        std::string name;
        int stepCount;
    };
    struct Change {
        uint32_t id;
        double value;
    };

    // Calls the module's ModuleEntry after loading it, and ModuleExit before unloading it.
    class File final : public ZModuleFile {
    public:
        explicit File(const std::filesystem::path& path);
        ~File();
    };
    struct Releaser {
        void operator()(Vst3::FUnknown* object) const { object->release(); }
    };
    template <typename Interface>
    using Reference = std::unique_ptr<Interface, Releaser>;
    template <typename Interface>
    static Reference<Interface> Ask(Vst3::FUnknown& object);

    // The host owns the objects that it hands to the plug-in, so it does not count references to them.
    template <typename Interface>
    class HostObject : public Interface {
    public:
        Vst3::Result queryInterface(const Vst3::Identifier& iid, void** object) final {
            const bool isKnown = iid == Interface::Id || iid == Vst3::FUnknown::Id;
            *object = isKnown ? this : nullptr;
            return isKnown ? Vst3::kResultOk : Vst3::kNoInterface;
        }
        uint32_t addRef() final { return 1; }
        uint32_t release() final { return 1; }
    };
    struct Handler final : HostObject<Vst3::IComponentHandler> {
        explicit Handler(ZVST3Plugin& hostedPlugin) : plugin(hostedPlugin) {}
        Vst3::Result beginEdit(uint32_t) override { return Vst3::kResultOk; }
        Vst3::Result performEdit(uint32_t id, double value) override;
        Vst3::Result endEdit(uint32_t) override { return Vst3::kResultOk; }
        Vst3::Result restartComponent(int32_t flags) override {
            restartFlags |= flags;
            return Vst3::kResultOk;
        }
        ZVST3Plugin& plugin;
        std::atomic<int32_t> restartFlags = 0;
    };
    // The frame of the editor's window, with the run loop that calls the plug-in back.
    class Frame final : public Vst3::IPlugFrame, public Vst3::IRunLoop {
    public:
        explicit Frame(ZVST3Plugin& hostedPlugin) : plugin(hostedPlugin) {}
        void Serve();

        Vst3::Result queryInterface(const Vst3::Identifier& iid, void** object) override;
        uint32_t addRef() override { return 1; }
        uint32_t release() override { return 1; }
        Vst3::Result resizeView(Vst3::IPlugView* view, Vst3::ViewRect* newSize) override;
        Vst3::Result registerEventHandler(Vst3::IEventHandler* handler, int32_t descriptor) override;
        Vst3::Result unregisterEventHandler(Vst3::IEventHandler* handler) override;
        Vst3::Result registerTimer(Vst3::ITimerHandler* handler, uint64_t milliseconds) override;
        Vst3::Result unregisterTimer(Vst3::ITimerHandler* handler) override;

    private:
        ZVST3Plugin& plugin;
        std::vector<std::pair<Vst3::IEventHandler*, int32_t>> descriptors;
        std::vector<Vst3::ITimerHandler*> timers;
    };
    class Stream;
    class Changes;
    class Events;

    Reference<Vst3::IComponent> MakeComponent();
    static int CountChannels(const Buses& buses);
    Buses FindBuses(Vst3::BusDirection direction);
    void FindParameters();
    void SendChange(uint32_t id, double value);

    const File file;
    std::string name;
    Handler handler{*this};
    Reference<Vst3::IComponent> component;
    Reference<Vst3::IAudioProcessor> processor;
    Reference<Vst3::IEditController> controller;
    Reference<Vst3::IMidiMapping> mapping;

    Frame frame{*this};
    Reference<Vst3::IPlugView> view;

    std::vector<Parameter> parameters;
    Buses inputBuses;
    Buses outputBuses;
    double sampleRate = 44100;

    // Changes and events for the next block, added by any thread.
    std::mutex mutex;
    std::vector<Change> changes;
    std::vector<Vst3::Event> events;
};
