#include "editor/frame/active_presets_view.h"
#include "editor/frame/multi_parameter_controls.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/panel.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/rotator.h"
#include "tests/editor/panel_effect.h"
#include "tests/support/editor_fixture.h"

namespace {

// A preset with one multiparameter for each string of attributes. Each moves the gain over its whole range.
std::string MakePreset(const std::string& name, const Names& multiParameters) {
    std::string settings = "<settings><MultiParameters>";
    for (size_t number = 0; number < multiParameters.size(); ++number) {
        const std::string element = "MultiParameter" + std::to_string(number);
        settings += "<" + element + " " + multiParameters[number] +
                    R"(><Parameter ParameterName="Gain"/></)" + element + ">";
    }
    std::string digits;
    for (const unsigned char byte : settings + "</MultiParameters></settings>")
        digits += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    return "<preset Name=\"" + name + "\">" + digits + "</preset>";
}

class SimpleFace : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        home.Write(
            "ZPanelTestpresets.active",
            "<presets>" +
                MakePreset("Warm", {R"(Name="Drive" Value="0.5" Group="Tone")", R"(Name="Mix")",
                                    R"(Name="*internal")",
                                    R"(Name="Boost" Mode="Switch" Value="0" SwitchTime="0" Group="tone")"}) +
                MakePreset("&lt;b&gt;Four", {R"(Name="A1")", R"(Name="A2")", R"(Name="A3")",
                                             R"(Name="Wider than its knob")"}) +
                "</presets>");
        editor = std::make_unique<OpenedEditor>(PanelProduct);
    }
    void Choose(int preset) {
        editor->Get<ZSelector>("Selector").SetSelected(preset, true);
        DeliverPosted();
    }
    ZRotator& GetKnob(const ZString& name) { return editor->Get<ZRotator>(name); }

    const EmptyHome home;
    std::unique_ptr<OpenedEditor> editor;
};

TEST_F(SimpleFace, ShowsTheNamedMultiParametersInTheirGroups) {
    KeepPicture(editor->frame, "simple face");
    EXPECT_FALSE(editor->Get("Gain").IsShown());
    EXPECT_FALSE(editor->Get("ImageBg").IsShown());
    EXPECT_EQ(FindControl(editor->frame, "*internal"), nullptr);
    ZControl& tone = editor->Get<ZPanel>("Tone");
    EXPECT_LT(GetKnob("Mix").originY, tone.originY);
    EXPECT_TRUE(GetControl<ZRotator>(tone, "Drive").IsShown());
    EXPECT_TRUE(GetControl<ZMultiParameterSwitch>(tone, "Boost").IsShown());

    ZBitmap& picture = editor->frame.FindPart<ZActivePresetsView>()->picture;
    picture.SetSize(40, 60);
    picture.Fill({200, 80, 20, 255});
    const ZControl::Size before = editor->frame.GetSize();
    Choose(1);
    EXPECT_EQ(editor->frame.height, before.y);
    KeepPicture(editor->frame, "simple face with picture");
    EXPECT_GE(editor->Get("ImageBg").width, 40);
    EXPECT_EQ(GetKnob("A1").originY, GetKnob("A2").originY);
    EXPECT_GT(GetKnob("A3").originY, GetKnob("A2").originY);
    const ZRotator& last = GetKnob("Wider than its knob");
    EXPECT_NEAR(last.x, (last.parent->width - last.width) / 2, 1) << "below the middle of its label";
}

TEST_F(SimpleFace, KnobsAndSwitchesPlayAndFollow) {
    GetKnob("Drive").SetValueNormalized(0.25);
    DeliverPosted();
    EXPECT_NEAR(editor->GetParameter("Gain"), 0.25, 1e-9);
    hand.Click(editor->Get<ZButton>("Boost"));
    editor->Process(Audio(2, Samples(512)));
    EXPECT_EQ(editor->GetParameter("Gain"), 1);
    EXPECT_EQ(editor->TakeAutomated(), (Names{"MultiParameter 1", "MultiParameter 4"}));

    editor->SetParameter("MultiParameter 1", 0.75);
    editor->SetParameter("MultiParameter 4", 0);
    editor->Process(Audio(2, Samples(512)));
    editor->Tick();
    EXPECT_EQ(GetKnob("Drive").GetContent().GetText(), "75.0%");
    EXPECT_FALSE(editor->Get<ZButton>("Boost").IsSwitched());
    EXPECT_EQ(editor->TakeAutomated(), Names{});
}

TEST_F(SimpleFace, EditTurnsToTheFullFaceAndBack) {
    hand.Click(editor->Get<ZButton>("Edit"));
    EXPECT_TRUE(editor->Get("Gain").IsShown());
    EXPECT_FALSE(editor->Get("Selector").IsShown());
    editor->shell.multiParameters[1]->name = "Blend";
    hand.Click(GetCaptionButton(editor->frame, "EditButton"));
    EXPECT_TRUE(GetKnob("Blend").IsShown());

    editor->LoadState(R"(<settings><ActivePreset Edit="1" CurrentActivePreset="7"/></settings>)");
    EXPECT_TRUE(editor->Get("Gain").IsShown());
    EXPECT_EQ(editor->shell.activePresets.current, 7);
}

TEST_F(SimpleFace, AKnobMayGoWhileItsValueIsTyped) {
    const std::string state = editor->SaveState();
    WhenDialogOpens([&](ZControl& box) {
        editor->LoadState(state);
        GetControl<ZEdit>(box).SetText("10");
        box.EndModalOk();
    });
    hand.modifiers = ZModifier::Shift;
    hand.Click(GetKnob("Drive"));
    EXPECT_EQ(editor->SaveState(), state);
}

TEST_F(SimpleFace, MetersAreFedWhileTheyShow) {
    const ZShellMeters& meters = editor->shell.meters;
    editor->SetParameter("Gain", 0.25);
    editor->Process(Audio(2, Samples(512)));
    ASSERT_TRUE(Becomes([&] { return meters.channels.isShown.Get(); }));
    editor->Process(Audio(2, Samples(48000, 0.5f)));
    EXPECT_NEAR(meters.input.GetLevel(1), 0.5, 0.01);
    EXPECT_NEAR(meters.output.GetLevel(1), 0.126, 0.01);
    EXPECT_NEAR(meters.reduction.GetGain(1), 0.5, 0.01);
    editor->Get("Meters").OnTimer();
    KeepPicture(editor->frame, "simple face with levels");

    editor->shell.SetBypass(true);
    editor->Process(Audio(2, Samples(48000, 0.5f)));
    EXPECT_NEAR(meters.output.GetLevel(0), 0.5, 0.01);
    editor->Close();
    EXPECT_TRUE(Becomes([&] { return !meters.channels.isShown; }));
}

}  // namespace
