#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/values/control_value.h"
#include "gui/controls/values/progress_bar.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/style/rendering/drawer_using_style.h"
#include "tests/gui/style/test_skin.h"
#include "values/value_number.h"

namespace {

using Point = ZStyle::Point;

// A slider or knob from 0 to 1.
struct ValueControl : ZControlValue {
    ValueControl(ZControlType type, double position, std::optional<double> upper = {})
        : ZControlValue(nullptr, "", Number(position), upper ? Number(*upper) : nullptr) {
        controlType = type;
    }
    static ZValueHandle Number(double position) {
        auto number = std::make_unique<ZValueNumber<double>>(0.0, 0.0, 1.0);
        number->SetNormalized(position);
        return number;
    }
};

class DrawingTest : public StyleTest {
protected:
    template <typename Draw>
    static ZBitmap DrawPart(const ZControl& control, int width, int height, Draw draw) {
        ZBitmap picture = Drawn(width, height, [](ZDrawer&, const ZRect&) {});
        ZDrawerUsingStyle drawer(control, picture);
        draw(drawer, picture.GetArea());
        EXPECT_EQ(drawer.GetClipRect(), picture.GetArea());
        return picture;
    }
    ZBitmap DrawBackground(ZControl& control, int width, int height) {
        control.SetSize({width, height});
        return DrawPart(control, width, height,
                        [&](ZDrawer& drawer, const ZRect&) { GetStyle().DrawBackground(control, drawer); });
    }
    // The trough is red, the selector adds green, and the value button is blue.
    ZStyle& LoadBar(const std::string& name, const std::string& attributes) {
        skin.Put("<" + name + " " + attributes + ">" + Flat("image", "FF0000") +
                 Flat("selector", "00FF00", "op='Add'") + Flat("valuebutton", "0000FF", "width='3'") + "</" +
                 name + ">");
        return Load();
    }
};

TEST_F(DrawingTest, BarsUncoverTheirSelector) {
    const struct {
        const char* attributes;
        double value;
        std::optional<double> upper;
        const char* expected;
    } cases[] = {
        {"", 0, {}, "grrrrrrrr"},
        {"", 1, {}, "ggggggggg"},
        {"selectoroverlay='1'", 0.5, {}, "yyyyyrrrr"},
        {"", 0.25, 0.75, "rrgggggrr"},
        {"bordersize='2'", 1, {}, "rrgggggrr"},
        {"enablevaluebutton='1'", 0.5, {}, "gggrrbbbb"},
        {"enablevaluebutton='1'", 1, {}, "ggg"},
    };
    for (const auto& test : cases) {
        LoadBar("tracker", test.attributes);
        ValueControl tracker(ZControlType::Tracker, test.value, test.upper);
        tracker.editZone = true;
        EXPECT_EQ(Spell(DrawBackground(tracker, static_cast<int>(strlen(test.expected)), 1)), test.expected);
    }

    LoadBar("progressbar", "");
    ZProgressBar progress(nullptr);
    progress.SetPosition(25);
    EXPECT_EQ(Spell(DrawBackground(progress, 9, 1)), "gggrrrrrr");
}

TEST_F(DrawingTest, APlaceOnASliderIsAValue) {
    const ZStyle& style = LoadBar("tracker", "bordersize='5' enablevaluebutton='1'");
    ValueControl tracker(ZControlType::Tracker, 0);
    tracker.SetSize({100, 20});
    EXPECT_EQ(style.GetTrackerValueAt(tracker, 95), 1);
    EXPECT_NEAR(style.GetTrackerValueAt(tracker, 0), -0.0555, 1e-4);
    EXPECT_TRUE(style.GetTrackerValueButtonRect(tracker).IsEmpty());

    tracker.editZone = true;
    tracker.ComputeRects();
    EXPECT_EQ(tracker.bounds, (ZRect{97, 0, 99, 19})) << "the text stands on the value button";
    EXPECT_EQ(style.GetTrackerValueAt(tracker, 91), 1);
    tracker.SetSize({14, 20});
    EXPECT_EQ(style.GetTrackerValueAt(tracker, 9), 0) << "no track is left";
}

TEST_F(DrawingTest, AKnobPointsAtItsValue) {
    ZBitmap disc(20, 20);
    disc.Fill(ZColor(0, 0, 255));
    skin.PutPicture("disc", disc);
    skin.PutPicture("dot", Sketch("r"));
    skin.Put(
        "<rotator selectorratio='0.8'><image><normal><image id='disc'/></normal></image>"
        "<selector><normal><image id='dot'/></normal></selector>" +
        Flat("valuebutton", "00FF00", "height='4'") + "</rotator>");
    const ZStyle& style = Load();

    const std::pair<double, Point> cases[] = {{0, {15, 23}}, {0.5, {20, 10}}, {1, {25, 23}}};
    for (const auto& [value, dot] : cases) {
        ValueControl knob(ZControlType::Rotator, value);
        const ZBitmap picture = DrawBackground(knob, 40, 40);
        EXPECT_EQ(Spell(picture, {dot.x - 1, dot.y, dot.x + 1, dot.y}), "brb") << value;
        EXPECT_NEAR(style.GetRotatorValueAt(knob, dot.x, dot.y), value, 1e-6);
        EXPECT_EQ(Spell(picture).find('g'), std::string::npos);
    }
    ValueControl knob(ZControlType::Rotator, 0.5);
    EXPECT_EQ(Spell(DrawBackground(knob, 10, 14), {0, 0, 0, 13}), "././b/b/b/b/b/b/b/b/b/b/./.") << "shrunk";
    EXPECT_EQ(style.GetRotatorValueAt(knob, 4, 99), 0);
    EXPECT_EQ(style.GetRotatorValueAt(knob, 6, 99), 1);
}

TEST_F(DrawingTest, AnEnlargedMarkComesFromItsLargerPicture) {
    skin.PutPicture("mark", Sketch("rr/rr"));
    skin.PutPicture("mark2x", Sketch("ggg/ggg/ggg"));
    skin.root.SetAttribute("checkboxiconsize", "2");
    skin.Put("<checkbox>" + Flat("image", "FFFFFF") + "<off><normal><image id='mark'/></normal></off>" +
             Flat("on", "0000FF") + Flat("grayed", "0000FF") + "</checkbox>");
    for (const auto& [size, expected] : {std::pair{"1.4", "rrw"}, {"1.5", "ggg"}}) {
        skin.Resize(size, size);
        Load();
        ZCheckBox box(nullptr, "");
        EXPECT_EQ(Spell(DrawBackground(box, 3, 3), {0, 1, 2, 1}), expected) << size;
    }
}

TEST_F(DrawingTest, CheckBoxesShowTheirMark) {
    const auto marks = [](const char* on, const char* off, const char* grayed) {
        return Flat("image", "FFFFFF") + Flat("on", on) + Flat("off", off) + Flat("grayed", grayed);
    };
    skin.root.SetAttribute("checkboxiconsize", "1");
    skin.Put("<checkbox>" + marks("00FF00", "FF0000", "0000FF") + "</checkbox>");
    skin.Put("<radiobutton>" + marks("00FFFF", "FF00FF", "FFFF00") + "</radiobutton>");
    Load();
    ZCheckBox box(nullptr, "");
    box.threeState = true;
    const auto mark = [&](ZCheckBoxState state) {
        box.SetState(state);
        return Spell(DrawBackground(box, 3, 2), {0, 0, 2, 0});
    };
    EXPECT_EQ(mark(ZCheckBoxState::Off), "rrw");
    EXPECT_EQ(mark(ZCheckBoxState::On), "ggw");
    EXPECT_EQ(mark(ZCheckBoxState::Grayed), "bbw");
    const ZBitmap own = Sketch("y./..");
    box.SetStateImage(ZCheckBoxState::Off, {&own});
    EXPECT_EQ(mark(ZCheckBoxState::Off), "y.w");

    ZCheckBoxGroup group;
    group.Add(box);
    EXPECT_EQ(mark(ZCheckBoxState::On), "ccw");
    skin["radiobutton"].Remove();
    Load();
    EXPECT_EQ(mark(ZCheckBoxState::On), "ggw");
}

TEST_F(DrawingTest, AScrollBarHasItsThumbBetweenTheArrows) {
    skin.Put("<hscrollbar arrowsize='2'>" + Flat("image", "FF0000") +
             Flat("locator", "00FF00", "height='3'") + "</hscrollbar>");
    skin.Put("<vscrollbar arrowsize='0'>" + Flat("image", "0000FF") + Flat("locator", "FFFFFF") +
             "</vscrollbar>");
    ZStyle& style = Load();
    ZScrollBar bar(nullptr, "", ZControl::Horizontal, 0, 999, 0, 1);
    EXPECT_EQ(Spell(DrawBackground(bar, 12, 1)), "rrgggrrrrrrr");
    EXPECT_EQ(style.GetScrollBarCursor(bar, 1, 0), ZStdCursor::Link);
    style.OnScrollBarEvent(bar, {.type = ZSystemEvent::LeftDown, .x = 11});
    EXPECT_EQ(bar.GetPosition(), 1);
    bar.SetOrientation(ZControl::Vertical);
    bar.SetRange(0, 9, 5, 5);
    EXPECT_EQ(Spell(DrawBackground(bar, 1, 4)), "b/b/w/w");
}

TEST_F(DrawingTest, PressedButtonsMoveTheirContentAndWindowsShowAGrip) {
    skin["button"].SetAttribute("contentmovey", "2");
    Load();
    ZButton button(nullptr, "");
    button.ComputeRects();
    button.switchable = true;
    EXPECT_EQ(button.GetClientRect(), button.bounds);
    button.SetSwitched(true);
    EXPECT_EQ(button.GetClientRect(), button.bounds.Moved(0, 2));

    ZControl window(nullptr);
    window.controlType = ZControlType::Window;
    window.resizableX = false;
    EXPECT_EQ(Spell(DrawBackground(window, 20, 20), {16, 16, 16, 16}), "w");
    window.resizableY = false;
    EXPECT_EQ(Spell(DrawBackground(window, 20, 20), {16, 16, 16, 16}), ".");
}

TEST_F(DrawingTest, PartsOfControlsTakeTheirTextureAndState) {
    const auto texture = [](const std::string& name, const std::string& color) {
        return "<" + name + " op='Add'><normal color='" + color +
               "'/><clicked color='FFFFFF'/><disabled color='FF00FF'/></" + name + ">";
    };
    for (const char* element : {"tabset", "listcontrol"})
        skin.Put(texture("selecteditem", "FF0000"), element);
    for (const char* element : {"menubar", "menu"}) skin.Put(texture("selecteditem", "0000FF"), element);
    skin.Put(texture("item", "00FF00"), "tabset");
    skin.Put(texture("selector", "00FF00"), "listcontrol");
    skin.Put("<splitter>" + texture("vimage", "FF0000") + texture("himage", "00FF00") + "</splitter>");
    skin.Put("<controlcheckbox iconon='on' iconoff='off' icongrayed='grayed'/>");
    skin.PutPicture("on", Sketch("g"));
    skin.PutPicture("off", Sketch("r"));
    skin.PutPicture("grayed", Sketch("b"));
    ZStyle& style = Load();
    ZControl list(nullptr), menu(nullptr);
    menu.controlType = ZControlType::Menu;

    const auto row = [&](auto draw) {
        return Spell(DrawPart(list, 4, 1, [&](ZDrawer& drawer, const ZRect&) {
            for (int i = 0; i < 4; ++i) draw(drawer, ZRect{i, 0, i, 0}, i);
        }));
    };
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) { style.DrawCheckIcon(d, 0x24 + i, r); }), "rgbg");
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) {
                  style.DrawListItem(list, d, r, i & 1 ? 12 : 4, i & 2);
              }),
              ".rgy");
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) { style.DrawListItem(menu, d, r, 4 * i, false); }),
              "..mb");
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) { style.DrawTabItem(d, r, i & 1); }), "grgr");
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) { style.DrawMenuBarItem(d, r, i & 1, i & 2); }),
              ".m.b");
    EXPECT_EQ(row([&](ZDrawer& d, const ZRect& r, int i) { style.DrawSplitter(d, r, 1 + i % 2, i & 2); }),
              "grww");
}

TEST_F(DrawingTest, TreesHaveDottedLinesAndRoundButtons) {
    skin.Put("<treecontrol linecolor='FF0000' fillcolor='0000FF' parentcrossoffset='5'/>");
    ZStyle& style = Load();
    const ZControl tree(nullptr);
    const auto middle = [&](bool expanded) {
        const auto draw = [&](ZDrawer& drawer, const ZRect& rect) {
            style.DrawTreeExpander(drawer, rect, {7, 7}, expanded);
        };
        return Spell(DrawPart(tree, 15, 15, draw), {6, 6, 8, 8});
    };
    EXPECT_EQ(middle(true), "bbb/rrr/bbb");
    EXPECT_EQ(middle(false), "brb/rrr/brb");
    EXPECT_EQ(Spell(DrawPart(tree, 6, 1,
                             [&](ZDrawer& drawer, const ZRect&) {
                                 style.DrawTreeLine(drawer, {0, 0}, {5, 0});
                             })),
              "r.r.r.");
}

}  // namespace
