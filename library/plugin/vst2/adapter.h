#pragma once

#include "core/streams/memory_stream.h"
#include "plugin/host_messages.h"
#include "plugin/plugin_with_editor.h"
#include "plugin/vst2/interface.h"

struct ZProduct;

namespace Vst2 {

// Shows a plug-in to a VST 2.4 host. The host closes it by effClose.
class ZAudioPluginVSTAdapter final : public ZHostMessages {
public:
    ZAudioPluginVSTAdapter(HostCallback* hostCallback, std::unique_ptr<ZAudioPlugin> newPlugin);

    ~ZAudioPluginVSTAdapter() override { plugin.End(); }

    AEffect* GetEffect() { return &effect; }
    void PrepareProcessing() override;
    void ChangeEditorSize(int width, int height) override;
    bool IsOffline() override {
        return CallHost(audioMasterGetCurrentProcessLevel) == kVstProcessLevelOffline;
    }

private:
    intptr_t Dispatch(int32_t opcode, int32_t index, intptr_t value, void* data, float number);
    intptr_t DispatchToEditor(int32_t opcode, int32_t index, intptr_t value, void* data);
    intptr_t Describe(int32_t opcode, int32_t index, void* data);
    intptr_t CallHost(HostOpcode opcode, int32_t index = 0, intptr_t value = 0, float number = 0);

    static ZAudioPluginVSTAdapter& From(AEffect* record) {
        return *static_cast<ZAudioPluginVSTAdapter*>(record->object);
    }
    void ConnectFunctions();
    bool AcceptsMIDI() const { return plugin->GetProduct().features.midi; }

    void SetSampleRate(double rate);
    void Resume();
    bool SetSpeakerArrangement(const VstSpeakerArrangement* input, const VstSpeakerArrangement* output);
    bool GetPinProperties(const ZStringList& names, int index, VstPinProperties* pin) const;
    int CanDo(const char* question) const;

    int GetChunk(const void** data);
    bool SetChunk(const void* data, int size);

    // Null when the plug-in does not need the time, or the host does not report it.
    const VstTimeInfo* ReadTime(int32_t wanted);
    void ProcessEvents(const VstEvents& events);
    void Process(const float* const* inputs, float* const* outputs, int count, bool replacing);
    void SendQueuedMIDIEvents(int blockLength);

    double GetParameter(int index) const override { return plugin->GetParameter(index); }
    void SetParameter(int index, double value) override { plugin->SetParameterIfChanged(index, value); }
    void PrepareHost() override;
    void TellBegin(int index) override { CallHost(audioMasterBeginEdit, index); }
    void TellParameter(int index, double value) override;
    void TellEnd(int index) override { CallHost(audioMasterEndEdit, index); }
    // VST 2.4 has no message for the bypass, but the state stores it.
    void TellBypass(bool) override { TellStateChange(); }
    void TellStateChange() override { CallHost(audioMasterUpdateDisplay); }
    void TellLatency() override;
    void ShowLatency();
    void TellEditorSize(int width, int height) override;

    HostCallback* const host;
    ZPluginWithEditor plugin;
    ZStringList names;  // of the parameters
    AEffect effect;
    ZMemoryStream chunk;
    ERect editorRect;
    std::atomic<bool> hostCallsIdle = false;
    // Members, since hosts may read the events after the call that has passed them.
    std::array<VstMidiEvent, ZMIDIQueue::Capacity> sentEvents;
    VstEventList<ZMIDIQueue::Capacity> sentList;
};

// The module's entry for VST 2.4 hosts. Null when no host answers, or the plug-in cannot be made.
AEffect* ZCreateVSTPlugin(const ZProduct& product, HostCallback* host);

}  // namespace Vst2
