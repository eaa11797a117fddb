#include "tests/gui/style/test_skin.h"
#include "tests/support/thrown.h"

namespace {

using DefinitionTest = StyleTest;
using Point = ZStyle::Point;

struct TypedControl : ZControl {
    explicit TypedControl(ZControlType type, ZControl* parentControl = nullptr) : ZControl(parentControl) {
        controlType = type;
    }
};

TEST_F(DefinitionTest, NamesWhatIsMissingAndLeavesTheStyleAsItWas) {
    const std::pair<void (*)(TestSkin&), const char*> cases[] = {
        {[](TestSkin& s) { s.root.RemoveAttribute("iconcolor"); },
         "Could not find required attribute (iconcolor)."},
        {[](TestSkin& s) { s["minimalcontrolsizes"].Remove(); },
         "Could not find required subitem (minimalcontrolsizes)."},
        {[](TestSkin& s) { s["fonts/small"].Remove(); }, "Could not find required subitem (small)."},
        {[](TestSkin& s) { s.Put("<bold><face name='Nowhere'/></bold>", "fonts"); },
         "Could not find required attribute (id)."},
        {[](TestSkin& s) { s.Put("<bold id='gone'/>", "fonts"); }, "Cannot find requested resource (gone)."},
        {[](TestSkin& s) { s.FindResource("fontbold")->SetAttribute("compressed", "1"); },
         "Attempt to attach compressed resource using memory-stream."},
        {[](TestSkin& s) { s.FindResource("cursorpen")->Remove(); },
         "Cannot find requested resource (cursorpen)."},
        {[](TestSkin& s) { s["colors"].Remove(); }, "Could not find required attribute (text)."},
        {[](TestSkin& s) { s["panel/smallcaption"].RemoveAttribute("captionheight"); },
         "Could not find required attribute (captionheight)."},
        {[](TestSkin& s) { s["splitter/himage/normal"].Remove(); },
         "Could not find required subitem (normal)."},
        {[](TestSkin& s) { s["button/image"].SetAttribute("fill", "Spiral"); },
         "Invalid ZBitmapFill identifier to parse (Spiral)."},
    };
    const int lineHeight = GetStyle().GetFont(ZStdFont::Normal)->GetLineHeight();
    for (const auto& [damage, message] : cases) {
        TestSkin damaged;
        damaged.Resize("2", "2");
        damage(damaged);
        EXPECT_EQ(ThrownMessage([&] { damaged.LoadInto(GetStyle()); }), message);
        EXPECT_EQ(GetStyle().ScaleX(10), 10);
        EXPECT_EQ(GetStyle().GetFont(ZStdFont::Normal)->GetLineHeight(), lineHeight);
        EXPECT_GT(GetStyle().GetFont(ZStdFont::Normal)->GetTextWidth("its pack is gone"), 0);
    }
}

TEST_F(DefinitionTest, OnlySomeNumbersFollowTheSize) {
    for (const char* metric : {"windowbordersizex", "windowbordersizey", "hsplittersize",
                               "defaultlistboxitemheight", "listboxitemcheckboxsize"})
        skin.root.SetAttribute(metric, "10");
    skin.Put("<defaultcontrolsizes x='5' y='6' buttonx='21' buttony='30'/>");
    skin.Put("<minimalcontrolsizes x='14' y='16' buttonx='20' editx='40'/>");
    skin.Put("<button>" + Flat("image", "FF0000", "borderx='2' height='9'") + "</button>");
    skin.Put(Flat("smallcaption", "FF0000", "captionheight='20' topborder='3'"), "panel");
    skin.Resize("1.5", "2");
    const ZTexturedStyle& style = Load();

    EXPECT_EQ(style.GetMetric(ZStdMetric::WindowBorderSizeX), 15);
    EXPECT_EQ(style.GetMetric(ZStdMetric::WindowBorderSizeY), 10);
    EXPECT_EQ(style.GetMetric(ZStdMetric::HSplitterSize), 20);
    EXPECT_EQ(style.GetMetric(ZStdMetric::ListBoxItemCheckBoxSize), 15);
    EXPECT_EQ(style.GetMetric(ZStdMetric::DefaultListBoxItemHeight), 10) << "lists scale it";
    EXPECT_EQ(style.ScaleX(-3), -4);
    EXPECT_EQ(style.GetCaptionHeight(ZControlType::Panel, ZCaptionType::Small, false), 43);

    const TypedControl button(ZControlType::Button), label(ZControlType::Static), edit(ZControlType::Edit);
    EXPECT_EQ(style.GetDefaultSize(button), (Point{31, 60}));
    EXPECT_EQ(style.GetMinimalContentSize(button), (Point{16, 9})) << "as high as its texture";
    EXPECT_EQ(style.GetMinimalContentSize(label), (Point{5, 6})) << "the plain sizes cross over";
    EXPECT_EQ(style.GetDefaultSize(label), (Point{21, 32}));
    EXPECT_EQ(style.GetDefaultSize(edit).x, 60);
}

// A style file may hold any number, and sums of sizes must not overflow.
TEST_F(DefinitionTest, SizesStayWithinReason) {
    for (const std::string size : {"2147483647", "9999999999"}) {
        skin.Put(Flat("smallcaption", "FF0000", "captionheight='" + size + "' topborder='" + size + "'"),
                 "panel");
        const int height = Load().GetCaptionHeight(ZControlType::Panel, ZCaptionType::Small, false);
        EXPECT_EQ(height, 60000) << size;
    }
}

TEST_F(DefinitionTest, IconsAreScaledOnlyWhenItPays) {
    skin.PutPicture("iconadd", ZBitmap(10, 10));
    const std::tuple<const char*, const char*, Point> cases[] = {
        {"1", "1.4", {10, 10}}, {"0.8", "1", {8, 10}},      {"1.2", "1.5", {12, 15}},
        {"0", "big", {10, 10}}, {"0.01", "1e300", {2, 80}},
    };
    for (const auto& [x, y, size] : cases) {
        skin.Resize(x, y);
        const ZBitmap& icon = *Load().GetIcon(ZStdIcon::Add);
        EXPECT_EQ((Point{icon.Width(), icon.Height()}), size) << x << " " << y;
    }
}

TEST_F(DefinitionTest, EnlargedIconsComeFromTheirFinerPicture) {
    skin.PutPicture("iconadd", Sketch("r"));
    skin.PutPicture("iconadd2x", Sketch("gb"));
    EXPECT_EQ(Spell(*Load().GetIcon(ZStdIcon::Add)), "r");
    skin.Resize("2", "1");
    EXPECT_EQ(Spell(*Load().GetIcon(ZStdIcon::Add)), "gb");
}

TEST_F(DefinitionTest, PicturesMayBeInvertedOrMissing) {
    skin.PutPicture("iconadd", Sketch("rw"));
    skin.PutPicture("bitmapyes", Sketch("rw"));
    skin.FindResource("iconeye")->Remove();
    skin.root.SetAttribute("inverticons", "1");
    EXPECT_EQ(Spell(*Load().GetIcon(ZStdIcon::Add)), "c.");
    EXPECT_EQ(Spell(*GetStyle().GetBitmap(ZStdBitmap::Yes)), "rw");
    EXPECT_EQ(GetStyle().GetIcon(ZStdIcon::Eye)->Colors().at(0).alpha, 0);
}

TEST_F(DefinitionTest, FontsComeFromFacesOrFromThePack) {
    skin.Put(
        "<normal height='10'><face/><face name='Nowhere'/><face name='DejaVu Sans Mono' bold='1'/></normal>",
        "fonts");
    skin.Put("<bold height='7'><face name='DejaVu Sans Mono' bold='1' height='10'/></bold>", "fonts");
    skin.Put("<italic id='fontregular' height='0' spacebetweenchars='2'><face name='Nowhere'/></italic>",
             "fonts");
    skin.Put("<small id='fontregular' height='6'/>", "fonts");
    skin.Put("<large1 id='fontregular' height='9' width='90000'/>", "fonts");
    skin.Put("<large2 id='fontregular' height='24'/>", "fonts");
    skin.Put("<large3 id='fontregular' height='8'/>", "fonts");
    skin["fonts/large4"].Remove();
    skin.Resize("2", "2");
    ZStyle& style = Load();
    const auto heightOf = [&](ZStdFont font) { return style.GetFont(font)->GetLineHeight(); };

    EXPECT_EQ(style.GetFont(ZStdFont::Normal)->GetDescriptor().name, "DejaVu Sans Mono");
    EXPECT_TRUE(style.GetFont(ZStdFont::Normal)->GetDescriptor().bold);
    EXPECT_EQ(heightOf(ZStdFont::Normal), heightOf(ZStdFont::Bold)) << "a face's size is scaled once";
    EXPECT_EQ(heightOf(ZStdFont::Italic), heightOf(ZStdFont::Small)) << "12 for a font without a size";
    EXPECT_EQ(heightOf(ZStdFont::Large1), heightOf(ZStdFont::Small)) << "and for one that takes none";
    EXPECT_EQ(heightOf(ZStdFont::Large4), heightOf(ZStdFont::Large2)) << "three times large3";
    EXPECT_EQ(style.GetFont(ZStdFont::Italic)->extraSpacing, 2);
}

TEST_F(DefinitionTest, ColorsFollowStateAndInversion) {
    skin.Put(
        "<colors text='000000' shape='0' highlight='0' light='0' dark='0' red='800000' green='0' blue='0' "
        "disabledalpha='0.5' clickedalpha='0.8' focusedalpha='3'/>");
    skin.Put(
        "<contentrendering><panel invert='1'/><edit invert='0' textshadowalpha='300'/>"
        "<button invert='255'/></contentrendering>");
    ZStyle& style = Load();
    TypedControl panel(ZControlType::Panel), lone(ZControlType::Button);
    TypedControl button(ZControlType::Button, &panel), edit(ZControlType::Edit, &panel);
    for (ZControl* control : {&lone, &button, &edit}) style.UpdateInversion(*control);

    const auto text = [&](const ZControl* control, uint8_t state) {
        return style.GetStateColor(ZStdColor::Text, control, state).ToHexText();
    };
    EXPECT_EQ(text(nullptr, 0), "000000FF");
    EXPECT_EQ(text(&lone, ZDrawState::Pressed), "00000066");
    EXPECT_EQ(text(&edit, ZDrawState::Enabled | ZDrawState::Focused), "000000FF");
    EXPECT_EQ(text(&button, ZDrawState::Enabled), "FFFFFFFF");
    EXPECT_EQ(style.GetStateColor(ZStdColor::Red, &button, ZDrawState::Enabled).ToHexText(), "800000FF");
    button.selectedDrawing = true;
    EXPECT_EQ(text(&button, ZDrawState::Enabled), "000000FF");

    EXPECT_EQ(ZControlDrawerGuard(edit)->reliefAlpha, 44);
    EXPECT_EQ(ZControlDrawerGuard(button)->reliefAlpha, 100);
    button.textShadow = false;
    EXPECT_EQ(ZControlDrawerGuard(button)->reliefAlpha, 0);
}

TEST_F(DefinitionTest, FramesAndCaptionsSurroundTheContent) {
    skin.Put(Flat("image", "FF0000", "borderx='2' bordery='3' contentoffsety='1'"), "edit");
    skin.Put(Flat("smallcaption", "FF0000", "captionheight='10' topborder='5'"), "edit");
    skin.Put("<button>" + Flat("image", "FF0000", "borderx='2' bordery='3'") + "</button>");
    skin.root.SetAttribute("windowbordersizex", "7");
    skin.root.SetAttribute("windowbordersizey", "8");
    const ZStyle& style = Load();

    const struct {
        ZControlType type;
        ZCaptionType caption;
        bool windowBorder;
        Point outer;  // for a content of 20 x 20
        ZRect content;
        int collapsedHeight;
    } cases[] = {
        {ZControlType::Edit, ZCaptionType::None, false, {24, 26}, {2, 4, 21, 23}, 6},
        {ZControlType::Edit, ZCaptionType::Small, false, {24, 38}, {2, 16, 21, 35}, 13},
        {ZControlType::Edit, ZCaptionType::Small, true, {34, 38}, {7, 11, 26, 30}, 13},
        {ZControlType::Switcher, ZCaptionType::Small, false, {24, 23}, {2, 1, 21, 20}, 13},
        {ZControlType::Static, ZCaptionType::None, false, {20, 20}, {0, 0, 19, 19}, 0},
        {ZControlType::Button, ZCaptionType::Small, false, {24, 26}, {2, 3, 21, 22}, 6},
    };
    for (const auto& test : cases) {
        TypedControl control(test.type);
        control.captionType = test.caption;
        control.windowBorder = test.windowBorder;
        EXPECT_EQ(style.ContentToControlSize(control, {20, 20}), test.outer);
        control.SetSize(test.outer);
        control.ComputeRects();
        EXPECT_EQ(style.IsInCaption(control, 0, 5), test.content.top > 5);
        EXPECT_EQ(control.clientRect, test.content);
        EXPECT_EQ(style.GetCaptionSize(control), (Point{0, test.collapsedHeight}));
    }
}

}  // namespace
