// The skin is loaded anew at every step of a size slider, which must take less than 30 ms, and textures are
// drawn for every control in every paint.

#include <benchmark/benchmark.h>

#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/textured_style.h"
#include "skin/packs.h"
#include "tests/support/allocations.h"

namespace {

void LoadSkin(benchmark::State& state) {
    ZTexturedStyle style(zstyle());
    ZXMLItem settings;
    for (const char* key : {"ResizeX", "ResizeY"})
        settings.SetDoubleAttribute(key, static_cast<double>(state.range(0)) / 100);
    for (auto _ : state) {
        style.LoadBuiltIn(settings);
        style.LoadDefinition();
    }
}
BENCHMARK(LoadSkin)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);

void DrawTexture(benchmark::State& state, const char* element, const char* name, int width, int height) {
    ZTexturedStyle style(zstyle());
    style.LoadDefinition();
    ZResourcePackage& pack = style.GetResources();
    const ZTexture texture(*pack.GetIndex().GetRequiredSubItem(element)->GetRequiredSubItem(name),
                           {pack, style.GetMainColors()});
    ZBitmap bitmap(width, height);
    ZDrawerToZBitmap drawer(bitmap);
    size_t allocations = 0;
    for (auto _ : state) {
        const size_t before = AllocationCount();
        texture.Draw(drawer, bitmap.GetArea(), ZDrawState::Enabled);
        allocations += AllocationCount() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocations);
}
BENCHMARK_CAPTURE(DrawTexture, window, "window", "image", 700, 500)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawTexture, panel, "panel", "image", 340, 200)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawTexture, button, "button", "image", 60, 22)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawTexture, slider, "tracker", "selector", 200, 20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawTexture, knob, "rotator", "image", 56, 72)->Unit(benchmark::kMicrosecond);

}  // namespace
