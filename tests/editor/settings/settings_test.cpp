#include <filesystem>

#include "core/streams/memory_stream.h"
#include "editor/settings/settings_window.h"
#include "plugin/shell/configuration.h"
#include "tests/editor/shell_windows.h"
#include "tests/support/web_server.h"

namespace {

class Settings : public ShellWindows {
protected:
    SettingsWindow& Open() {
        UseSettingsMenu(ZSettingsMenu::Settings);
        return *FindShownWindow<SettingsWindow>();
    }
    static bool IsChecked(ZControl& window, const ZString& id) {
        return GetControl<ZCheckBox>(window, id).IsChecked();
    }
    ZString GetShownMode() { return GetCaptionButton(editor->frame, "ChannelMode").GetContent().GetText(); }
};

TEST_F(Settings, ChangeHowThePluginIsRun) {
    EXPECT_FALSE(FindControl(Open(), "Sinc"));
    editor.emplace(ZFlangerProduct);
    editor->shell.SetMaxLFOBlockSize(64);
    SettingsWindow& window = Open();
    KeepPicture(window, "settings");
    for (const char* level : {"Level0", "Level1", "Level2", "Level3", "Level4"})
        EXPECT_FALSE(IsChecked(window, level));

    const int latency = editor->shell.GetTotalLatency();
    Click(window, "Sinc");
    EXPECT_GT(editor->shell.GetTotalLatency(), latency);
    for (const char* box : {"hqupsampling", "Mode3", "Level3"}) Click(window, box);
    for (const char* stored : {"hqupsampling=\"0\"", "ChannelMode=\"Mono\"", "MaxLFOBlockSize=\"8\""})
        EXPECT_NE(editor->SaveState().find(stored), std::string::npos) << stored;
    editor->Tick();
    EXPECT_EQ(GetShownMode(), "M");

    // A new window shows the plug-in's present mode, not that of the last window.
    window.Close();
    ChooseItem(static_cast<int>(ZChannelMode::MonoAndStereo));
    hand.Click(GetCaptionButton(editor->frame, "ChannelMode"));
    EXPECT_EQ(GetShownMode(), "M+S");
    EXPECT_TRUE(IsChecked(Open(), "Mode5"));
    EXPECT_EQ(editor->shell.channels.mode, ZChannelMode::MonoAndStereo);
}

TEST_F(Settings, HaveSwitchesForAllPlugins) {
    SettingsWindow& window = Open();
    ExpectBox("Information", "restart your host");
    for (const char* box : {"enableonlinepresetexchange", "showconfirmations", "SurroundActivated"})
        Click(window, box);
    const ZPluginConfiguration configuration;
    EXPECT_TRUE(configuration.IsOnlineExchangeEnabled());
    EXPECT_FALSE(configuration.IsConfirmationEnabled());
    EXPECT_TRUE(configuration.IsSurroundEnabled());

    window.Close();
    configuration.SetOnlineExchangeEnabled(false);
    EXPECT_FALSE(IsChecked(Open(), "enableonlinepresetexchange"));
}

TEST_F(Settings, ASwitchThatCannotBeWrittenGoesBack) {
    SettingsWindow& window = Open();
    std::filesystem::remove(home.folder + "/ZPluginConfiguration.xml");
    home.Write("ZPluginConfiguration.xml/in the way", "");
    ExpectBox("Error", {});
    Click(window, "SurroundActivated");
    EXPECT_FALSE(IsChecked(window, "SurroundActivated"));
}

TEST_F(Settings, ExchangePresetsAtOnceWhileTheSwitchIsOff) {
    SettingsWindow& withoutServer = Open();
    EXPECT_FALSE(GetControl(withoutServer, "onlinepresetexchangenow").IsEnabled());
    withoutServer.Close();
    const std::string presets = R"(<presets><preset name="Shared" ExchangeIndex="0"/></presets>)";
    ZMemoryStream offer(presets.data(), static_cast<int>(presets.size()));
    WebServer server;
    server.Start({WebServer::Reply(offer.ReadAllAsHex(true).ToStdString())});
    ConfigurePlugins(home, {{"ServerHost", server.GetHost()}});
    SettingsWindow& window = Open();
    ExpectBox("Information", "1 presets have been added.");
    Click(window, "onlinepresetexchangenow");
    EXPECT_TRUE(server.Stop().at(0).starts_with("POST /presetexchange.php "));

    ExpectBox("Error", {});
    Click(window, "onlinepresetexchangenow");
}

TEST_F(Settings, DefaultsHoldForNewInstances) {
    const ZControl::Size size{editor->frame.GetWidth() + 50, editor->frame.GetHeight()};
    editor->frame.SetSize(size);
    editor->SetParameter("Depth", 0.125);
    for (const auto item : {ZSettingsMenu::SetDefaultSize, ZSettingsMenu::SetDefaultSettings})
        UseSettingsMenu(item, [&] { ExpectBox("Information", "successfully been set"); });
    editor.emplace(ZTremoloProduct);
    EXPECT_EQ(editor->frame.GetSize(), size);
    EXPECT_EQ(editor->GetParameter("Depth"), 0.125);

    const std::string file = "Tarvick/Tarvick ZTremolo/GlobalConfiguration.xml";
    ASSERT_TRUE(std::filesystem::remove(home.folder + "/" + file));
    home.Write(file + "/in the way", "");
    UseSettingsMenu(ZSettingsMenu::SetDefaultSettings, [&] { ExpectBox("Error", {}); });
}

TEST_F(Settings, ToolsHaveNeitherChannelModeNorWindows) {
    editor.emplace(ZNotepadProduct);
    EXPECT_THROW(GetCaptionButton(editor->frame, "ChannelMode"), std::exception);
    WhenDialogOpens([](ZControl& menu) {
        EXPECT_EQ(dynamic_cast<ZMenu&>(menu).GetItem(0)->value, ZSettingsMenu::Style);
        menu.Close();
    });
    hand.Click(GetCaptionButton(editor->frame, "settings"));
}

}  // namespace
