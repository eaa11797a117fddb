#include "gui/help/documentation.h"

#include <sstream>

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/controls/widgets/panel.h"
#include "gui/help/help_html.h"
#include "gui/inputs/values/rotator.h"
#include "gui/inputs/values/tracker.h"
#include "tests/gui/dialogs/files/files_fixture.h"

namespace {

// A window to be documented, and the folder for its page.
struct Manual : ZWindow {
    explicit Manual(ZControl* ownerControl = nullptr) : ZWindow(ownerControl, "w", "Test") {}

    ZButton& AddOk(const ZString& buttonId) {
        auto& button = row.Add<ZButton>(buttonId, ZStdIcon::Ok);
        button.SetHelp("<name><img icon=ok> button</name> accepts.");
        return button;
    }
    std::string Generate() {
        ShowWindow();
        ZGenerateDocumentation(*this, folder.Path("page.htm"), "A & B");
        return Read("page.htm");
    }
    std::string Read(const std::string& name) const {
        return (std::stringstream() << std::ifstream(folder / name).rdbuf()).str();
    }
    ZBitmap Load(const std::string& name) const {
        ZBitmap picture;
        picture.LoadPNGFile(folder.Path("images/" + name));
        return picture;
    }

    const Folder folder;
    ZLayout& row = AddLayout<ZLayoutTop>();
};

TEST(HelpHtml, TranslatesTheTagsOfHelp) {
    const std::pair<ZString, const char*> cases[] = {
        {"<NAME>a</Name><shortcutnop>b</shortcutnop>",
         R"(<span class="name">a</span><span class="shortcutnop">b</span>)"},
        {"<p>a</p><b>b</b>", "<br />a<b>b</b>"},
        {"<l1>a</l1><l2>b</l2><l3>c</l3>", "<h2>a</h2><h1>b</h1><h1>c</h1>"},
        {u"90° \U0001F3B5", "90&#176; &#127925;"},
    };
    for (auto [text, html] : cases) {
        ZHelpTextToHtml(text);
        EXPECT_EQ(ZToAsciiHtml(text), html);
    }
}

TEST_F(WindowTest, ADialogsPageHasASectionForAllThatIsDocumented) {
    ZWindow main(nullptr, "", "Main");
    Manual manual(&main);
    manual.AddCaptionButton(std::make_unique<ZCaptionButton>("go", ZStdIcon::Left)).help =
        "<name><img icon=left></name> goes.";
    manual.AddCaptionButton(std::make_unique<ZCaptionButton>("nameless", ZStdIcon::Left)).help = "Nothing.";
    ZButton& ok = manual.AddOk("ok");
    manual.AddOk("hidden").visible = false;
    manual.AddOk("undocumented").helpCollection = false;
    manual.AddOk("independent").independent = true;
    manual.row.Add<ZTracker>("helpless");
    auto& panel = manual.row.Add<ZPanel>("panel");
    panel.SetHelp(u"<name>Größe</name>");
    for (const char* topic : {"OUTRO", "9", "1", "MIDI", "MULTIPARAM", "LFO", "INTRO"})
        manual.folder.Make("GENDOC" + std::string(topic) + ".txt", "[\xE4" + std::string(topic) + "]");

    EXPECT_EQ(manual.Generate(), R"(<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.01 Transitional//EN">
<?xml version="1.0" encoding="iso-8859-1"?><html xmlns="http://www.w3.org/1999/xhtml">
<head>
<title>A &amp; B</title>
<link rel="stylesheet" href="styles.css" type="text/css" />
</head>
<body>
)"
                                 "[\xE4INTRO]"
                                 R"(

<h1>w</h1>
<img src="images/w.png" align="center" />

<h3><img src="images/w_go.png" /></h3>

<p>
<span class="name">the</span> goes.
</p>

<h3><img src="images/w_ok.png" /> button</h3>
<p>
<span class="name">the button</span> accepts.
</p>

<h2>Gr&#246;&#223;e</h2>
<img src="images/w_panel.png" align="center" />

<p>
<span class="name">Gr&#246;&#223;e</span>
</p>)"
                                 "[\xE4LFO][\xE4MULTIPARAM][\xE4MIDI][\xE4"
                                 "1][\xE4"
                                 "9][\xE4OUTRO]</body>\n");

    const ZBitmap window = Photograph(manual), button = manual.Load("w_ok.png");
    EXPECT_TRUE(manual.Load("w.png").Colors() == window.Colors());
    ASSERT_EQ(button.GetArea(), ZRect::At({}, ok.GetSize()));
    const int middle = ok.GetHeight() / 2;
    EXPECT_TRUE(
        std::equal(button.Row(middle), button.Row(middle + 1), window.Row(ok.originY + middle) + ok.originX));

    const std::vector<ZColor> icon = manual.Load("w_go.png").Colors();
    const auto [darkest, lightest] = std::ranges::minmax(icon, {}, &ZColor::green);
    EXPECT_GT(lightest.green - darkest.green, 100);
    EXPECT_EQ(std::ranges::min(icon, {}, &ZColor::alpha).alpha, 255);
}

TEST_F(WindowTest, TheAppendixOfAMainWindowExplainsEachTypeOnce) {
    Manual manual;
    manual.row.Add<ZTracker>("first");
    manual.row.Add<ZTracker>("second");
    manual.row.Add<ZRotator>("knob");
    const std::string page = manual.Generate();
    const size_t tracker = page.find("<h2>Tracker</h2>\n\n<img src=\"images/controls/w_first.png\"");
    ASSERT_NE(tracker, page.npos);
    EXPECT_LT(page.find("<h1>Control specification</h1>"), tracker);
    EXPECT_NE(page.find("</div>\n\n<ul><li>", tracker), page.npos);
    EXPECT_EQ(page.find("<control>"), page.npos);
    EXPECT_EQ(manual.folder.List(), (Texts{"images", "images/controls", "images/controls/w_first.png",
                                           "images/controls/w_knob.png", "images/w.png", "page.htm"}));
}

TEST_F(WindowTest, PicturesGetNamesThatWorkAndDeleteNothing) {
    Manual manual;
    manual.folder.Make("images/holiday.png");
    for (const ZString id : {u"ok", u"o/k", u"ok", u"ä #1?\""}) manual.AddOk(id);
    ZControl* deepest = &manual.row.Add<ZContainer>(ZString().AppendRepeated(u'€', 100));
    deepest = &deepest->Add<ZButton>(deepest->GetId());
    deepest->SetHelp("<name><img icon=ok></name>");

    const std::string page = manual.Generate();
    const Texts files = manual.folder.List();
    for (const char* name : {"holiday", "w_ok", "w_ok0", "w_ok1", "w_ä #1?\""})
        EXPECT_EQ(std::ranges::count(files, "images/" + std::string(name) + ".png"), 1) << name;
    EXPECT_NE(page.find("\"images/w_%C3%A4%20%231%3F%22.png\""), page.npos);
    EXPECT_EQ(manual.Generate(), page);
    EXPECT_EQ(manual.folder.List(), files);
}

TEST_F(WindowTest, APageThatFailsIsReportedAndLeavesTheOldOne) {
    Manual manual;
    manual.folder.Make("page.htm", "old");
    manual.folder.Make("images", "a file is in the way");
    manual.ShowWindow();
    WhenDialogOpens(ChooseFile(manual.folder, "page"));
    WhenDialogOpens([](ZControl& box) {
        EXPECT_EQ(box.caption, "Error");
        box.Close();
    });
    ZAskToGenerateDocumentation(manual, "");
    EXPECT_EQ(manual.Read("page.htm"), "old");
    EXPECT_EQ(manual.folder.List(), (Texts{"images", "page.htm"}));
}

}  // namespace
