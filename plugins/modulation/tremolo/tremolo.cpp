#include "plugins/modulation/tremolo/tremolo.h"

#include "core/xml/xml_item.h"
#include "dsp/pieces.h"
#include "dsp/vector.h"
#include "values/store_context.h"

ZTremoloAudioEffectPlugin::ZTremoloAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(depth)
        .SetFloat("Depth", "depth",
                  "<name>Depth</name> defines how powerful the effect is, thus this is the ratio between dry "
                  "and wet signals.",
                  0, 1, 0.4, "", &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(rate).SetFloat("Rate", "rate",
                       "<name>Rate</name> defines speed of the tremolo low frequency oscillator.",
                       std::log10(0.01), std::log10(20), std::log10(4), "", &ZDisplayLogRate);
    AddPhaseDifference(phaseDifference, 0);
    Add(invert)
        .SetSwitch("Invert tremolo phase", "invert",
                   "<name>Invert tremolo phase</name> inverts the resulting shape.", false)
        .Without(NeedsUpdate);
    AddShapeAndSync();
}

void ZTremoloAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZLFOEffectPlugin::Prepare(newChannelCount, newSampleRate);
    isInverted.Prepare(invert.IsOn(), sampleRate);
}

void ZTremoloAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                        float* const* outputs, int count) {
    FollowHost(time, count);
    const auto ramp = depth.PrepareRamp(count);
    // The sound is loudest at the top of the LFO's shape, or at its bottom when inverted.
    isInverted.Follow(invert.IsOn());
    const float half = isInverted.Get() ? -0.5f : 0.5f;

    for (int channel = 0; channel < channelCount; ++channel) {
        const Reading reading = FollowOffset(channel, channel * phaseDifference.Get(), count);
        ZForEachPiece(count, [&](int start, int length) {
            float gains[ZPieceSize];
            RenderLevels(gains, shape, reading.GetAt(start), start, length);
            const auto depthHere = static_cast<float>(ramp.start + start * ramp.step);
            const auto step = static_cast<float>(ramp.step);
            for (int i = 0; i < length; ++i)
                gains[i] = 1 - (depthHere + static_cast<float>(i) * step) * (0.5f - half * gains[i]);
            ZVectorMultiply(outputs[channel] + start, inputs[channel] + start, gains, length);
        });
    }
    isInverted.Fade(outputs, channelCount, count);
    Advance(count);
}

void ZTremoloAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZLFOEffectPlugin::SerializeSettings(context);
    // The effect was always inverted before there was a switch.
    ZXMLItem& settings = context.GetItem();
    if (context.IsSaving())
        settings.SetIntAttribute("noinvert", 1);
    else if (!settings.HasAttribute("noinvert"))
        invert.Set(1);
}
