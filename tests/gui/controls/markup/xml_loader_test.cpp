#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/panel.h"
#include "tests/gui/controls/markup/markup.h"
#include "tests/support/thrown.h"

namespace {

using MarkupTest = ControlTest;

TEST_F(MarkupTest, ReadsWhatAllControlsShare) {
    ZControl control(nullptr);
    LoadMarkup(control,
               "<any ID='gain' visible='0' enabled='0' controltype='Panel' font='large2' tabstop='true' "
               "posx='12px' posy='-3' sizex='30' sizey='40' minclientsizex='5' minclientsizey='6' "
               "layoutratiox='7' layoutratioy='8' layoutborderx='9' layoutbordery='10' clientlayout='1' "
               "layoutplacement='right,bottom' captiontype='small' caption='Gain' help='Louder' showhelp='0' "
               "collapsed='1'/>");
    EXPECT_EQ(control.GetId(), "gain");
    EXPECT_FALSE(control.HasGeneratedId() || control.visible || control.enabled || control.tabStop);
    EXPECT_EQ(control.controlType, ZControlType::Panel);
    EXPECT_EQ(control.font, ZStdFont::Large2);
    EXPECT_EQ((std::vector{control.x, control.y, control.width, control.height, control.minimalClientWidth,
                           control.minimalClientHeight, control.layoutRatioX, control.layoutRatioY,
                           control.layoutBorderX, control.layoutBorderY}),
              (std::vector{12, -3, 30, 40, 5, 6, 7, 8, 9, 10}));
    EXPECT_EQ(control.layoutPlacement, ZAlignment::RightBottom);
    EXPECT_EQ(control.caption, "Gain");
    EXPECT_EQ(control.captionType, ZCaptionType::Small);
    EXPECT_EQ(control.help, "Louder");
    EXPECT_TRUE(control.collapsed);
    EXPECT_TRUE(control.captionButtons & ZControl::HelpButton);
}

TEST_F(MarkupTest, BuildsTheTreeInTheOrderOfTheDocument) {
    ZControl root(nullptr);
    LoadMarkup(
        root,
        "<root><static id='free'/><unknown><button id='lost'/></unknown>"
        "<vertical><BUTTON id='first'/><container id='client' clientlayout='1'><left/></container>"
        "<horizontal><checkbox id='inner'/></horizontal><repeaterbutton id='after'/></vertical></root>");
    ASSERT_EQ(root.layouts.Count(), 2);
    EXPECT_EQ(FindControl(root, "lost"), nullptr);
    EXPECT_FALSE(GetControl(root, "free").layoutPlaced);
    EXPECT_EQ(GetControl<ZButton>(root, "first").ownerLayout, root.layouts[0]);
    EXPECT_EQ(GetControl(root, "inner").ownerLayout, root.layouts[1]);
    EXPECT_EQ(GetControl<ZRepeaterButton>(root, "after").ownerLayout, root.layouts[1]);

    auto& client = GetControl<ZContainer>(root, "client");
    EXPECT_EQ(root.clientControl, &client);
    EXPECT_EQ(client.ownerLayout, nullptr);
    EXPECT_EQ(client.layouts.Count(), 1);
}

TEST_F(MarkupTest, EachElementOfTheLayerMakesItsControl) {
    const std::pair<std::string, ZControlType> cases[] = {
        {"control", ZControlType::Control},         {"panel", ZControlType::Panel},
        {"container", ZControlType::Empty},         {"static", ZControlType::Static},
        {"multilinestatic", ZControlType::Static},  {"button", ZControlType::Button},
        {"repeaterbutton", ZControlType::Button},   {"checkbox", ZControlType::CheckBox},
        {"progressbar", ZControlType::ProgressBar}, {"scrollbar", ZControlType::VScrollBar},
    };
    for (const auto& [name, type] : cases) {
        ZControl root(nullptr);
        LoadMarkup(root, "<root><" + name + "/></root>");
        ASSERT_EQ(root.children.Count(), 1) << name;
        EXPECT_EQ(root.children[0]->controlType, type) << name;
        EXPECT_TRUE(root.children[0]->HasGeneratedId()) << name;
    }
}

TEST_F(MarkupTest, HigherLayersAddElements) {
    ZXmlLoader::Register<ZPanel>("gap");
    ZXmlLoader::Register<ZSpacer>("Gap", ZControl::Size{3, 4});
    ZControl root(nullptr);
    LoadMarkup(root, "<root><gap/></root>");
    EXPECT_EQ(GetControl<ZSpacer>(root).minimalClientHeight, 4);
}

TEST_F(MarkupTest, WhatWasMadeBeforeAFaultStays) {
    ZControl root(nullptr);
    const char* markup = "<root><static/><panel posx='5' layoutplacement='aside'/><static/></root>";
    EXPECT_EQ(ThrownMessage([&] { LoadMarkup(root, markup); }),
              "Invalid ZAlignment identifier to parse (aside).");
    ASSERT_EQ(root.children.Count(), 2);
    EXPECT_EQ(root.children[1]->x, 5);
}

}  // namespace
