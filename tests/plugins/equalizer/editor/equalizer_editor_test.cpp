#include "plugin/shell/configuration.h"
#include "tests/plugins/equalizer/editor/equalizer_fixture.h"

using EqualizerEditor = ControlTest;

TEST_F(EqualizerEditor, ADraggedBandIsHeardDrawnAndRecorded) {
    OpenedEqualizer editor;
    hand.Drag(editor.AtBand(3), editor.At(2000, 12));
    EXPECT_EQ(editor.TakeAutomated(), (Names{"Frequency 4", "Gain 4"}));
    EXPECT_NEAR(editor.Measure(2000), 12, 0.2);
    EXPECT_NEAR(ReadSlider(editor.frame, "gain4").ToDouble(), 12, 0.2);

    for (const double hertz : {900, 4000}) {
        const double heard = editor.Measure(hertz);
        EXPECT_GT(editor.GetPixel(editor.At(hertz, heard - 0.7)).green, 100) << hertz;
        EXPECT_LT(editor.GetPixel(editor.At(hertz, heard + 0.7)).green, 70) << hertz;
    }

    hand.Wheel(editor.AtBand(3), -2);
    EXPECT_EQ(editor.TakeAutomated(), Names{"Q 4"});
    hand.DoubleClick(editor.At(150, -12));
    EXPECT_EQ(editor.TakeAutomated(), (Names{"Enable 2", "Frequency 2", "Gain 2"}));
    EXPECT_TRUE(editor.Get<ZButton>("enable2").IsSwitched());
    KeepPicture(editor.frame, "equalizer");
}

TEST_F(EqualizerEditor, AutomationMovesEverythingAndDoesNotComeBack) {
    OpenedEqualizer editor;
    hand.Click(editor.Get("type4"));
    editor.Automate("Gain 4", 0.25);
    EXPECT_GT(editor.GetPixel(editor.At(1200, -6)).green, 100) << "the curve needs no audio";
    EXPECT_EQ(ReadSlider(editor.frame, "gain4"), "-12.00 dB");
    EXPECT_EQ(ReadSlider(*FindShownWindow<ZBandWindow>(), "Gain"), "-12.00 dB");
    EXPECT_EQ(editor.TakeAutomated(), Names{});

    editor.SetParameter("Frequency 4", 0.25);
    hand.Wheel(editor.Get("q4"), 1);
    EXPECT_EQ(editor.TakeAutomated(), Names{"Q 4"});
    EXPECT_NEAR(editor.GetParameter("Frequency 4"), 0.25, 1e-9) << "what the row had not shown yet stays";
}

TEST_F(EqualizerEditor, TheTableGreysWhatDoesNothing) {
    OpenedEqualizer editor;
    const auto getEnabled = [&] {
        std::string found;
        for (const char* id : {"enable2", "type2", "freq2", "q2", "gain2", "harmonics2"})
            found += editor.Get(id).IsEnabled() ? 'x' : '-';
        return found;
    };
    EXPECT_EQ(getEnabled(), "x-----");
    hand.Click(editor.Get("enable2"));
    EXPECT_EQ(getEnabled(), "xxxxxx");
    editor.Automate("Type 2", 3 / 8.0);
    EXPECT_EQ(getEnabled(), "xxxx-x");
    editor.Automate("Type 2", 5 / 8.0);
    EXPECT_EQ(getEnabled(), "xxx--x");

    editor.TakeAutomated();
    WhenDialogOpens([](ZControl& question) { question.EndModal(ZModalValue::Yes); });
    hand.Click(GetCaptionButton(editor.Get("editors"), "Reset"));
    EXPECT_EQ(getEnabled(), "x-----");
    EXPECT_EQ(editor.TakeAutomated(), (Names{"Enable 2", "Type 2"}));
}

TEST_F(EqualizerEditor, ResetAsksUnlessTheUserWantsNoQuestions) {
    OpenedEqualizer editor;
    const auto reset = [&] {
        editor.SetParameter("Gain 4", 0.25);
        hand.Click(GetCaptionButton(editor.Get("editors"), "Reset"));
        return editor.GetParameter("Gain 4");
    };
    WhenDialogOpens([](ZControl& question) { question.EndModal(ZModalValue::No); });
    EXPECT_EQ(reset(), 0.25);
    ZPluginConfiguration().SetConfirmationEnabled(false);
    EXPECT_EQ(reset(), 0.5);
    ZPluginConfiguration().SetConfirmationEnabled(true);
}

TEST_F(EqualizerEditor, ListeningEndsHoweverThePressEnds) {
    OpenedEqualizer editor;
    hand.Click(editor.Get("AutoListen"));
    const std::string state = editor.SaveState();
    const std::function<void(Spot)> ends[] = {
        [&](Spot spot) { hand.Release(spot); },
        [&](Spot) { editor.frame.OnCaptureLost(); },
        [&](Spot) { editor.LoadState(state); },
        [&](Spot) { editor.Close(), editor.Open(); },
    };
    for (const auto& end : ends) {
        for (const Spot spot : {editor.AtBand(3), editor.At(1000, -20)}) {
            hand.Press(spot);
            hand.Move(spot);
            EXPECT_LT(editor.Measure(50), -20) << &end - ends;
            end(spot);
            DeliverPosted();
            EXPECT_NEAR(editor.Measure(50), 0, 0.1) << &end - ends;
            hand.Release(spot);
        }
    }
}

TEST_F(EqualizerEditor, WithoutAutoListenARegionTakesShift) {
    OpenedEqualizer editor;
    const Spot spot = editor.At(5000, -20);
    for (const int modifiers : {0, int{ZModifier::Shift}}) {
        hand.modifiers = static_cast<uint8_t>(modifiers);
        hand.Press(spot);
        EXPECT_EQ(editor.Measure(500) < -30, modifiers != 0);
        EXPECT_NEAR(editor.Measure(5000), 0, 0.5);
        hand.Release(spot);
    }
}

TEST_F(EqualizerEditor, WorksWithoutItsPictures) {
    ZProduct product = ZEqualizerProduct;
    product.resources = {};
    OpenedEqualizer editor(product);
    hand.Drag(editor.AtBand(3), editor.At(2000, 12));
    EXPECT_NEAR(editor.Measure(2000), 12, 0.2);
    hand.Click(editor.Get("type4"));
    ZControl& window = *FindShownWindow<ZBandWindow>();
    hand.Click(GetControl(window, "Notch"));
    EXPECT_LT(editor.Measure(2000), -20);
    KeepPicture(window, "band_window_plain");
    KeepPicture(editor.frame, "equalizer_plain");
}

TEST_F(EqualizerEditor, NothingIsPaintedUntilSomethingChanges) {
    OpenedEqualizer editor;
    editor.Tick();
    PaintPending(editor.frame);
    editor.Measure(1000);
    editor.Tick();
    EXPECT_FALSE(PaintPending(editor.frame));

    editor.Automate("Gain 4", 1);
    PaintPending(editor.frame);
    editor.Automate("Dry/wet", 0.5);
    EXPECT_FALSE(editor.graph.pendingRect.IsEmpty());

    PaintPending(editor.frame);
    editor.shell.SetUpsampling(2, false);
    editor.Tick();
    EXPECT_FALSE(editor.graph.pendingRect.IsEmpty());
}

// Data races show under the thread sanitizer.
TEST_F(EqualizerEditor, EditsSurviveBlocksAutomationAndLoads) {
    OpenedEqualizer editor;
    for (const char* id : {"Analyzer", "Sonogram", "AutoListen", "type4"}) hand.Click(editor.Get(id));
    const std::string state = editor.SaveState();
    const auto audio =
        editor.RunAudio([&, step = 0]() mutable { editor.SetParameter("Q 4", ++step % 10 / 10.0); });
    for (int round = 1; round <= 10; ++round) {
        editor.LoadState(state);
        hand.Drag(editor.At(1036, 0), editor.At(2000, round));
        hand.Drag(editor.At(100, -20), editor.At(200, -20));
        hand.Click(editor.Get("Pre"));
        hand.Click(GetControl(GetControl(*FindShownWindow<ZBandWindow>(), "Harmonics"), "2"));
        editor.Tick();
        Photograph(editor.frame);
        EXPECT_NEAR(ReadSlider(editor.frame, "gain4").ToDouble(), round, 0.2);
        editor.SaveState();
    }
}
