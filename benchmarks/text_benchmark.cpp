// What text costs when its glyphs have been drawn before. One item is a label.

#include <benchmark/benchmark.h>

#include "core/content/content.h"
#include "core/library_end.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/raster/font.h"

namespace {

constexpr const char* Labels[] = {"Threshold", "Attack",  "-12.5 dB", "Release",
                                  "440 Hz",    "Dry/Wet", "Mode",     "100 ms"};

void DrawLabels(benchmark::State& state, uint8_t reliefAlpha) {
    ZFont font;
    font.OpenDescriptor({.path = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"});
    font.SetSize(12, 0);
    ZBitmap target(800, 600);
    target.Fill(ZColor(40, 44, 52));
    ZDrawerToZBitmap drawer(target);
    drawer.reliefAlpha = reliefAlpha;
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i) {
            const int left = i % 10 * 80, top = i / 10 * 5;
            drawer.AlignedTextOut(font, {left, top, left + 79, top + 19}, Labels[i % std::size(Labels)],
                                  ZTextLayoutBits::Centre | ZTextLayoutBits::VerticalCentre,
                                  ZColor(230, 230, 230), ZColorOp::Alphablend);
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK_CAPTURE(DrawLabels, plain, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawLabels, relief, 100)->Unit(benchmark::kMillisecond);

void ScanSystemFonts(benchmark::State& state) {
    for (auto _ : state) {
        ZRunLibraryEnd();
        benchmark::DoNotOptimize(&ZFont::FindSystemFont("DejaVu Sans", true, false, true));
    }
}
BENCHMARK(ScanSystemFonts)->Unit(benchmark::kMillisecond);

}  // namespace
