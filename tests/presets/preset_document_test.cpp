#include "presets/preset_document.h"

#include <filesystem>
#include <thread>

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
        home.Write("presets.xml", R"(<p><preset name="A"/></p>)");
        ZPresetDocument opened(path);
        home.Write("presets.xml", text);
        ZPresetDocument document(path);
        EXPECT_TRUE(document.CollectPresets().IsEmpty()) << text;
        for (ZPresetDocument* const saved : {&opened, &document})
            EXPECT_GE(ThrownMessage([&] { saved->Save(); }).FindNoCase(path), 0) << text;
        EXPECT_EQ(ReadFile(file), text);
    }
}

// Two instances have `read` the same file. `here` and `there` are what each has made of it.
TEST_F(PresetDocument, TakesOverWhatAnotherInstanceHasChangedMeanwhile) {
    const auto preset = [](const char* name, const char* more = "") {
        return std::string("<preset name=\"") + name + "\" " + more + "/>";
    };
    const auto folder = [](const char* name, const std::string& presets) {
        return std::string("<Directory Name=\"") + name + "\">" + presets + "</Directory>";
    };
    const std::string a = preset("A"), b = preset("B"), c = preset("C");
    const std::string sentA = preset("A", "ExchangeIndex=\"0\"");
    const std::string quietA = preset("A", "level=\"1\""), loudA = preset("A", "level=\"2\"");
    const struct {
        const char* what;
        std::string read, here, there;
        const char* merged;
    } cases[] = {
        {"both add", a, a + b, a + c, "A B C"},
        {"both add the first", "", b, c, "B C"},
        {"both add the same", a, a + b, a + b, "A B"},
        {"deleted here", a + b, a, a + b + c, "A C"},
        {"deleted there", a + b, a + b + c, a, "A C"},
        {"two alike, one deleted there", a + a, a + a + b, a, "A B"},
        {"replaced there", a, a + b, quietA, "B A"},
        {"replaced on both sides", a, quietA, loudA, "A A"},
        {"shared there", a, a + b, sentA, "A#0 B"},
        {"added in a folder", folder("F", a), folder("F", a + b), folder("F", a + c) + folder("G", c),
         "F(A B C) G(C)"},
        {"folders of one name", folder("F", a) + folder("F", b), folder("F", a) + folder("F", b) + c,
         folder("F", a) + folder("F", b + c), "F(A) F(B C) C"},
        {"folder renamed here", folder("F", a), folder("G", a), folder("F", a + b), "G(A) F(B)"},
        {"folder renamed there", folder("F", a), folder("F", a) + b, folder("G", a), "B G(A)"},
        {"folder deleted here", folder("F", a), "", folder("F", a) + b, "B"},
        {"folder deleted there", folder("F", a), folder("F", a + b), c, "F(B) C"},
    };
    const auto write = [&](const std::string& presets) {
        home.Write("presets.xml", "<presets>" + presets + "</presets>");
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        write(test.read);
        ZPresetDocument document(path);
        document.root.Assign(Markup("<presets>" + test.here + "</presets>"));
        write(test.there);
        document.Save();
        EXPECT_EQ(Outline(document.root), test.merged);
        EXPECT_EQ(Outline(ZPresetDocument(path).root), test.merged);

        document.root.DeleteSubItems();
        document.Save();
        EXPECT_EQ(Outline(ZPresetDocument(path).root), "") << "what was taken over can be deleted";
    }
}

TEST_F(PresetDocument, NothingIsLostWhereSeveralSaveAtOnce) {
    constexpr int writerCount = 4, presetCount = 25;
    {
        std::vector<std::jthread> writers;
        for (int writer = 0; writer < writerCount; ++writer) {
            writers.emplace_back([&, writer] {
                for (int i = 0; i < presetCount; ++i) {
                    ZPresetDocument document(path);
                    document.root.AddSubItem("preset")->SetIntAttribute("name", writer * presetCount + i);
                    document.Save();
                }
            });
        }
    }
    EXPECT_EQ(ZPresetDocument(path).CollectPresets().Count(), writerCount * presetCount);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(home.folder), {}), 1)
        << "nothing else is left";
}

TEST_F(PresetDocument, AMissingFolderOrAFileOfNoBytesIsANewDocument) {
    home.Write("presets.xml", "");
    for (const ZString& place : {path, path + ".new/below/presets.xml"}) {
        ZPresetDocument(place, "fresh").Save();
        EXPECT_EQ(ZPresetDocument(place).root.GetName(), "fresh");
    }
}

}  // namespace
