// What rich text costs when its glyphs have been drawn before, and that measuring and drawing allocate
// nothing.

#include <benchmark/benchmark.h>

#include "gui/raster/drawer_to_bitmap.h"
#include "gui/raster/font.h"
#include "gui/richtext/stml.h"
#include "tests/support/allocations.h"

namespace {

class Page : public ZDrawerToZBitmap {
public:
    Page() : ZDrawerToZBitmap(pixels) {
        font.OpenDescriptor({.path = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"});
        font.SetSize(12, 0);
        icon.Fill(ZColor(230, 230, 230, 128));
    }

    ZFont* GetFont(int) override { return &font; }
    ZBitmap* GetIcon(ZStdIcon) override { return &icon; }
    ZColor GetStateColor(ZStdColor) override { return ZColor(230, 230, 230); }
    int GetOpacity() override { return 255; }
    int ScaleX(int size) override { return size; }
    int ScaleY(int size) override { return size; }

    void Show(const ZSTML& document) {
        const int height = document.ComputeHeightForWidth(*this, GetWidth());
        document.Paint(*this, {0, 0, GetWidth() - 1, height - 1});
    }

private:
    ZBitmap pixels{500, 700};
    ZBitmap icon{12, 12};
    ZFont font;
};

void HelpPage(benchmark::State& state) {
    ZSTML document;
    for (int i = 0; i < 10; ++i)
        document.SetText(
            "<p invert=1><l2>Threshold</l2></p><li><b><cred>Threshold</cred></b> is the level above which "
            "the "
            "signal is turned down. Drag with the <i>left button</i> <img icon=left> to change it, or click "
            "twice "
            "to type a value.</li><hline>");
    Page page;
    page.Show(document);
    size_t allocations = 0;
    for (auto _ : state) {
        const size_t before = AllocationCount();
        page.Show(document);
        allocations += AllocationCount() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocations);
    if (allocations != 0) state.SkipWithError("measuring or drawing has allocated");
}
BENCHMARK(HelpPage)->Unit(benchmark::kMicrosecond);

// The markup of a display such as the tuner's is parsed again at every change.
void ChangingDisplay(benchmark::State& state) {
    Page page;
    for (auto _ : state) {
        ZSTML document;
        document.SetText(
            "<tr><td width=30%><center><l4>A#4<td><center>466.16 Hz, +12 cents"
            "<indicator width=100% height=20 min=-50 max=50 value=12 color=8ADBA4></tr>");
        page.Show(document);
    }
}
BENCHMARK(ChangingDisplay)->Unit(benchmark::kMicrosecond);

}  // namespace
