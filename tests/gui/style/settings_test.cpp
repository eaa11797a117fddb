#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "tests/gui/style/test_skin.h"
#include "tests/support/thrown.h"

namespace {

const ZMainColors ProductColors{ZColor(1, 1, 1), ZColor(2, 2, 2), ZColor(3, 3, 3), ZColor(4, 4, 4)};
constexpr int BuiltIn = 0;

// Style files are told apart by a metric that the built-in skin leaves at 0.
class SettingsTest : public StyleTest {
protected:
    SettingsTest() { ZCreatePath(folder); }
    ~SettingsTest() override { ZDeleteDirectoryTree(folder, false); }

    void WriteStyle(const ZString& name, int mark) {
        skin.root.SetIntAttribute("tabsetoverlapsize", mark);
        ZStdFileStream file(ZCombinePath(folder, name), ZFileMode::Create);
        skin.Write(file);
    }
    static int GetMark(const ZStyle& style) { return style.GetMetric(ZStdMetric::TabSetOverlapSize); }
    static std::unique_ptr<ZTexturedStyle> Start(const std::string& attributes) {
        const Markup settings = ParseXml("<settings " + attributes + "/>");
        return ZCreateTexturedStyle(zstyle(), ProductColors, &settings);
    }
    static ZString Stored(ZStyle& style, const char* key) {
        ZXMLItem settings;
        style.StoreSettings(settings);
        return settings.GetAttribute(key);
    }

    const ZString folder = ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), "ZTexturedStyles");
};

TEST_F(SettingsTest, TheNamedFileOrDefaultOrTheFirstOneIsLoaded) {
    const auto expectChoice = [](const std::string& wanted, const char* name, int mark) {
        const auto style = Start("Style='" + wanted + "'");
        EXPECT_EQ(Stored(*style, "Style"), name) << wanted;
        EXPECT_EQ(GetMark(*style), mark) << wanted;
    };
    WriteStyle("Alien.txt", 9);
    expectChoice("Night", "Default", BuiltIn);
    WriteStyle("Night.zrf", 1);
    WriteStyle("day.zrf", 2);
    expectChoice("Night", "Night", 1);
    expectChoice("Gone", "day", 2);
    EXPECT_EQ(GetStyle().GetStyleNames().Join(" "), "day Default Night");
    expectChoice("Default", "Default", BuiltIn);
    WriteStyle("Default.zrf", 3);
    expectChoice("", "Default", 3);
    expectChoice("../ZTexturedStyles/Night", "Default", 3);
    EXPECT_EQ(GetStyle().GetStyleNames().Join(" "), "day Default Night");
}

TEST_F(SettingsTest, AFileThatFailsIsPassedOverAtTheStart) {
    WriteStyle("Good.zrf", 1);
    ZReplaceFile(ZCombinePath(folder, "Torn.zrf"), "not a pack at all", 17);
    skin["splitter"].Remove();
    WriteStyle("Lacking.zrf", 2);
    for (const std::string name : {"Torn", "Lacking"}) {
        const auto style = Start("Style='" + name + "' maincolor1='123456' ResizeX='1.5'");
        EXPECT_EQ(Stored(*style, "Style"), "Default");
        EXPECT_EQ(GetMark(*style), BuiltIn);
        EXPECT_EQ(style->GetMainColors()[0], ProductColors[0]);
        EXPECT_EQ(style->GetMainColors()[1], ZColor(0x12, 0x34, 0x56));
        EXPECT_EQ(style->ScaleX(10), 15);
    }

    const auto style = Start("Style='Good'");
    EXPECT_THROW(style->LoadSettings(ParseXml("<settings Style='Torn'/>")), ZException);
    style->LoadDefinition();
    EXPECT_EQ(Stored(*style, "Style"), "Good");
    EXPECT_EQ(GetMark(*style), 1);
}

TEST_F(SettingsTest, NonsenseGivesAUsableStyle) {
    const auto style =
        Start("Style='&#10;/' maincolor0='mauve' maincolor2='' ResizeX='-3' ResizeY='1e999' x='y'");
    EXPECT_EQ(Stored(*style, "ResizeX"), "1.000000000000");
    EXPECT_LE(style->GetResizeY(), 8);
    EXPECT_EQ(style->GetMainColors()[2], ProductColors[2]);
    EXPECT_GT(style->GetFont(ZStdFont::Large4)->GetTextWidth("a"), 0);
}

TEST_F(SettingsTest, ColorsAreKeptAsTextAndFactorsAreReset) {
    const auto style = Start("maincolor1='abcdef' ResizeX='1.5' ResizeY='2'");
    EXPECT_EQ(Stored(*style, "maincolor1"), "abcdef");
    style->ZBaseStyle::LoadSettings(ParseXml("<settings ResizeX='1.2'/>"));
    EXPECT_EQ(Stored(*style, "ResizeX"), "1.500000000000") << "until the definition is loaded";
    style->LoadDefinition();
    EXPECT_EQ(Stored(*style, "ResizeX"), "1.200000000000");
    EXPECT_EQ(Stored(*style, "ResizeY"), "1.000000000000");
    style->SetMainColors(style->GetMainColors());
    EXPECT_EQ(Stored(*style, "maincolor1"), "ABCDEFFF");

    ZMemoryStream saved;
    style->SaveResources(saved);
    saved.Seek(0, ZSeekOrigin::Start);
    GetStyle().LoadResources(saved);
    GetStyle().LoadDefinition();
    EXPECT_EQ(GetStyle().GetMainColors(), style->GetMainColors());

    ZTexturedStyle empty(zstyle());
    EXPECT_EQ(ThrownMessage([&] { Stored(empty, ""); }), "Style resources have not been loaded.");
}

TEST_F(SettingsTest, FilesAreLookedForWhereTheUserHasAFolder) {
    ZTexturedStyle& style = GetStyle();
    EXPECT_EQ(style.GetDataPath(), folder);
    ZRemoveDirectory(folder);
    EXPECT_EQ(style.GetDataPath(), ZCombinePath(ZGetSystemPath(ZSystemPath::SharedData), "ZTexturedStyles"));
    EXPECT_EQ(ZGetFileName(style.ZBaseStyle::GetDataPath()), "ZStyles");
    style.dataPath = "/nowhere";
    EXPECT_EQ(style.GetDataPath(), "/nowhere");
    EXPECT_EQ(style.GetStyleNames().Join(" "), "Default");
    ZCreatePath(folder);
}

TEST_F(SettingsTest, OpenWindowsFollowAndTintsDoNotPileUp) {
    ZWindow window(nullptr, "test", "Test");
    auto& button = window.AddLayout<ZLayoutTop>().Add<ZButton>("button", "A button with a long text");
    window.ShowWindow();
    ZTexturedStyle& style = GetStyle();
    const ZBitmap before = Photograph(window);
    for (int i = 0; i < 3; ++i) style.LoadDefinition();
    style.RelayoutWindows();
    EXPECT_TRUE(Photograph(window).Colors() == before.Colors());

    const int width = button.GetWidth();
    style.LoadSettings(ParseXml("<settings ResizeX='2' ResizeY='2'/>"));
    style.LoadDefinition();
    style.RelayoutWindows();
    EXPECT_GT(button.GetWidth(), width * 3 / 2);
}

}  // namespace
