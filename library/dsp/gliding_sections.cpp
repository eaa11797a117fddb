#include "dsp/gliding_sections.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZAudioFilters {

namespace {

// The length of a glide: short enough to follow any slider, long enough that a jump does not click.
constexpr double Seconds = 0.003;
// The coefficients are interpolated linearly over at most this many samples.
constexpr int PieceSize = 32;
// After this many samples with constant coefficients, the latest inputs and outputs are a valid state again.
constexpr int Settling = 2;

bool IsSilent(const SectionState& state) {
    constexpr double heard = 1e-6;
    return std::max({std::abs(state.x1), std::abs(state.x2), std::abs(state.y1), std::abs(state.y2)}) < heard;
}

}  // namespace

Glide::Tuning Glide::Tuning::Get(const BiquadSection& section) {
    const double b0 = section.b0, b1 = section.b1, b2 = section.b2, na1 = section.na1, na2 = section.na2;
    const double atZero = 1 - na1 - na2, atHalfRate = 1 + na1 - na2;
    const double speed = std::sqrt(atZero / atHalfRate);
    return {speed, 2 * (1 + na2) / (speed * atHalfRate), (b0 + b1 + b2) / atZero, (b0 - b2) / (1 + na2),
            (b0 - b1 + b2) / atHalfRate};
}

// Interpolates geometrically, in equal steps of decibels and octaves: if one section raises what another one
// lowers, they cancel each other during the whole glide.
Glide::Tuning Glide::Tuning::Approach(const Tuning& target, double part) const {
    const auto approach = [&](double Tuning::*value) {
        const double from = this->*value, to = target.*value;
        if (!(from * to > 0)) return to;
        const double ratio = to / from;
        const bool isNear = std::abs(ratio - 1) < 0.3;
        return from * (isNear ? 1 + part * (ratio - 1) : std::pow(ratio, part));
    };
    return {approach(&Tuning::speed), approach(&Tuning::damping), approach(&Tuning::low),
            approach(&Tuning::centre), approach(&Tuning::high)};
}

// The output is high · x + r. The ringing r and its slope s follow, by the trapezoidal rule:
// r' = −speed · s,  s' = speed · (r − (low − high) · x − damping · s) − push · x'
// Any linear interpolation between two such loops is as stable as they are.
Glide::Loop Glide::Tuning::GetLoop() const {
    const double share = 2 / (1 + speed * (speed + damping)), turn = speed * share;
    const double numbers[] = {high, low - high, GetPush(), turn, speed * turn, share - 1};
    Loop loop;
    std::ranges::transform(numbers, loop.begin(), [](double number) { return Pair{number, number}; });
    return loop;
}

bool Glide::Follow(const BiquadSection& next, SectionState* const* states, int channelCount) {
    if (next.SoundsLike(section)) return true;
    const BiquadSection former = std::exchange(section, next);
    const bool wasMoving = std::exchange(rest, 0) > 0;
    // A first-order filter can always go on with its memory, and a very different section starts anew.
    const bool isFirstOrder = next.type == LowPass6 || next.type == HighPass6 || next.type == AllPass6;
    if (isFirstOrder || former.sampleRate != next.sampleRate || !next.CanContinue(former.type, former.cosW))
        return false;
    if (!wasMoving) {
        if (std::all_of(states, states + channelCount,
                        [](const SectionState* state) { return IsSilent(*state); }))
            return false;
        present = Tuning::Get(former);
        for (int i = 0; i < channelCount; ++i) Begin(former, *states[i]);
    }
    // After a jump upwards the glide is short, because the ringing would be heard sweeping up.
    const bool leapsUp = next.frequency > 2 * former.frequency;
    rest = (leapsUp ? PieceSize : static_cast<int>(Seconds * next.sampleRate)) + Settling;
    return true;
}

void Glide::Begin(const BiquadSection& former, SectionState& state) {
    // What the memory adds to the next output, and what it adds directly to the one after that.
    const double sound =
        former.b1 * state.x1 + former.na1 * state.y1 + former.b2 * state.x2 + former.na2 * state.y2;
    const double later = former.b2 * state.x1 + former.na2 * state.y1;
    const double scale = 2 / (1 + former.na1 - former.na2);
    state.ringing = scale * (sound - later);
    state.slope =
        ((1 + present.speed * present.damping) * state.ringing - 2 * scale * sound) / present.speed -
        present.GetPush() * state.x1;
}

void Glide::Process(SectionState* const* states, float* const* channels, int channelCount, int count) {
    const Tuning target = Tuning::Get(section);
    int start = 0;
    while (rest > 0 && start < count) {
        const int way = rest - Settling;
        // Between very different tunings a linear interpolation does not give a filter between the two, so
        // the steps are shorter.
        const double leap = target.damping / present.damping;
        const int longest = 0.5 < leap && leap < 2 ? PieceSize : PieceSize / 4;
        const int length = std::min({count - start, longest, way > 0 ? way : rest});
        const Tuning next =
            length < way ? present.Approach(target, static_cast<double>(length) / way) : target;
        // While the frequency rises, the slope is scaled down, so that the ringing does not get steeper.
        const double slowing =
            next.speed > present.speed ? std::pow(present.speed / next.speed, 1.0 / length) : 1;
        const Loop from = present.GetLoop(), to = next.GetLoop();
        for (int i = 0; i < channelCount; i += 2) {
            const int other = std::min(i + 1, channelCount - 1);
            Run(from, to, slowing, {states[i], states[other]}, {channels[i] + start, channels[other] + start},
                length);
        }
        present = next;
        start += length;
        rest -= length;
    }
    for (int i = 0; i < channelCount && start < count; ++i)
        ProcessSections(&section, states[i], 1, channels[i] + start, channels[i] + start, count - start);
}

void Glide::Run(const Loop& from, const Loop& to, double slowing, std::array<SectionState*, 2> states,
                std::array<float*, 2> samples, int count) const {
    const auto load = [&](double SectionState::*value) { return Pair{states[0]->*value, states[1]->*value}; };
    Pair ringing = load(&SectionState::ringing), slope = load(&SectionState::slope);
    Pair x1 = load(&SectionState::x1), x2 = x1, y1 = load(&SectionState::y1), y2 = y1;
    Loop loop = from, steps;
    std::ranges::transform(from, to, steps.begin(), [=](Pair a, Pair b) { return (b - a) / count; });
    const Pair rise = steps[0];
    for (int i = 0; i < count; ++i) {
        for (size_t k = 0; k < loop.size(); ++k) loop[k] += steps[k];
        const auto& [high, low, push, turn, fall, keep] = loop;
        const Pair x{samples[0][i], samples[1][i]};
        // The output high · x + r stays continuous although `high` changes: the ringing makes up for it.
        const Pair before = ringing - rise * x1, excess = ringing - (rise * x1 + low * x);
        const Pair pushed = slope - push * (x - x1);
        ringing = (before - fall * excess) - turn * pushed;
        slope = slowing * turn * excess + slowing * keep * pushed;
        const Pair y = high * x + 0.5 * (before + ringing) + ZAntiDenormal;
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
        for (int lane = 0; lane < 2; ++lane) samples[lane][i] = static_cast<float>(y[lane]);
    }
    for (int lane = 0; lane < 2; ++lane) {
        SectionState& state = *states[lane];
        state = {x1[lane],     x2[lane],     y1[lane],      y2[lane],
                 section.type, section.cosW, ringing[lane], slope[lane]};
        // The filter would keep NaN or infinity for ever.
        if (!std::isfinite(state.ringing + state.slope)) state.Free();
    }
}

}  // namespace ZAudioFilters
