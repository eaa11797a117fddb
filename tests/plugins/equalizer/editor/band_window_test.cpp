#include <filesystem>

#include "gui/dialogs/files/file_dialog.h"
#include "gui/inputs/values/switcher.h"
#include "tests/plugins/equalizer/editor/equalizer_fixture.h"

using BandWindow = ControlTest;
using BandClipboard = WindowTest;

TEST_F(BandWindow, EditsTypeOrderGainAndHarmonics) {
    OpenedEqualizer editor;
    editor.Automate("Gain 4", 0.75);
    hand.Click(editor.AtBand(3), Hand::Right);
    ZControl& window = *FindShownWindow<ZBandWindow>();
    EXPECT_EQ(window.caption, "Band 4 settings");

    hand.Click(GetCaptionButton(GetControl(window, "settings"), "InvertGain"));
    EXPECT_NEAR(editor.Measure(1036), -12, 0.1);
    EXPECT_EQ(editor.TakeAutomated(), Names{"Gain 4"});

    GetControl<ZTracker>(window, "Q").GetValue()->SetFromDisplayText("8");
    GetControl(window, "Q").Notify();
    GetControl<ZTracker>(window, "Depth").SetValueNormalized(1);
    DeliverPosted();
    EXPECT_EQ(ReadSlider(editor.frame, "q4"), "8.00");
    EXPECT_NEAR(editor.Measure(2072), -12, 0.5);
    editor.TakeNews();
    hand.Click(GetControl(GetControl(window, "Harmonics"), "0"));
    EXPECT_NEAR(editor.Measure(2072), 0, 0.5);
    EXPECT_TRUE(editor.TakeNews()) << "no parameter shows it, but the state keeps it";

    EXPECT_FALSE(GetControl(window, "Order").IsEnabled());
    hand.Click(GetControl(window, "HighPass6"));
    EXPECT_FALSE(GetControl(window, "Gain").IsEnabled() || GetControl(window, "Q").IsEnabled());
    auto& order = GetControl<ZSwitcher>(window, "Order");
    order.StepValue(2);
    DeliverPosted();
    EXPECT_EQ(order.GetValue()->GetDisplayText(), "18 dB/oct");
    EXPECT_NEAR(editor.Measure(1036), -9, 0.2);
    KeepPicture(window, "band_window");

    hand.DoubleClick(GetControl(window, "Notch"));
    EXPECT_EQ(editor.bands[3].type, ZFilterType::Notch);
    EXPECT_FALSE(FindShownWindow<ZBandWindow>());
}

TEST_F(BandWindow, IsReplacedEvenDuringItsDialogAndGoesWithTheEditor) {
    OpenedEqualizer editor;
    editor.Automate("Gain 4", 1);
    hand.Click(editor.Get("type4"));
    WhenDialogOpens([&](ZControl&) { hand.Click(editor.Get("enable2"), Hand::Right); });
    hand.Click(GetCaptionButton(*FindShownWindow<ZBandWindow>(), "load"));

    ZControl& window = *FindShownWindow<ZBandWindow>();
    EXPECT_EQ(window.caption, "Band 2 settings");
    EXPECT_EQ(ReadSlider(window, "Gain"), "0.00 dB") << "the window's file holds no settings";
    editor.Close();
    EXPECT_FALSE(FindShownWindow<ZBandWindow>());
}

TEST_F(BandWindow, AFileCarriesAWholeBandToAnother) {
    const EmptyHome home;
    OpenedEqualizer editor;
    ZEqualizerBase::BandPoint& source = editor.bands[3];
    source.frequency = 2.5;
    source.type = ZFilterType::HighPass;
    source.order = 3;
    source.harmonics[4] = false;
    editor.Automate("Gain 4", 1);

    for (const auto& [row, button] : {std::pair("enable4", "save"), {"enable1", "load"}}) {
        WhenDialogOpens([&](ZControl& window) {
            auto& dialog = dynamic_cast<ZFileDialog&>(window);
            dialog.GoToPath(ZString::FromUTF8(home.folder));
            dialog.SetFileName("rumble");
            dialog.EndModalOk();
        });
        hand.Click(editor.Get(row), Hand::Right);
        hand.Click(GetCaptionButton(*FindShownWindow<ZBandWindow>(), button));
    }
    EXPECT_TRUE(std::filesystem::exists(home.folder + "/rumble.zeqb"));
    ZEqualizerBase::BandPoint loaded = editor.bands[0];
    EXPECT_NEAR(loaded.bandwidth, source.bandwidth, 1e-6);
    loaded.bandwidth = source.bandwidth;
    EXPECT_TRUE(loaded == source);
    EXPECT_EQ(ReadSlider(editor.frame, "freq1"), ReadSlider(editor.frame, "freq4"));
}

TEST_F(BandClipboard, APastedBandIsShownAndRecorded) {
    OpenedEqualizer editor;
    editor.Automate("Gain 4", 1);
    for (const auto& [row, button] : {std::pair("enable4", "copy"), {"enable1", "paste"}}) {
        hand.Click(editor.Get(row), Hand::Right);
        hand.Click(GetCaptionButton(*FindShownWindow<ZBandWindow>(), button));
    }
    EXPECT_TRUE(Becomes([&] { return ReadSlider(editor.frame, "gain1") == "+24.00 dB"; }));
    EXPECT_NEAR(editor.Measure(1036), 48, 0.1);
    Names automated = editor.TakeAutomated();
    std::erase(automated, "Q 1");  // may change: the clipboard holds only six decimals of it
    EXPECT_EQ(automated, (Names{"Enable 1", "Frequency 1", "Gain 1", "Type 1"}));
}
