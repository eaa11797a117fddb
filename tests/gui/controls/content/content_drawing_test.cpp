#include "gui/controls/content/content_drawing.h"

#include "gui/controls/widgets/static.h"
#include "gui/raster/alpha_mask.h"
#include "gui/raster/font.h"
#include "tests/gui/controls/markup/markup.h"
#include "tests/gui/controls/widgets/marks.h"

namespace {

using Size = ZControl::Size;
using enum ZContentData::Arrangement;

constexpr ZColor red(255, 0, 0);

class ContentTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        control = std::make_unique<ZControl>(nullptr);
        drawer = control->GetStyle().GetRenderer().CreateDrawer(*control);
        line = drawer->GetFont(-1)->GetLineHeight();
        image.Fill(red);
    }
    int WidthOf(const char* text) { return drawer->GetFont(-1)->GetTextWidth(text); }
    // With borders of 5 and 2, and 9 between text and image.
    static ZContent Spaced(ZContent content) {
        content.Edit().SetBorders(5, 2);
        content.Edit().imageTextSpace = 9;
        return content;
    }
    // Where the red of a content lands in a label of 100 by 80.
    static ZRect FindRed(const ZContent& content) {
        ZControl ground(nullptr);
        ground.controlType = ZControlType::NoBackground;
        ground.autodetectMinimalSize = false;
        ground.SetSize({100, 80});
        auto& label = ground.Add<ZStatic>("", content, true);
        label.controlType = ZControlType::NoBackground;
        ground.SetClientControl(&label);
        ground.LayoutWindow();
        return FindColor(Photograph(ground), red);
    }

    std::unique_ptr<ZControl> control;
    std::unique_ptr<ZDrawer> drawer;
    ZBitmap image{20, 30};
    int line = 0;
};

TEST_F(ContentTest, MeasuresTextAndImageInsideItsBorders) {
    const int text = WidthOf("Some words");
    const std::pair<ZContent, Size> cases[] = {
        {ZContent(), {}},
        {ZContent(""), {0, line}},
        {ZContent("Some words"), {text, line}},
        {ZContent("A\nSome words"), {text, 2 * line}},
        {ZContent(&image, 0), {20, 30}},
        {ZContent("Some words", &image, ImageRight), {20 + 9 + text, 30}},
        {ZContent("Some words", &image, ImageAbove), {text, 30 + 9 + line}},
        {ZContent("Some words", nullptr, ImageLeft), {text, line}},
    };
    for (const auto& [content, inner] : cases)
        EXPECT_EQ(ZComputeContentSize(Spaced(content), *drawer), (Size{inner.x + 10, inner.y + 4}))
            << content.GetText().ToStdString();

    const int styleSpaces = drawer->GetMetric(ZStdMetric::XSpaceInZContent) +
                            2 * drawer->GetMetric(ZStdMetric::XBorderInZContent);
    EXPECT_EQ(ZComputeContentSize(ZContent("Some words", &image, ImageLeft), *drawer).x,
              20 + text + styleSpaces);
}

TEST_F(ContentTest, TextTradesWidthForHeight) {
    const char* words = "one two three four five six seven eight nine ten eleven twelve";
    for (const ZContent& bare : {ZContent(words), ZContent(words, &image, ImageLeft),
                                 ZContent(words, &image, ImageBelow), ZStmlContent(words)}) {
        const ZContent content = Spaced(bare);
        const Size natural = ZComputeContentSize(content, *drawer);
        EXPECT_TRUE(ZCanWrapContent(content));
        EXPECT_LT(ZComputeMinimalContentSize(content, *drawer).x, natural.x / 3);
        EXPECT_EQ(ZComputeContentHeight(content, *drawer, natural.x), natural.y);

        int used = 0;
        const int height = ZComputeContentHeight(content, *drawer, 130, &used);
        const int width = ZComputeContentWidth(content, *drawer, height);
        EXPECT_GT(height, natural.y);
        EXPECT_LE(used, 130);
        EXPECT_LE(width, 130);
        EXPECT_LE(ZComputeContentHeight(content, *drawer, width), height);
        EXPECT_GT(ZComputeContentHeight(content, *drawer, width - 6), height);
    }

    const ZContent oneLine = Spaced(ZContent(words, ZTextLayoutBits::SingleLine));
    EXPECT_FALSE(ZCanWrapContent(oneLine));
    EXPECT_EQ(ZComputeContentHeight(oneLine, *drawer, 30), line + 4);
    EXPECT_EQ(ZComputeContentWidth(oneLine, *drawer, 500), WidthOf(words) + 10);
}

TEST_F(ContentTest, ACentredLineThatIsTooWideShowsItsBeginning) {
    const auto place = [](uint8_t options) {
        ZContent content("H                                                  H", options);
        content.Edit().textColorIndex = -1;
        content.Edit().textColor = red;
        return FindRed(content);
    };
    using namespace ZTextLayoutBits;
    EXPECT_FALSE(place(SingleLine).IsEmpty());
    EXPECT_EQ(place(SingleLine | Centre), place(SingleLine));
}

TEST_F(ContentTest, DrawsTheImageWhereArrangementAndAlignmentSay) {
    const std::pair<ZContentData::Arrangement, ZRect> arrangements[] = {{ImageLeft, {5, 25, 24, 54}},
                                                                        {ImageRight, {75, 25, 94, 54}},
                                                                        {ImageAbove, {40, 2, 59, 31}},
                                                                        {ImageBelow, {40, 48, 59, 77}}};
    for (const auto& [arrangement, place] : arrangements)
        EXPECT_EQ(FindRed(Spaced(ZContent("A", &image, arrangement))), place);

    const std::pair<ZAlignment, ZRect> alignments[] = {{ZAlignment::Center, {40, 25, 59, 54}},
                                                       {ZAlignment::RightBottom, {75, 48, 94, 77}},
                                                       {ZAlignment::Left, {5, 25, 24, 54}}};
    for (const auto& [alignment, place] : alignments) {
        ZContent content = Spaced(ZContent(&image, ZDrawer::Left | ZDrawer::Top));
        content.Edit().alignment = static_cast<uint8_t>(alignment);
        EXPECT_EQ(FindRed(content), place);
    }
}

TEST_F(ContentTest, ShowsImagesOfEveryKind) {
    const ZRect centre{40, 25, 59, 54};
    ZContent called;
    called.Edit().SetImageCallback([this](const ZContent&) { return &image; });
    EXPECT_EQ(FindRed(called), centre);

    ZContent owned = ZOwnedBitmapContent(std::make_shared<ZBitmap>(image));
    ZContent copy = owned;
    copy.Edit().textAlpha = 1;
    owned = ZContent();
    EXPECT_EQ(FindRed(copy), centre);

    ZAlphaMask mask;
    mask.SetSize(2, 1);
    mask.Row(0)[1] = 128;
    ZContent masked;
    masked.Edit().SetAlphaMask(&mask);
    EXPECT_EQ(ZGetContentImage(masked, *drawer), &mask);
    ZBitmap colored;
    mask.ToColoredBitmap(colored, ZColor(1, 2, 3, 127));
    EXPECT_EQ(colored.Colors(), (std::vector{ZColor(1, 2, 3, 0), ZColor(1, 2, 3, 64)}));
}

TEST_F(ContentTest, CustomContentsDrawInsideTheBorders) {
    struct Swatch : ZContentCustomDrawer {
        std::unique_ptr<ZContentPart> Clone() const override { return std::make_unique<Swatch>(); }
        void Draw(const ZContent&, ZDrawer& surface, const ZRect& rect) override {
            surface.FillRectangle(rect, red, ZColorOp::Copy);
        }
        Size ComputeSize(const ZContent&, ZDrawer&) override { return {40, 20}; }
    };
    ZContent object = Spaced("not shown");
    object.Edit().SetCustomDrawer(std::make_unique<Swatch>());
    object.Edit().alignment = static_cast<uint8_t>(ZAlignment::Center);
    EXPECT_EQ(ZComputeMinimalContentSize(object, *drawer), (Size{50, 24}));
    EXPECT_EQ(FindRed(object), (ZRect{30, 30, 69, 49}));

    ZContent function = Spaced({});
    function.Edit().SetDrawFunction(std::bind_front(&Swatch::Draw, Swatch()));
    EXPECT_EQ(ZComputeContentSize(function, *drawer), (Size{10, 4}));
    EXPECT_EQ(FindRed(function), (ZRect{5, 2, 94, 77}));
}

TEST_F(ContentTest, LoadsFromMarkupWithoutTouchingOtherHandles) {
    const ZContent original("Before");
    ZContent content = original;
    ZLoadContent(content, *ParseMarkup("<a text='After' bitmap='no' icon='play' font='bold' bordery='7' "
                                       "alignment='right,top' spacebetweentextandbitmap='11'/>"));
    const ZContentData& data = content.Data();
    EXPECT_EQ(original.GetText(), "Before");
    EXPECT_EQ(content.GetText(), "After");
    EXPECT_EQ(ZGetContentImage(content, *drawer), drawer->GetIcon(ZStdIcon::Play));
    EXPECT_EQ((std::vector<int>{data.font, data.alignment, data.imageTextSpace, data.borderX, data.borderY}),
              (std::vector{1, 6, 11, 0, 7}));
    EXPECT_TRUE(data.kind & ZContentData::ExplicitBorders);

    ZLoadContent(content, *ParseMarkup("<a stml='Rich' text='Plain'/>"));
    EXPECT_NE(ZGetStml(content.Data()), nullptr);
    EXPECT_EQ(content.GetText(), "");
}

}  // namespace
