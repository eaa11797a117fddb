#include "plugin/modulators/lfo_randomizer.h"

namespace {

constexpr double BeatsPerSecond = 2;

double GetRandomLevel(int64_t index) {
    constexpr uint64_t factor = (uint64_t{2140155013} << 32) + 37214013;
    const uint64_t product = static_cast<uint64_t>(index) * factor;
    const uint64_t mixed = product ^ (product >> 18);
    return static_cast<double>(((mixed >> 19) ^ product) & 0xFFFF) / 0xFFFF;
}

}  // namespace

ZLFORandomizer::ZLFORandomizer() {
    AddModulation("Randomizer", 10);
    speed.SetFloat("Randomizer speed", "Speed", {}, -10, 10, 0, {}, &ZParameterTextPercents);
    smoothness.SetFloat("Randomizer smoothness", "Smoothness", {}, 0, 1, 1, {}, &ZParameterTextPercents);
    Add(speed, 10);
    Add(smoothness, 10);
    // Hosts know the randomizer's phase and interval size by names that begin with "Envelope".
    AddProjection("Envelope", 10);
}

void ZLFORandomizer::Prepare(double rate) {
    ZLFOSource::Prepare(rate);
    clock = 0;
}

double ZLFORandomizer::AdvanceClock(const ZModulatorInput& input) {
    if (input.time.position >= 0) return input.time.position;
    const double now = clock;
    clock += BeatsPerSecond * input.count / sampleRate;
    return now;
}

double ZLFORandomizer::Process(const ZModulatorInput& input, bool) {
    const double at = AdvanceClock(input) * std::exp2(speed.value);
    const auto index = static_cast<int64_t>(at);
    const double way = at - static_cast<double>(index);
    const double before = GetRandomLevel(index), start = GetRandomLevel(index + 1);
    const double end = GetRandomLevel(index + 2), after = GetRandomLevel(index + 3);

    const double a = (end - before) / 2;
    const double b = before + 2 * end - (5 * start + after) / 2;
    const double c = (3 * (start - end) - before + after) / 2;
    const double curve = start + way * (a + way * (b + way * c));
    const double line = start + way * (end - start);
    return std::max(line + smoothness.value * (curve - line), 0.0);
}
