#include "tests/gui/style/test_skin.h"
#include "tests/support/allocations.h"

namespace {

constexpr uint8_t Enabled = ZDrawState::Enabled, Focused = Enabled | ZDrawState::Focused,
                  Hot = Enabled | ZDrawState::Hot, Pressed = Enabled | ZDrawState::Pressed;

class TextureTest : public StyleTest {
protected:
    ZTexture Read(const std::string& attributes, const std::string& states) {
        return {ParseXml("<image " + attributes + ">" + states + "</image>"),
                {Load().GetResources(), mainColors}};
    }
    static ZBitmap Draw(const ZTexture& texture, int width, int height, uint8_t state = Enabled) {
        return Drawn(width, height,
                     [&](ZDrawer& drawer, const ZRect& rect) { texture.Draw(drawer, rect, state); });
    }

    ZMainColors mainColors{ZColor(255, 0, 0), ZColor(0, 0, 255, 127), ZColor(), ZColor()};
};

TEST_F(TextureTest, TheNearestStateIsDrawn) {
    const ZTexture all = Read("",
                              "<normal color='FF0000'/><focused color='00FF00'/><hl color='0000FF'/>"
                              "<focusedhl color='00FFFF'/><clicked color='FFFF00'/>"
                              "<clickedhl color='FF00FF'/><disabled color='FFFFFF'/>");
    const ZTexture few = Read("", "<normal color='FF0000'/><focused color='00FF00'/><hl/>");
    std::string withAll, withFew;
    for (const int state :
         {+Enabled, +Focused, +Hot, Focused | Hot, Pressed | Focused, Pressed | Hot, +ZDrawState::Hot}) {
        withAll += Spell(Draw(all, 1, 1, static_cast<uint8_t>(state)));
        withFew += Spell(Draw(few, 1, 1, static_cast<uint8_t>(state)));
    }
    EXPECT_EQ(withAll, "rgbcymw");
    EXPECT_EQ(withFew, "rg.gg.r") << "no state inherits from normal";

    const ZTexture button = Read("", "<normal color='FF0000'/><clicked color='FFFF00'/>");
    EXPECT_EQ(Spell(Draw(button, 1, 1, ZDrawState::Pressed)), "y") << "switched on, though disabled";
}

TEST_F(TextureTest, TheAlphaFollowsTheStateWithoutItsPicture) {
    const ZTexture texture = Read(
        "normalalpha='1' Focusedalpha='2' HLalpha='3' FocusedHLalpha='4' "
        "Clickedalpha='128' ClickedHLalpha='6' Disabledalpha='7'",
        "<normal color='FFFFFF' Gradient='0'/>");
    const std::pair<int, int> cases[] = {{Enabled, 1},
                                         {Focused, 2},
                                         {Hot, 3},
                                         {Focused | Hot, 4},
                                         {Pressed | Focused, 128},
                                         {Pressed | Hot, 6},
                                         {ZDrawState::Pressed, 7}};
    for (const auto& [state, alpha] : cases)
        EXPECT_EQ(texture.SelectAlpha(static_cast<uint8_t>(state)), alpha);
    EXPECT_EQ(Draw(texture, 1, 1, Pressed).Row(0)->red, 127);
}

TEST_F(TextureTest, LayersAndColorsAreLaidOut) {
    skin.PutPicture("nine", Sketch("rggr/bwyb/bywb/rggr"));
    skin.PutPicture("stripes", Sketch("rg/bw"));
    skin.PutPicture("red", Sketch("r"));
    skin.PutPicture("green", Sketch("g"));
    const struct {
        const char* texture;
        const char* state;
        const char* expected;
    } cases[] = {
        {"hcorner='1' vcorner='1' fill='Pattern'", "><image id='nine'/>", "rgggr/bwywb/bywyb/bwywb/rgggr"},
        {"fill='HPattern'", "><image id='stripes'/>", "rgrgr/bwbwb"},
        {"fill='HPattern'", "fill='VPattern'><image id='stripes'/>", "rg/bw/rg"},
        {"fill='Pattern'", "><image id='stripes' fill='Stretch'/>", "rrgg/bbww"},
        {"", "><image id='red' minw='3'/><image id='green'/>", "rrr"},
        {"", "><image id='red' minw='3'/><image id='green'/>", "gg"},
        {"hcorner='1'", "><image id='nine' minw='2'/>", "../.."},
        {"", "><image id='absent'/>", ".."},
        {"rectanglecolor='0000FF'", "color='00FF00' rectangleborderx='1'><image id='red'/>",
         "rbbbr/rbgbr/rbbbr"},
        {"op='Add'", "op='' color='00FF00'><image id='red'/>", "yy"},
        {"alpha='100'", "rectanglecolor='0000FF'><image id='red'/>", "bbb/b.b/bbb"},
    };
    for (const auto& test : cases) {
        const ZBitmap expected = Sketch(test.expected);
        const ZTexture texture = Read(test.texture, "<normal " + std::string(test.state) + "</normal>");
        EXPECT_EQ(Spell(Draw(texture, expected.Width(), expected.Height())), test.expected) << test.state;
    }
}

TEST_F(TextureTest, OnlySquareFillsAreShaded) {
    const struct {
        const char* texture;
        const char* state;
        int edge, middle;
    } cases[] = {
        {"Gradient='0'", "color='202020'", 0x20, 0x30},
        {"", "color='FFFFFF' Gradient='40'", 255, 215},
        {"", "color='202020' Gradient='0'", 0x20, 0x20},
        {"cornersize='3'", "color='202020'", 0x20, 0x20},
    };
    for (const auto& test : cases) {
        const ZBitmap picture = Draw(Read(test.texture, "<normal " + std::string(test.state) + "/>"), 9, 9);
        EXPECT_NEAR(picture.Row(0)[4].red, test.edge, 3) << test.state;
        EXPECT_NEAR(picture.Row(4)[4].red, test.middle, 3) << test.state;
        EXPECT_NEAR(picture.Row(8)[4].red, test.edge, 3) << test.state;
    }
    EXPECT_LT(Draw(Read("cornersize='3'", "<normal color='FFFFFF'/>"), 9, 9).Row(0)->red, 32);
}

TEST_F(TextureTest, ColorsAndLayersAreTintedAndAdjusted) {
    ZBitmap pixel(1, 1);
    pixel.Fill(ZColor(100, 200, 100));
    skin.PutPicture("pixel", pixel);
    const struct {
        const char* texture;
        const char* state;
        ZColor expected;
    } cases[] = {
        {"changecolortomain0='255'", "color='C8C8C8'>", {200, 0, 0}},
        {"changecolortomain0='255'", "color='C8C8C8' changecolortomain0='0'>", {200, 200, 200}},
        {"changecolortomain0='255' changecolortomain1='255'", "color='C8C8C8'>", {100, 0, 100}},
        {"changecolortomain0='255' colorizewithsaturation='0'", "color='64C864'>", {200, 100, 100}},
        {"changecolortomain0='128'", "><image id='pixel'/>", {150, 100, 50}},
        {"", "><image id='pixel' changecolortomain0='255' colorizewithsaturation='0'/>", {200, 100, 100}},
        {"", "><image id='pixel' changecontrast='0' changebrightness='0.2'/>", {178, 178, 178}},
        {"", "><image id='pixel' multiplysaturation='0'/>", {200, 200, 200}},
        {"", "><image id='pixel' changesaturation='128'/>", {0, 200, 0}},
    };
    for (const auto& test : cases) {
        const ZTexture texture =
            Read(test.texture, "<normal Gradient='0' " + std::string(test.state) + "</normal>");
        const ZColor drawn = *Draw(texture, 1, 1).Row(0);
        for (const auto channel : {&ZColor::red, &ZColor::green, &ZColor::blue})
            EXPECT_NEAR(drawn.*channel, test.expected.*channel, 4) << test.texture << test.state;
    }
}

TEST_F(TextureTest, SizesComeFromTheFirstOrTheLastLayer) {
    using Size = ZStateImage::Size;
    skin.PutPicture("large", ZBitmap(30, 20));
    skin.PutPicture("small", ZBitmap(6, 4));
    const std::string layers =
        "<normal><image id='large' hcorner='10' minw='15'/><image id='small' minh='3'/></normal>";
    EXPECT_EQ(Read("height='7'", layers).GetNormal().GetHeight(), 20);
    EXPECT_EQ(Read("", layers).GetNormal().GetSize(), (Size{6, 4}));
    EXPECT_EQ(Read("minimalsizebycorners='1'", layers).GetNormal().GetSize(), (Size{21, 3}));
    EXPECT_EQ(Read("width='5'", "<normal height='7'/>").GetNormal().GetSize(), (Size{5, 7}));
    EXPECT_EQ(Read("width='5'", "<normal/>").GetNormal().GetFirstLayerSize(), Size());
}

TEST_F(TextureTest, DrawingAllocatesNothing) {
    skin.PutPicture("nine", Sketch("rggr/bwyb/bywb/rggr"));
    const ZTexture texture = Read(
        "hcorner='1' vcorner='1' hfill='HPattern' vfill='VPattern' color='11223344' rectanglecolor='556677'",
        "<normal><image id='nine'/></normal><hl cornersize='4'><image id='nine' fill='Pattern'/></hl>");
    Drawn(300, 40, [&](ZDrawer& drawer, const ZRect& rect) {
        const size_t before = AllocationCount();
        for (const uint8_t state : {Enabled, Hot}) {
            texture.Draw(drawer, rect, state);
            texture.DrawFitted(drawer, rect, state);
            texture.DrawClipped(drawer, rect, state);
        }
        EXPECT_EQ(AllocationCount(), before);
    });
}

}  // namespace
