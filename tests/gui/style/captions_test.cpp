#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/style/captions/caption_panel.h"
#include "tests/gui/style/test_skin.h"

namespace {

// A window with a captioned panel that holds a button.
struct Scene : ZWindow {
    Scene() : ZWindow(nullptr, "scene", "Scene") {
        autoSaveState = false;
        panel.SetCaption("Panel", ZCaptionType::Small);
        panel.minimalClientWidth = 300;
    }
    uint8_t GetAdaptDirections() override { return BothDirections; }
    ZCaptionButton& AddOwn(const char* text) {
        return panel.AddCaptionButton(std::make_unique<ZCaptionButton>(text, text));
    }

    ZPanel& panel = AddLayout<ZLayoutVertical>().Add<ZPanel>("panel");
    ZButton& button = panel.AddLayout<ZLayoutVertical>().Add<ZButton>("button", "Button");
};

ZButton& GetButton(const ZControl& captioned, const char* id) {
    return GetControl<ZButton>(*ZCaptionPanel::Find(captioned), id);
}

// The visible buttons from left to right.
ZString ListRow(const ZControl& captioned) {
    ZControlList row = ZCaptionPanel::Find(captioned)->children;
    std::ranges::sort(row, {}, &ZControl::x);
    ZStringList ids;
    for (const ZControl* button : row)
        if (button->IsShown()) ids.Add(button->GetId());
    return ids.Join(" ");
}

using CaptionTest = StyleTest;

TEST_F(CaptionTest, TheRowHoldsWhatTheControlCanDo) {
    const std::pair<void (*)(ZControl&), const char*> cases[] = {
        {[](ZControl&) {}, "Help Collapse Minimize Maximize Close"},
        {[](ZControl& window) { window.captionButtons = ZControl::CloseButton; }, "Collapse Close"},
        {[](ZControl& window) { window.resizableY = window.collapsable = false; }, "Help Minimize Close"},
        {[](ZControl& window) { window.collapsed = window.useParentHelp = true; }, "Collapse Minimize Close"},
        {[](ZControl& window) { window.embedded = true; }, "Help Collapse Maximize Close"},
        {[](ZControl& window) { window.captionType = ZCaptionType::None; }, ""},
        {[](ZControl& window) { window.controlType = ZControlType::Button; }, ""},
    };
    for (const auto& [change, row] : cases) {
        Scene scene;
        scene.help = scene.panel.help = "Help";
        scene.collapsable = true;
        scene.ShowWindow();
        change(scene);
        scene.UpdateLayout();
        EXPECT_EQ(ListRow(scene), row);
        EXPECT_EQ(ListRow(scene.panel), "Help");
    }
}

TEST_F(CaptionTest, OwnButtonsKeepTheirOrderGapsAndStates) {
    Scene scene;
    scene.AddOwn("a").enabled = false;
    scene.AddOwn("b").gap = true;
    ZCaptionButton& last = scene.AddOwn("c");
    last.gap = last.switchable = last.showSwitchedContent = true;
    last.switchedContent = "on";
    last.minimalSize = {50, 0};
    ZCaptionButton* clicked = nullptr;
    last.onClick.AddHandler(&scene, [&clicked](ZCaptionButton::ClickParams& click) { clicked = click.item; });
    scene.ShowWindow();
    KeepPicture(scene, "caption buttons");

    EXPECT_EQ(ListRow(scene.panel), "Button0 Button1 Button2");
    ZButton &a = GetButton(scene.panel, "Button0"), &b = GetButton(scene.panel, "Button1"),
            &c = GetButton(scene.panel, "Button2");
    EXPECT_EQ((c.x - b.x - b.width) - (b.x - a.x - a.width), 8);
    EXPECT_EQ(c.x + c.width, c.parent->width) << "no gap at the end of the row";
    EXPECT_GE(c.width, 50);
    EXPECT_FALSE(a.enabled);
    const int width = a.width;
    scene.panel.captionButtonList[0]->content = "longer";
    scene.UpdateLayout();
    EXPECT_GT(a.width, width);

    scene.panel.childrenFollowEnabled = false;
    hand.Click(c);
    scene.UpdateLayout();
    EXPECT_EQ(clicked, &last);
    EXPECT_TRUE(last.state.Get());
    EXPECT_EQ(c.GetShownContent().GetText(), "on");
    last.shown = false;
    scene.UpdateLayout();
    EXPECT_EQ(ListRow(scene.panel), "Button0 Button1");
}

TEST_F(CaptionTest, AButtonGoesWithWhicheverOwnerIsFirst) {
    Scene scene;
    scene.AddOwn("a");
    scene.AddOwn("b");
    scene.ShowWindow();
    const ZControlPointer first = &GetButton(scene.panel, "Button0"),
                          second = &GetButton(scene.panel, "Button1");
    scene.panel.DestroyChildren();
    scene.panel.captionButtonList.pop_back();
    EXPECT_TRUE(first && !second);
    scene.ReleaseStyle();
    EXPECT_FALSE(first || ZCaptionPanel::Find(scene.panel));
    scene.UpdateLayout();
    EXPECT_EQ(ListRow(scene.panel), "Button0");
}

TEST_F(CaptionTest, ButtonsAndDoubleClicksAct) {
    Scene scene;
    scene.panel.collapsable = true;
    scene.panel.help = "Help";
    ZControl* explained = nullptr;
    context->showHelp = [&](int, ZControl& control) { explained = &control; };
    scene.ShowWindow();

    hand.Click(GetButton(scene.panel, "Help"));
    EXPECT_EQ(explained, &scene.panel);
    hand.Click(GetButton(scene.panel, "Collapse"));
    EXPECT_TRUE(scene.panel.collapsed);
    hand.DoubleClick({*ZCaptionPanel::Find(scene.panel), 5, 5});
    EXPECT_FALSE(scene.panel.collapsed);
}

TEST_F(CaptionTest, TheTextIsCentredAsFarAsTheButtonsLetIt) {
    const auto findText = [&](const char* attributes, int buttonWidth, bool asContent) {
        skin.Put(Flat("smallcaption", "000000",
                      "captionheight='24' captiontextcolor='00FF00' " + std::string(attributes)),
                 "panel");
        Load();
        Scene scene;
        scene.AddOwn("").minimalSize = {buttonWidth, 0};
        scene.panel.SetCaption("HHHH", ZCaptionType::Small);
        if (asContent) scene.panel.SetCaptionContent("HHHH");
        scene.ShowWindow();
        scene.SetSize({400 + scene.width - scene.panel.width, scene.height});
        const ZBitmap picture = Photograph(scene);
        const ZRect panel = scene.panel.GetRectInParent();
        const std::string row = Spell(picture, {panel.left, panel.top + 13, panel.right, panel.top + 13});
        return static_cast<int>(row.find('g') + row.rfind('g')) / 2;
    };
    for (const bool asContent : {false, true}) {
        EXPECT_NEAR(findText("", 60, asContent), 200, 2);
        EXPECT_NEAR(findText("", 240, asContent), 73, 2);
        EXPECT_NEAR(findText("centertext='0' contentleftborder='30'", 60, asContent), 48, 3);
    }
}

TEST_F(CaptionTest, TheTextureIsCutOffAndTheFrameLiesBehindOrBelow) {
    const std::pair<const char*, const char*> cases[] = {
        {"captionheight='1'", "y/y/r/r/r"},
        {"captionheight='1' backgroundundercaption='1'", "g/g/r/r/r"},
        {"captionheight='9' captionimageheight='2'", "y/y/y/r/r"},
    };
    skin.Put(Flat("image", "FF0000"), "panel");
    skin.Resize("2", "2");
    for (const auto& [attributes, column] : cases) {
        skin.Put(Flat("smallcaption", "00FF00", "op='Add' height='3' " + std::string(attributes)), "panel");
        ZStyle& style = Load();
        ZPanel panel(nullptr, "");
        panel.captionType = ZCaptionType::Small;
        panel.SetSize({1, 5});
        EXPECT_EQ(
            Spell(Drawn(1, 5, [&](ZDrawer& drawer, const ZRect&) { style.DrawBackground(panel, drawer); })),
            column);
    }
}

class CaptionDesktopTest : public DesktopTest {
protected:
    // Only the active window reacts to the mouse. Without a window manager it takes a click to activate it.
    bool ShowActive(Scene& scene) {
        scene.ShowWindow();
        if (!GetParam()) Inject({scene.panel, 100, 2}, "click 1");
        return Becomes([&] { return scene.active; });
    }
};
INSTANTIATE_TEST_SUITE_P(, CaptionDesktopTest, testing::Bool());

TEST_P(CaptionDesktopTest, AButtonLooksHotPressedAndSwitched) {
    Scene scene;
    scene.button.switchable = true;
    ASSERT_TRUE(ShowActive(scene));
    const auto getFace = [&] {
        const ZControl::Point point = scene.button.ToScreen({10, 10});
        return PhotographScreen().Row(point.y)[point.x];
    };
    const Spot away{scene.panel, 2, 2};
    Inject(away);
    const ZColor normal = getFace();
    Inject(scene.button);
    EXPECT_TRUE(Becomes([&] { return getFace().blue > normal.blue; })) << "lighter";
    Inject("mousedown 1");
    const auto isAccented = [&] { return getFace().red > normal.red && getFace().blue < normal.blue; };
    EXPECT_TRUE(Becomes(isAccented));
    Inject("mouseup 1");
    Inject(away);
    EXPECT_TRUE(Becomes([&] { return scene.button.IsSwitched() && !scene.button.mouseInside; }));
    EXPECT_TRUE(Becomes(isAccented));
}

TEST_P(CaptionDesktopTest, TheCaptionCollapsesMaximizesAndCloses) {
    Scene scene;
    int paints = 0;
    scene.paintCallback.AddHandler(&scene, [&paints] { ++paints; });
    ASSERT_TRUE(ShowActive(scene));
    const ZControl::Size size = scene.GetSize();
    const auto doubleClickCaption = [&] { Inject({*ZCaptionPanel::Find(scene), 20, 8}, "click 1 click 1"); };

    doubleClickCaption();
    EXPECT_TRUE(
        Becomes([&] { return scene.GetHeight() > size.y && GetButton(scene, "Maximize").IsSwitched(); }));
    KeepPicture(PhotographScreen(), "maximized");
    Inject(GetButton(scene, "Maximize"), "click 1");
    EXPECT_TRUE(
        Becomes([&] { return scene.GetSize() == size && !GetButton(scene, "Maximize").IsSwitched(); }));

    scene.collapsable = true;
    scene.UpdateLayout();
    doubleClickCaption();
    EXPECT_TRUE(Becomes([&] { return scene.collapsed && scene.GetHeight() < size.y; }));
    KeepPicture(PhotographScreen(), "collapsed");

    EXPECT_TRUE(Becomes([&] { return std::exchange(paints, 0) == 0; })) << "the window comes to rest";
    Inject(GetButton(scene, "Close"), "click 1");
    EXPECT_TRUE(Becomes([&] { return !scene.IsSystemWindowVisible(); }));
}

using CaptionWindowTest = WindowTest;

TEST_F(CaptionWindowTest, ThreeKeysTurnHelpIntoDocumentation) {
    std::string asked;
    context->showHelp = [&](int, ZControl&) { asked += "help "; };
    context->generateDocumentation = [&](ZControl&) { asked += "manual "; };
    Scene scene;
    scene.help = "Help";
    scene.ShowWindow();
    Inject(GetButton(scene, "Help"), "keydown ctrl+shift click 1");
    Inject("keydown alt click 1");
    Inject("keyup ctrl+shift+alt");
    EXPECT_EQ(asked, "help manual ");
}

}  // namespace
