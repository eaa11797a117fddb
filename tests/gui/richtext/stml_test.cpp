#include "gui/richtext/stml.h"

#include <gtest/gtest.h>

#include <array>

#include "gui/raster/drawer_to_bitmap.h"
#include "tests/gui/raster/pixel_font.h"
#include "tests/support/allocations.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"
#include "values/enums.h"

namespace {

constexpr ZColor Ground(1, 2, 3), Ink(200, 200, 200), Red(250, 0, 0), Blue(0, 0, 250);

// A simple style: font n is 3 + n pixels high, icon n is a blue square of 2 + n, metric n is 10 + n.
class Page : public ZDrawerToZBitmap {
public:
    explicit Page(int width = 40, int height = 40) : ZDrawerToZBitmap(pixels), pixels(width, height) {
        pixels.Fill(Ground);
        for (int i = 0; i < 8; ++i) OpenPixelFont(fonts[i], 3 + i);
        for (int i = 0; i < std::ssize(icons); ++i) {
            icons[i].SetSize(2 + i, 2 + i);
            icons[i].Fill(Blue);
        }
    }

    ZFont* GetFont(int font) override { return &fonts[std::max(font, 0)]; }
    ZBitmap* GetIcon(ZStdIcon icon) override { return &icons[static_cast<int>(icon)]; }
    ZBitmap* GetBitmap(ZStdBitmap picture) override { return &icons[20 + static_cast<int>(picture)]; }
    ZColor GetStateColor(ZStdColor color) override { return color == ZStdColor::Red ? Red : Ink; }
    int GetMetric(ZStdMetric metric) override { return 10 + static_cast<int>(metric); }
    int GetOpacity() override { return 255; }
    int ScaleX(int size) override { return size * scale; }
    int ScaleY(int size) override { return size * scale; }

    Page& Show(const ZString& markup, bool inverted = false) {
        ZSTML document;
        document.SetText(markup);
        document.Paint(*this, GetClipRect(), inverted);
        return *this;
    }
    // "x,y" of every pixel that was drawn. In a plain text, each capital letter draws one pixel.
    std::string Dots() const {
        std::string dots;
        ForEachDrawn([&](int x, int y) { dots += std::to_string(x) + "," + std::to_string(y) + " "; });
        return dots.substr(0, dots.size() - 1);
    }
    // "left,top right,bottom" of all that was drawn.
    std::string Extent() const {
        ZRect all{INT_MAX, INT_MAX, -1, -1};
        ForEachDrawn([&](int x, int y) {
            all = {std::min(all.left, x), std::min(all.top, y), std::max(all.right, x),
                   std::max(all.bottom, y)};
        });
        if (all.IsEmpty()) return "";
        return (std::ostringstream() << all.left << ',' << all.top << ' ' << all.right << ',' << all.bottom)
            .str();
    }
    int RedAt(int x, int y) const { return GetPixel({x, y}).red; }

    int scale = 1;

private:
    template <typename Visit>
    void ForEachDrawn(Visit visit) const {
        for (int y = 0; y < GetHeight(); ++y)
            for (int x = 0; x < GetWidth(); ++x)
                if (GetPixel({x, y}) != Ground) visit(x, y);
    }

    ZBitmap pixels;
    std::array<ZFont, 8> fonts;
    std::array<ZBitmap, ZEnum<ZStdIcon>::Count> icons;
};

ZSTML Parse(const ZString& markup) {
    ZSTML document;
    document.SetText(markup);
    return document;
}

struct Drawing {
    const char* markup;
    const char* expected;
    int width = 40;
};

TEST(STML, PlacesLetters) {
    const Drawing cases[] = {
        {"<p>   A\n\n\nB", "0,1 8,1"},
        {"A <b> </b>B", "0,2 12,2"},
        {"A&#10;B", "0,1 0,4"},
        {"<left>Aaa Bb Cc", "0,1 16,1 0,4", 28},
        {"<left>AaaBb", "0,1 0,4", 13},
        {"A", "", 3},
        {"<center>A</center>B", "18,1 18,4"},
        {"<right>Aa Bb", "4,1 4,4", 12},
        {"<center singleline=1>aAaa", "1,1", 10},
        {"<p singleline=1>A B&#10;C", "0,1 8,1", 9},
        // 8 pixels to fill: one after each of five characters, and 3 more for the two blanks. The last line
        // is not justified.
        {"A B C Dddd E", "0,1 11,1 23,1 0,4 20,4", 28},
        {"A B&#10;C", "0,1 8,1 0,4"},
        {"A<l1>B", "0,5 4,5"},
        {"<left>A <l4>Bbbbbb", "0,1 0,11", 24},
        {"<b>a<i>a</b><p>A", "0,7"},
        {"A<p/>B", "0,1 0,7"},
        {"<tr>A<td padding=0>B</td>C</tr>D", "0,1 0,4"},
        {"<tr><td width=50%>A<td>B<td>C", "2,3 22,3 32,3"},
        {"<tr cellspaces=4 padding=1><td padding=0>A<td padding=0>B<td padding=0>C", "1,2 14,2 27,2"},
        {"<tr><td autosize=1>A<td width=5>B<td width=scrollerlayoutspace>C<td>D", "2,3 14,3 23,3 38,3", 50},
        {"<tr height=13><td>A<td valign=center>B<td valign=BOTTOM>C", "2,3 15,6 28,9"},
        {"<tr><td><tr><td>A<td>B</tr>C</tr>D", "4,5 22,5 2,10 0,15"},
        {"<tr><td width=5 width=9>A<td>B", "2,3 15,3"},
        {"<nonsense x=1>A</tr></td></b>", "0,1"},
    };
    for (const Drawing& test : cases)
        EXPECT_EQ(Page(test.width).Show(test.markup).Dots(), test.expected) << test.markup;
}

TEST(STML, PlacesObjects) {
    const Drawing cases[] = {
        {"<hline>", "6,5 33,5"},
        {"<hline size=2 hspace=0 vspace=2 width=50% align=right>", "20,1 39,2"},
        {"<hline alpha=0>", ""},
        {"<rectangle width=10 height=4 align=center>", "14,0 23,3"},
        {"<rectangle width=500 height=deflayoutspace>", "0,0 39,9"},
        {"<rectangle width=-3 height=2>", "0,0 9,1"},
        {"a<rectangle width=2 height=2>A", "0,1 4,4"},
        {"a<hline alpha=0>A", "0,17 0,17"},
        {"a<img icon=DOWN>", "4,0 8,4"},
        {"<img icon=unknown>", "0,0 1,1"},
        {"<img bitmap=no>", "0,0 22,22"},
        {"<img number=-1><img>", ""},
        {"<l4>a<img icon=left valign=bottom>", "4,8 5,9"},
        // A picture is no place to break at: the word moves down as a whole.
        {"<left>a a<img icon=up>a", "4,3 7,6", 16},
        {"<li size=1>", "2,2 47,39", 60},
        {"<indicator width=21 height=8 value=0.5 bordercolor=00000000>", "0,1 10,6"},
        {"<indicator width=21 height=8 value=-9 min=-1 middle=0.5 bordercolor=00000000>", "0,1 15,6"},
        {"<indicator width=21 height=8 value=0.5 middle=7 bordercolor=00000000>", "10,1 20,6"},
        {"<indicator width=21 height=8 value=1 max=0 bordercolor=00000000>", ""},
        {"<tr border=1><td>", "0,0 39,5"},
    };
    for (const Drawing& test : cases)
        EXPECT_EQ(Page(test.width).Show(test.markup).Extent(), test.expected) << test.markup;
}

TEST(STML, LimitsAbsurdNumbers) {
    const char* const markups[] = {
        "<hline size=HUGE>",
        "<hline vspace=-HUGE hspace=-HUGE size=HUGE width=HUGE%>A",
        "<rectangle width=HUGE height=HUGE>A",
        "<rectangle width=HUGE% height=HUGE%>A",
        "<img icon=up width=HUGE height=-HUGE>A",
        "<tr height=HUGE><td width=HUGE>A<td width=HUGE%>B<td width=5>C</tr>D",
    };
    const auto show = [](const char* markup, const char* number) {
        Page page;
        page.scale = 8;
        ZString text = markup;
        text.ReplaceNoCase("HUGE", number);
        return page.Show(text).Dots();
    };
    for (const char* const markup : markups)
        for (const char* const number : {"2147483647", "2147483648", "99999999999999999999"})
            EXPECT_EQ(show(markup, number), show(markup, "30000")) << markup << " " << number;
}

TEST(STML, ColoursAndInverts) {
    // The red of the first letter, and of the ground at its upper right.
    const struct {
        const char* markup;
        int letter;
        int ground;
        bool inverted = false;
    } cases[] = {
        {"A", 200, 1},
        {"A", 55, 1, true},
        {"<cred>A", 250, 1},
        {"<cred><cblue></cred>A", 250, 1},
        {"<ci>A", 55, 200},
        {"<ci>A", 200, 55, true},
        {"</ci><ci>A", 200, 1},
        {"<p invert=1>A", 55, 200},
        {"<p invert=1>A", 200, 55, true},
        {"<p fill=400000>A", 200, 64},
        {"<p fill=400000>A", 200, 191, true},
        {"<p fill=400000 fillalpha=80>A", 200, 100},
        {"<tagset name=n><s></s><cred></tagset><N>A", 250, 1},
        {"<tagset name=n><cred><ci></ci></tagset><cred><n></n>A", 250, 1},
        {"<tagset name=n><cred><n></tagset><n></n>A", 200, 1},
    };
    for (const auto& test : cases) {
        Page page;
        page.Show(test.markup, test.inverted);
        EXPECT_NEAR(page.RedAt(0, 1), test.letter, 1) << test.markup;
        EXPECT_NEAR(page.RedAt(1, 0), test.ground, 3) << test.markup;
    }
}

TEST(STML, Measures) {
    const struct {
        const char* markup;
        std::array<int, 4> sizes;  // minimal width and height, natural width, height in a width of 20
        bool dependsOnWidth;
    } cases[] = {
        {"", {0, 0, 0, 0}, false},
        {"aa bbb c", {12, 3, 32, 6}, true},
        {"<p singleline=1>aa bbb c", {32, 3, 32, 3}, false},
        {"a<p><b>bb", {8, 7, 8, 7}, true},
        {"<hline>", {13, 13, 13, 13}, false},
        {"<tr><td width=25%>a<td>b c", {32, 7, 32, 10}, false},
        {"<tr><td width=100%>a<td>b", {8, 7, 8, 7}, false},
        {"<tr height=9><td width=10>a", {14, 9, 14, 9}, false},
    };
    Page page;
    for (const auto& test : cases) {
        const ZSTML document = Parse(test.markup);
        const int height = document.ComputeMinimalHeight(page);
        EXPECT_EQ((std::array{document.ComputeMinimalWidth(page), height,
                              document.ComputeWidthForHeight(page, height),
                              document.ComputeHeightForWidth(page, 20)}),
                  test.sizes)
            << test.markup;
        EXPECT_EQ(document.DependsOnWidth(), test.dependsOnWidth) << test.markup;
    }
    EXPECT_EQ(Parse("aa bbb c").ComputeWidthForHeight(page, 6), 20);
    EXPECT_EQ(Parse("a").ComputeHeightForWidth(page, 20, nullptr, static_cast<int>(ZStdFont::Large4)), 10);
}

TEST(STML, PixelsFollowTheSizeFactors) {
    Page page;
    page.scale = 2;
    EXPECT_EQ(page.Show("<rectangle width=5 height=3>").Extent(), "0,0 9,5");
}

TEST(STML, ACopiedContentKeepsItemsAndImages) {
    ZBitmap own(3, 3);
    own.Fill(Red);
    auto document = std::make_unique<ZSTML>();
    document->AddImage(0, &own);
    document->AddImage(0, ZStdIcon::Close);
    document->AddImage(ZSTML::GetImageKey("icon"), ZStdIcon::Left);
    document->SetText("<tr><td padding=0><img number=0><img id=iconic>");
    ZContent original = ZStmlContent(std::move(document));
    ZContent copy = original;
    copy.Edit();
    original = ZContent();

    Page page;
    ZGetStml(copy.Data())->Paint(page, page.GetClipRect());
    EXPECT_EQ(page.Extent(), "0,0 4,2");
    EXPECT_NEAR(page.RedAt(2, 0), Red.red, 1);
    EXPECT_EQ(page.RedAt(3, 0), Blue.red);
}

TEST(STML, AContentHandsOnItsSingleLine) {
    EXPECT_TRUE(ZGetStml(ZStmlContent("a b").Data())->DependsOnWidth());
    EXPECT_FALSE(ZGetStml(ZStmlContent("a b", ZTextLayoutBits::SingleLine).Data())->DependsOnWidth());
}

TEST(STML, BrokenMarkupThrowsAndEscapedNamesDoNot) {
    ZSTML document;
    Page page(100);
    EXPECT_EQ(ThrownMessage([&] { document.SetText("Bass <100 Hz"); }),
              "Invalid file contents. Invalid character found where attribute expected.");
    EXPECT_EQ(document.ComputeMinimalWidth(page), 16);
    EXPECT_EQ(page.Show(ZEscapeMarkup("A <b> &lt; B")).Dots(), "0,1 44,1");
}

TEST(STML, MeasuringAndDrawingAllocateNothing) {
    Page page(200, 100);
    const ZSTML document =
        Parse("<p invert=1>A <b>b</b><img icon=up><hline><li>C d</li><indicator height=9>");
    const auto use = [&] {
        document.ComputeWidthForHeight(page, document.ComputeMinimalHeight(page));
        document.Paint(page, page.GetClipRect());
    };
    use();
    const size_t before = AllocationCount();
    use();
    EXPECT_EQ(AllocationCount(), before);
}

}  // namespace
