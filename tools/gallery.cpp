// Draws one picture for each family of shapes, to be looked at:
//
//     gallery FOLDER

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <numbers>
#include <utility>

#include "core/content/content.h"
#include "core/streams/memory_stream.h"
#include "gui/raster/alpha_mask.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/raster/font.h"

namespace {

using enum ZColorOp;
using Points = ZDrawer::Points;

const ZString fontFolder = "/usr/share/fonts/truetype/dejavu/";
constexpr ZColor paper(40, 44, 52), ink(230, 230, 230), accent(255, 170, 40), cool(80, 170, 255);

class Gallery {
public:
    Gallery() { sheet.Fill(paper); }

    void Operations();
    void Rectangles();
    void Blits();
    void Lines();
    void Circles();
    void Polygons();
    void Images();
    void Fonts();
    void Text();

    const ZBitmap& GetSheet() const { return sheet; }

private:
    // Shows a small picture with visible pixels.
    void Magnify(const ZBitmap& small, int left, int top, int factor);

    ZBitmap sheet{800, 600};
    ZDrawerToZBitmap drawer{sheet};
};

const struct {
    const char* name;
    void (Gallery::*draw)();
} pictures[] = {
    {"Operations", &Gallery::Operations},
    {"Rectangles", &Gallery::Rectangles},
    {"Blits", &Gallery::Blits},
    {"Lines", &Gallery::Lines},
    {"Circles", &Gallery::Circles},
    {"Polygons", &Gallery::Polygons},
    {"Images", &Gallery::Images},
    {"Fonts", &Gallery::Fonts},
    {"Text", &Gallery::Text},
};

void Gallery::Magnify(const ZBitmap& small, int left, int top, int factor) {
    for (int y = 0; y < small.Height(); ++y)
        for (int x = 0; x < small.Width(); ++x)
            sheet.FillRectDirect({left + x * factor, top + y * factor, left + (x + 1) * factor - 2,
                                  top + (y + 1) * factor - 2},
                                 small.Row(y)[x]);
}

// A ball with a soft edge on a transparent ground.
ZBitmap Ball(int size) {
    ZBitmap ball(size, size);
    const int middle = size / 2;
    for (int radius = middle - 1; radius > 0; --radius)
        ball.FillCircle<Overlay>({middle - (middle - radius) / 4, middle - (middle - radius) / 4}, radius,
                                 ZSetHSV(ink, {static_cast<uint8_t>(20 + radius), 200,
                                               static_cast<uint8_t>(255 - radius * 150 / middle)}));
    return ball;
}

// The corners lie on the two radii in turn.
Points Star(ZDrawer::Point centre, double outer, double inner, int corners) {
    Points points;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners, radius = i & 1 ? inner : outer;
        points.Add({centre.x + static_cast<int>(std::lround(radius * std::sin(angle))),
                    centre.y - static_cast<int>(std::lround(radius * std::cos(angle)))});
    }
    return points;
}

// Each cell: the background, a colour, a picture and a disc in one operation, from Alphablend to
// AddAndOverflow.
void Gallery::Operations() {
    const ZBitmap ball = Ball(80);
    for (int i = 0; i < 16; ++i) {
        const auto op = ZColorOp{i + 1};
        ZDrawer cell(drawer, i % 4 * 200 + 5, i / 4 * 150 + 5, 190, 140);
        for (int x = 0; x < 190; ++x)
            cell.FillRectangleGradient({x, 0, x, 139},
                                       ZSetHSV(ink, {static_cast<uint8_t>(x * 255 / 190), 160, 255}),
                                       ZColor(0, 0, 0), 2, Copy);
        cell.FillRectangle({5, 5, 60, 134}, ZColor(200, 120, 60, 200), op);
        cell.BitBlt({60, 30, 139, 109}, ball, 0, 0, 230, op);
        cell.FillCircle({155, 70}, 30, ZColor(120, 160, 220), op);
    }
}

void Gallery::Rectangles() {
    drawer.FillRectangleGradient({10, 10, 390, 190}, accent, cool, 1, Alphablend);
    drawer.FillRectangleGradient({410, 10, 790, 190}, accent, ZColor(255, 170, 40, 0), 2, Alphablend);
    for (int i = 0; i < 12; ++i) {
        drawer.Rectangle({10 + i * 6, 210 + i * 6, 190 - i * 6, 390 - i * 6}, ink, Alphablend);
        drawer.RoundRectangle({210 + i * 6, 210 + i * 6, 390 - i * 6, 390 - i * 6}, 40, ink, Alphablend);
    }
    drawer.FillRoundRectangle({410, 210, 590, 390}, 40, accent, Alphablend);
    drawer.FillRoundRectangle({610, 210, 790, 390}, 90, cool, Alphablend);
    drawer.FillRoundRectangle({10, 410, 390, 440}, 100, ZColor(255, 255, 255, 100), Alphablend);
    drawer.RoundRectangle({10, 410, 390, 440}, 100, ink, Alphablend);

    ZBitmap small(46, 17);
    small.Fill(paper);
    small.DrawRoundRect<Alphablend>({1, 1, 14, 15}, 5, ink);
    small.FillRoundRect<Alphablend>({16, 1, 29, 15}, 5, ink);
    small.FrameRect<Alphablend>({31, 1, 44, 15}, ink);
    Magnify(small, 410, 410, 8);
}

void Gallery::Blits() {
    const ZBitmap ball = Ball(60);
    for (int i = 0; i < 6; ++i)
        drawer.BitBlt({10 + i * 65, 10, 69 + i * 65, 69}, ball, 0, 0, 255 - i * 45, Alphablend);
    drawer.StretchBlt({10, 80, 209, 279}, ball, {0, 0, 59, 59}, 255, Alphablend);
    drawer.StretchBlt({220, 80, 249, 279}, ball, {0, 0, 59, 59}, 255, Alphablend);
    drawer.StretchBlt({260, 80, 289, 109}, ball, {0, 0, 59, 59}, 255, Alphablend);
    drawer.PatBlt({410, 10, 789, 189}, ball, {5, 5, 54, 54}, 255, Alphablend);
    drawer.StretchBltH({410, 200, 590, 389}, ball, {0, 0, 59, 59}, 255, Alphablend);
    drawer.StretchBltV({610, 200, 789, 389}, ball, {0, 0, 59, 59}, 255, Alphablend);
    ZAlphaMask mask;
    ball.ToAlphaMask(mask);
    mask.BuildSpans();
    for (int i = 0; i < 12; ++i)
        drawer.BitBltMask({10 + i * 64, 410, 69 + i * 64, 469}, mask, 0, 0,
                          ZSetHSV(ink, {static_cast<uint8_t>(i * 21), 200, 255}), Alphablend);
    drawer.DrawBitmapFitted({10, 480, 200, 590}, ball, {0, 0, 59, 59}, ZDrawer::FullWidth, 255, Alphablend);
    drawer.Rectangle({10, 480, 200, 590}, ink, Alphablend);
}

void Gallery::Lines() {
    for (int i = 0; i <= 48; ++i) {
        const double angle = 2 * std::numbers::pi * i / 48;
        const double x = std::cos(angle), y = std::sin(angle);
        drawer.MoveTo({200, 200});
        drawer.LineTo({200 + static_cast<int>(180 * x), 200 + static_cast<int>(180 * y)}, ink, Alphablend);
        drawer.MoveToF({600, 200});
        drawer.LineToF({600 + 180 * x, 200 + 180 * y}, ink, Alphablend);
    }
    Points wave;
    drawer.MoveToF({0, 500});
    for (int x = 0; x < 800; x += 4) {
        const double y = 40 * std::sin(x / 30.);
        wave.Add({x, 440 + static_cast<int>(std::lround(y))});
        drawer.LineToF({double(x), 500 + y}, cool, Alphablend);
    }
    drawer.PolyLine(wave, accent, Alphablend);

    ZBitmap small(66, 10);
    small.Fill(paper);
    small.DrawLine<Alphablend>({1, 1}, {30, 8}, ink);
    small.DrawSubpixelLine<Alphablend>({34, 1}, {63, 8}, ink);
    Magnify(small, 10, 550, 5);
    sheet.DrawLine({400, 570}, {780, 570}, accent, ZColor(255, 170, 40, 60));
}

void Gallery::Circles() {
    for (int radius = 5; radius <= 180; radius += 5) drawer.Circle({200, 200}, radius, ink, Alphablend);
    for (int i = 0; i < 9; ++i)
        drawer.FillCircle({500 + i % 3 * 110, 70 + i / 3 * 120}, 6 + i * 6, i & 1 ? accent : cool,
                          Alphablend);
    ZBitmap small(80, 20);
    small.Fill(paper);
    for (int radius = 1, x = 2; radius < 8; x += 2 * radius + 3, ++radius)
        small.DrawCircle<Alphablend>({x, 9}, radius, ink);
    Magnify(small, 10, 400, 5);
    small.Fill(paper);
    for (int radius = 1, x = 2; radius < 8; x += 2 * radius + 3, ++radius)
        small.FillCircle<Alphablend>({x, 9}, radius, ink);
    Magnify(small, 10, 500, 5);
}

void Gallery::Polygons() {
    drawer.FillPolygon(Star({130, 130}, 120, 50, 10), accent, Alphablend);
    drawer.FillPolygon(Star({390, 130}, 120, 120, 7), cool, Alphablend);
    drawer.FillPolygon(Star({650, 130}, 120, 120, 3), ink, Alphablend);
    drawer.PolyLine(Star({650, 130}, 120, 120, 3), accent, Alphablend);
    // The area below a curve, as graphs fill it.
    Points area{{10, 590}};
    for (int x = 10; x <= 790; ++x)
        area.Add({x, 430 + static_cast<int>(100 * std::sin(x / 40.) * std::cos(x / 170.))});
    area.Add({790, 590});
    drawer.FillPolygon(area, ZColor(80, 170, 255, 120), Alphablend);
    drawer.FillPolygon({{300, 290}, {360, 290}, {390, 400}, {470, 400}, {500, 290}, {560, 290}, {430, 480}},
                       accent, Alphablend);
}

// Pictures as they come back from files: true colour, and a palette that fades out.
void Gallery::Images() {
    ZBitmap::Palette palette;
    for (int i = 0; i < 256; ++i)
        palette[i] = ZSetHSV(ZColor(0, 0, 0, 255 - i), {static_cast<uint8_t>(i), 200, 255});
    ZBitmap indexed;
    indexed.SetSizeIndexed(256, 256, palette);
    for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x) indexed.IndexRow(y)[x] = static_cast<uint8_t>((x + y) / 2);
    const ZBitmap ball = Ball(256);
    for (int left = 10; const ZBitmap* original : {&ball, &std::as_const(indexed)}) {
        ZMemoryStream file;
        original->SavePNG(file);
        file.Seek(0, ZSeekOrigin::Start);
        ZBitmap loaded;
        loaded.LoadPNG(file);
        drawer.BitBlt({left, 10, left + 255, 265}, loaded, 0, 0, 255, Alphablend);
        drawer.StretchBlt({left, 280, left + 379, 589}, loaded, {0, 0, 255, 255}, 255, Alphablend);
        left += 400;
    }
}

void Gallery::Fonts() {
    int y = 10;
    const auto write = [&](ZFont& font, const ZString& text) {
        drawer.AlignedTextOut(font, {10, y, 789, y + 99}, text, ZTextLayoutBits::SingleLine, ink, Alphablend);
        y += font.GetLineHeight();
    };
    ZFont font;
    font.OpenDescriptor({.path = fontFolder + "DejaVuSans.ttf"});
    for (const int size : {8, 9, 10, 11, 12, 13, 14, 16, 20, 28}) {
        font.SetSize(size, 0);
        write(font,
              ZString::FromInteger(size) +
                  u" The quick brown fox jumps over the lazy dog. 0.5 dB, 440 Hz, Grüße, Ωmega, žluťoučký");
    }
    const struct {
        const char* name;
        bool bold, italic;
    } styles[] = {{"bold", true, false}, {"italic", false, true}, {"bold italic", true, true}};
    for (const auto& style : styles) {
        for (const char* file : {"DejaVuSans.ttf", "DejaVuSans-Bold.ttf"}) {
            font.OpenDescriptor({.path = fontFolder + file});
            font.SetStyle(style.bold, style.italic);
            font.SetSize(14, 0);
            write(font, ZString("Threshold, Attack, Release: ") + style.name + " from " + file);
        }
    }
    font.OpenDescriptor({.path = fontFolder + "DejaVuSans.ttf"});
    font.SetSize(16, 12);
    write(font, "Narrower than high");
    drawer.FillRectangle({0, y, 799, 599}, cool, Alphablend);
    drawer.reliefAlpha = 200;
    font.SetSize(40, 0);
    write(font, "With a relief");
}

void Gallery::Text() {
    using namespace ZTextLayoutBits;
    ZFont font;
    font.OpenDescriptor({.path = fontFolder + "DejaVuSans.ttf"});
    font.SetSize(12, 0);
    const ZString text =
        "Moves the sound between the first two channels with a drawn shape.\n"
        "The depth goes from none to all, and the rate follows the host's tempo when it is asked to.";
    const int layouts[] = {0,
                           Centre,
                           Right,
                           Justified,
                           VerticalCentre,
                           Centre | VerticalCentre,
                           Right | Bottom,
                           Justified | Bottom,
                           SingleLine,
                           Centre | SingleLine,
                           Right | SingleLine | Bottom,
                           SingleLine | VerticalCentre};
    for (int i = 0; const int layout : layouts) {
        const int left = 5 + i % 4 * 200, top = 5 + i / 4 * 200;
        const ZRect rect{left, top, left + 189, top + 189};
        drawer.Rectangle({rect.left - 1, rect.top - 1, rect.right + 1, rect.bottom + 1}, accent, Alphablend);
        drawer.SetClipRect(rect);
        drawer.AlignedTextOut(font, rect, text, layout, ink, Alphablend);
        sheet.ResetClipRect();
        ++i;
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "usage: gallery FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = arguments[1];
    std::error_code ignored;  // saving tells what is wrong
    std::filesystem::create_directories(folder, ignored);
    try {
        for (const auto& picture : pictures) {
            Gallery gallery;
            (gallery.*picture.draw)();
            const std::string path = folder / (std::string(picture.name) + ".png");
            gallery.GetSheet().SavePNGFile(ZString::FromUTF8(path));
            std::puts(path.c_str());
        }
    } catch (const ZException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
}
