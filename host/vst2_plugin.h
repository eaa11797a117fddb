#pragma once

#include "host/module_file.h"
#include "host/plugin.h"
#include "plugin/vst2/interface.h"

// The host's side of VST 2.4.
class ZVST2Plugin final : public ZHostedPlugin {
public:
    explicit ZVST2Plugin(const std::filesystem::path& path);
    ~ZVST2Plugin() override { Call(Vst2::effClose); }

    std::string GetName() override { return GetText(Vst2::effGetEffectName); }
    int GetInputCount() override { return effect->numInputs; }
    int GetMainInputCount() override;
    int GetOutputCount() override { return effect->numOutputs; }
    int GetLatency() override { return effect->initialDelay; }

    int GetParameterCount() override { return effect->numParams; }
    uint32_t GetParameterNumber(int index) override { return static_cast<uint32_t>(index); }
    std::string GetParameterName(int index) override { return GetText(Vst2::effGetParamName, index); }
    std::string GetParameterText(int index) override;
    double GetParameter(int index) override { return effect->getParameter(effect, index); }
    void SetParameter(int index, double position) override {
        effect->setParameter(effect, index, static_cast<float>(position));
    }
    std::optional<double> FindPosition(int index, const std::string& text) override;

    State SaveState() override;
    bool LoadState(const State& state) override;

    void Start(double newRate, int longestBlock) override;
    void Stop() override { Call(Vst2::effMainsChanged, 0, 0); }
    void SendMIDI(int delta, std::array<uint8_t, 3> message) override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;

    std::optional<EditorSize> GetEditorSize() override;
    bool OpenEditor(uintptr_t hostWindow) override {
        return Call(Vst2::effEditOpen, 0, 0, reinterpret_cast<void*>(hostWindow));
    }
    void CloseEditor() override { Call(Vst2::effEditClose); }
    void ServeEditor() override { Call(Vst2::effEditIdle); }
    bool SendKey(int virtualKey, char16_t character) override;

    bool HasLatencyChanged() override { return std::exchange(latencyChanged, false); }

private:
    static intptr_t Answer(Vst2::AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float number);
    intptr_t Call(Vst2::Opcode opcode, int index = 0, intptr_t value = 0, void* data = nullptr,
                  float number = 0) {
        return effect->dispatcher(effect, opcode, index, value, data, number);
    }
    std::string GetText(Vst2::Opcode opcode, int index = 0);
    void SendEvents();

    const ZModuleFile file;
    Vst2::AEffect* effect;
    Vst2::VstTimeInfo time;
    std::vector<Vst2::VstMidiEvent> events;
    bool latencyChanged = false;
};
