#include <png.h>
#include <sys/resource.h>

#include "core/files/resource_package.h"
#include "core/streams/memory_stream.h"
#include "tests/gui/raster/coverage.h"
#include "tests/support/thrown.h"

namespace {

using Bytes = std::vector<uint8_t>;

void WriteBytes(png_structp png, png_bytep data, size_t size) {
    auto& bytes = *static_cast<Bytes*>(png_get_io_ptr(png));
    bytes.insert(bytes.end(), data, data + size);
}

struct PNGKind {
    const char* name;
    int colorType;
    int depth;
    bool hasTransparency = false;
    bool interlaced = false;
};

// 9 x 3 pixels of one value in each channel.
Bytes WritePNG(const PNGKind& kind, int value) {
    Bytes bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(png, &bytes, WriteBytes, nullptr);
    png_set_IHDR(png, info, 9, 3, kind.depth, kind.colorType, kind.interlaced, 0, 0);
    const png_color palette[] = {{1, 2, 3}, {10, 20, 30}};
    png_byte alphas[] = {7, 40};
    png_color_16 transparent{};
    transparent.gray = transparent.red = transparent.green = transparent.blue =
        static_cast<png_uint_16>(value);
    if (kind.colorType == PNG_COLOR_TYPE_PALETTE) png_set_PLTE(png, info, palette, 2);
    if (kind.hasTransparency) png_set_tRNS(png, info, alphas, 2, &transparent);
    png_write_info(png, info);

    const size_t rowSize = png_get_rowbytes(png, info);
    Bytes row(rowSize);
    for (size_t i = 0; i < rowSize; ++i) {
        if (kind.depth == 16)
            row[i] = static_cast<uint8_t>(i & 1 ? value : value >> 8);
        else
            for (int shift = 0; shift < 8; shift += kind.depth)
                row[i] |= static_cast<uint8_t>(value << shift);
    }
    png_bytep rows[] = {row.data(), row.data(), row.data()};
    png_write_image(png, rows);
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return bytes;
}

ZBitmap LoadPNG(const Bytes& bytes) {
    ZMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
    ZBitmap bitmap;
    bitmap.LoadPNG(stream);
    return bitmap;
}

ZColor GetPixel(const ZBitmap& bitmap, int x, int y) {
    return bitmap.IsIndexed() ? bitmap.Colors()[bitmap.IndexRow(y)[x]] : bitmap.Row(y)[x];
}

TEST(PNG, LoadsEveryKind) {
    const struct {
        PNGKind kind;
        int value;
        bool isIndexed;
        ZColor color;
    } cases[] = {
        {{"RGB", PNG_COLOR_TYPE_RGB, 8}, 50, false, ZColor(50, 50, 50)},
        {{"RGB with a transparent colour", PNG_COLOR_TYPE_RGB, 8, true}, 50, false, ZColor(50, 50, 50, 0)},
        {{"RGB, 16 bits, interlaced", PNG_COLOR_TYPE_RGB, 16, false, true},
         50 * 257,
         false,
         ZColor(50, 50, 50)},
        {{"RGBA", PNG_COLOR_TYPE_RGB_ALPHA, 8}, 50, false, ZColor(50, 50, 50, 50)},
        {{"RGBA, 16 bits", PNG_COLOR_TYPE_RGB_ALPHA, 16}, 50 * 257, false, ZColor(50, 50, 50, 50)},
        {{"palette", PNG_COLOR_TYPE_PALETTE, 8}, 1, true, ZColor(10, 20, 30)},
        {{"palette, 1 bit, transparent", PNG_COLOR_TYPE_PALETTE, 1, true}, 1, true, ZColor(10, 20, 30, 40)},
        {{"palette, 4 bits, interlaced", PNG_COLOR_TYPE_PALETTE, 4, false, true},
         1,
         true,
         ZColor(10, 20, 30)},
        {{"grey", PNG_COLOR_TYPE_GRAY, 8}, 50, true, ZColor(50, 50, 50)},
        {{"grey, 1 bit", PNG_COLOR_TYPE_GRAY, 1}, 1, true, ZColor(255, 255, 255)},
        {{"grey, 2 bits", PNG_COLOR_TYPE_GRAY, 2}, 1, true, ZColor(85, 85, 85)},
        {{"grey, 16 bits", PNG_COLOR_TYPE_GRAY, 16}, 50 * 257, true, ZColor(50, 50, 50)},
        {{"grey, 1 bit, transparent", PNG_COLOR_TYPE_GRAY, 1, true}, 1, false, ZColor(255, 255, 255, 0)},
        {{"grey with alpha", PNG_COLOR_TYPE_GRAY_ALPHA, 8}, 50, false, ZColor(50, 50, 50, 50)},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.kind.name);
        const ZBitmap bitmap = LoadPNG(WritePNG(test.kind, test.value));
        ASSERT_EQ(bitmap.Width(), 9);
        ASSERT_EQ(bitmap.Height(), 3);
        EXPECT_EQ(bitmap.IsIndexed(), test.isIndexed);
        EXPECT_EQ(GetPixel(bitmap, 0, 0), test.color);
        EXPECT_EQ(GetPixel(bitmap, 8, 2), test.color);
    }
}

TEST(PNG, SavesWhatItLoads) {
    ZBitmap colors(2, 2);
    colors.Row(0)[0] = ZColor(1, 2, 3, 4);
    colors.Row(1)[1] = ZColor(5, 6, 7);
    ZBitmap::Palette palette;
    palette[200] = ZColor(9, 8, 7, 254);
    ZBitmap indexed;
    indexed.SetSizeIndexed(2, 2, palette);
    indexed.IndexRow(1)[0] = 200;
    for (const ZBitmap* bitmap : {&colors, &indexed}) {
        ZMemoryStream stream;
        bitmap->SavePNG(stream);
        stream.Seek(0, ZSeekOrigin::Start);
        ZBitmap loaded;
        loaded.LoadPNG(stream);
        ASSERT_EQ(loaded.IsIndexed(), bitmap->IsIndexed());
        EXPECT_EQ(loaded.Colors(), bitmap->Colors());
        for (int y = 0; y < 2; ++y)
            for (int x = 0; x < 2; ++x) EXPECT_EQ(GetPixel(loaded, x, y), GetPixel(*bitmap, x, y));
    }
}

TEST(PNG, ReportsFailures) {
    const Bytes whole = WritePNG({"", PNG_COLOR_TYPE_RGB, 8}, 50);
    for (const size_t size : {size_t{0}, size_t{20}, whole.size() - 20})
        EXPECT_EQ(ThrownMessage([&] {
                      LoadPNG({whole.begin(), whole.begin() + size});
                  }),
                  "Error loading a PNG file.");

    ZMemoryStream stream;
    EXPECT_EQ(ThrownMessage([&] { ZBitmap().SavePNG(stream); }), "Empty image cannot be saved to PNG.");
    EXPECT_EQ(stream.GetSize(), 0);
    ZStream closed;
    EXPECT_EQ(ThrownMessage([&] { ZBitmap(1, 1).SavePNG(closed); }),
              "Service \"write to stream\" is not implemented.")
        << "the stream's own reason";
}

// Header fields, then everything behind the header.
struct TGA {
    int type = 2;
    int width = 1;
    int height = 1;
    int depth = 32;
    int descriptor = 0x20;
    Bytes contents{};
    int paletteSize = 0;
    int paletteBits = 0;
    int commentSize = 0;

    Bytes Write() const {
        Bytes bytes(18);
        const auto set16 = [&](int offset, int value) {
            bytes[offset] = static_cast<uint8_t>(value);
            bytes[offset + 1] = static_cast<uint8_t>(value >> 8);
        };
        bytes[0] = static_cast<uint8_t>(commentSize);
        bytes[1] = paletteBits > 0;
        bytes[2] = static_cast<uint8_t>(type);
        set16(5, paletteSize);
        bytes[7] = static_cast<uint8_t>(paletteBits);
        set16(12, width);
        set16(14, height);
        bytes[16] = static_cast<uint8_t>(depth);
        bytes[17] = static_cast<uint8_t>(descriptor);
        bytes.resize(18 + commentSize, 99);
        bytes.insert(bytes.end(), contents.begin(), contents.end());
        return bytes;
    }
};

std::vector<ZColor> LoadTGA(const TGA& file) {
    const Bytes bytes = file.Write();
    ZMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
    ZBitmap bitmap;
    bitmap.LoadTGA(stream);
    std::vector<ZColor> pixels;
    for (int y = 0; y < bitmap.Height(); ++y)
        for (int x = 0; x < bitmap.Width(); ++x) pixels.push_back(GetPixel(bitmap, x, y));
    return pixels;
}

TEST(TGA, LoadsEveryKind) {
    const ZColor red(255, 0, 0), blue(0, 0, 255), clear(1, 2, 3, 4);
    const struct {
        TGA file;
        std::vector<ZColor> pixels;
    } cases[] = {
        {{.height = 2, .contents = {0, 0, 255, 255, 3, 2, 1, 4}}, {red, clear}},
        {{.height = 2, .descriptor = 8, .contents = {0, 0, 255, 255, 3, 2, 1, 4}}, {clear, red}},
        {{.depth = 24, .contents = {0, 0, 255}, .commentSize = 200}, {red}},
        {{.width = 2, .depth = 16, .contents = {0x00, 0x80, 0xFF, 0x7F}},
         {ZColor(0, 0, 0, 128), ZColor(248, 248, 248, 0)}},
        {{.type = 3, .depth = 8, .contents = {7}}, {ZColor(7, 7, 7)}},
        // A run, two single pixels, and a run that would go on behind the picture.
        {{.type = 10,
          .width = 6,
          .depth = 24,
          .contents = {0x82, 0, 0, 255, 1, 255, 0, 0, 0, 0, 255, 0xFF, 255, 0, 0}},
         {red, red, red, blue, red, blue}},
        {{.type = 9,
          .width = 3,
          .contents = {255, 0, 0, 0, 0, 255, 0x81, 1, 0, 0},
          .paletteSize = 2,
          .paletteBits = 24},
         {red, red, blue}},
        {{.type = 1, .width = 2, .contents = {3, 2, 1, 4, 0, 0}, .paletteSize = 1, .paletteBits = 32},
         {clear, clear}},
        {{.width = 0, .depth = 0}, {}},
    };
    for (int i = 0; const auto& test : cases) EXPECT_EQ(LoadTGA(test.file), test.pixels) << "case " << i++;
}

TEST(TGA, ReportsFailures) {
    const struct {
        TGA file;
        const char* message;
    } cases[] = {
        {{.width = 2, .contents = {1, 2, 3, 4}}, "Could not read required data from stream."},
        {{.type = 10, .width = 200, .contents = {0x80, 1, 2, 3, 4}},
         "Could not read required data from stream."},
        {{.width = 32767, .height = 32767}, "Could not create system bitmap with direct access."},
        {{.depth = 12}, "Invalid file contents. Invalid TGA header."},
        {{.paletteSize = 257, .paletteBits = 24}, "Invalid file contents. Invalid TGA header."},
        {{.paletteSize = 1, .paletteBits = 16}, "Invalid file contents. Invalid TGA header."},
    };
    for (const auto& test : cases) EXPECT_EQ(ThrownMessage([&] { LoadTGA(test.file); }), test.message);
    ZMemoryStream empty;
    EXPECT_EQ(ThrownMessage([&] { ZBitmap().LoadTGA(empty); }),
              "Invalid file contents. No TGA header present.");
}

TEST(TGA, AHeaderAloneTakesNoMemory) {
    const auto getPeakMegabytes = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss / 1024;
    };
    const auto before = getPeakMegabytes();
    for (const TGA& file :
         {TGA{.width = 8192, .height = 8192}, TGA{.type = 10, .width = 16384, .height = 16384}})
        EXPECT_NE(ThrownMessage([&] { LoadTGA(file); }), "");
    EXPECT_LT(getPeakMegabytes() - before, 50);
}

}  // namespace
