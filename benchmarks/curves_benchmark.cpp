// Drawn curves and shape tables, read block by block. The column "speedup" says how much faster that is than
// one value at a time.

#include "benchmarks/unit.h"
#include "dsp/curves/envelope_computer.h"
#include "dsp/curves/signal_generator.h"

namespace {

using Values = std::array<float, unit::blockSize>;

template <typename ReadBlock, typename ReadValue>
void Compare(benchmark::State& state, ReadBlock readBlock, ReadValue readValue) {
    const auto inBlocks = [&] {
        for (int channel = 0; channel < 2; ++channel) {
            Values values;
            readBlock(values);
            benchmark::DoNotOptimize(values.data());
            benchmark::ClobberMemory();
        }
    };
    const auto oneByOne = [&] {
        for (int channel = 0; channel < 2; ++channel) {
            Values values;
            for (int i = 0; i < unit::blockSize; ++i) values[i] = readValue(i);
            benchmark::DoNotOptimize(values.data());
            benchmark::ClobberMemory();
        }
    };
    const auto measure = [](const auto& read) {
        const double start = unit::ThreadSeconds();
        for (int i = 0; i < 5000; ++i) read();
        return unit::ThreadSeconds() - start;
    };
    BenchmarkBlocks(state, inBlocks);
    double single = 1e9, block = 1e9;
    for (int round = 0; round < 5; ++round) {
        single = std::min(single, measure(oneByOne));
        block = std::min(block, measure(inBlocks));
    }
    state.counters["speedup"] = single / block;
}

void DrawnCurve(benchmark::State& state, ZControlPointType type) {
    ZEnvelope envelope;
    for (int i = 0; i <= 8; ++i)
        envelope.points.Add({.x = i / 8.0, .y = (i * 5 % 8) / 8.0, .cx = 0.3, .c = 0.4, .Type = type});
    ZEnvelopeComputer computer(envelope);
    constexpr double step = 1.0 / unit::blockSize;
    Compare(
        state,
        [&](Values& values) {
            computer.Rewind(0);
            computer.Render(values.data(), 0, step, unit::blockSize);
        },
        [&](int i) {
            if (i == 0) computer.Rewind(0);
            return static_cast<float>(computer.GetValue(i * step));
        });
}
BENCHMARK_CAPTURE(DrawnCurve, Mode1, ZControlPointType::Mode1);
BENCHMARK_CAPTURE(DrawnCurve, Mode2, ZControlPointType::Mode2);
BENCHMARK_CAPTURE(DrawnCurve, Mode3, ZControlPointType::Mode3);
BENCHMARK_CAPTURE(DrawnCurve, Free1, ZControlPointType::Free1);
BENCHMARK_CAPTURE(DrawnCurve, Smooth2, ZControlPointType::Smooth2);
BENCHMARK_CAPTURE(DrawnCurve, Stairs, ZControlPointType::Stairs);
BENCHMARK_CAPTURE(DrawnCurve, Pulses, ZControlPointType::Pulses);

void ShapeTable(benchmark::State& state) {
    const ZSignalGenerator generator;
    const double increment = 440.0 / unit::sampleRate;
    double phase = 0;
    Compare(
        state, [&](Values& values) { generator.Render(values.data(), 0.1, increment, unit::blockSize); },
        [&](int i) {
            phase = i == 0 ? 0.1 : phase + increment;
            return generator.GetValueAt(phase);
        });
}
BENCHMARK(ShapeTable);

}  // namespace
