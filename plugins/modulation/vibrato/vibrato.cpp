#include "plugins/modulation/vibrato/vibrato.h"

#include <cmath>

#include "dsp/pieces.h"
#include "dsp/vector.h"

using namespace ZAudioFilters;

namespace {

constexpr double LongestSweep = 0.0045351473922902496;  // seconds

}  // namespace

ZVibratoAudioEffectPlugin::ZVibratoAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(depth).SetFloat("Depth", "depth", "<name>Depth</name> defines how powerful the effect is.", 0, 1, 0.4,
                        "", &ZParameterTextPercents);
    Add(rate).SetFloat("Rate", "rate",
                       "<name>Rate</name> defines speed of the vibrato low frequency oscillator.",
                       std::log10(0.01), std::log10(20), std::log10(4), "", &ZDisplayLogRate);
    AddPhaseDifference(phaseDifference, 0);
    Add(tremoloDepth)
        .SetFloat("Tremolo", "tremolodepth",
                  "<name>Tremolo</name> defines how powerful the additional tremolo effect is.", 0, 1, 0, "",
                  &ZParameterTextPercents)
        .Without(NeedsUpdate);
    Add(tremoloPhase)
        .SetFloat("Tremolo phase", "TremoloPhase",
                  "<name>Tremolo phase</name> defines phase offset of the tremolo generator to the vibrato "
                  "shape generator.",
                  0, 1, 0, "", &ZDisplayDegrees)
        .Without(NeedsUpdate);
    Add(tremoloInvert)
        .SetSwitch("Invert tremolo phase", "tremoloinvert",
                   "<name>Invert tremolo phase</name> inverts the resulting tremolo shape.", false)
        .Without(NeedsUpdate);
    Add(realistic).SetSwitch(
        "Simulate realistic shapes", "ClassicMode",
        "<name>Simulate realistic shapes</name> enables advanced processing which tries to approximate the "
        "response of a real vibrato. Doing this exactly is unfortunately not possible with digital signals, "
        "only synthesizers can do that when generating the sound.",
        false);
    AddShapeAndSync();
}

void ZVibratoAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZLFOEffectPlugin::Prepare(newChannelCount, newSampleRate);
    for (int i = 0; i < channelCount; ++i) {
        lines[i].SetReach(static_cast<int>(sampleRate * LongestSweep), Vibrato::SincWidth);
        lines[i].Clear();
    }
    sweep.Reset();
    switches.Prepare(GetSwitches(), sampleRate);
    // Allocates the memory for all later copies.
    realisticShape = shape;
    shapeChanged = true;
}

void ZVibratoAudioEffectPlugin::OnParameterChange(int index) {
    if (index >= 0) return;
    shapeChanged = true;
    info.flags.SetBits(ZPluginInfo::UpdatePending);
}

void ZVibratoAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    if (switches.Get().isRealistic && shapeChanged) {
        shapeChanged = false;
        realisticShape = shape;
        realisticShape.IntegrateTable(true);
    }
    activeShape = switches.Get().isRealistic ? &realisticShape : &shape;
    sweep.SetTarget(std::min(sampleRate * LongestSweep * depth.Get(), std::floor(sampleRate * LongestSweep)));
    readsSinc = IsSincOn();
    UpdateRate();
}

void ZVibratoAudioEffectPlugin::Process(const ZHostTimeInfo& time, const float* const* inputs,
                                        float* const* outputs, int count) {
    if (switches.Follow(GetSwitches())) Update();
    FollowHost(time, count);
    ZSweepTremolo tremolo{tremoloDepth.PrepareRamp(count), tremoloPhase.PrepareRamp(count)};
    if (switches.Get().invertsTremolo) {
        tremolo.depth.start = -tremolo.depth.start;
        tremolo.depth.step = -tremolo.depth.step;
    }
    for (int channel = 0; channel < channelCount; ++channel) {
        const Reading reading = FollowOffset(channel, ZGetSweepPhase(channel, phaseDifference.Get()), count);
        ZForEachPiece(count, [&](int start, int length) {
            const Reading here = reading.GetAt(start);
            float* const output = outputs[channel] + start;
            float wave[ZPieceSize];
            activeShape->Render(wave, here.phase, here.increment, length);
            ReadLine(lines[channel], wave, inputs[channel] + start, output, start, length);
            if (!tremolo.IsActive()) return;
            tremolo.Render(wave, *this, *activeShape, here, start, length);
            ZVectorMultiply(output, output, wave, length);
        });
    }
    switches.Fade(outputs, channelCount, count);
    sweep.Advance(count);
    Advance(count);
}

[[gnu::flatten]] void ZVibratoAudioEffectPlugin::ReadLine(Vibrato& line, const float* wave,
                                                          const float* input, float* output, int start,
                                                          int count) const {
    double offsets[ZPieceSize];
    sweep.GetOffsets(offsets, wave, start, count);
    line.Sweep(offsets, count, readsSinc, [=](int i, float swept) {
        const float sample = input[i];  // the output may lie in the same place
        output[i] = swept;
        return sample;
    });
}

bool ZVibratoAudioEffectPlugin::IsSilent() {
    return std::all_of(lines.begin(), lines.begin() + channelCount,
                       [](const Vibrato& line) { return line.IsSilent(); });
}

// The delay in the middle of the sweep.
int ZVibratoAudioEffectPlugin::GetLatency() {
    return static_cast<int>(sweep.Get()) + Vibrato::SincWidth / 2 + 1;
}
