#include "core/scoped_value.h"
#include "editor/effect_editor.h"
#include "editor/panel/plugin_parameters.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/scrolling/scroller.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "products.h"
#include "tests/editor/panel_effect.h"
#include "tests/support/editor_fixture.h"

namespace {

class Panel : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        editor = std::make_unique<OpenedEditor>(PanelProduct);
        effect = &editor->GetEffect<PanelEffect>();
        editor->SetParameter("Character (Character)", 1);
        editor->Tick();
    }
    template <typename Control = ZControl>
    Control& Get(const ZString& id) {
        return editor->Get<Control>(id);
    }
    ZString GetText(const ZString& id) { return Get<ZControlValue>(id).GetContent().GetText(); }

    std::unique_ptr<OpenedEditor> editor;
    PanelEffect* effect = nullptr;
};

TEST_F(Panel, ShowsTheRecords) {
    KeepPicture(editor->frame, "panel");
    EXPECT_EQ(GetText("Gain"), "0.00 dB");
    EXPECT_EQ(GetText("Dry/wet"), "100.0%");
    EXPECT_EQ(GetText("Amount"), "3 steps");
    EXPECT_EQ(GetText("Mode"), "Normal");
    EXPECT_DOUBLE_EQ(Get<ZTracker>("Rate").GetValue()->GetNormalized(), 0.5);
    EXPECT_EQ(Get("Gain").help, "Louder.<p><range>Range: -24.00 dB to +24.00 dB, default 0.00 dB</range>");
    EXPECT_EQ(Get("Dry/wet").help, "");
    EXPECT_EQ(Get("GainLabel").font, ZStdFont::Bold);
    EXPECT_EQ(FindControl(editor->frame, "InvertLabel"), nullptr);
    EXPECT_EQ(FindControl(editor->frame, "Secret"), nullptr);
    EXPECT_TRUE(Get<ZStatic>("icon").IsShown());

    // A joined group stands beside what came before it, and two columns put two records into a row.
    EXPECT_EQ(Get("MainContainer").originY, Get("Group2").originY);
    EXPECT_GT(Get("Group9").originY, Get("Group2").originY);
    EXPECT_GT(Get("Depth").originX, Get("Button10").originX + Get("Button10").width);
    EXPECT_TRUE(Get("Group9").collapsable);
    Get("Group2").SetCollapsed(true);
    EXPECT_TRUE(Get("MainContainer").collapsed);
}

TEST_F(Panel, EditsReachTheRecordAndTheRightParameter) {
    Get("Depth").SetFocus();
    hand.Key(editor->frame, ZKey::Up);
    EXPECT_DOUBLE_EQ(effect->depth.value, 50.05);
    hand.Wheel(Get("Amount"), 3);
    EXPECT_EQ(effect->amount.value, 4);
    Get<ZSwitcher>("Mode").StepValue(1);
    hand.Click(Get("Invert"));
    EXPECT_EQ(effect->mode.value, 2);
    EXPECT_EQ(effect->invert.value, 1);
    // "Dry/wet" is the host's last parameter, because of its sort key.
    hand.Wheel(Get("Dry/wet"), -1);
    hand.Click(Get("Note"));
    hand.Type(editor->frame, "abc");
    EXPECT_EQ(effect->note.textValue, "abc");
    EXPECT_EQ(editor->TakeAutomated(), (Names{"Depth (More)", "Amount (Character)", "Mode (Character)",
                                              "Invert (Character)", "Dry/wet"}));
}

TEST_F(Panel, AnEditIsHeardAndLearned) {
    ZMultiParameter& learner = *editor->shell.multiParameters[0];
    learner.StartLearning(true);
    for (const double position : {0.25, 0.75}) {
        Get<ZTracker>("Gain").SetValueNormalized(position);
        DeliverPosted();
    }
    learner.StopLearning();
    EXPECT_EQ(learner.GetTarget(0).GetID(), "Gain");
    EXPECT_NEAR(editor->Process(Audio(2, Samples(2048, 0.1f)))[0].back(), 0.398, 0.001);
}

TEST_F(Panel, TypedTextIsLimitedOrRefused) {
    const OpenedEditor tremolo(ZTremoloProduct);
    const auto type = [&](ZTracker& slider, const char* text) {
        WhenDialogOpens([text](ZControl& box) {
            GetControl<ZEdit>(box).SetText(text);
            box.EndModalOk();
        });
        hand.modifiers = ZModifier::Shift;
        hand.Click(slider);
        return slider.GetContent().GetText();
    };
    EXPECT_EQ(type(Get<ZTracker>("Gain"), "99"), "+24.00 dB");
    EXPECT_EQ(type(Get<ZTracker>("Dry/wet"), "25%"), "25.0%");
    EXPECT_EQ(type(Get<ZTracker>("Dry/wet"), "-300"), "0.00%");
    EXPECT_EQ(type(tremolo.Get<ZTracker>("Rate"), "2"), "2.00 Hz");
    EXPECT_EQ(type(tremolo.Get<ZTracker>("Rate"), "never"), "2.00 Hz");
}

TEST_F(Panel, TheDefaultIsTheRecordsOwn) {
    ZPluginParameters late(nullptr, "late", false, false);
    effect->amount.Set(9);
    effect->mode.Set(0);
    late.SetPlugin(&editor->shell.GetEffectHost());
    for (const char* id : {"Amount", "Mode"}) GetControl<ZControlValue>(late, id).ResetValues();
    EXPECT_EQ(effect->amount.value, 3);
    EXPECT_EQ(effect->mode.value, 1);
}

TEST_F(Panel, ChangesFromElsewhereShowAndDoNotComeBack) {
    editor->SetParameter("Gain", 1);
    editor->SetParameter("Mode (Character)", 0);
    editor->SetParameter("Character (Character)", 0);
    editor->Tick();
    EXPECT_EQ(GetText("Gain"), "+24.00 dB");
    EXPECT_EQ(GetText("Mode"), "Soft");
    EXPECT_FALSE(Get("Mode").IsEnabled());
    EXPECT_TRUE(Get("Group2").IsEnabled());
    EXPECT_EQ(editor->TakeAutomated(), Names{});
}

TEST_F(Panel, ALoadShowsEverythingAnew) {
    effect->note.textValue = "x";
    editor->frame.OnSettingsReplaced();
    editor->LoadState(R"(<settings parametergain="6" parameternote="X" parametercharacter="0"/>)");
    EXPECT_EQ(GetText("Gain"), "+6.00 dB");
    EXPECT_EQ(Get<ZEdit>("Note").GetText().ToStdString(), "X");
    EXPECT_FALSE(Get("Mode").IsEnabled());
}

TEST_F(Panel, AGroupsSwitchEnablesItsControls) {
    hand.Click(GetCaptionButton(Get("Group2"), "enable"));
    EXPECT_FALSE(effect->characterOn);
    EXPECT_FALSE(Get("Amount").IsEnabled());
    hand.Click(GetCaptionButton(Get("Group2"), "enable"));
    EXPECT_TRUE(Get("Amount").IsEnabled());
    EXPECT_EQ(editor->TakeAutomated(), Names{"Character (Character)"});
}

TEST_F(Panel, FollowsTheEffect) {
    hand.Click(Get("Invert"));
    hand.Click(Get("Button10"));
    editor->TakeAutomated();
    editor->Tick();
    EXPECT_FALSE(Get("Rate").IsEnabled());
    EXPECT_FALSE(Get("RateLabel").IsEnabled());
    EXPECT_EQ(effect->clicked, 10);
    EXPECT_EQ(GetText("Dry/wet"), "50.0%");
    EXPECT_EQ(editor->TakeAutomated(), Names{"Dry/wet"});

    // Here the effect enables the control in a block, which must not allocate for that.
    editor->SetParameter("Invert (Character)", 0);
    editor->Process(Audio(2, Samples(512)));
    editor->Tick();
    EXPECT_TRUE(Get("Rate").IsEnabled());
}

TEST_F(Panel, ScrollsWhenAskedAndKeepsNoState) {
    ZWindow window(nullptr, "scrolling", "Scrolling");
    auto& panel = window.Add<ZPluginParameters>("panel", true, true);
    window.SetClientControl(&panel);
    panel.SetPlugin(&editor->shell.GetEffectHost());
    window.ShowWindow();
    window.SetSize({window.width, 200});
    KeepPicture(window, "scrolling panel");
    EXPECT_NE(FindControl(GetControl<ZScroller>(panel).container, "Gain"), nullptr);

    ZXMLItem state;
    window.SaveState(state);
    effect->gain.Set(7);
    effect->characterOn = false;
    window.LoadState(state);
    EXPECT_EQ(effect->gain.value, 7);
    EXPECT_FALSE(effect->characterOn);

    panel.SetPlugin(nullptr);
    EXPECT_EQ(FindControl(panel, "Gain"), nullptr);
}

// Logs the calls that it gets.
class OwnEditor : public ZEffectEditorT<PanelEffect> {
public:
    using ZEffectEditorT::ReportEdit;
    using ZEffectEditorT::ZEffectEditorT;

    struct Shape : ZControl {
        using ZControl::ZControl;
        void Refresh() override { heard.push_back("refresh"); }
    };
    static inline Names heard;

private:
    void CreateEditor(ZControl& userArea, ZControl* rightArea) override {
        heard.push_back(userArea.GetId().ToStdString() + (rightArea ? " and right" : ""));
        ConnectEditor(&effect.shape, userArea.AddLayout<ZLayoutTop>().Add<Shape>("Shape"));
        userArea.AddLayout<ZLayoutTop>().Add<ZButton>("Below", "Below");
        if (rightArea) rightArea->SetClientControl(&rightArea->Add<ZButton>("Beside", "Beside"));
    }
    void CloseEditor() override { heard.push_back(FindControl(frame, "Shape") ? "end" : "late end"); }
    void OnOpenChanged(bool isOpen) override { heard.push_back(isOpen ? "open" : "closed"); }
    void OnRecordChanged(const ZPluginParameterInfo& record) override {
        heard.push_back(record.name.ToStdString());
    }
};

constexpr ZProduct WithOwnEditor = [] {
    ZProduct product = PanelProduct;
    product.features.editor = [](ZEditorFrame& frame) -> std::unique_ptr<ZEffectEditor> {
        return std::make_unique<OwnEditor>(frame);
    };
    return product;
}();

TEST_F(ControlTest, TheEffectsOwnEditorIsKeptInformed) {
    OwnEditor::heard.clear();
    {
        OpenedEditor editor(WithOwnEditor);
        editor.Close();
        editor.Open();
        hand.Wheel(editor.Get("Depth"), 1);
        editor.SetParameter("Gain", 1);
        editor.Tick();
        editor.SetParameter("LFO Shape", 0.5);
        editor.Tick();
        editor.TakeAutomated();

        editor.Get("Shape").Notify();
        EXPECT_EQ(editor.TakeAutomated().size(), 4u);
        editor.frame.FindPart<OwnEditor>()->ReportEdit(editor.GetEffect<PanelEffect>().secret);
        EXPECT_EQ(editor.TakeAutomated(), Names{"Secret"});
    }
    EXPECT_EQ(OwnEditor::heard,
              (Names{"fillcontainer", "open", "closed", "open", "Depth", "Gain", "refresh", "end"}));
}

TEST_F(ControlTest, SplitAreasLieBelowAndBeside) {
    using Info = ZPluginInfo;
    for (const unsigned flags :
         {0u, +Info::LeftColumn, +Info::RightAreaDocked, Info::LeftColumn | Info::RightAreaDocked}) {
        SCOPED_TRACE(flags);
        OwnEditor::heard.clear();
        const ZScopedValue layout(PanelEffect::layoutFlags, Info::SplitAreas | flags);
        const OpenedEditor editor(WithOwnEditor);
        const ZControl& standard = editor.Get("standard");
        EXPECT_EQ(OwnEditor::heard[0], "user and right");
        EXPECT_GE(editor.Get("Below").originY, standard.originY + standard.height);
        EXPECT_GE(editor.Get("Beside").originX, standard.originX + standard.width);
        EXPECT_EQ(editor.Get("Beside").visibleRect.Width(), editor.Get("Beside").width);
    }
}

// On the way to "0.5*x", the number alone would thump in the speakers.
TEST_F(WindowTest, ATypedFormulaIsHeardWhenTheUserPauses) {
    OpenedEditor editor(ZUtilityProduct);
    editor.LoadState(R"(<settings parameterExpression="x" parameterExpressionEnabled="1"/>)");
    auto& formula = editor.Get<ZEdit>("Expression");
    hand.Click(formula);
    hand.Key(formula, ZKey::End);
    const auto isHeard = [&](double level) {
        return std::abs(editor.Process(Audio(2, Samples(2048, 0.1f)))[0].back() - level) < 1e-6;
    };
    hand.Type(formula, "*2");
    EXPECT_TRUE(isHeard(0.1));
    EXPECT_TRUE(Becomes([&] { return isHeard(0.2); }));
    // Also when the editor is closed meanwhile.
    hand.Type(formula, "*2");
    editor.Close();
    EXPECT_TRUE(Becomes([&] { return isHeard(0.4); }));
    EXPECT_EQ(editor.TakeAutomated(), Names{});
}

}  // namespace
