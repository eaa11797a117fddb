#include "presets/preset_document.h"

#include "tests/presets/preset_fixture.h"
#include "tests/support/thrown.h"

namespace {

struct PresetDocument : testing::Test {
    EmptyHome home;
    const std::string file = home.folder + "/presets.xml";
    const ZString path = ZString::FromUTF8(file);
};

TEST_F(PresetDocument, PackingLeavesOnlyNameAndExchangeIndexOutside) {
    home.Write("presets.xml", R"(<p><Directory><preset name="A" ExchangeIndex="3" level="1">text<Shape x="2"/>
                                 </preset></Directory><preset name="B" compressed="0">00</preset></p>)");
    ZPresetDocument document(path);
    EXPECT_EQ(document.CompressPresets(), 1);
    document.Save();

    ZPresetDocument saved(path);
    const ZXMLItem& packed = *saved.CollectPresets()[0];
    EXPECT_EQ(Outline(saved.root), "(A#3) B");
    EXPECT_EQ(packed.GetAttributes().Count(), 3);
    EXPECT_EQ(packed.GetAttribute("compressed"), "1");
    EXPECT_EQ(packed.GetText().SubString(0, 4), "78DA");
    EXPECT_EQ(packed.GetSubItemCount(), 0);

    ZXMLItem preset;
    ZUnpackPreset(packed, preset);
    EXPECT_EQ(preset.GetAttribute("level"), "1");
    EXPECT_EQ(preset.GetText(), "text");
    EXPECT_EQ(preset.GetRequiredSubItem("Shape")->GetAttribute("x"), "2");
}

TEST_F(PresetDocument, APresetWithoutANameEndsThePacking) {
    home.Write("presets.xml", R"(<p><preset name="A"/><preset value="FF"/><preset name="C"/></p>)");
    ZPresetDocument document(path);
    EXPECT_EQ(document.CompressPresets(), 0);
    EXPECT_TRUE(document.CollectPresets()[0]->FindAttribute("compressed"));
    EXPECT_FALSE(document.CollectPresets()[2]->FindAttribute("compressed"));
}

TEST_F(PresetDocument, OnlyAWholePresetIsUnpacked) {
    const struct {
        const char* digits;
        bool isWhole;
    } cases[] = {{"3C612F3E", true}, {"3C613E", false}, {"", false}, {"78DAB3", false}};  // <a/>, <a>
    for (const auto& test : cases) {
        ZXMLItem packed, preset;
        packed.SetText(test.digits);
        EXPECT_EQ(ThrownMessage([&] { ZUnpackPreset(packed, preset); }).IsEmpty(), test.isWhole)
            << test.digits;
    }
}

TEST_F(PresetDocument, AFileThatCannotBeReadIsNeverWritten) {
    for (const std::string text :
         {R"(<p><preset name="A"/>)", R"(<p><preset name="A"/></q>)", "text", "\n"}) {
        home.Write("presets.xml", text);
        ZPresetDocument document(path);
        EXPECT_TRUE(document.CollectPresets().IsEmpty()) << text;
        EXPECT_GE(ThrownMessage([&] { document.Save(); }).FindNoCase(path), 0) << text;
        EXPECT_EQ(ReadFile(file), text);
    }
}

TEST_F(PresetDocument, AMissingFolderOrAFileOfNoBytesIsANewDocument) {
    home.Write("presets.xml", "");
    for (const ZString& place : {path, path + ".new/below/presets.xml"}) {
        ZPresetDocument(place, "fresh").Save();
        EXPECT_EQ(ZPresetDocument(place).root.GetName(), "fresh");
    }
}

}  // namespace
