#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <ctime>

#include "tests/support/allocations.h"

// Timings are given in units, so that they hold on any machine: one unit is what one plain second-order
// filter section takes for the same stereo audio at 48 kHz in blocks of 512. It is measured beside each
// benchmark.
namespace unit {

constexpr int sampleRate = 48000;
constexpr int blockSize = 512;
constexpr double secondsPerBlock = double(blockSize) / sampleRate;

using Block = std::array<double, blockSize>;

struct Section {
    double b0 = 0.2, b1 = 0.4, b2 = 0.2, a1 = -0.5, a2 = 0.3;
    double z1 = 0, z2 = 0;

    __attribute__((noinline, optimize("no-tree-vectorize", "no-tree-slp-vectorize"))) void Process(
        const Block& in, Block& out) {
        // A copy stays in registers. The members would go through memory, since `out` might overlap them.
        Section s = *this;
        for (int i = 0; i < blockSize; ++i) {
            const double x = in[i];
            const double y = s.b0 * x + s.z1;
            s.z1 = s.b1 * x - s.a1 * y + s.z2;
            s.z2 = s.b2 * x - s.a2 * y;
            out[i] = y;
        }
        *this = s;
    }
};

// How long this thread has been computing. Waiting for its turn on a busy machine does not count.
inline double ThreadSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

// The time in seconds that one unit takes now, for one second of audio.
inline double Measure() {
    Block in, out;
    for (int i = 0; i < blockSize; ++i) in[i] = (i * 7919 % 1000) / 500.0 - 1;

    Section left, right;
    std::array<double, 25> times;
    for (double& time : times) {
        constexpr int blocks = 64;
        const double start = ThreadSeconds();
        for (int block = 0; block < blocks; ++block) {
            left.Process(in, out);
            benchmark::DoNotOptimize(out.data());
            right.Process(in, out);
            benchmark::DoNotOptimize(out.data());
        }
        time = (ThreadSeconds() - start) / (blocks * secondsPerBlock);
    }
    const auto middle = times.begin() + times.size() / 2;
    std::nth_element(times.begin(), middle, times.end());
    return *middle;
}

}  // namespace unit

// Shows in the column "units" what one second of audio took.
inline void ReportUnits(benchmark::State& state, double secondsPerAudioSecond) {
    state.counters["units"] = secondsPerAudioSecond / unit::Measure();
}

// The loop of a benchmark whose `process` handles one block of stereo audio. It also counts what the blocks
// allocate, which must be nothing.
template <class Function>
void BenchmarkBlocks(benchmark::State& state, Function&& process) {
    process();
    const size_t allocations = AllocationCount();
    const double start = unit::ThreadSeconds();
    for (auto _ : state) process();
    const double seconds = unit::ThreadSeconds() - start;
    state.counters["allocations"] = double(AllocationCount() - allocations);
    ReportUnits(state, seconds / (state.iterations() * unit::secondsPerBlock));
}
