#include "gui/help/context_help.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/scrolling/viewer.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/values/tracker.h"
#include "gui/window/windows.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

namespace {

const ZString gap = "<justify><s/></justify>";

// Describes its usage as the markup says.
struct Described : ZControl {
    Described(ZControl* parentControl, const char* usage) : ZControl(parentControl), markup(usage) {}
    void DescribeUsage(ZXMLItem& item) override {
        for (const auto& [name, value] : markup.GetAttributes()) item.SetAttribute(name, value);
        item.CopySubItems(markup);
    }
    Markup markup;
};

template <typename Control = ZPanel>
Control& AddWithHelp(ZControl& parent, const ZString& help) {
    auto& control = parent.Add<Control>("");
    control.SetHelp(help);
    return control;
}

TEST_F(ControlTest, APageHasHeadingsOnlyWhereAUsageIsDescribed) {
    const ZString meaning = "<center fillalpha=24 singleline=1><l2>Control meaning</l2></center>";
    const ZString usage =
        "<center fillalpha=24 singleline=1><l2>General control "
        "usage</l2></center><tr><td><justify></justify>";
    const std::pair<const char*, ZString> cases[] = {
        {"<a/>", ""},
        {R"(<a info="I"/>)", gap + "I"},
        {"<a><controlitem>{0}</controlitem></a>", usage + "<li>{0}</li></td></tr>"},
        {R"(<a info="I" control="C"><controlitem>1</controlitem><controlitem>2</controlitem></a>)",
         meaning + gap + "I<p/>" + usage + "C<li>1</li><li>2</li></td></tr>"},
    };
    ZWindow window(nullptr, "", "Test");
    for (const auto& [description, page] : cases)
        EXPECT_EQ(ZGetHelpPage(window.Add<Described>(description)), page);
}

TEST_F(ControlTest, TheHelpOfAPanelTakesInWhatShowsInIt) {
    ZWindow window(nullptr, "", "Test");
    auto& panel = AddWithHelp(window, "panel");
    for (const bool isShown : {true, false}) {
        auto& button = panel.AddCaptionButton(std::make_unique<ZCaptionButton>("", ""));
        button.help = "caption";
        button.shown = isShown;
    }
    auto& child = AddWithHelp(panel, "child");
    auto& grandchild = AddWithHelp(child, "grandchild");
    AddWithHelp(panel, "hidden").visible = false;
    AddWithHelp(panel, "left out").includeInHelp = false;
    AddWithHelp(AddWithHelp<ZContainer>(panel, "container"), "contained");

    const ZString contained = gap + "caption" + gap + "child" + gap + "contained";
    EXPECT_EQ(ZGetInfoText(panel), contained);
    const ZString page = ZGetHelpPage(panel);
    EXPECT_EQ(page.FindNoCase(gap + "panel" + contained + "<p/><p><i><cgreen>Move the mouse cursor"), 0);

    grandchild.useParentHelp = child.useParentHelp = true;
    EXPECT_EQ(ZGetHelpPage(grandchild), page);
    panel.helpCollection = false;
    EXPECT_EQ(ZGetHelpPage(panel), gap + "panel");
}

TEST_F(ControlTest, WithoutHelpOnlyTheButtonAnswers) {
    ZWindow window(nullptr, "", "Test");
    ZShowContextHelp(0, window);
    WhenDialogOpens([](ZControl& help) {
        EXPECT_EQ(GetControl<ZViewer>(help).text.GetContent().GetText(),
                  "Sorry, no help is defined for this control.");
        const ZControl::Size size = GetControl<ZViewer>(help).GetSize();
        EXPECT_GE(std::min(size.x, size.y), 400);
        KeepPicture(help, "no_help");
        help.Close();
    });
    ZShowContextHelp(1, window);
}

TEST_F(ControlTest, F1OverALabelOrAGapAsksWhomItBelongsTo) {
    ZWindow window(nullptr, "", "Test");
    auto& panel = AddWithHelp(window, "Panel");
    auto& depth = AddWithHelp<ZButton>(panel, "Depth");
    auto& label = panel.AddLabeledControl("Depth", depth);
    auto& gap = panel.Add<ZContainer>("gap");
    const auto getPage = [this](ZControl& control) {
        std::vector<ZColor> picture;
        WhenDialogOpens([&picture](ZControl& help) {
            picture = Photograph(help).Colors();
            help.Close();
        });
        ZShowContextHelp(0, control);
        return picture;
    };
    EXPECT_TRUE(getPage(label) == getPage(depth));
    EXPECT_TRUE(getPage(gap) == getPage(panel));
    EXPECT_TRUE(getPage(depth) != getPage(panel));
}

TEST_F(WindowTest, F1ShowsTheHelpOfWhatIsUnderTheMouse) {
    context->showHelp = ZShowContextHelp;
    ZWindow window(nullptr, "", "Test");
    auto& row = window.AddLayout<ZLayoutTop>();
    auto& broken = row.Add<ZButton>("", "Broken");
    broken.SetHelp("<name");
    auto& depth = row.Add<ZTracker>();
    for (int i = 0; i < 20; ++i)
        depth.help +=
            "<p><name>Depth</name> is <range>0 to 100%</range>, see <reference>Rate</reference>.</p>";
    window.ShowWindow();
    window.ActivateWindow();
    constexpr int forced = static_cast<int>(ZStdCursor::Cross);
    ZWindows::Get()->SetForcedCursor(forced);

    Inject(broken, "key F1");
    WhenDialogOpens([](ZControl& help) {
        EXPECT_EQ(ZWindows::Get()->GetForcedCursor(), -1);
        auto& viewer = GetControl<ZViewer>(help);
        KeepPicture(help, "help");
        const int top = viewer.text.originY;
        Inject(viewer, "click 5");
        EXPECT_LT(viewer.text.originY, top);
        Inject("key Escape");
    });
    Inject(depth, "key F1");
    EXPECT_EQ(ZWindows::Get()->GetForcedCursor(), forced);
}

}  // namespace
