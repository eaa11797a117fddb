#include "presets/preset_exchange.h"

#include "core/date_time.h"
#include "gui/dialogs/progress_window.h"
#include "tests/presets/preset_fixture.h"
#include "tests/support/thrown.h"
#include "tests/support/web_server.h"

namespace {

const ZString NoAccess = "Could not access the preset exchange server.";
const std::string Offer = R"(<presets><preset name="X" ExchangeIndex="3"/><preset name="a" ExchangeIndex="5"/>
    <Directory Name="BASS"><preset name="A" ExchangeIndex="4"/></Directory>
    <Directory Name="Lead"><preset name="Y" ExchangeIndex="0"/><preset name="Unnumbered"/></Directory></presets>)";

std::string Compress(const std::string& document) {
    ZMemoryStream bytes;
    Markup(document).SaveCompressed(bytes);
    return bytes.ReadAllAsHex(true).ToStdString();
}

std::string ToHex(const std::string& text) {
    return ZMemoryStream(text.data(), static_cast<int>(text.size())).ReadAllAsHex(true).ToStdString();
}

std::string OutlineSent(const std::string& request) {
    ZXMLItem packed, sent;
    packed.SetText(ZString::FromUTF8(WebServer::GetField(request, "data")));
    ZUnpackPreset(packed, sent);
    return Outline(sent);
}

ZString GetAddress(const WebServer& server) {
    return ZString::FromUTF8("http://" + server.GetHost() + "/exchange");
}

class PresetExchange : public PresetFixture<WindowTest> {
protected:
    std::optional<int> Exchange(std::vector<std::string> replies) {
        WebServer server;
        server.Start(std::move(replies));
        LevelEditor editor;
        const auto count = editor.presets.ExchangePresetsOnline(GetAddress(server), editor);
        requests = server.Stop();
        return count;
    }
    bool HasStamp() const { return Markup(ReadPresets()).FindAttribute("LastOnlineExchange"); }

    std::vector<std::string> requests;
};

TEST_F(PresetExchange, ReceivesWhatIsNewAndSendsOwnPresetsOnce) {
    WritePresets(R"(<p><preset name="A"/><preset name="PRESET 2"/><Directory Name="Bass"><preset name="B"/>
                    </Directory><Directory/></p>)");
    EXPECT_EQ(Exchange({WebServer::Reply(Compress(Offer)), WebServer::Reply("ok  \r\nThanks")}), 3);
    EXPECT_EQ(GetOutline(), "A#0 PRESET 2#0 Bass(B#0 A#6) () X#6 Lead(Y#6)");
    EXPECT_TRUE(HasStamp());
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(requests[0].starts_with("POST /exchange HTTP/1.0"));
    EXPECT_TRUE(requests[0].ends_with("\r\n\r\nid=Level&cmd=receive"));
    EXPECT_EQ(WebServer::GetField(requests[1], "cmd"), "send");
    EXPECT_EQ(OutlineSent(requests[1]), "A Bass(B) Lead()");

    // What the user has deleted stays away, and with nothing to share there is no second request.
    ZPresetDocument document(ZString::FromUTF8(home.folder + "/Levelpresets.xml"));
    document.root.DeleteSubItems();
    document.Save();
    EXPECT_EQ(Exchange({WebServer::Reply(ToHex(Offer))}), 0);
    EXPECT_EQ(GetOutline(), "BASS() Lead()");
    EXPECT_EQ(Markup(ReadPresets()).GetAttribute("ExchangeIndex"), "6");
}

TEST_F(PresetExchange, AFailedReceiveWritesOnlyTheStamp) {
    const std::string whole = WebServer::Reply(Compress(Offer));
    for (const std::string& reply : {
             std::string(),
             WebServer::Reply(""),
             WebServer::Reply(Compress("<presets/>")),
             WebServer::Reply(Compress(Offer), "503 Busy"),
             WebServer::Reply(ToHex(Offer.substr(0, Offer.find("<Directory")))),
             WebServer::Reply(Compress(Offer).substr(0, 200)),
             whole.substr(0, whole.size() - 2),
         }) {
        WritePresets(FourPresets);
        EXPECT_EQ(ThrownMessage([&] { Exchange({reply}); }), NoAccess) << reply;
        EXPECT_EQ(GetOutline(), "A Bass(B C) D");
        EXPECT_TRUE(HasStamp());
        EXPECT_FALSE(Markup(ReadPresets()).FindAttribute("ExchangeIndex"));
    }
}

TEST_F(PresetExchange, KeepsWhatAnotherPluginHasSavedMeanwhile) {
    const std::string offer = WebServer::Reply(Compress(R"(<p><preset name="X" ExchangeIndex="0"/></p>)"));
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{offer, WebServer::Reply("OK")}, "A#0 X#1 Late"}, {{""}, "A Late"}};
    for (const auto& [replies, outline] : cases) {
        WritePresets(R"(<p><preset name="A"/></p>)");
        ZPresetDocument document(ZString::FromUTF8(home.folder + "/Levelpresets.xml"));
        WritePresets(R"(<p><preset name="A"/><preset name="Late"/></p>)");
        WebServer server;
        server.Start(replies);
        LevelEditor editor;
        ThrownMessage([&] { ZExchangePresets(document, "Level", GetAddress(server), editor); });
        EXPECT_EQ(GetOutline(), outline);
    }
}

TEST_F(PresetExchange, OtherFailuresWriteNothing) {
    WritePresets(FourPresets);
    for (const std::string& refusal :
         {WebServer::Reply("No"), WebServer::Reply("OK", "500 Error"), std::string()})
        EXPECT_EQ(ThrownMessage([&] { Exchange({WebServer::Reply(Compress(Offer)), refusal}); }), NoAccess);
    EXPECT_EQ(Exchange({WebServer::Reply(Compress(R"(<p><preset ExchangeIndex="1"/></p>)"))}), 0);
    LevelEditor editor;
    EXPECT_EQ(ThrownMessage([&] { editor.presets.ExchangePresetsOnline({}, editor); }), NoAccess);
    EXPECT_EQ(ReadPresets(), FourPresets);

    WritePresets("<p>");
    EXPECT_GE(ThrownMessage([&] { Exchange({}); }).FindNoCase("Levelpresets.xml"), 0);
    EXPECT_EQ(ReadPresets(), "<p>");
}

TEST_F(PresetExchange, RunsWhenTheWindowOpensWhichThenHoldsItsResult) {
    WritePresets(R"(<p LastOnlineExchange="never"><preset name="A"/></p>)");
    WebServer server;
    server.Start({WebServer::Reply(Compress(R"(<p version="1"/>)")), WebServer::Reply("OK"), ""});
    LevelEditor editor;
    editor.presets.getExchangeAddress = [&] { return GetAddress(server); };
    editor.presets.ShowPresetWindow(editor);

    ExpectPrompt("New folder ", "F");
    hand.Click(GetControl(*FindShownWindow<ZPresetWindow>(), "add"));
    EXPECT_EQ(GetOutline(), "A#0 F()");
    editor.presets.ShowPresetWindow(editor);
    EXPECT_EQ(server.Stop().size(), 2u);
}

TEST_F(PresetExchange, ClosingTheEditorBreaksOffASilentServer) {
    struct Editor : LevelEditor {
        void OnTimer() override { tick(); }
        std::function<void()> tick;
    } editor;
    WebServer server;
    server.Start({WebServer::Silence});
    editor.presets.getExchangeAddress = [&] { return GetAddress(server); };
    editor.tick = [&] {
        if (server.requestCount == 0) return;
        editor.KillTimer();
        KeepPicture(*FindShownWindow<ZProgressWindow>(), "preset_exchange");
        editor.presets.ShowPresetWindow(editor);
        EXPECT_FALSE(editor.presets.ExchangePresetsOnline(GetAddress(server), editor));
        editor.Close();
    };
    editor.SetTimer(1);
    editor.presets.ShowPresetWindow(editor);

    EXPECT_FALSE(FindShownWindow());
    EXPECT_TRUE(Becomes([&] { return server.hasClientHungUp.load(); }));
    EXPECT_EQ(ReadPresets(), "");
}

TEST(PresetExchangeSchedule, IsDueAfterSevenDays) {
    const struct {
        const char* stamp;
        bool isDue;
    } cases[] = {
        {"2011-12-04 09:05:00", false}, {"2011-12-04 09:04:59", true}, {"", true}, {"2999-x y", true}};
    for (const auto& test : cases) {
        ZXMLItem root;
        root.SetAttribute("LastOnlineExchange", test.stamp);
        EXPECT_EQ(ZIsPresetExchangeDue(root, ZDateTime::Parse("2011-12-11 09:05:00")), test.isDue)
            << test.stamp;
    }
}

}  // namespace
