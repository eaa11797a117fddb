#include "editor/effect_editor.h"
#include "editor/frame/editor_presets.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "gui/style/base_style.h"
#include "gui/window/clipboard.h"
#include "plugin/shell/configuration.h"
#include "products.h"
#include "tests/editor/panel_effect.h"
#include "tests/support/editor_fixture.h"

namespace {

const std::string productFolder = "Tarvick/Tarvick ZPanelTest/";

ZString GetShownGain(const OpenedEditor& editor) {
    return editor.Get<ZTracker>("Gain").GetContent().GetText();
}

Spot GetSlot(const OpenedEditor& editor, int slot) {
    auto& selector = editor.Get<ZSelector>("presets");
    const ZRect rect = selector.GetItemRect(slot);
    return {selector, (rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

ZBaseStyle& GetStyle(const OpenedEditor& editor) {
    return dynamic_cast<ZBaseStyle&>(editor.frame.GetStyle());
}

TEST_F(ControlTest, AProductShowsWhatItHas) {
    const auto describe = [](const ZProduct& product) {
        const OpenedEditor editor(product);
        Names found;
        for (const char* id : {"random", "Bypass", "EditButton"})
            if (std::ranges::count(editor.frame.captionButtonList, ZString(id), &ZCaptionButton::id))
                found.push_back(id);
        for (const char* id : {"MultiParameters", "upsampling", "presets"})
            if (FindControl(editor.frame, id)) found.push_back(id);
        return found;
    };
    EXPECT_EQ(describe(ZFlangerProduct),
              (Names{"random", "Bypass", "MultiParameters", "upsampling", "presets"}));
    EXPECT_EQ(describe(ZAnalyzerProduct), (Names{"Bypass", "presets"}));
    EXPECT_EQ(describe(ZTunerProduct), Names{"Bypass"});
}

TEST_F(ControlTest, BypassGoesBothWays) {
    OpenedEditor editor(PanelProduct);
    ZButton& bypass = GetCaptionButton(editor.frame, "Bypass");
    hand.Click(bypass);
    EXPECT_TRUE(editor.shell.IsBypassed());
    EXPECT_EQ(std::exchange(editor.toldBypass, {}), true);
    editor.shell.SetBypass(false);
    editor.Tick();
    EXPECT_FALSE(bypass.IsSwitched());
    EXPECT_FALSE(editor.toldBypass);
}

TEST_F(ControlTest, SlotsKeepTheirSettings) {
    OpenedEditor editor(PanelProduct);
    editor.LoadState(R"(<settings PresetIndex="1"/>)");
    hand.Click(editor.Get("AH"));
    EXPECT_EQ(editor.shell.GetPresetSlot(), 0);
    editor.SetParameter("Gain", 1);
    hand.Click(editor.Get("AH"));
    EXPECT_EQ(editor.shell.GetPresetSlot(), 1);
    EXPECT_EQ(GetShownGain(editor), "0.00 dB");
    hand.Click(GetSlot(editor, 0));
    EXPECT_EQ(GetShownGain(editor), "+24.00 dB");
    hand.Click(GetSlot(editor, 7));
    hand.Click(editor.Get("AH"));
    EXPECT_EQ(editor.Get<ZSelector>("presets").GetSelected(), 0);
    EXPECT_EQ(editor.TakeAutomated(), Names{});
}

TEST_F(ControlTest, PresetsAreKeptAndSteppedThrough) {
    const EmptyHome home;
    OpenedEditor editor(PanelProduct);
    ZXMLItem document("presets");
    for (const double gain : {0.0, 1.0}) {
        editor.SetParameter("Gain", gain);
        WhenDialogOpens([](ZControl& nameBox) { nameBox.EndModalOk(); });
        ZXMLItem& preset = *document.AddSubItem("preset");
        EXPECT_TRUE(editor.frame.FindPart<ZEditorPresets>()->StorePreset(preset, 0, editor.frame, false));
    }
    document.SaveToFile(ZString::FromUTF8(home.folder + "/ZPanelTestpresets.xml"), ZXMLFormat::Compact);
    editor.SetParameter("Gain", 0.5);
    ZRelaxed<bool>& isControlled = editor.shell.controllers.slots[5].enabled;
    isControlled = true;

    hand.Click(GetCaptionButton(editor.frame, "presetnext"));
    EXPECT_EQ(GetShownGain(editor), "+24.00 dB");
    EXPECT_TRUE(isControlled) << "The preset was stored before";
    EXPECT_EQ(editor.shell.currentPresetIndex, 1);
    EXPECT_TRUE(editor.toldReplacement);
    hand.Click(GetCaptionButton(editor.frame, "presetprevious"));
    EXPECT_EQ(GetShownGain(editor), "-24.00 dB");

    // The preset window closes with the editor, and does not open again with it.
    hand.Click(GetCaptionButton(editor.frame, "presetbutton"));
    EXPECT_FALSE(editor.frame.AcceptsInput());
    editor.Close();
    editor.Open();
    EXPECT_TRUE(editor.frame.AcceptsInput());
}

TEST_F(ControlTest, TheBarFollowsALoadedState) {
    OpenedEditor editor(PanelProduct);
    auto& upsampling = editor.Get<ZSwitcher>("upsampling");
    editor.LoadState(R"(<settings upsampling="4" PresetIndex="2"/>)");
    EXPECT_EQ(upsampling.GetContent().GetText(), "4x");
    EXPECT_EQ(editor.Get<ZSelector>("presets").GetSelected(), 2);
    hand.Wheel(upsampling, -1);
    EXPECT_NE(editor.shell.GetUpsampling(), 4);
    upsampling.ResetValues();
    DeliverPosted();
    EXPECT_EQ(editor.shell.GetUpsampling(), 1);
}

TEST_F(WindowTest, RandomCanBeSmallAndBeUndone) {
    OpenedEditor editor(PanelProduct);
    ZButton& random = GetCaptionButton(editor.frame, "random");
    const double before = editor.GetParameter("Gain");
    Inject(random, "click 1");
    EXPECT_NE(GetShownGain(editor), "0.00 dB");
    Inject("keydown shift");
    hand.Click(random);
    EXPECT_EQ(editor.GetParameter("Gain"), before);
    EXPECT_EQ(GetShownGain(editor), "0.00 dB");

    Inject("keyup shift keydown ctrl");
    double last = before;
    for (int i = 0; i < 10; ++i) {
        last = editor.GetParameter("Gain");
        hand.Click(random);
        EXPECT_NEAR(editor.GetParameter("Gain"), last, 0.1);
    }
    EXPECT_NE(editor.GetParameter("Gain"), before);
    EXPECT_EQ(editor.TakeAutomated(), Names{});

    // Each slot has an undo of its own.
    hand.Click(GetSlot(editor, 1));
    Inject("keyup ctrl keydown shift");
    hand.Click(random);
    EXPECT_EQ(editor.GetParameter("Gain"), before);
    hand.Click(GetSlot(editor, 0));
    hand.Click(random);
    EXPECT_NEAR(editor.GetParameter("Gain"), last, 1e-9);
}

TEST_F(WindowTest, SettingsArePastedIntoAnotherInstance) {
    OpenedEditor first(PanelProduct), second(PanelProduct);
    first.SetParameter("Gain", 1);
    hand.Click(first.Get("copy"));
    hand.Click(second.Get("paste"));
    EXPECT_EQ(GetShownGain(second), "+24.00 dB");

    ZClipboard::SetText("<ZPanelTest/>");
    hand.Click(second.Get("paste"));
    for (const std::string rubbish : {" ", "<?xml version=\"1.0\"?>", "<ZPanelTest parametergain="}) {
        ZMemoryStream data(rubbish.data(), static_cast<int>(rubbish.size()));
        ZClipboard::SetDataFromStream(ZClipboard::RegisterFormat(PanelProduct.name), data);
        hand.Click(second.Get("paste"));
    }
    EXPECT_EQ(second.GetParameter("Gain"), 1);
}

TEST_F(WindowTest, FollowsAutomationProgramChangesAndStatesWhileAudioRuns) {
    OpenedEditor editor(PanelProduct);
    const std::string state = editor.SaveState();
    {
        int block = 0;
        const int gain = editor.shell.FindParameterByID("Gain");
        const std::jthread audio = editor.RunAudio([&] {
            editor.shell.SetParameter(gain, ++block % 100 / 100.0);
            if (block % 20 == 0) editor.shell.ProcessProgramChange(0, 0, 0, block / 20);
        });
        for (int round = 0; round < 10; ++round) {
            const ZString shown = GetShownGain(editor);
            EXPECT_TRUE(Becomes([&] { return GetShownGain(editor) != shown; }));
            hand.Wheel(editor.Get("Depth"), 1);
            hand.Type(editor.Get("Note"), "x");
            editor.LoadState(state);
        }
    }
    editor.shell.ProcessProgramChange(0, 0, 0, 10);
    EXPECT_TRUE(Becomes([&] { return editor.Get<ZSelector>("presets").GetSelected() == 2; }));
    EXPECT_EQ(editor.shell.GetPresetSlot(), 2);
}

TEST_F(ControlTest, AStoredSizeCountsBetweenTheMinimalOneAndTheScreen) {
    const EmptyHome home;
    ZControl::Size minimal;
    {
        const OpenedEditor first(PanelProduct);
        minimal = first.frame.GetSize();
        ZGlobalConfiguration(PanelProduct.name).SetDefaultSize({700, 10});
    }
    {
        const OpenedEditor second(PanelProduct);
        EXPECT_EQ(second.frame.GetSize(), (ZControl::Size{700, minimal.y}));
        ZGlobalConfiguration(PanelProduct.name).SetDefaultSize({99999, 99999});
    }
    const ZRect screen = ZControl::GetWorkArea(nullptr);
    EXPECT_EQ(OpenedEditor(PanelProduct).frame.GetSize(), (ZControl::Size{screen.Width(), screen.Height()}));
}

TEST_F(ControlTest, TheStyleIsKeptAndTheHostFollowsIt) {
    const EmptyHome home;
    const ZMainColors chosen{ZColor{1, 2, 3, 4}, {5, 6, 7, 8}, {9, 10, 11, 12}, {13, 14, 15, 16}};
    {
        OpenedEditor editor(PanelProduct);
        EXPECT_EQ(GetStyle(editor).GetMainColors()[1], ZColor::ParseHex(PanelProduct.colors[1]));
        GetStyle(editor).showConfiguration = [&](ZControl*) {
            GetStyle(editor).SetMainColors(chosen);
            return true;
        };
        editor.frame.OnEditStyle();
        EXPECT_EQ(editor.toldSize, editor.frame.GetSize());
    }
    EXPECT_EQ(GetStyle(OpenedEditor(PanelProduct)).GetMainColors(), chosen);
}

TEST_F(ControlTest, AStyleThatCannotBeKeptIsReported) {
    const EmptyHome home;
    home.Write(productFolder + "Style.cfg/in the way", "");
    OpenedEditor editor(PanelProduct);
    GetStyle(editor).showConfiguration = [](ZControl*) { return true; };
    WhenDialogOpens([](ZControl& error) { error.Close(); });
    editor.frame.OnEditStyle();
    EXPECT_TRUE(editor.toldSize);
}

TEST_F(ControlTest, OpensWhateverTheHomeIsLike) {
    const EmptyHome home;
    const auto expectWhole = [] {
        const OpenedEditor editor(PanelProduct);
        EXPECT_TRUE(editor.Get("paste").IsShown());
        EXPECT_TRUE(GetCaptionButton(editor.frame, "Bypass").IsShown());
        EXPECT_EQ(GetStyle(editor).GetMainColors()[0], ZColor::ParseHex(PanelProduct.colors[0]));
    };
    expectWhole();
    ZXMLItem configuration;
    configuration.LoadFromFile(ZString::FromUTF8(home.folder + "/ZPluginConfiguration.xml"));
    EXPECT_EQ(configuration.GetAttribute("OnlinePresetExchange"), "0");

    for (const std::string& name :
         {productFolder + "Style.cfg", productFolder + "GlobalConfiguration.xml",
          std::string("ZPluginConfiguration.xml"), std::string("ZPanelTestpresets.active")})
        home.Write(name, R"(<a maincolor0="01020304"><b)");
    expectWhole();

    // Nothing can be created below a file, not even by root.
    setenv("XDG_CONFIG_HOME", (home.folder + "/ZPluginConfiguration.xml/below").c_str(), 1);
    expectWhole();
}

TEST_F(ControlTest, AHalfBuiltEditorIsThrownAway) {
    struct Failing : ZEffectEditor {
        using ZEffectEditor::ZEffectEditor;
        void CreateEditor(ZControl&, ZControl*) override { throw ZException("No pictures."); }
    };
    ZProduct product = PanelProduct;
    product.features.editor = [](ZEditorFrame& frame) -> std::unique_ptr<ZEffectEditor> {
        return std::make_unique<Failing>(frame);
    };
    ZTarvickAudioEffectPlugin shell(product);
    EXPECT_THROW(ZEditorFrame::Create(shell), ZException);
    EXPECT_TRUE(context->controlWindows.IsEmpty());
    shell.GenerateRandomSettings(1);

    product.features.editor = nullptr;
    EXPECT_NE(FindControl(*ZEditorFrame::Create(shell), "Gain"), nullptr);
}

}  // namespace
