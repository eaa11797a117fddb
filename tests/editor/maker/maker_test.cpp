#include <filesystem>
#include <fstream>

#include "core/date_time.h"
#include "core/streams/md5_stream.h"
#include "core/streams/memory_stream.h"
#include "editor/maker/maker_addresses.h"
#include "tests/editor/shell_windows.h"
#include "tests/support/web_server.h"
#include "values/store_context.h"

namespace {

using enum ZSettingsMenu::Item;

// The maker's server is on the loopback address, and xdg-open is a script that only logs its argument.
class Maker : public ShellWindowsOnScreen {
protected:
    void SetUp() override {
        ShellWindowsOnScreen::SetUp();
        Configure({{"ServerHost", host}, {"SupportAddress", "help@example.invalid"}, {"FormKey", "key"}});
        home.Write("bin/xdg-open", "#!/bin/sh\necho \"$1\" >> " + home.folder + "/opened\n");
        std::filesystem::permissions(home.folder + "/bin/xdg-open", std::filesystem::perms::owner_all);
        setenv("PATH", (home.folder + "/bin:" + path).c_str(), 1);
    }
    ~Maker() override { setenv("PATH", path.c_str(), 1); }

    void Configure(const Attributes& attributes) { ConfigurePlugins(home, attributes); }
    std::string TakeOpened() {
        std::string address;
        Becomes([&] { return std::getline(std::ifstream(home.folder + "/opened"), address).good(); });
        std::filesystem::remove(home.folder + "/opened");
        return address;
    }
    void SendNote(const ZString& note, const ZString& title, const ZString& message) {
        UseSettingsMenu(ContactSupport, [&] {
            WhenDialogOpens([&](ZControl& form) {
                Fill(form, "email", "me@example.invalid");
                Fill(form, "text", note);
                KeepPicture(form, "contact_form");
                Click(form, "okbutton");
            });
            ExpectBox(title, message);
            // A text that could not be sent is still there.
            if (title == "Error")
                WhenDialogOpens([&](ZControl& form) {
                    EXPECT_EQ(GetControl<ZEdit>(form, "text").GetText(), note);
                    form.EndModal(ZModalValue::Cancel);
                });
        });
    }

    const std::string path = getenv("PATH");
    WebServer server;
    const std::string host = server.GetHost();
};

TEST_F(Maker, IsOfferedOnlyWithTheSettingsThatItNeeds) {
    using Items = std::vector<int>;
    const std::pair<Attributes, Items> cases[] = {
        {{}, {}},
        {{{"FormKey", "key"}}, {}},
        {{{"ServerHost", host}}, {CheckForUpdates, Home, Tutorials}},
        {{{"ServerHost", host}, {"FormKey", "key"}},
         {CheckForUpdates, Home, Tutorials, ContactSupport, SubmitPreset}},
        {{{"SupportAddress", "help@example.invalid"}}, {MailSupport}},
    };
    for (const auto& [settings, expected] : cases) {
        Configure(settings);
        Items offered;
        WhenDialogOpens([&](ZControl& window) {
            auto& menu = dynamic_cast<ZMenu&>(window);
            for (int i = 0; i < menu.GetItemCount(); ++i)
                if (const ZListItem& item = *menu.GetItem(i);
                    item.enabled && Home <= item.value && item.value <= CheckForUpdates)
                    offered.push_back(item.value);
            KeepPicture(menu, "settings_menu");
            menu.Close();
        });
        hand.Click(GetCaptionButton(editor->frame, "settings"));
        EXPECT_EQ(offered, expected);
    }

    Configure({{"OnlinePresetExchange", "1"}});
    EXPECT_EQ(ZGetAutomaticExchangeAddress(), "");
    Configure({{"ServerHost", "host"}});
    EXPECT_EQ(ZGetAutomaticExchangeAddress(), "");
    Configure({{"ServerHost", "host"}, {"OnlinePresetExchange", "1"}});
    EXPECT_EQ(ZGetAutomaticExchangeAddress(), "http://host/presetexchange.php");
}

TEST_F(Maker, HasPagesAndAMailAddress) {
    const std::pair<ZSettingsMenu::Item, std::string> cases[] = {
        {Home, "http://" + host + "/products/ZTremolo/"},
        {Tutorials, "http://" + host + "/audiotutorials/"},
        {MailSupport, "mailto:help@example.invalid?subject=ZTremolo"},
    };
    for (const auto& [item, address] : cases) {
        UseSettingsMenu(item);
        EXPECT_EQ(TakeOpened(), address);
    }
    setenv("PATH", (home.folder + "/nowhere").c_str(), 1);
    UseSettingsMenu(MailSupport, [&] { ExpectBox("Information", "Could not open your mail client"); });
    setenv("PATH", path.c_str(), 1);
}

TEST_F(Maker, IsAskedForUpdates) {
    const struct {
        std::string reply;
        const char* title;
        const char* message;
    } cases[] = {
        {WebServer::Reply("ok\r\n5.06\r\n"), "Information", "No new updates"},
        {WebServer::Reply("ERROR\n5.07\n"), "Information", "No new updates"},
        {WebServer::Reply("OK\n5.07\n", "503 Busy"), "Error", "Couldn't connect"},
        {WebServer::Reply("OK\n<b>5.05\n"), "Question", "newer version <b>5.05 available"},
    };
    std::vector<std::string> replies;
    for (const auto& next : cases) replies.push_back(next.reply);
    server.Start(replies);
    for (const auto& next : cases)
        UseSettingsMenu(CheckForUpdates, [&] { ExpectBox(next.title, next.message, ZModalValue::Yes); });
    EXPECT_EQ(TakeOpened(), "http://" + host + "/updatecheck.php?cmd=redirect&product=ZTremolo");
    EXPECT_TRUE(server.Stop().at(0).starts_with("GET /updatecheck.php?cmd=check&product=ZTremolo "));

    UseSettingsMenu(CheckForUpdates, [&] { ExpectBox("Error", "Couldn't connect"); });
}

TEST_F(Maker, GetsANote) {
    server.Start({WebServer::Reply(""), WebServer::Reply("Too <b>long"), WebServer::Reply("", "500 Broken")});
    SendNote("", "Error", "You did not specify any note.");
    SendNote("Hello", "Information", "successfully been posted");
    SendNote("Hello", "Error", "Too <b>long");
    SendNote("Hello", "Error", "500 Broken");

    const std::string request = server.Stop().at(0);
    EXPECT_TRUE(request.starts_with("POST /submitnoteprog.php "));
    const std::string signature = ZMakeFormVerification("key", ZDateTime::GetCurrentUTC()).ToStdString() +
                                  "ZTREMOLO (PROG)me@example.invalid";
    ZMD5Stream digest;
    digest.Write(signature.data(), static_cast<int>(signature.size()));
    digest.Finish();
    EXPECT_EQ(request.substr(request.rfind('\n') + 1),
              "email=me%40example%2Einvalid&text=Hello&subject=ZTREMOLO%20%28PROG%29&hash=" +
                  digest.GetDigestHex().ToStdString());
    EXPECT_EQ(ZMakeFormVerification("key", ZDateTime::Parse("2011-12-04 09:05:00")), "201314207087824458");
}

TEST_F(Maker, GetsAPreset) {
    server.Start({WebServer::Reply("")});
    editor->SetParameter("Depth", 0.125);
    UseSettingsMenu(SubmitPreset,
                    [&] { WhenDialogOpens([&](ZControl& form) { Click(form, "cancelbutton"); }); });
    UseSettingsMenu(SubmitPreset, [&] {
        WhenDialogOpens([&](ZControl& form) {
            Fill(form, "name", "Ann");
            Fill(form, "note", "Slow");
            Click(form, "okbutton");
        });
        ExpectBox("Information", "successfully been submitted");
    });

    const std::string request = server.Stop().at(0);
    EXPECT_EQ(WebServer::GetField(request, "text"), "TESTING PRESET\nName: Ann\nNotes: Slow\n");
    EXPECT_EQ(WebServer::GetField(request, "subject"), "ZTREMOLO (PRESET)");
    EXPECT_TRUE(WebServer::GetField(request, "attachementname").starts_with("ZTremolopresets2"));
    ZMemoryStream attachment;
    attachment.WriteHexText(WebServer::GetField(request, "attachementhex").c_str());
    attachment.Seek(0, ZSeekOrigin::Start);
    ZXMLItem document;
    document.Load(attachment);
    const ZXMLItem& author = *document.GetRequiredSubItem("AUTHOR");
    EXPECT_EQ(author.GetAttributes().Count(), 1);
    EXPECT_EQ(author.GetAttribute("Name") + author.GetText().Trim(), "AnnSlow");
    ZXMLItem& preset = *document.GetRequiredSubItem("preset");
    EXPECT_EQ(preset.GetAttribute("name"), "TEST Ann");
    editor->SetParameter("Depth", 1);
    editor->shell.StoreSettings(ZStoreContext::Loading(preset));
    EXPECT_EQ(editor->GetParameter("Depth"), 0.125);
}

}  // namespace
