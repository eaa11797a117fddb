// What drawing costs. Where pixman and cairo are installed, they draw the same pictures for comparison.

#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

#include "gui/raster/bitmap.h"

#ifdef WITH_PEERS
#include <cairo.h>
#include <pixman.h>
#endif

namespace {

constexpr int width = 800, height = 600;
constexpr ZRect whole{0, 0, width - 1, height - 1};

// Every pixel half transparent, so that no renderer can take a short cut.
ZBitmap Picture(int pictureWidth, int pictureHeight) {
    ZBitmap picture(pictureWidth, pictureHeight);
    for (int i = 0; ZColor & pixel : picture.Colors()) {
        pixel = ZColor(i & 127, i >> 4 & 127, i >> 8 & 127, 128);
        ++i;
    }
    return picture;
}

template <typename Draw>
void Run(benchmark::State& state, Draw draw) {
    for (auto _ : state) {
        draw();
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * int64_t{width} * height);
}

void CopyMemcpy(benchmark::State& state) {
    const ZBitmap source = Picture(width, height);
    ZBitmap target(width, height);
    Run(state, [&] { std::memcpy(target.Row(0), source.Row(0), sizeof(ZColor) * width * height); });
}
BENCHMARK(CopyMemcpy);

void CopyOurs(benchmark::State& state) {
    const ZBitmap source = Picture(width, height);
    ZBitmap target(width, height);
    Run(state, [&] { target.BitBlt<ZColorOp::Copy>(whole, source, 0, 0, 255); });
}
BENCHMARK(CopyOurs);

void FillOurs(benchmark::State& state) {
    ZBitmap target(width, height);
    Run(state, [&] { target.FillRectDirect(whole, ZColor(1, 2, 3)); });
}
BENCHMARK(FillOurs);

void BlendOurs(benchmark::State& state) {
    const ZBitmap source = Picture(width, height);
    ZBitmap target(width, height);
    Run(state, [&] { target.BitBlt<ZColorOp::Alphablend>(whole, source, 0, 0, 255); });
}
BENCHMARK(BlendOurs);

void FillBlendOurs(benchmark::State& state) {
    ZBitmap target(width, height);
    Run(state, [&] { target.FillRect<ZColorOp::Alphablend>(whole, ZColor(1, 2, 3, 128)); });
}
BENCHMARK(FillBlendOurs);

void StretchOurs(benchmark::State& state) {
    const ZBitmap source = Picture(300, 200);
    ZBitmap target(width, height);
    Run(state, [&] { target.StretchBlt<ZColorOp::Alphablend>(whole, source, 0, 0, 299, 199, 255); });
}
BENCHMARK(StretchOurs);

// A fan of lines in all directions.
template <typename Line>
void Fan(Line line) {
    for (int x = 0; x < width; x += 8) line(x, 0, width - 1 - x, height - 1);
    for (int y = 0; y < height; y += 8) line(0, y, width - 1, height - 1 - y);
}

void LinesOurs(benchmark::State& state) {
    ZBitmap target(width, height);
    Run(state, [&] {
        Fan([&](int x0, int y0, int x1, int y1) {
            target.DrawLine<ZColorOp::Alphablend>({x0, y0}, {x1, y1}, ZColor(200, 100, 50));
        });
    });
}
BENCHMARK(LinesOurs);

#ifdef WITH_PEERS

pixman_image_t* Image(ZBitmap& bitmap, pixman_format_code_t format) {
    return pixman_image_create_bits(format, bitmap.Width(), bitmap.Height(),
                                    reinterpret_cast<uint32_t*>(bitmap.Row(0)), bitmap.Width() * 4);
}

void Composite(benchmark::State& state, ZBitmap source, bool stretched) {
    ZBitmap target(width, height);
    pixman_image_t* const from = Image(source, PIXMAN_a8r8g8b8);
    pixman_image_t* const to = Image(target, PIXMAN_x8r8g8b8);
    if (stretched) {
        pixman_transform_t scale;
        pixman_transform_init_scale(&scale, pixman_double_to_fixed(double(source.Width()) / width),
                                    pixman_double_to_fixed(double(source.Height()) / height));
        pixman_image_set_transform(from, &scale);
        pixman_image_set_filter(from, PIXMAN_FILTER_BILINEAR, nullptr, 0);
        pixman_image_set_repeat(from, PIXMAN_REPEAT_PAD);
    }
    Run(state, [&] {
        pixman_image_composite32(PIXMAN_OP_OVER, from, nullptr, to, 0, 0, 0, 0, 0, 0, width, height);
    });
    pixman_image_unref(from);
    pixman_image_unref(to);
}

void BlendPixman(benchmark::State& state) {
    Composite(state, Picture(width, height), false);
}
BENCHMARK(BlendPixman);

void StretchPixman(benchmark::State& state) {
    Composite(state, Picture(300, 200), true);
}
BENCHMARK(StretchPixman);

void FillBlendPixman(benchmark::State& state) {
    ZBitmap target(width, height);
    pixman_image_t* const to = Image(target, PIXMAN_x8r8g8b8);
    const pixman_color_t color{0x8000, 0x4000, 0x2000, 0x8000};
    const pixman_rectangle16_t rect{0, 0, width, height};
    Run(state, [&] { pixman_image_fill_rectangles(PIXMAN_OP_OVER, to, &color, 1, &rect); });
    pixman_image_unref(to);
}
BENCHMARK(FillBlendPixman);

void LinesCairo(benchmark::State& state) {
    ZBitmap target(width, height);
    cairo_surface_t* const surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(target.Row(0)), CAIRO_FORMAT_RGB24, width, height, width * 4);
    cairo_t* const cairo = cairo_create(surface);
    cairo_set_source_rgb(cairo, 0.8, 0.4, 0.2);
    cairo_set_line_width(cairo, 1);
    Run(state, [&] {
        Fan([&](int x0, int y0, int x1, int y1) {
            cairo_move_to(cairo, x0 + 0.5, y0 + 0.5);
            cairo_line_to(cairo, x1 + 0.5, y1 + 0.5);
            cairo_stroke(cairo);
        });
    });
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
BENCHMARK(LinesCairo);

#endif

}  // namespace
