#pragma once

#include <optional>

#include "core/xml/xml_item.h"
#include "dsp/curves/signal_generator.h"
#include "plugin/effect.h"

// An effect whose parameters can be replaced while it runs: a gain for each letter, and one shape.
class ChangingEffect : public ZAudioEffectPlugin {
public:
    ChangingEffect() { info.flags.SetBits(ZPluginInfo::DynamicParameters); }

    void Change(const ZString& newLetters) {
        SendToHost(ZPluginMessage::ParametersWillChange);
        {
            ZLockGuard guard(lock);
            letters = newLetters;
            info.parameters.Clear();
            records = std::vector<ZPluginParameterInfo>(letters.Length());
            for (int i = 0; i < letters.Length(); ++i) {
                const ZString name = letters.SubString(i, 1);
                Add(records[i])
                    .SetFloat(name, name, "", 0, 1, 1, "{0.2}")
                    .With(ZPluginParameterInfo::Interpolated);
            }
            shape = std::make_unique<ZSignalGenerator>();
            info.specialParameters = {{shape.get(), "Shape", "", 1}};
        }
        SendToHost(ZPluginMessage::ParametersChanged);
    }

    void Initialize() override { Change("XY"); }
    void ProcessUpdate() override {
        if (wanted) Change(*std::exchange(wanted, {}));
    }
    void StoreSettings(ZXMLItem& item) override {
        item.SetAttribute("letters", letters);
        ZAudioEffectPlugin::StoreSettings(item);
    }
    void LoadSettings(ZXMLItem& item) override {
        Change(item.GetAttribute("letters"));
        ZAudioEffectPlugin::LoadSettings(item);
    }
    void Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                 int count) override {
        float gain = 1;
        for (const ZPluginParameterInfo& record : records) gain *= static_cast<float>(record.Get());
        for (int channel = 0; channel < channelCount; ++channel)
            for (int i = 0; i < count; ++i) outputs[channel][i] = inputs[channel][i] * gain;
    }
    using ZPlugin::SendToHost;

    std::optional<ZString> wanted;  // at the editor's next tick
    std::vector<ZPluginParameterInfo> records;
    std::unique_ptr<ZSignalGenerator> shape;

private:
    ZString letters;
};
