#include "plugins/equalizer/equalizer_processor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/fade.h"
#include "dsp/pieces.h"

using namespace ZAudioFilters;

namespace {

double GetPower(const BiquadSection* chain, int length, double hertz) {
    if (length == 0) return 1;
    const ZComplex delay = std::polar(1.0, -2 * std::numbers::pi * hertz / chain[0].sampleRate);
    double power = 1;
    for (int i = 0; i < length; ++i) power *= std::norm(chain[i].GetResponse(delay));
    return power;
}

// The gain of the sharpest single low-pass or high-pass at its resonance. No other filter may exceed it.
const double MostResonance = ZEqualizerBase::GetQ(0);

double GetShelfQ(double q, double gain) {
    if (gain <= 0) return q;
    // Where the shelf is loudest it multiplies by a · √(q² · (a − 1/a)² + 1).
    const double a = std::pow(10, gain / 40), rest = MostResonance / a;
    return std::min(q, std::sqrt(rest * rest - 1) / (a - 1 / a));
}

// The resonances of a repeated low-pass or high-pass multiply. Beyond 20 dB their gain is compressed, so that
// the slider can still be heard up to the sharpest Q.
double GetPassQ(double q, int count) {
    if (count == 1 || q * q <= 0.5) return q;
    constexpr double free = 20;
    const double most = 20 * std::log10(MostResonance);
    // A single filter is loudest beside its frequency, where it multiplies by q² / √(q² − 1/4).
    const double excess = count * 20 * std::log10(q * q / std::sqrt(q * q - 0.25)) - free;
    if (excess <= 0) return q;
    const double pressure = 1 / (most - free) - 1 / (count * most - free);
    const double power = std::pow(10, (free + excess / (1 + excess * pressure)) / count / 10);
    return std::sqrt((power + std::sqrt(power * (power - 1))) / 2);
}

double GetSectionQ(const ZEqualizerBase::BandPoint& band, double gain) {
    const double q = ZEqualizerBase::GetQ(band.bandwidth);
    if (band.type == LowShelf || band.type == HighShelf) return GetShelfQ(q, gain);
    return ZEqualizerBase::GetTypeInfo(band.type).hasOrder ? GetPassQ(q, band.order + 1) : q;
}

// The frequency at which a section with a gain raises or lowers most, apart from the plateau of a shelf.
double GetCentre(const BiquadSection& section) {
    const double way = section.type == LowShelf ? -1 : section.type == HighShelf ? 1 : 0;
    const double half = std::numbers::pi / section.sampleRate;
    return std::atan(std::tan(half * section.frequency) * std::pow(10, way * section.gainDb / 80)) / half;
}

}  // namespace

double ZEqualizerProcessor::Response::GetLevel(double hertz) const {
    return 10 * std::log10(GetPower(sections.data(), sectionCount, hertz) *
                           GetPower(highPass.sections.data(), highPass.count, hertz) *
                           GetPower(lowPass.sections.data(), lowPass.count, hertz));
}

void ZEqualizerProcessor::Reset() {
    memory = {};
    hasPlayed = false;
    fadingCount = 0;
}

void ZEqualizerProcessor::Update(const ZEqualizerBase& settings, double sampleRate, double mix) {
    const Design& before = designs[present];
    present = 1 - present;
    designs[present].Make(settings, sampleRate, mix);
    if (designs[present].HasFiltersOf(before)) return;
    fadeLength = static_cast<int>(sampleRate / 100);
    if (hasPlayed) FadeOut(before);
    MoveMemory(before);
}

// Whether the filters are the same and none has jumped: this design then goes on with their memory.
bool ZEqualizerProcessor::Design::HasFiltersOf(const Design& other) const {
    const auto goOn = [](const auto& chain, int length, const auto& otherChain, int otherLength) {
        return std::equal(chain.begin(), chain.begin() + length, otherChain.begin(),
                          otherChain.begin() + otherLength, [](const Section& a, const Section& b) {
                              return a.CanContinue(b.type, b.cosW) && b.CanContinue(a.type, a.cosW);
                          });
    };
    return std::ranges::equal(GetRoles(), other.GetRoles()) &&
           goOn(sections, sectionCount, other.sections, other.sectionCount) &&
           goOn(highPass.sections, highPass.count, other.highPass.sections, other.highPass.count) &&
           goOn(lowPass.sections, lowPass.count, other.lowPass.sections, other.lowPass.count);
}

// A section that is new or comes back starts with an empty memory, not with an old one or another section's.
void ZEqualizerProcessor::MoveMemory(const Design& before) {
    const Design& now = designs[present];
    const auto former = memory.sections;
    const auto formerRoles = before.GetRoles(), roles = now.GetRoles();
    for (size_t i = 0; i < roles.size(); ++i) {
        const size_t place = std::ranges::find(formerRoles, roles[i]) - formerRoles.begin();
        if (place < formerRoles.size())
            memory.sections.Take(i, former, place);
        else
            memory.sections.Free(i);
    }
    for (int i = now.highPass.count; i < MaxPassSections; ++i) memory.highPass.Free(i);
    for (int i = now.lowPass.count; i < MaxPassSections; ++i) memory.lowPass.Free(i);
}

void ZEqualizerProcessor::FadeOut(const Design& before) {
    const int room = static_cast<int>(fadings.size());
    // When many fade at once, filters that have hardly begun to be heard are simply replaced.
    const Fading& newest = fadings[(oldestFading + fadingCount + room - 1) % room];
    if (fadingCount >= room / 2 && 8 * newest.done < fadeLength) return;
    fadings[(oldestFading + fadingCount++) % room] = {before, memory};
}

void ZEqualizerProcessor::Design::Make(const ZEqualizerBase& settings, double sampleRate, double mix) {
    SetPasses(settings, sampleRate);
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
}

ZEqualizerProcessor::Section& ZEqualizerProcessor::Design::AddSection(Role role) {
    roles[sectionCount] = role;
    return sections[sectionCount++];
}

void ZEqualizerProcessor::Design::AddBand(const Band& band, int index, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    double frequency = std::pow(10, band.frequency);
    double gain = mix * band.gain;
    const double q = GetSectionQ(band, gain);
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain) {
        for (int i = 0; i <= band.order; ++i)
            AddSection({Role::Normal, index, i, type}).Set(type, gain, frequency, sampleRate, q);
        return;
    }

    const int first = sectionCount;
    const double distance = std::exp2(band.harmonicsSemitones / 12);
    for (int i = 0; i <= band.harmonicsMaxCount; ++i) {
        if (i == 0 || band.harmonics[i - 1])
            AddSection({Role::Normal, index, i, type}).Set(type, gain, frequency, sampleRate, q);
        gain *= band.harmonicsDepth;
        frequency *= distance;
        if (std::abs(gain) < 0.001 || frequency >= sampleRate / 2) break;
    }
    LimitHarmonics(first);
}

// Harmonics add up where they overlap, and those of a shelf all do. Limits their gains, so that together they
// raise nothing further than a single band can.
void ZEqualizerProcessor::Design::LimitHarmonics(int first) {
    const auto harmonics = std::span(sections).subspan(first, sectionCount - first);
    if (harmonics.size() < 2) return;
    const auto getLoudest = [](std::span<const Section> chain) {
        const auto getPower = [&](double hertz) { return GetPower(chain.data(), chain.size(), hertz); };
        double power = std::max(getPower(0), getPower(chain[0].sampleRate / 2));
        for (const Section& section : chain) power = std::max(power, getPower(GetCentre(section)));
        return 10 * std::log10(power);
    };
    const double highest = std::max(ZEqualizerBase::MaxGain, getLoudest(harmonics.first(1)));
    // Twice, since a section's shape changes a little with its gain.
    for (int i = 0; i < 2; ++i) {
        const double part = highest / getLoudest(harmonics);
        if (part <= 0 || part >= 1) return;
        for (Section& section : harmonics)
            section.Set(section.type, part * section.gainDb, section.frequency, section.sampleRate,
                        section.q);
    }
}

void ZEqualizerProcessor::Design::AddSoloBand(const Band& band, int index, double sampleRate, double mix) {
    const ZFilterType type = band.type;
    const double frequency = std::pow(10, band.frequency);
    const double gain = mix * band.gain;
    const double q = GetSectionQ(band, gain);
    if (!ZEqualizerBase::GetTypeInfo(type).hasGain && type != Notch) {
        for (int i = 0; i <= band.order; ++i)
            AddSection({Role::Solo, index, i, type}).Set(type, std::abs(gain), frequency, sampleRate, q);
        return;
    }
    // Only the change that the filter makes, without the dry sound: H(z) − 1.
    Section& section = AddSection({Role::Solo, index, 0, type});
    section.Set(type, std::abs(20 * std::log10(std::pow(10, gain / 20) + 1)), frequency, sampleRate, q);
    section.b0 -= 1;
    section.b1 += section.na1;
    section.b2 += section.na2;
}

void ZEqualizerProcessor::Design::SetPasses(const ZEqualizerBase& settings, double sampleRate) {
    highPass.count = lowPass.count = 0;
    if (!settings.autoListen.IsSolo() && !settings.autoListen.regionActive) {
        const double highPassHertz = std::pow(10, settings.highPassFrequency);
        const double lowPassHertz = std::pow(10, settings.lowPassFrequency);
        if (highPassHertz >= 21)
            highPass.SetHighPass(highPassHertz, sampleRate, static_cast<int>(settings.highPassType));
        if (lowPassHertz <= 19999)
            lowPass.SetLowPass(lowPassHertz, sampleRate, static_cast<int>(settings.lowPassType));
    }
}

void ZEqualizerProcessor::Process(float* const* samples, int channelCount, int count) {
    hasPlayed = true;
    std::array<float*, ZAudioEffectPlugin::MaxChannels> rest;
    std::copy_n(samples, channelCount, rest.begin());
    while (fadingCount > 0 && count > 0) {
        const int length = std::min({ZPieceSize, count, fadeLength - fadings[oldestFading].done});
        ProcessSince(0, rest.data(), channelCount, length);
        for (int channel = 0; channel < channelCount; ++channel) rest[channel] += length;
        count -= length;
        if (fadings[oldestFading].done < fadeLength) continue;
        oldestFading = (oldestFading + 1) % static_cast<int>(fadings.size());
        --fadingCount;
    }
    if (count > 0) Run(designs[present], memory, rest.data(), channelCount, count);
}

// Processes a piece with the filters that fade out, from number `fading` on, and with the present ones, and
// cross-fades the results.
void ZEqualizerProcessor::ProcessSince(int fading, float* const* samples, int channelCount, int count) {
    if (fading == fadingCount) return Run(designs[present], memory, samples, channelCount, count);
    Fading& old = fadings[(oldestFading + fading) % fadings.size()];
    float buffers[ZAudioEffectPlugin::MaxChannels][ZPieceSize];
    std::array<float*, ZAudioEffectPlugin::MaxChannels> fadingOut{};
    for (int channel = 0; channel < channelCount; ++channel)
        std::copy_n(samples[channel], count, fadingOut[channel] = buffers[channel]);
    Run(old.filters, old.memory, fadingOut.data(), channelCount, count);
    ProcessSince(fading + 1, samples, channelCount, count);
    for (int i = 0; i < count; ++i) {
        const float level = ZFadeIn(static_cast<double>(old.done + i) / fadeLength);
        for (int channel = 0; channel < channelCount; ++channel)
            samples[channel][i] = buffers[channel][i] + level * (samples[channel][i] - buffers[channel][i]);
    }
    old.done += count;
}

void ZEqualizerProcessor::Run(const Response& filters, Memory& memory, float* const* samples,
                              int channelCount, int count) {
    const auto run = [&](auto& chainMemory, const Section* chain, int length) {
        chainMemory.Process(chain, length, samples, channelCount, count);
    };
    run(memory.sections, filters.sections.data(), filters.sectionCount);
    run(memory.highPass, filters.highPass.sections.data(), filters.highPass.count);
    run(memory.lowPass, filters.lowPass.sections.data(), filters.lowPass.count);
}
