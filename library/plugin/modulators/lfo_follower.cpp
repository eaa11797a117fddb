#include "plugin/modulators/lfo_follower.h"

#include <cmath>

#include "dsp/decay.h"
#include "values/store_context.h"

namespace {

const double LowestBand = std::log10(20);
const double HighestBand = std::log10(20000);

}  // namespace

ZLFOFollower::ZLFOFollower() {
    using enum ZPluginParameterInfo::Curve;
    AddModulation("Follower", 10);
    attack.SetFloat("Follower attack", "Attack", {}, 0, 1, 0.01, {}, &ZParameterTextTimeMS).SetCurve(Square);
    release.SetFloat("Follower release", "Release", {}, 0, 1, 0.1, {}, &ZParameterTextTimeMS)
        .SetCurve(Square);
    Add(attack, 5);
    Add(release, 5);
    AddProjection("Follower", 5);
    threshold.SetFloat("Follower threshold", "Threshold", {}, 0, 1, 0.025, {}, &ZParameterTextGain);
    levelMin.SetFloat("Follower level min", "LevelMin", {}, -120, 0, -50, "{+0.2} dB");
    levelMax.SetFloat("Follower level max", "LevelMax", {}, -120, 0, 0, "{+0.2} dB");
    bandPassMin.SetFloat("Follower bandpass min", "BandPassMin", {}, LowestBand, HighestBand, LowestBand, {},
                         &ZDisplayLogRate);
    bandPassMax.SetFloat("Follower bandpass max", "BandPassMax", {}, LowestBand, HighestBand, HighestBand, {},
                         &ZDisplayLogRate);
    bandPassQ.SetFloat("Follower bandpass Q", "BandPassQ", {}, 0.05, 10, std::sqrt(0.5), "{0.2}")
        .SetCurve(FourthPower);
    Add(threshold, 5);
    Add(levelMin, 9);
    Add(levelMax, 9);
    Add(bandPassMin, 6);
    Add(bandPassMax, 6);
    Add(bandPassQ, 6);
}

void ZLFOFollower::Prepare(double rate) {
    ZLFOSource::Prepare(rate);
    bands.fill({});
}

bool ZLFOFollower::IsWholeBand() const {
    return bandPassMin.value == LowestBand && bandPassMax.value == HighestBand;
}

double ZLFOFollower::Process(const ZModulatorInput& input, bool sideChain) {
    using namespace ZAudioFilters;
    const auto channels = input.GetChannels(sideChain);
    const bool filtered = !IsWholeBand();
    BiquadSection highPass, lowPass;
    if (filtered) {
        highPass.Set(HighPass, 0, std::pow(10, bandPassMin.value), sampleRate, bandPassQ.value);
        lowPass.Set(LowPass, 0, std::pow(10, bandPassMax.value), sampleRate, bandPassQ.value);
        for (Band& band : std::span(bands).first(channels.size())) {
            highPass.Adopt(band.highPass);
            lowPass.Adopt(band.lowPass);
        }
    }
    const double rise = ZGetDecay(attack.value, sampleRate);
    const double fall = ZGetDecay(release.value, sampleRate);
    const double gate = threshold.value;
    const bool gated = maximize;

    for (int i = 0; i < input.count; ++i) {
        double energy = 0;
        for (size_t channel = 0; channel < channels.size(); ++channel) {
            double sample = channels[channel][i];
            if (filtered) {
                Band& band = bands[channel];
                sample = lowPass.Process(band.lowPass, highPass.Process(band.highPass, sample));
            }
            energy += sample * sample;
        }
        if (gated) energy = energy >= gate;
        const double now = std::sqrt(energy / static_cast<double>(channels.size()));
        const double smoothing = now > amplitude ? rise : fall;
        amplitude = now + smoothing * (amplitude - now) + ZAntiDenormal;
    }
    const double before = level;
    level = GetLevel();
    return before;
}

double ZLFOFollower::GetLevel() const {
    const double bottom = levelMin.value;
    const double top = std::max<double>(levelMax.value, bottom + 1);
    const double lowest = std::pow(10, bottom / 20), highest = std::pow(10, top / 20);
    const double inRange = std::clamp(amplitude, lowest, highest);
    if (mode == ZLFOFollowerMode::Logarithmic) return (20 * std::log10(inRange) - bottom) / (top - bottom);
    const double linear = (inRange - lowest) / (highest - lowest);
    return mode == ZLFOFollowerMode::Squared ? std::sqrt(linear) : linear;
}

void ZLFOFollower::Store(const ZStoreContext& context) {
    ZLFOSource::Store(context);
    context.Value("Maximize", maximize, false);
    context.AlwaysValue("FollowerMode", mode, ZLFOFollowerMode::Linear);
}
