#include "dsp/filters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/pieces.h"

namespace ZAudioFilters {

namespace {

// Neighbouring sections stand side by side in one register, each one sample behind the one before it, so that
// all of them compute at once instead of waiting for each other.
using Pair = double __attribute__((vector_size(16)));
using PairMask = long long __attribute__((vector_size(16)));

template <int pairCount>
class Cascade {
public:
    static constexpr int width = 2 * pairCount;

    // Unused lanes pass the signal on unchanged.
    Cascade(const BiquadSection* sections, SectionState* states, int sectionCount) {
        for (int lane = 0; lane < width; ++lane) {
            static constexpr BiquadSection wire;
            const bool used = lane < sectionCount;
            const BiquadSection& section = used ? sections[lane] : wire;
            const SectionState state = used ? states[lane] : SectionState();
            const int pair = lane / 2, side = lane % 2;
            b0[pair][side] = section.b0;
            b1[pair][side] = section.b1;
            b2[pair][side] = section.b2;
            na1[pair][side] = section.na1;
            na2[pair][side] = section.na2;
            x1[pair][side] = state.x1;
            x2[pair][side] = state.x2;
            y1[pair][side] = state.y1;
            y2[pair][side] = state.y2;
        }
    }

    void Store(SectionState* states, int sectionCount) const {
        for (int lane = 0; lane < sectionCount; ++lane) {
            const int pair = lane / 2, side = lane % 2;
            states[lane] = {x1[pair][side], x2[pair][side], y1[pair][side], y2[pair][side]};
        }
    }

    void Process(const float* in, float* out, int count) {
        constexpr int lag = width - 1;
        int time = 0;
        for (; time < lag; ++time) StepAtEdge(in, out, time, count);
        for (; time < count; ++time) {
            Step(in[time], [](int, Pair& state, Pair value) { state = value; });
            out[time - lag] = static_cast<float>(y1[pairCount - 1][1]);
        }
        for (; time < count + lag; ++time) StepAtEdge(in, out, time, count);
    }

private:
    // Where a block begins and ends, only some lanes have a sample to work on. The others keep their state.
    void StepAtEdge(const float* in, float* out, int time, int count) {
        const auto isActive = [=](int lane) { return lane <= time && time - lane < count ? -1LL : 0LL; };
        Step(time < count ? in[time] : 0, [=](int pair, Pair& state, Pair value) {
            state = PairMask{isActive(2 * pair), isActive(2 * pair + 1)} ? value : state;
        });
        if (isActive(width - 1)) out[time - (width - 1)] = static_cast<float>(y1[pairCount - 1][1]);
    }

    template <typename Assign>
    void Step(double input, Assign assign) {
        Pair x[pairCount];
        x[0] = __builtin_shuffle(Pair{input, input}, y1[0], PairMask{0, 2});
#pragma GCC unroll 8
        for (int i = 1; i < pairCount; ++i) x[i] = __builtin_shuffle(y1[i - 1], y1[i], PairMask{1, 2});
#pragma GCC unroll 8
        for (int i = 0; i < pairCount; ++i) {
            const Pair y = (b1[i] * x1[i] + b2[i] * x2[i] + na2[i] * y2[i] + ZAntiDenormal) +
                           (b0[i] * x[i] + na1[i] * y1[i]);
            assign(i, x2[i], x1[i]);
            assign(i, x1[i], x[i]);
            assign(i, y2[i], y1[i]);
            assign(i, y1[i], y);
        }
    }

    Pair b0[pairCount], b1[pairCount], b2[pairCount], na1[pairCount], na2[pairCount];
    Pair x1[pairCount], x2[pairCount], y1[pairCount], y2[pairCount];
};

void BeginBlock(const BiquadSection* sections, SectionState* states, int sectionCount) {
    for (int i = 0; i < sectionCount; ++i)
        if (!sections[i].CanContinue(states[i].type, states[i].cosW)) states[i].Free();
}

void EndBlock(const BiquadSection* sections, SectionState* states, int sectionCount) {
    for (int i = 0; i < sectionCount; ++i) {
        // The recursion would keep NaN or infinity for ever.
        if (!std::isfinite(states[i].x1 + states[i].y1 + states[i].x2 + states[i].y2)) states[i].Free();
        states[i].type = sections[i].type;
        states[i].cosW = sections[i].cosW;
    }
}

// One section, with two channels side by side in one register.
struct StereoSection {
    void Load(const BiquadSection& section, const SectionState& left, const SectionState& right) {
        const auto twice = [](double value) { return Pair{value, value}; };
        b0 = twice(section.b0), b1 = twice(section.b1), b2 = twice(section.b2);
        na1 = twice(section.na1), na2 = twice(section.na2);
        x1 = Pair{left.x1, right.x1}, x2 = Pair{left.x2, right.x2};
        y1 = Pair{left.y1, right.y1}, y2 = Pair{left.y2, right.y2};
    }
    SectionState GetState(int side) const { return {x1[side], x2[side], y1[side], y2[side]}; }

    Pair Process(Pair x) {
        const Pair y = (b1 * x1 + b2 * x2 + na2 * y2 + ZAntiDenormal) + b0 * x + na1 * y1;
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
        return y;
    }

    Pair b0, b1, b2, na1, na2;
    Pair x1, x2, y1, y2;
};

template <int sectionCount>
void RunStereo(const BiquadSection* sections, SectionState* left, SectionState* right, Pair* samples,
               int count) {
    StereoSection running[sectionCount];
#pragma GCC unroll 4
    for (int i = 0; i < sectionCount; ++i) running[i].Load(sections[i], left[i], right[i]);
#pragma GCC unroll 2
    for (int time = 0; time < count; ++time) {
        Pair sample = samples[time];
#pragma GCC unroll 4
        for (StereoSection& section : running) sample = section.Process(sample);
        samples[time] = sample;
    }
#pragma GCC unroll 4
    for (int i = 0; i < sectionCount; ++i)
        left[i] = running[i].GetState(0), right[i] = running[i].GetState(1);
}

void RunSingle(const BiquadSection* section, SectionState* state, int, const float* in, float* out,
               int count) {
    SectionState running = *state;
    for (int i = 0; i < count; ++i) out[i] = static_cast<float>(section->Process(running, in[i]));
    *state = running;
}

template <int pairCount>
void RunCascade(const BiquadSection* sections, SectionState* states, int sectionCount, const float* in,
                float* out, int count) {
    Cascade<pairCount> cascade(sections, states, sectionCount);
    cascade.Process(in, out, count);
    cascade.Store(states, sectionCount);
}

}  // namespace

void BiquadSection::Set(FilterType newType, double newGainDb, double newFrequency, double newSampleRate,
                        double newQ) {
    type = newType;
    frequency = newFrequency;
    sampleRate = newSampleRate;
    q = newQ;

    const double turn = 2 * std::numbers::pi / sampleRate;
    // At half the sample rate and at 0 Hz a section would be unstable.
    const double w = turn * std::max(std::min(frequency, 0.499 * sampleRate), 1.0);
    cosW = std::cos(w);
    if (type == LowPass6 || type == HighPass6 || type == AllPass6) {
        const double pole = std::exp(-turn * std::max(frequency, 0.0));
        b2 = na2 = 0;
        na1 = pole + ZAntiDenormal;
        if (type == LowPass6) {
            b0 = 1 - pole + ZAntiDenormal;
            b1 = 0;
        } else if (type == HighPass6) {
            b0 = (1 + pole) / 2 + ZAntiDenormal;
            b1 = -(1 + pole) / 2 + ZAntiDenormal;
        } else {
            b0 = pole + ZAntiDenormal;
            b1 = -0.999999999999999;
        }
        return;
    }

    alpha = std::sin(w) / (2 * q);
    gainDb = newGainDb;
    ComputeCoefficients(std::pow(10, gainDb / 40));
}

// From the "Cookbook formulae for audio EQ biquad filter coefficients".
void BiquadSection::ComputeCoefficients(double amplitude) {
    const double a = amplitude, c = cosW;
    const double root = 2 * std::sqrt(a) * alpha;
    double a0 = 1 + alpha, a1 = -2 * c, a2 = 1 - alpha;
    switch (type) {
        case Peak:
            b0 = 1 + alpha * a, b1 = -2 * c, b2 = 1 - alpha * a;
            a0 = 1 + alpha / a, a2 = 1 - alpha / a;
            break;
        case LowShelf:
            b0 = a * (a + 1 - (a - 1) * c + root);
            b1 = 2 * a * (a - 1 - (a + 1) * c);
            b2 = a * (a + 1 - (a - 1) * c - root);
            a0 = a + 1 + (a - 1) * c + root;
            a1 = -2 * (a - 1 + (a + 1) * c);
            a2 = a + 1 + (a - 1) * c - root;
            break;
        case HighShelf:
            b0 = a * (a + 1 + (a - 1) * c + root);
            b1 = -2 * a * (a - 1 + (a + 1) * c);
            b2 = a * (a + 1 + (a - 1) * c - root);
            a0 = a + 1 - (a - 1) * c + root;
            a1 = 2 * (a - 1 - (a + 1) * c);
            a2 = a + 1 - (a - 1) * c - root;
            break;
        case LowPass:
            b0 = b2 = (1 - c) / 2, b1 = 1 - c;
            break;
        case HighPass:
            b0 = b2 = (1 + c) / 2, b1 = -(1 + c);
            break;
        case BandPass:
            b0 = alpha, b1 = 0, b2 = -alpha;
            break;
        case Notch:
            b0 = b2 = 1, b1 = -2 * c;
            break;
        default:
            if (type != AllPass) throw ZException("Invalid filter type.", ZError::InvalidValue);
            b0 = 1 - alpha, b1 = -2 * c, b2 = 1 + alpha;
    }
    b0 = b0 / a0 + ZAntiDenormal;
    b1 = b1 / a0 + ZAntiDenormal;
    b2 = b2 / a0 + ZAntiDenormal;
    na1 = -a1 / a0 + ZAntiDenormal;
    na2 = -a2 / a0 + ZAntiDenormal;
}

void BiquadSection::Adopt(SectionState& state) const {
    BeginBlock(this, &state, 1);
    state.type = type;
    state.cosW = cosW;
}

ZComplex BiquadSection::GetResponse(const ZComplex& delay) const {
    ZComplex response = b0 + delay * (b1 + delay * b2);
    response /= 1.0 - delay * (na1 + delay * na2);
    return response;
}

void ProcessSections(const BiquadSection* sections, SectionState* states, int sectionCount, const float* in,
                     float* out, int count) {
    static constexpr decltype(&RunSingle) runs[] = {RunSingle,     RunCascade<1>, RunCascade<2>,
                                                    RunCascade<3>, RunCascade<4>, RunCascade<5>};
    constexpr int most = 10;
    BeginBlock(sections, states, sectionCount);
    for (int first = 0; first < sectionCount; first += most) {
        const int group = std::min(sectionCount - first, most);
        const int pairCount = group > 1 ? (group + 1) / 2 : 0;
        runs[pairCount](sections + first, states + first, group, in, out, count);
        in = out;
    }
    EndBlock(sections, states, sectionCount);
}

void ProcessStereoSections(const BiquadSection* sections, std::array<SectionState*, 2> states,
                           int sectionCount, float* const* channels, int count) {
    // The memory of more sections would not stay in registers.
    static constexpr decltype(&RunStereo<1>) runs[] = {RunStereo<1>, RunStereo<2>, RunStereo<3>};
    constexpr int most = std::size(runs);
    if (sectionCount == 0) return;
    for (SectionState* channel : states) BeginBlock(sections, channel, sectionCount);
    ZForEachPiece(count, [&](int start, int length) {
        Pair samples[ZPieceSize];
        for (int i = 0; i < length; ++i) samples[i] = Pair{channels[0][start + i], channels[1][start + i]};
        for (int first = 0; first < sectionCount;) {
            // Four sections take less time as 2 + 2 than as 3 + 1.
            const int left = sectionCount - first;
            const int group = left == most + 1 ? 2 : std::min(left, most);
            runs[group - 1](sections + first, states[0] + first, states[1] + first, samples, length);
            first += group;
        }
        for (int i = 0; i < length; ++i) {
            channels[0][start + i] = static_cast<float>(samples[i][0]);
            channels[1][start + i] = static_cast<float>(samples[i][1]);
        }
    });
    for (SectionState* channel : states) EndBlock(sections, channel, sectionCount);
}

void ProcessChannels(const BiquadSection* sections, SectionState* const* states, int sectionCount,
                     float* const* channels, int channelCount, int count) {
    int i = 0;
    for (; i + 1 < channelCount; i += 2)
        ProcessStereoSections(sections, {states[i], states[i + 1]}, sectionCount, channels + i, count);
    if (i < channelCount) ProcessSections(sections, states[i], sectionCount, channels[i], channels[i], count);
}

void Filter::SetCascade(FilterType type, double frequency, double sampleRate, int order) {
    count = std::clamp(order, 1, static_cast<int>(sections.size()));
    for (int i = 0; i < count; ++i) {
        const double q = 0.5 / std::sin((2 * i + 1) * std::numbers::pi / (4 * count));
        sections[i].Set(type, 0, frequency, sampleRate, q);
    }
}

void Filter::SetLowPass(double frequency, double sampleRate, int order) {
    if (order > 0) return SetCascade(LowPass, frequency, sampleRate, order);
    sections[0].Set(LowPass6, 0, frequency, sampleRate, 0);
    count = 1;
}

void Filter::SetHighPass(double frequency, double sampleRate, int order) {
    if (order > 0) return SetCascade(HighPass, frequency, sampleRate, order);
    sections[0].Set(HighPass6, 0, frequency, sampleRate, 0);
    count = 1;
}

}  // namespace ZAudioFilters
