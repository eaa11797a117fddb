#include "editor/modulators/adsr_editor.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "gui/inputs/tab_set.h"
#include "gui/window/clipboard.h"
#include "plugin/modulators/lfo.h"
#include "tests/editor/shell_windows.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "values/format.h"

namespace {

constexpr const char* Pages[] = {"Normal", "Follower", "Envelope", "Random", "Pitch"};

// A noise generator without noise, so that its "Dry" is heard alone.
template <typename Base>
class ModulatorsT : public Base {
public:
    void SetUp() override {
        Base::SetUp();
        this->editor.emplace(ZNoiseGeneratorProduct);
        this->editor->SetParameter("Wet", 0);
    }

    ZLFO& Get(int number = 0) { return static_cast<ZLFO&>(*this->editor->shell.modulators[number]); }
    ZControl& GetButton(int number = 0) { return this->editor->Get("lfo" + ZString::FromInteger(number)); }
    ZCheckBox& GetBox(int number = 0) { return GetControl<ZCheckBox>(GetButton(number)); }
    void InWindow(const ControlTest::Answer& work, int number = 0) {
        this->WhenDialogOpens([work](ZControl& window) {
            work(window);
            window.Close();
        });
        this->hand.Click(GetButton(number));
    }
    ZControl& OpenPage(ZControl& window, ZLFOMode mode) {
        auto& tabs = GetControl<ZTabSet>(window);
        const ZRect tab = tabs.GetItemRect(static_cast<int>(mode));
        this->hand.Click({tabs, (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2});
        return GetControl(GetControl(window, "ModePanel"), Pages[static_cast<int>(mode)]);
    }
    void Switch(ZControl& panel, const ZString& id = "enabled") {
        this->hand.Click(GetCaptionButton(panel, id));
    }
    void Choose(ZControl& window, const ZString& button, const ZString& parameter) {
        this->ChooseParameter(parameter);
        this->Click(GetControl(window, "LFOParameters"), button);
    }
    // Makes "Dry" the target, from -12 dB to 0 dB.
    void AimAtDry(ZControl& window) {
        Choose(window, "Parameter", "Dry");
        ZControl& targets = GetControl(window, "LFOParameters");
        this->Step(targets, "RangeMode", 4);
        this->TypeValue(targets, "Value", "-12 dB");
        this->TypeValue(targets, "MaxValue", "0 dB");
    }
    // The gain of a constant input after that many seconds, in decibels.
    double MeasureGain(double seconds, float input = 0.5) {
        const Samples steady(static_cast<size_t>(seconds * OpenedEditor::SampleRate), input);
        return 20 * std::log10(this->editor->Process({steady, steady})[0].back() / input);
    }
    // Looks among the parameters of the first modulator.
    int FindParameter(const ZString& name) {
        const ZAudioPlugin& plugin = this->editor->shell;
        for (int index = 0; index < plugin.GetParameterCount(); ++index)
            if (plugin.GetParameterSection(index) == "LFO 1" &&
                plugin.GetParameterNameWithoutSection(index) == name)
                return index;
        throw std::runtime_error("No parameter " + name.ToStdString());
    }
    void PlayNote(bool on) { this->editor->shell.ProcessNote(0, 0, 0, 60, 1, on); }
};
using Modulators = ModulatorsT<ShellWindows>;
using ModulatorsOnScreen = ModulatorsT<ShellWindowsOnScreen>;

void Scribble(Hand& hand, ZGraphEditor& graph) {
    hand.Press(InGraph(graph, 0, 0.5), Hand::Middle);
    for (int i = 1; i < 40; ++i) hand.Move(InGraph(graph, i / 40.0, i % 2));
    hand.Release(InGraph(graph, 1, 0.5), Hand::Middle);
}

TEST_F(Modulators, LookingAtAllPagesChangesNothing) {
    // Some values that a state without these settings gives lie beyond the ranges of the sliders.
    ZXMLItem empty;
    Get(1).Store(ZStoreContext::Loading(empty));
    ASSERT_EQ(Get(1).envelope.rmsLength.value, 0.5);
    const std::string before = editor->SaveState();
    InWindow(
        [&](ZControl& window) {
            EXPECT_EQ(window.caption, "Modulator 2");
            EXPECT_EQ(FindControl(window, "SideChain"), nullptr);
            for (int mode = 4; mode >= 0; --mode) {
                EXPECT_TRUE(OpenPage(window, static_cast<ZLFOMode>(mode)).IsShown());
                EXPECT_EQ(Get(1).GetMode(), static_cast<ZLFOMode>(mode));
                KeepPicture(window, std::string("modulator_") + Pages[mode]);
            }
            // The window fits the screen of a small laptop, beside the desktop's own bar.
            EXPECT_LE(window.GetWidth(), 1366);
            EXPECT_LE(window.GetHeight(), 730);
        },
        1);
    EXPECT_EQ(editor->SaveState(), before);
    EXPECT_EQ(editor->TakeAutomated(), Names{});
}

TEST_F(Modulators, EachSliderEditsItsOwnSetting) {
    struct Case {
        const char* page;
        const char* panel;
        const char* slider;
        const ZRelaxed<double>& setting;
    };
    ZLFO& lfo = Get();
    const Case cases[] = {
        {"Normal", "", "Frequency", lfo.frequency.value},
        {"Normal", "Sync", "syncphase", lfo.sync.phase.value},
        {"Normal", "MIDIReset", "Velocity", lfo.reset.minVelocity},
        {"Normal", "MIDIReset", "Phase", lfo.reset.phase},
        {"Follower", "", "Attack", lfo.follower.attack.value},
        {"Follower", "", "Release", lfo.follower.release.value},
        {"Follower", "", "LevelMin", lfo.follower.levelMin.value},
        {"Follower", "", "LevelMax", lfo.follower.levelMax.value},
        {"Follower", "", "LFOAmount", lfo.follower.lfoModulation.value},
        {"Follower", "Advanced", "Threshold", lfo.follower.threshold.value},
        {"Follower", "Project", "Phase", lfo.follower.phase.value},
        {"Follower", "BandPass", "Minimum", lfo.follower.bandPassMin.value},
        {"Follower", "BandPass", "Maximum", lfo.follower.bandPassMax.value},
        {"Follower", "BandPass", "Q", lfo.follower.bandPassQ.value},
        {"Envelope", "", "Threshold On", lfo.envelope.thresholdOn.value},
        {"Envelope", "", "Threshold Off", lfo.envelope.thresholdOff.value},
        {"Envelope", "", "RMSLength", lfo.envelope.rmsLength.value},
        {"Envelope", "Project", "Interval", lfo.envelope.intervalSize.value},
        {"Envelope", "Envelope.ADSR", "Hold", lfo.envelope.adsr.hold},
        {"Envelope", "Envelope.ADSR", "Sustain", lfo.envelope.adsr.sustain},
        {"Random", "", "Speed", lfo.randomizer.speed.value},
        {"Random", "", "Smoothness", lfo.randomizer.smoothness.value},
        {"Random", "Project", "Phase", lfo.randomizer.phase.value},
        {"Pitch", "", "MinFrequency", lfo.pitch.minFrequency.value},
        {"Pitch", "", "MaxFrequency", lfo.pitch.maxFrequency.value},
        {"Pitch", "Detector", "MinFrequencyRec", lfo.pitch.minRecognized.value},
        {"Pitch", "Detector", "MaxFrequencyRec", lfo.pitch.maxRecognized.value},
        {"Pitch", "Detector", "Stabilization", lfo.pitch.stabilization.value},
        {"Pitch", "Detector", "Accuracy", lfo.pitch.accuracy.value},
        {"Pitch", "Detector", "Threshold", lfo.pitch.threshold.value},
        {"Pitch", "Shift", "Octaves", lfo.pitch.shiftOctaves.value},
        {"Pitch", "Shift", "Semitones", lfo.pitch.shiftSemitones.value},
        {"Pitch", "Shift", "Cents", lfo.pitch.shiftCents.value},
        {"Pitch", "Auto-tune", "Speed", lfo.pitch.autoTuneSpeed.value},
        {"Pitch", "Auto-tune", "Depth", lfo.pitch.autoTuneDepth.value},
    };
    InWindow([&](ZControl& window) {
        for (const Case& test : cases) {
            SCOPED_TRACE(std::string(test.page) + " " + test.slider);
            ZControl& page = GetControl(GetControl(window, "ModePanel"), test.page);
            auto& slider =
                GetControl<ZControlValue>(*test.panel ? GetControl(page, test.panel) : page, test.slider);
            const double initial = test.setting;
            slider.SetValueNormalized(0.37);
            EXPECT_NE(test.setting, initial);
            slider.StepValue(1);
            EXPECT_NEAR(slider.GetValue()->GetNormalized(), 0.37, 0.1);
            slider.ResetValues();
            EXPECT_EQ(test.setting, initial);
        }
    });
}

TEST_F(Modulators, ASynchronizedShapeIsHeardAndSaved) {
    InWindow([&](ZControl& window) {
        AimAtDry(window);
        ZControl& sync = GetControl(window, "Sync");
        EXPECT_FALSE(GetControl(sync, "synclength").IsEnabled());
        Switch(sync);
        EXPECT_TRUE(GetControl(sync, "synclength").IsEnabled());
        EXPECT_FALSE(GetControl(window, "Frequency").IsEnabled());
        EXPECT_FALSE(GetControl(window, "High-speed").IsEnabled());
        // A period lasts a half note, which is a second, and each note starts it at the bottom of the sine.
        Step(sync, "synclength", -1);
        Switch(GetControl(window, "MIDIReset"));
        TypeValue(GetControl(window, "MIDIReset"), "Phase", "270");
    });
    hand.Click(GetBox());
    const std::string state = editor->SaveState();
    for (int instance = 0; instance < 2; ++instance) {
        PlayNote(true);
        EXPECT_NEAR(MeasureGain(0.5), 0, 0.1);
        EXPECT_NEAR(MeasureGain(0.5), -12, 0.1);
        editor.emplace(ZNoiseGeneratorProduct);
        editor->LoadState(state);
        EXPECT_TRUE(GetBox().IsChecked());
    }
    KeepPicture(editor->frame, "modulator_buttons");
}

TEST_F(Modulators, ADrawnEnvelopeIsHeardAtOnce) {
    hand.Click(GetBox());
    InWindow([&](ZControl& window) {
        AimAtDry(window);
        ZControl& page = OpenPage(window, ZLFOMode::MIDIEnvelope);
        auto& shape = GetControl<ZADSREditor>(page);
        TypeValue(shape, "Sustain", "0 dB");
        EXPECT_NEAR(MeasureGain(0.1), -12, 0.1);
        PlayNote(true);
        EXPECT_NEAR(MeasureGain(0.2), 0, 0.1);

        Switch(shape, "CustomShape");
        GetControl<ZSelector>(shape).SetSelected(1, true);
        DeliverPosted();
        auto& graph = GetControl<ZGraphEditor>(GetControl(shape, "EditorCustom"));
        hand.Drag(InGraph(graph, 1, 1), InGraph(graph, 1, 0));
        EXPECT_NEAR(MeasureGain(0.1), -12, 0.1);
        hand.Drag(InGraph(graph, 1, 0), InGraph(graph, 1, 1));
        KeepPicture(window, "modulator_drawn");

        // The note that is still held counts no longer; the level of the input does.
        EXPECT_FALSE(GetControl(page, "Threshold On").IsEnabled());
        Step(page, "Mode", 1);
        EXPECT_TRUE(GetControl(page, "Threshold On").IsEnabled());
        EXPECT_NEAR(MeasureGain(0.3, 0.01f), -12, 0.1);
        EXPECT_NEAR(MeasureGain(0.3, 0.9f), 0, 0.1);
    });
}

TEST_F(Modulators, GiveTheirParametersBack) {
    const auto expectValues = [&](double dry, double probability) {
        EXPECT_NEAR(editor->GetParameter("Dry"), dry, 1e-9);
        EXPECT_NEAR(editor->GetParameter("Probability"), probability, 1e-9);
    };
    const auto run = [&] {
        MeasureGain(0.05);
        EXPECT_NEAR(editor->GetParameter("Dry"), 0.5, 0.1);
    };
    // A target without a parameter must not restore any value, least of all that of parameter 0.
    hand.Click(GetBox());
    editor->shell.SetParameter(0, 1);
    hand.Click(GetBox());
    EXPECT_EQ(editor->shell.GetParameter(0), 1);

    editor->SetParameter("Dry", 0.1);
    editor->SetParameter("Probability", 0.2);
    hand.Click(GetBox());
    InWindow([&](ZControl& window) {
        Choose(window, "Parameter", "Probability");
        MeasureGain(0.05);
        Choose(window, "Parameter", "Dry");
        expectValues(0.1, 0.2);
        Choose(window, "add", "Probability");
    });
    run();
    hand.Click(GetBox());
    MeasureGain(0.05);
    expectValues(0.1, 0.2);

    editor->SetParameter("Dry", 0.9);
    hand.Click(GetBox());
    run();
    InWindow([&](ZControl& window) { Click(window, "delete"); });
    EXPECT_EQ(Get().GetTarget(0).GetID(), "Probability");
    hand.Click(GetBox());
    expectValues(0.9, 0.2);
}

TEST_F(Modulators, LearnWhatIsMovedInTheEditor) {
    constexpr int clearAndLearn = 1;
    ChooseItem(clearAndLearn);
    hand.Click(GetButton(1), Hand::Right);
    EXPECT_EQ(GetShown(editor->frame, "lfo0"), "Modulator 1");
    EXPECT_EQ(GetShown(editor->frame, "lfo1"), "REC");
    for (int steps : {10, 30}) Step(editor->frame, "Dry", steps);
    hand.Click(GetButton(1));
    EXPECT_EQ(GetShown(editor->frame, "lfo1"), "Modulator 2");
    EXPECT_EQ(Get(1).GetTarget(0).GetID(), "Dry");
}

TEST_F(Modulators, FollowTheHostAndItsStates) {
    editor->shell.SetChannelCounts(4, 2);
    Get().SetMode(ZLFOMode::Pitch);
    Get().pitch.autoTune = true;
    const std::string state = editor->SaveState();
    Get().SetMode(ZLFOMode::Normal);
    Get().pitch.autoTune = false;
    InWindow([&](ZControl& window) {
        EXPECT_NE(FindControl(window, "SideChain"), nullptr);
        for (const char* id : {"Enabled", "Frequency", "Shape smoothness", "Envelope sustain"})
            editor->shell.SetParameter(FindParameter(id), 1);
        editor->Tick();
        EXPECT_TRUE(GetBox().IsChecked());
        EXPECT_EQ(GetShown(window, "Frequency"), "1.00 Hz");
        EXPECT_EQ(GetShown(window, "Smoothness"), "100.0%");
        EXPECT_EQ(GetShown(window, "Sustain"), ZFormatVolume(1));

        ZControl& slider = GetControl(window, "Smoothness");
        hand.Press({slider, 20, 5});
        editor->LoadState(state);
        hand.Move({slider, 60, 5});
        hand.Release({slider, 60, 5});
        EXPECT_FALSE(GetBox().IsChecked());
        ZControl& speed = GetControl(GetControl(window, "Auto-tune"), "Speed");
        EXPECT_TRUE(speed.IsShown() && speed.IsEnabled());
    });
    EXPECT_EQ(editor->SaveState(), state);
}

TEST_F(ModulatorsOnScreen, AreCopiedToAnotherInstance) {
    hand.Click(GetBox());
    InWindow([&](ZControl& window) {
        AimAtDry(window);
        Choose(window, "add", "Probability");
        OpenPage(window, ZLFOMode::Envelope);
        const std::string before = editor->SaveState();
        ZClipboard::SetText("no modulator");
        Switch(window, "ModulatorPaste");
        EXPECT_EQ(editor->SaveState(), before);
        Switch(window, "ModulatorCopy");
    });
    editor.emplace(ZNoiseGeneratorProduct);
    editor->SetParameter("Wet", 0);
    InWindow(
        [&](ZControl& window) {
            Inject(GetCaptionButton(window, "ModulatorPaste"), "click 1");
            EXPECT_TRUE(Becomes([&] { return GetBox(1).IsChecked(); }));
            EXPECT_TRUE(GetControl(window, "Follower").IsShown());
            EXPECT_EQ(GetControl<ZStringListBox>(window, "List").GetItemCount(), 2);
        },
        1);
    EXPECT_NEAR(MeasureGain(0.2, 1), 0, 0.1);
    EXPECT_NEAR(MeasureGain(1, 0.001f), -12, 0.1);
}

// The fixture fails when a block allocates. Data races show under the thread sanitizer.
TEST_F(ModulatorsOnScreen, AreEditedWhileTheHostAutomatesAndLoads) {
    hand.Click(GetBox());
    ZList<int> automated;
    for (const char* id : {"Shape", "Envelope attack", "Envelope delay", "Envelope hold", "Value"})
        automated.Add(FindParameter(id));
    std::atomic<int> blocks = 0;
    const std::jthread audio = editor->RunAudio([&] {
        const size_t before = AllocationCount();
        const int block = ++blocks;
        for (int index : automated) editor->shell.SetParameter(index, block % 30 / 100.0);
        PlayNote(block % 2);
        EXPECT_EQ(AllocationCount(), before);
    });
    InWindow([&](ZControl& window) {
        AimAtDry(window);
        auto& targetShape = GetControl<ZEnvelopeEditorControl>(window);
        Switch(targetShape, "ShapeEnabled");
        auto& envelope = GetControl<ZADSREditor>(OpenPage(window, ZLFOMode::MIDIEnvelope));
        const std::string state = editor->SaveState();
        for (int round = 0; round < 6; ++round) {
            const int until = blocks + 20;
            Switch(envelope, "CustomShape");
            GetControl<ZSelector>(envelope).SetSelected(1 + round % 2, true);
            DeliverPosted();
            Scribble(hand, GetControl<ZGraphEditor>(GetControl(envelope, "EditorCustom")));
            Scribble(hand, targetShape.editor);
            EXPECT_GT(Get().GetTarget(0).GetShape().points.Count(), 10);
            Choose(window, "add", "Probability");
            EXPECT_TRUE(Becomes([&] { return blocks > until; }));
            Click(window, "delete");
            Switch(window, "ModulatorCopy");
            OpenPage(window, static_cast<ZLFOMode>(round % 5));
            GetControl<ZControlValue>(window, "Accuracy").SetValueNormalized(round / 5.0);
            EXPECT_TRUE(Becomes([&] { return blocks > until + 20; }));
            Switch(window, "ModulatorPaste");
            editor->LoadState(state);
        }
    });
}

}  // namespace
