#include "host/vst2_plugin.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <stdexcept>

using namespace Vst2;

ZVST2Plugin::ZVST2Plugin(const std::filesystem::path& path) : file(path) {
    auto* const entry = file.Find<AEffect*(HostCallback*)>("VSTPluginMain");
    if (!entry) throw std::runtime_error("This is no VST 2.4 plug-in: " + path.string());
    effect = entry(Answer);
    if (!effect || effect->magic != AEffect::Magic)
        throw std::runtime_error("The plug-in refused to start: " + path.string());
    effect->ofHost[0] = reinterpret_cast<intptr_t>(this);
    Call(effOpen);
}

intptr_t ZVST2Plugin::Answer(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void*,
                             float number) {
    if (opcode == audioMasterVersion) return Version;
    // Null while the plug-in is still being created.
    auto* const self = effect ? reinterpret_cast<ZVST2Plugin*>(effect->ofHost[0]) : nullptr;
    if (!self) return 0;
    if (opcode == audioMasterGetTime) return reinterpret_cast<intptr_t>(&self->time);
    if (opcode == audioMasterAutomate && self->onEdit) self->onEdit(index, number);
    if (opcode == audioMasterIOChanged) self->latencyChanged = true;
    if (opcode == audioMasterSizeWindow && self->onEditorSize) {
        self->onEditorSize(index, static_cast<int>(value));
        return 1;
    }
    return opcode == audioMasterIOChanged;
}

std::optional<ZHostedPlugin::EditorSize> ZVST2Plugin::GetEditorSize() {
    ERect* rect = nullptr;
    if (!(effect->flags & effFlagsHasEditor) || !Call(effEditGetRect, 0, 0, &rect) || !rect) return {};
    return EditorSize{rect->right - rect->left, rect->bottom - rect->top};
}

bool ZVST2Plugin::SendKey(int virtualKey, char16_t character) {
    const bool isUsed = Call(effEditKeyDown, character, virtualKey);
    return Call(effEditKeyUp, character, virtualKey) || isUsed;
}

std::string ZVST2Plugin::GetText(Opcode opcode, int index) {
    char text[256] = {};
    Call(opcode, index, 0, text);
    return text;
}

// VST 2.4 does not separate the buses: inputs beyond the number of outputs count as the side-chain.
int ZVST2Plugin::GetMainInputCount() {
    return std::min(effect->numInputs, effect->numOutputs);
}

std::string ZVST2Plugin::GetParameterText(int index) {
    const std::string unit = GetText(effGetParamLabel, index);
    return GetText(effGetParamDisplay, index) + (unit.empty() ? "" : " " + unit);
}

std::optional<double> ZVST2Plugin::FindPosition(int index, const std::string& text) {
    const double before = GetParameter(index);
    std::string typed = text;
    if (!Call(effString2Parameter, index, 0, typed.data())) return {};
    const double position = GetParameter(index);
    SetParameter(index, before);
    return position;
}

ZHostedPlugin::State ZVST2Plugin::SaveState() {
    const uint8_t* data = nullptr;
    const intptr_t size = Call(effGetChunk, 0, 0, &data);
    if (size <= 0 || !data) throw std::runtime_error("The plug-in could not save its state.");
    return {data, data + size};
}

bool ZVST2Plugin::LoadState(const State& state) {
    State copy = state;
    return Call(effSetChunk, 0, static_cast<intptr_t>(copy.size()), copy.data()) == 1;
}

void ZVST2Plugin::Start(double newRate, int longestBlock) {
    time.sampleRate = newRate;
    Call(effSetSampleRate, 0, 0, nullptr, static_cast<float>(newRate));
    Call(effSetBlockSize, 0, longestBlock);
    Call(effMainsChanged, 0, 1);
}

void ZVST2Plugin::SendMIDI(int delta, std::array<uint8_t, 3> message) {
    VstMidiEvent event;
    event.deltaFrames = delta;
    std::copy(message.begin(), message.end(), event.midiData);
    events.push_back(event);
}

void ZVST2Plugin::SendEvents() {
    if (events.empty()) return;
    // The array at the end of VstEvents really has numEvents elements.
    const size_t size =
        std::max(sizeof(VstEvents), offsetof(VstEvents, events) + events.size() * sizeof(void*));
    std::vector<intptr_t> room(size / sizeof(intptr_t));
    auto* const list = new (room.data()) VstEvents{.numEvents = static_cast<int32_t>(events.size())};
    VstMidiEvent** const pointers = list->events;
    for (size_t i = 0; i < events.size(); ++i) pointers[i] = &events[i];
    Call(effProcessEvents, 0, 0, list);
    events.clear();
}

void ZVST2Plugin::Process(const float* const* inputs, float* const* outputs, int count) {
    time.ppqPos = position;
    time.tempo = tempo;
    time.timeSigNumerator = time.timeSigDenominator = 4;
    time.barStartPos = position - std::fmod(position, 4);
    time.flags = kVstTransportPlaying | kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstTimeSigValid;
    SendEvents();
    effect->processReplacing(effect, const_cast<float**>(inputs), const_cast<float**>(outputs), count);
    time.samplePos += count;
    AdvanceSong(count, time.sampleRate);
}
