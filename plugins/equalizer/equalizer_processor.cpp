#include "plugins/equalizer/equalizer_processor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace ZAudioFilters;

double ZEqualizerProcessor::Response::GetLevel(double hertz) const {
    const auto getPower = [hertz](const auto& chain, int length) {
        if (length == 0) return 1.0;
        const ZComplex delay = std::polar(1.0, -2 * std::numbers::pi * hertz / chain[0].sampleRate);
        double power = 1;
        for (int i = 0; i < length; ++i) power *= std::norm(chain[i].GetResponse(delay));
        return power;
    };
    return 10 * std::log10(getPower(sections, sectionCount) * getPower(highPass.sections, highPass.count) *
                           getPower(lowPass.sections, lowPass.count));
}

void ZEqualizerProcessor::Reset() {
    channels.fill({});
}

void ZEqualizerProcessor::Update(const ZEqualizerBase& settings, double sampleRate, double mix) {
    UpdatePasses(settings, sampleRate);

    const auto formerRoles = roles;
    const int formerCount = sectionCount;
    sectionCount = 0;
    const auto& listen = settings.autoListen;
    if (listen.regionActive) {
        AddSection({Role::Region})
            .Set(BandPass, 0, listen.regionFrequency, sampleRate, ZEqualizerBase::GetQ(listen.regionWidth));
    } else if (mix > 1e-20) {
        const int solo = std::min(listen.band, ZEqualizerBase::BandCount - 1);
        for (int i = 0; i < ZEqualizerBase::BandCount; ++i) {
            const Band& band = settings.bands[i];
            if (!band.enabled) continue;
            if (!listen.IsSolo())
                AddBand(band, i, sampleRate, mix);
            else if (i == solo)
                AddSoloBand(band, i, sampleRate, mix);
        }
    }

    MoveMemory(std::span(formerRoles).first(formerCount));
}

ZEqualizerProcessor::Section& ZEqualizerProcessor::AddSection(Role role) {
    roles[sectionCount] = role;
    return sections[sectionCount++];
}

// A section that is new, or comes back, must not start with what another one heard, or itself long ago.
void ZEqualizerProcessor::MoveMemory(std::span<const Role> formerRoles) {
    if (std::ranges::equal(formerRoles, std::span(roles).first(sectionCount))) return;
    const auto former = channels;
    for (int i = 0; i < sectionCount; ++i) {
        const size_t place = std::ranges::find(formerRoles, roles[i]) - formerRoles.begin();
        for (size_t channel = 0; channel < channels.size(); ++channel)
            channels[channel].sections[i] =
                place < formerRoles.size() ? former[channel].sections[place] : SectionState();
    }
}

void ZEqualizerProcessor::AddBand(const Band& band, int index, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    const double q = ZEqualizerBase::GetQ(band.bandwidth);
    double frequency = std::pow(10, band.frequency);
    double gain = mix * band.gain;
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain) {
        for (int i = 0; i <= band.order; ++i)
            AddSection({Role::Normal, index, i}).Set(type, gain, frequency, sampleRate, q);
        return;
    }

    const double distance = std::exp2(band.harmonicsSemitones / 12);
    for (int i = 0; i <= band.harmonicsMaxCount; ++i) {
        if (i == 0 || band.harmonics[i - 1])
            AddSection({Role::Normal, index, i}).Set(type, gain, frequency, sampleRate, q);
        gain *= band.harmonicsDepth;
        frequency *= distance;
        if (std::abs(gain) < 0.001 || frequency >= sampleRate / 2) return;
    }
}

void ZEqualizerProcessor::AddSoloBand(const Band& band, int index, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    const double q = ZEqualizerBase::GetQ(band.bandwidth);
    const double frequency = std::pow(10, band.frequency);
    const double gain = mix * band.gain;
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain && type != Notch) {
        for (int i = 0; i <= band.order; ++i)
            AddSection({Role::Solo, index, i}).Set(type, std::abs(gain), frequency, sampleRate, q);
        return;
    }
    // The filter without what it lets through unchanged: H(z) − 1.
    Section& section = AddSection({Role::Solo, index});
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

void ZEqualizerProcessor::Process(float* const* samples, int channelCount, int count) {
    const auto run = [&](const Section* chain, int length, auto member) {
        const auto states = [&](int channel) { return (channels[channel].*member).data(); };
        int channel = 0;
        for (; channel + 1 < channelCount; channel += 2)
            ProcessStereoSections(chain, {states(channel), states(channel + 1)}, length, samples + channel,
                                  count);
        if (channel < channelCount)
            ProcessSections(chain, states(channel), length, samples[channel], samples[channel], count);
    };
    run(sections.data(), sectionCount, &ChannelState::sections);
    run(highPass.sections.data(), highPass.count, &ChannelState::highPass);
    run(lowPass.sections.data(), lowPass.count, &ChannelState::lowPass);
}
