#pragma once

#include <mutex>
#include <vector>

#include "plugin/host_messages.h"
#include "plugin/plugin_with_editor.h"
#include "plugin/vst3/interface.h"

class ZMemoryStream;

namespace Vst3 {

class ZEditorView;

// Shows a plug-in to a VST 3 host: one object is both the audio processor and the edit controller. It lives
// as long as the host holds a reference.
class ZAudioPluginVST3Adapter final : public IComponent,
                                      public IAudioProcessor,
                                      public IEditController,
                                      public IMidiMapping,
                                      public IConnectionPoint,
                                      public ZHostMessages {
public:
    // Begins with one reference, which the caller holds.
    explicit ZAudioPluginVST3Adapter(std::unique_ptr<ZAudioPlugin> newPlugin);

    // For the views. A host may create several, of which only the attached one counts.
    ZPluginEditor* GetEditor() const { return plugin.GetEditor(); }
    void SetView(ZEditorView* newView);
    bool IsAttached(const ZEditorView* askedView);
    void ForgetView(const ZEditorView* oldView);
    using ZHostMessages::TellHost;
    using ZHostMessages::TellHostEverything;

    // FUnknown
    Result queryInterface(const Identifier& iid, void** object) override;
    uint32_t addRef() override { return ++references; }
    uint32_t release() override;

    // IPluginBase, as component and as controller
    Result initialize(FUnknown* context) override;
    Result terminate() override { return setComponentHandler(nullptr); }

    // ZAudioPluginAdapter
    bool IsOffline() override { return isOffline; }

    // IComponent
    Result getControllerClassId(Identifier*) override { return kResultFalse; }
    Result setIoMode(int32_t) override { return kNotImplemented; }
    int32_t getBusCount(int32_t media, int32_t direction) override;
    Result getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) override;
    Result getRoutingInfo(RoutingInfo*, RoutingInfo*) override { return kNotImplemented; }
    Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t state) override;
    Result setActive(uint8_t state) override;
    Result setState(IBStream* stream) override;
    Result getState(IBStream* stream) override;

    // IAudioProcessor
    Result setBusArrangements(uint64_t* inputs, int32_t inputCount, uint64_t* outputs,
                              int32_t outputCount) override;
    Result getBusArrangement(int32_t direction, int32_t index, uint64_t* arrangement) override;
    Result canProcessSampleSize(int32_t size) override {
        return size == kSample32 ? kResultTrue : kResultFalse;
    }
    uint32_t getLatencySamples() override { return static_cast<uint32_t>(plugin->GetTotalLatency()); }
    Result setupProcessing(ProcessSetup* setup) override;
    Result setProcessing(uint8_t state) override {
        if (state) plugin->BeginAnew();
        return kResultOk;
    }
    Result process(ProcessData* data) override;
    uint32_t getTailSamples() override;

    // IEditController
    // The controller has the state already, since it is the same object. On kResultOk hosts read all
    // parameters again; otherwise some keep the old values, or read the state back under their own lock.
    Result setComponentState(IBStream*) override { return kResultOk; }
    int32_t getParameterCount() override;
    Result getParameterInfo(int32_t index, ParameterInfo* info) override;
    Result getParamStringByValue(uint32_t id, double value, char16_t* text) override;
    Result getParamValueByString(uint32_t id, const char16_t* text, double* value) override;
    double normalizedParamToPlain(uint32_t id, double value) override;
    double plainParamToNormalized(uint32_t id, double value) override {
        return normalizedParamToPlain(id, value);
    }
    double getParamNormalized(uint32_t id) override;
    Result setParamNormalized(uint32_t id, double value) override;
    Result setComponentHandler(IComponentHandler* newHandler) override;
    IPlugView* createView(const char* name) override;

    // IMidiMapping
    Result getMidiControllerAssignment(int32_t busIndex, int16_t channel, int16_t controller,
                                       uint32_t* id) override;

    // IConnectionPoint; there is nothing to tell between the two halves of one object.
    Result connect(IConnectionPoint* other) override { return other ? kResultOk : kInvalidArgument; }
    Result disconnect(IConnectionPoint* other) override { return other ? kResultOk : kInvalidArgument; }
    Result notify(FUnknown*) override { return kResultFalse; }

private:
    ~ZAudioPluginVST3Adapter();

    bool IsPluginParameter(uint32_t id) const {
        return id < static_cast<uint32_t>(plugin->GetParameterCount());
    }
    bool IsSwitch(uint32_t id) const;
    bool IsInCarla() const { return plugin->hostName == "Carla"; }
    // Answers whether the buses now have the wanted arrangements.
    bool Arrange(BusDirection direction, const uint64_t* wanted, int count);

    void ApplyChanges(IParameterChanges& changes);
    bool IsOnlyRepeated(uint32_t id, IParamValueQueue& queue);
    void ApplyPluginChange(uint32_t id, double value);
    void ApplyController(int controller, double value, int delta = 0);
    void ReadTime(const ProcessContext& context);
    void ProcessEvents(IEventList& events);
    void ProcessAudio(const ProcessData& data);
    void SendQueuedNotes(const ProcessData& data);

    double GetParameter(int index) const override { return plugin->GetParameter(index); }
    void SetParameter(int index, double value) override { plugin->SetParameterIfChanged(index, value); }
    void TellBegin(int index) override;
    void TellParameter(int index, double value) override;
    void TellEnd(int index) override;
    void TellBypass(bool bypassed) override;
    void PerformEdit(uint32_t id, double value);
    void TellStateChange() override;
    void OnAllTold() override;
    void TellSettingsChange() override;
    void TellLatency() override;
    void TellEditorSize(int width, int height) override;
    void WakeHost() override;

    ZPluginWithEditor plugin;
    ZStringList titles;  // of the parameters
    std::atomic<uint32_t> references = 1;
    ZRelaxed<bool> isActive = false;
    // True until the host processes a block, loads a state while the plug-in is active, or asks for its
    // window, as hosts do when they show it in their mixer.
    std::atomic<bool> isUnused = true;
    // Some hosts announce an export once, others with each block.
    ZRelaxed<bool> isSetUpOffline = false;
    bool isOffline = false;   // in the present block
    bool flagsTempo = false;  // the host has marked a tempo as valid
    IComponentHandler* handler = nullptr;
    // Carla and ossia score send the latest value of each parameter again with every block, even when the
    // plug-in has changed it since. These are the values that they have sent, by parameter, the bypass last.
    // Empty for other hosts.
    struct SentValue {
        double value = -1;  // none yet
        uint32_t block = 0;
    };
    std::vector<SentValue> sentValues;
    uint32_t block = 0;  // the number of the present block
    // The host is told of the latest edit (Told), then reads the state (Saved), and then stores that (Kept).
    enum class LatestEdit { Kept, Told, Saved };
    std::atomic<LatestEdit> latestEdit = LatestEdit::Kept;
    std::mutex viewMutex;
    ZEditorView* view = nullptr;
    // MIDI belongs to the audio thread: controllers that the host sets outside a block wait for the next one.
    ZHeldValues heldControllers{kControllerCount};
    std::array<ZRelaxed<double>, kControllerCount> controllerValues{};
    // By direction and bus.
    std::array<std::array<ZRelaxed<uint64_t>, ZChannelLayout::MaxBuses>, 2> arrangements;
};

}  // namespace Vst3
