#include <fstream>

#include "core/files/files.h"
#include "core/xml/xml_item.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/caption_button.h"
#include "tests/gui/controls/control/probe.h"

namespace {

using StateTest = ControlTest;

struct Settings : ZWindow {
    explicit Settings(const ZString& windowId = "Settings", const ZString& panelId = "Advanced")
        : ZWindow(nullptr, windowId, "Settings"),
          panel(AddLayout<ZLayoutVertical>().Add<Probe>(panelId, ZRect{})),
          pin(AddCaptionButton(std::make_unique<ZCaptionButton>("pin", "Pin", false))) {
        panel.collapsable = true;
        ShowWindow();
    }
    void Change() {
        panel.SetCollapsed(true);
        pin.state.Set(true);
        SetSystemWindowRect({120, 80, 619, 559});
    }

    ZControl& panel;
    ZCaptionButton& pin;
};

TEST_F(StateTest, AWindowComesBackAsItWasLeft) {
    Settings().Change();
    const Settings again;
    EXPECT_TRUE(again.panel.collapsed);
    EXPECT_TRUE(again.pin.state.Get());
    EXPECT_EQ(again.GetRectInParent(), (ZRect{120, 80, 619, 559}));
}

TEST_F(StateTest, APanelKeepsItsSwitchesAndWhenAskedItsRatios) {
    Settings settings;
    ZControl& panel = settings.panel;
    panel.collapsable = false;
    ZXMLItem state;
    panel.AddCaptionButton(std::make_unique<ZCaptionButton>("lock", "Lock", true));
    EXPECT_TRUE(panel.SaveState(state));
    EXPECT_FALSE(state.HasAttribute("layoutratiox"));

    panel.layoutSaveRatio = true;
    panel.layoutRatioX = 30;
    panel.SaveState(state);
    panel.layoutRatioX = 100;
    state.SetIntAttribute("layoutratioy", -5);
    panel.LoadState(state);
    EXPECT_EQ(panel.layoutRatioX, 30);
    EXPECT_EQ(panel.layoutRatioY, 100);
}

TEST_F(StateTest, IdsThatAreNoNamesAreLeftOut) {
    for (const char* panelId : {"", "two words", "a/b", "1st"}) {
        Settings("Settings", panelId).Change();
        const Settings again("Settings", panelId);
        EXPECT_FALSE(again.panel.collapsed) << panelId;
        EXPECT_EQ(again.width, 500);
    }
    for (const char* windowId : {"", "../outside"}) EXPECT_EQ(Settings(windowId).StateFilePath(), "");
}

TEST_F(StateTest, ACancelledDialogMayKeepNothing) {
    Settings settings;
    settings.saveOnlyOnAccept = true;
    for (const ZModalValue result : {ZModalValue::Cancel, ZModalValue::OK}) {
        settings.Show();
        settings.EndModal(result);
        EXPECT_EQ(ZFileExists(settings.StateFilePath()), result == ZModalValue::OK);
    }
}

TEST_F(StateTest, AStrangeFileCostsOnlyTheState) {
    const ZRect centred = Settings().GetRectInParent();
    const std::string path = Settings().StateFilePath().ToStdString();
    const auto place = [](const std::string& x, const std::string& size) {
        return R"(<s windowposy="5" windowsizey="300" windowposx=")" + x + R"(" windowsizex=")" + size +
               "\"/>";
    };
    const std::pair<std::string, ZRect> cases[] = {
        {"<ControlState <<", centred},
        {place("-5000", "400"), centred},
        {place("2147483600", "400"), centred},
        {place("10", "-400"), centred},
        {place("1200", "400"), {880, 5, 1279, 304}},
        {place("10", "1920"), {0, 5, 1279, 304}},
    };
    for (const auto& [text, expected] : cases) {
        std::ofstream(path) << text;
        EXPECT_EQ(Settings().GetRectInParent(), expected) << text;
    }
    context->stateFolder = ZString::FromUTF8(path + "/below a file");
    EXPECT_NO_THROW(Settings().HideWindow());
}

}  // namespace
