#include "plugins/equalizer/equalizer_processor.h"

#include <algorithm>
#include <cmath>

using namespace ZAudioFilters;

void ZEqualizerProcessor::Reset() {
    channels.fill({});
}

void ZEqualizerProcessor::Update(const ZEqualizerBase& settings, double sampleRate, double mix) {
    UpdatePasses(settings, sampleRate);

    const int formerCount = sectionCount;
    sectionCount = 0;
    const auto& listen = settings.autoListen;
    if (listen.regionActive) {
        sections[sectionCount++].Set(BandPass, 0, listen.regionFrequency, sampleRate,
                                     ZEqualizerBase::GetQ(listen.regionWidth));
    } else if (mix > 1e-20) {
        const int solo = std::min(listen.band, ZEqualizerBase::BandCount - 1);
        for (int i = 0; i < ZEqualizerBase::BandCount; ++i) {
            const Band& band = settings.bands[i];
            if (!band.enabled) continue;
            if (!listen.IsSolo())
                AddBand(band, sampleRate, mix);
            else if (i == solo)
                AddSoloBand(band, sampleRate, mix);
        }
    }

    // A section that comes back later must not start with what it heard long ago, nor a soloed band with the
    // whole sound.
    const int keptCount = listen.IsSolo() == wasSolo ? sectionCount : 0;
    wasSolo = listen.IsSolo();
    for (ChannelState& channel : channels)
        for (int i = keptCount; i < formerCount; ++i) channel.sections[i].Free();
}

void ZEqualizerProcessor::AddBand(const Band& band, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    const double q = ZEqualizerBase::GetQ(band.bandwidth);
    double frequency = std::pow(10, band.frequency);
    double gain = mix * band.gain;
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain) {
        for (int i = 0; i <= band.order; ++i)
            sections[sectionCount++].Set(type, gain, frequency, sampleRate, q);
        return;
    }

    const double distance = std::exp2(band.harmonicsSemitones / 12);
    for (int i = 0; i <= band.harmonicsMaxCount; ++i) {
        if (i == 0 || band.harmonics[i - 1])
            sections[sectionCount++].Set(type, gain, frequency, sampleRate, q);
        gain *= band.harmonicsDepth;
        frequency *= distance;
        if (std::abs(gain) < 0.001 || frequency >= sampleRate / 2) return;
    }
}

void ZEqualizerProcessor::AddSoloBand(const Band& band, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    const double q = ZEqualizerBase::GetQ(band.bandwidth);
    const double frequency = std::pow(10, band.frequency);
    const double gain = mix * band.gain;
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain && type != Notch) {
        for (int i = 0; i <= band.order; ++i)
            sections[sectionCount++].Set(type, std::abs(gain), frequency, sampleRate, q);
        return;
    }
    // The filter without what it lets through unchanged: H(z) − 1.
    Section& section = sections[sectionCount++];
    section.Set(type, std::abs(20 * std::log10(std::pow(10, gain / 20) + 1)), frequency, sampleRate, q);
    section.b0 -= 1;
    section.b1 += section.na1;
    section.b2 += section.na2;
}

void ZEqualizerProcessor::UpdatePasses(const ZEqualizerBase& settings, double sampleRate) {
    highPass.count = lowPass.count = 0;
    if (!settings.autoListen.IsSolo() && !settings.autoListen.regionActive) {
        const double highPassHertz = std::pow(10, settings.highPassFrequency);
        const double lowPassHertz = std::pow(10, settings.lowPassFrequency);
        if (highPassHertz >= 21)
            highPass.SetHighPass(highPassHertz, sampleRate, static_cast<int>(settings.highPassType));
        if (lowPassHertz <= 19999)
            lowPass.SetLowPass(lowPassHertz, sampleRate, static_cast<int>(settings.lowPassType));
    }
    for (ChannelState& channel : channels) {
        if (highPass.count == 0) channel.highPass.Free();
        if (lowPass.count == 0) channel.lowPass.Free();
    }
}

void ZEqualizerProcessor::Process(int channel, const float* in, float* out, int count) {
    ChannelState& state = channels[channel];
    if (in != out && sectionCount + highPass.count + lowPass.count == 0) std::copy_n(in, count, out);
    if (sectionCount > 0) {
        ProcessSections(sections.data(), state.sections.data(), sectionCount, in, out, count);
        in = out;
    }
    if (highPass.count > 0) {
        highPass.Process(state.highPass, in, out, count);
        in = out;
    }
    lowPass.Process(state.lowPass, in, out, count);
}
