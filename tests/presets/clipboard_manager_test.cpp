#include "presets/clipboard_manager.h"

#include <filesystem>

#include "gui/window/clipboard.h"
#include "tests/presets/preset_fixture.h"
#include "tests/support/counter.h"

namespace {

struct Band {
    void Store(const ZStoreContext& context) { context.Value("Gain", gain, 0); }
    int gain = 0;
};

struct BandWindow : ZWindow {
    explicit BandWindow(int gain) : ZWindow(nullptr, "band", "Band"), band{gain} {
        minimalClientWidth = 300;
        clipboard.AddCaptionButtons(*this);
        ShowWindow();
    }

    Band band;
    ZLock lock;
    ZClipboardManagerT<Band> clipboard{band, &lock, {"Band", "Bands", "band", "Load a band"}};
    Counter changes{clipboard.changeEvent};
};

using ClipboardManager = PresetFixture<WindowTest>;

TEST_F(ClipboardManager, PastesWhatWasCopiedAndNothingThatIsCut) {
    BandWindow source(3), target(5);
    hand.Click(GetCaptionButton(target, "paste"));
    const std::string cut = R"(<Band Gain="1">)";
    ZClipboard::SetData(ZClipboard::RegisterFormat("Band"), ZString::FromUTF8(cut).ToUTF8());
    hand.Click(GetCaptionButton(target, "paste"));
    EXPECT_EQ(target.band.gain, 5);
    EXPECT_EQ(target.changes.Take(), 0);

    hand.Click(GetCaptionButton(source, "copy"));
    hand.Click(GetCaptionButton(target, "paste"));
    EXPECT_EQ(target.band.gain, 3);
    EXPECT_EQ(target.changes.Take(), 1);
}

TEST_F(ClipboardManager, LoadsWhatWasSavedAndPlainFilesButNoCutOne) {
    BandWindow window(3);
    ExpectFileDialog("Save", "saved");
    hand.Click(GetCaptionButton(window, "save"));
    EXPECT_TRUE(ReadFile(home.folder + "/saved.band").starts_with("\x78\xDA"));
    home.Write("plain.band", R"(<Band Gain="4"/>)");
    home.Write("cut.band", R"(<Band Gain="5">)");

    const auto load = [&](const char* file, bool fails) {
        ExpectFileDialog("Load a band", file);
        if (fails) ExpectBox(ZString::FromUTF8("Error loading file \"" + home.folder + "/" + file + "\"."));
        hand.Click(GetCaptionButton(window, "load"));
        EXPECT_EQ(window.changes.Take(), fails ? 0 : 1) << file;
        return window.band.gain;
    };
    EXPECT_EQ(load("plain.band", false), 4);
    EXPECT_EQ(load("cut.band", true), 4);
    EXPECT_EQ(load("saved.band", false), 3);

    std::filesystem::create_directories(home.folder + "/folder.band/in the way");
    ExpectFileDialog("Save", "folder");
    ExpectBox("Error saving file");
    hand.Click(GetCaptionButton(window, "save"));
}

}  // namespace
