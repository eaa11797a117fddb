#include "plugins/utilities/analyzer/loudness_meter.h"

#include <algorithm>
#include <cmath>

void ZLoudnessMeterITU1770::Prepare(int newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    stepLength = std::max(static_cast<int>(sampleRate / StepsPerSecond), 1);
    channels.fill({});

    auto& [head, ear] = weighting;
    head.Set(ZAudioFilters::HighShelf, 4, 1501.5, sampleRate, 0.7072);
    ear.Set(ZAudioFilters::HighPass, 0, 38.05, sampleRate, 0.5);
    // The standard's own filter is not normalised.
    const double gain = std::pow(10, 0.00216);
    for (double* coefficient : {&ear.b0, &ear.b1, &ear.b2}) *coefficient *= gain;
}

void ZLoudnessMeterITU1770::Feed(int index, const float* samples, int count) {
    Channel& channel = channels[index];
    while (count > 0) {
        float weighted[256];
        const int length =
            std::min({count, stepLength - channel.fill, static_cast<int>(std::size(weighted))});
        ZAudioFilters::ProcessSections(weighting.data(), channel.states.data(), 2, samples, weighted, length);
        const float energy = ZVectorDot(weighted, weighted, length);
        Add(channel, std::isfinite(energy) ? energy : 0, length);
        samples += length;
        count -= length;
    }
}

void ZLoudnessMeterITU1770::FeedSilence(int index, int count) {
    Channel& channel = channels[index];
    channel.states = {};
    while (count > 0) {
        const int length = std::min(count, stepLength - channel.fill);
        Add(channel, 0, length);
        count -= length;
    }
}

void ZLoudnessMeterITU1770::Add(Channel& channel, double energy, int count) {
    channel.integratedEnergy = channel.integratedEnergy + energy;
    channel.integratedCount = channel.integratedCount + count;
    channel.energy += energy;
    channel.fill += count;
    if (channel.fill < stepLength) return;
    channel.energies[channel.step] = channel.energy;
    channel.step = (channel.step + 1) % StepCount;
    channel.energy = 0;
    channel.fill = 0;
}

void ZLoudnessMeterITU1770::RestartIntegration() {
    for (Channel& channel : channels) {
        channel.integratedEnergy = 0;
        channel.integratedCount = 0;
    }
}

double ZLoudnessMeterITU1770::GetLoudness(Measure measure) const {
    double power = 0;
    for (int i = 0; i < channelCount; ++i) {
        const double weight = i < 3 ? 1 : 1.41;  // the standard's weight for surround channels
        power += weight * GetPower(channels[i], measure);
    }
    // The standard's offset, and from LUFS to LU.
    return 10 * std::log10(std::max(power, 1e-20)) + (23 - 0.691);
}

double ZLoudnessMeterITU1770::GetPower(const Channel& channel, Measure measure) const {
    if (measure == Integrated) {
        const int64_t count = channel.integratedCount;
        return count ? channel.integratedEnergy / static_cast<double>(count) : 0;
    }
    const int steps = measure == Momentary ? StepsPerSecond * 2 / 5 : StepCount;
    const int end = channel.step + StepCount;
    double energy = 0;
    for (int step = end - steps; step < end; ++step) energy += channel.energies[step % StepCount];
    return energy / (static_cast<double>(steps) * stepLength);
}
