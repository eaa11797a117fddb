#pragma once

#include "core/content/std_enums.h"
#include "editor/create_editor.h"
#include "plugin/product.h"
#include "tests/plugin/test_effect.h"

// The test effect with what no product has: a button, a picture, a meter of gain reduction, and records that
// it changes by itself.
class PanelEffect : public ZTestAudioEffectPlugin {
public:
    PanelEffect() {
        using Info = ZPluginParameterInfo;
        gain.With(Info::BoldLabel).help = "Louder.";
        character.With(Info::JoinsGroup).picture = ZContent(ZStdIcon::Eye, 0);
        Add(secret).SetFloat("Secret", "secret", "", 0, 1, 0, "").With(Info::HiddenInPanel);
        Add(more).SetByteFlag("More", "", false, "", nullptr).With(Info::Collapsible).columns = 2;
        Add(halve).SetButton("Halve", "", [this](int index) {
            clicked = index;
            dryWet.Set(dryWet.value / 2);
            SendToHost(ZPluginMessage::RecordChanged, 1);
        });
        Add(depth).SetFloat("Depth", "depth", "", 0, 100, 50, "{0.2}");
        info.flags = info.flags | ZPluginInfo::GainReductionMeter | layoutFlags;
        if (layoutFlags && !(layoutFlags & ZPluginInfo::LeftColumn))
            info.flags.ClearBits(ZPluginInfo::LeftColumn);
    }

    void Update() override { SetParameterEnabled(rate, !invert.IsOn()); }
    void Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                 int count) override {
        MixGain(gain, inputs, outputs, count, 1, false);
        info.displayState->factors.fill(0.5);
    }

    // Read by the constructor.
    static inline unsigned layoutFlags = 0;
    ZPluginParameterInfo secret, more, halve, depth;
    int clicked = -1;
};

inline constexpr ZProduct PanelProduct = {
    "ZPanelTest",
    0,
    "Fx|Tools",
    500,
    100,
    {"8787507C", "F9A002FF", "E7DE81DC", "2CE312FF"},
    ZEffectInterface<PanelEffect>,
    {.midi = true, .presetSlots = true, .multiParameters = true, .upsampling = true, .randomButton = true},
    {},
    ZCreateEditor};
