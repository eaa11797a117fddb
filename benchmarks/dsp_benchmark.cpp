#include <fftw3.h>

#include <vector>

#include "benchmarks/unit.h"
#include "dsp/filters.h"
#include "dsp/spectrum/fft.h"
#include "dsp/spectrum/smoothing_filter.h"
#include "dsp/upsampler.h"

namespace {

std::vector<float> MakeBlock(int count) {
    std::vector<float> block(count);
    for (int i = 0; i < count; ++i) block[i] = (i * 7919 % 1000) / 500.0f - 1;
    return block;
}

// ZRealFFT should take at most as long as a bare FFTW plan and one copy: a "ratio" of at most 1. Both run in
// turns, so that a busy machine slows them alike.
void ForwardFFT(benchmark::State& state) {
    const int size = int(state.range(0));
    std::vector<float> block = MakeBlock(size), copy = block, spectrum(size + 2);
    const auto bins = reinterpret_cast<fftwf_complex*>(spectrum.data());
    const fftwf_plan plan = fftwf_plan_dft_r2c_1d(size, block.data(), bins, FFTW_ESTIMATE);
    ZRealFFT fft;
    fft.SetSize(size);

    const int rounds = 1 + 100000 / size;
    double own = 0, bare = 0;
    for (auto _ : state) {
        double start = unit::ThreadSeconds();
        for (int i = 0; i < rounds; ++i) {
            std::copy_n(copy.data(), size, block.data());
            fft.Forward(block.data());
            benchmark::ClobberMemory();
        }
        own += unit::ThreadSeconds() - start;
        start = unit::ThreadSeconds();
        for (int i = 0; i < rounds; ++i) {
            std::copy_n(copy.data(), size, block.data());
            fftwf_execute(plan);
            benchmark::ClobberMemory();
            std::copy_n(spectrum.data(), size, block.data());
            benchmark::ClobberMemory();
        }
        bare += unit::ThreadSeconds() - start;
    }
    fftwf_destroy_plan(plan);
    state.counters["microseconds"] = own / (state.iterations() * rounds) * 1e6;
    state.counters["ratio"] = own / bare;
}
BENCHMARK(ForwardFFT)->RangeMultiplier(4)->Range(256, 65536);

// Filter sections in series, on two channels. Six should take at most 1.6 units.
void FilterSections(benchmark::State& state) {
    const int sectionCount = int(state.range(0));
    std::vector<ZAudioFilters::BiquadSection> sections(sectionCount);
    for (auto& section : sections) section.Set(ZAudioFilters::Peak, 3, 1000, unit::sampleRate, 1);
    std::vector<ZAudioFilters::SectionState> left(sectionCount), right(sectionCount);
    const std::vector<float> in = MakeBlock(unit::blockSize);
    std::vector<float> out(unit::blockSize);
    BenchmarkBlocks(state, [&] {
        for (auto* states : {&left, &right}) {
            ZAudioFilters::ProcessSections(sections.data(), states->data(), sectionCount, in.data(),
                                           out.data(), unit::blockSize);
            benchmark::DoNotOptimize(out.data());
        }
    });
}
BENCHMARK(FilterSections)->Arg(1)->Arg(2)->Arg(6)->Arg(10)->Arg(68);

// Two channels up and down again. Arguments: the factor, and whether in high quality.
void Upsampling(benchmark::State& state) {
    ZUpsampler upsamplers[2];
    for (ZUpsampler& upsampler : upsamplers) {
        upsampler.Configure(unit::sampleRate, int(state.range(0)), state.range(1) != 0, unit::blockSize);
    }
    std::vector<float> block = MakeBlock(unit::blockSize);
    BenchmarkBlocks(state, [&] {
        for (ZUpsampler& upsampler : upsamplers) {
            upsampler.Upsample(block.data(), unit::blockSize);
            upsampler.Downsample(block.data(), unit::blockSize, false);
        }
    });
}
BENCHMARK(Upsampling)->ArgsProduct({{2, 4, 16}, {0, 1}});

// One period of a waveform table. Argument: the radius.
void Smoothing(benchmark::State& state) {
    std::vector<float> table = MakeBlock(8192);
    ZSmoothingFilter filter;
    filter.SetRadius(double(state.range(0)));
    for (auto _ : state) filter.ProcessCircular(table.data(), table.data(), 8192, true);
}
BENCHMARK(Smoothing)->Arg(1)->Arg(30)->Arg(1000);

}  // namespace
