#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/graphs/axes/static_axis.h"
#include "gui/graphs/meters/bar_meter.h"
#include "gui/graphs/meters/peak_meter.h"
#include "gui/lists/menu/menu.h"
#include "gui/style/textured_style.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

// From the first segment on: R and B for red and blue, a dot for any other.
std::string ReadSegments(ZBarMeter& bar) {
    const ZBitmap picture = Photograph(bar);
    const ZRect rect = bar.GetClientRect().Moved(bar.originX, bar.originY);
    const bool horizontal = rect.Width() > rect.Height();
    std::string segments;
    for (int i = 0; i < std::max(rect.Width(), rect.Height()); i += bar.pitch) {
        const ZColor color =
            horizontal ? picture.Row(rect.top)[rect.left + i] : picture.Row(rect.bottom - i)[rect.left];
        segments += color == ZColor(255, 0, 0) ? 'R' : color == ZColor(0, 0, 255) ? 'B' : '.';
    }
    return segments;
}

// Where the lit part of a level bar begins and ends.
std::pair<double, double> ReadLevel(ZControl& item, const char* bar) {
    const ZBarMeter::Range& range = *GetControl<ZBarMeter>(item, bar).ranges[0];
    return {range.from.Get(), range.to.Get()};
}

ZString ReadValue(ZControl& item) {
    return GetControl<ZButton>(item, "Content").GetContent().GetText();
}

template <typename Base>
struct WithMeters : Base {
    void SetUp() override {
        Base::SetUp();
        channels.count = 2;
        levels.SetSampleRate(44100);
        window = std::make_unique<ZWindow>(nullptr, "meters", "Meters");
        panel = &window->Add<ZPeakMeter>("Meters", channels);
        panel->minimalClientHeight = 220;
        window->SetClientControl(panel);
        panel->CreateAxisdBLogarithmic(-20, 0);
        logarithmic = &panel->CreateGainReductionMeterLogarithmic("R", gains, -20, ZStdColor::Red);
        panel->CreateAxisdB();
        level = &panel->CreatePeakMeter("In", levels);
        reduction = &panel->CreateGainReductionMeter("G", gains);
        panel->CreateAxisdB(true);
        window->ShowWindow();
    }
    void TearDown() override {
        window.reset();
        EXPECT_FALSE(channels.isShown);
        Base::TearDown();
    }

    ZMeterChannels channels;
    ZMeterLevels levels;
    ZGainReductionLevels gains;
    std::unique_ptr<ZWindow> window;
    ZPeakMeter* panel = nullptr;
    ZPeakMeter::Item *level = nullptr, *reduction = nullptr, *logarithmic = nullptr;
};
using Meters = WithMeters<ControlTest>;
using MetersOnScreen = WithMeters<WindowTest>;
using BarMeter = ControlTest;

}  // namespace

TEST_F(BarMeter, ARangeLightsTheSegmentsBetweenItsEnds) {
    ZBarMeter::Range2Colors range;
    range.lowColor.own = {0, 0, 255};
    range.highColor.own = {255, 0, 0};
    range.split = 0.8;
    for (const ZControl::Size size : {ZControl::Size{21, 12}, {12, 21}}) {
        ZWindow window(nullptr, "bar", "Bar");
        auto& bar = window.Add<ZBarMeter>("bar");
        bar.ranges = {&range};
        bar.pitch = 2;
        bar.SetSize(size);
        window.ShowWindow();
        const struct {
            double from, to;
            const char* lit;
        } cases[] = {{0, 0.3, "BBBB......."},   {0.5, 0.9, ".....BBBRR."}, {0.5, 0.5, ".....B....."},
                     {0.9, 7, ".........RR"},   {0, 0, "..........."},     {2, 3, "..........."},
                     {0.6, 0.2, "..........."}, {0, NAN, "..........."}};
        for (const auto& [from, to, lit] : cases) {
            range.from = from;
            range.to = to;
            EXPECT_EQ(ReadSegments(bar), lit) << from << " to " << to;
        }
    }
}

TEST_F(BarMeter, ItsSegmentsGrowWithTheStyle) {
    ZBarMeter::RangeColor range;
    range.color.own = {0, 0, 255};
    range.to = 1;
    for (const auto& [size, pixels] : {std::pair{1, "BBB.BBB.BBB."}, {2, "BBBBBB..BBBB"}}) {
        auto& style = static_cast<ZTexturedStyle&>(*context->defaultStyle);
        ZXMLItem settings;
        for (const char* key : {"ResizeX", "ResizeY"}) settings.SetDoubleAttribute(key, size);
        style.ZBaseStyle::LoadSettings(settings);
        style.LoadDefinition();

        ZWindow window(nullptr, "bar", "Bar");
        auto& bar = window.Add<ZBarMeter>("bar");
        bar.ranges = {&range};
        bar.SetSize({12, 40});
        window.ShowWindow();
        const ZBitmap picture = Photograph(bar);
        std::string column;
        for (int y = 39; y > 27; --y)
            column += picture.Row(bar.originY + y)[bar.originX] == range.color.own ? 'B' : '.';
        EXPECT_EQ(column, pixels);
    }
}

TEST_F(BarMeter, ItsTextButtonReportsClicksAndItsScaleLinesUp) {
    ZBarMeter::RangeColor range;
    range.to = 0.7;
    ZWindow window(nullptr, "bar", "Bar");
    window.minimalClientWidth = 300;
    window.minimalClientHeight = 120;
    for (const int pitch : {2, 4, 8}) {
        for (ZLayout* strip : std::initializer_list<ZLayout*>{&window.AddLayout<ZLayoutLeft>(),
                                                              &window.AddLayout<ZLayoutTop>()}) {
            auto& bar = strip->Add<ZBarMeter>("bar");
            bar.ranges = {&range};
            bar.pitch = pitch;
        }
    }
    window.AddLayout<ZLayoutTop>().Add<ZStaticAxis>("axis", std::make_shared<ZAxisRendererVolumedB>());
    auto& withText = window.AddLayout<ZLayoutTop>().Add<ZBarMeter>("text", ZBarMeter::TextButton::Right);
    withText.textButton->SetContent("-6.0");
    window.ShowWindow();
    KeepPicture(window, "bars");

    Counter clicks(withText.textClickEvent);
    hand.Click(*withText.textButton);
    EXPECT_EQ(clicks.Take(), 1);
    EXPECT_LT(withText.GetClientRect().right, withText.textButton->ComputeLeft());
}

TEST_F(Meters, EachKindShowsItsDataOnItsScale) {
    levels.AddPeak(0, 0.5, 512);
    levels.AddPeak(1, 0.09, 512);
    gains.AddGain(0, 0.25, 512);
    gains.AddGain(1, 0, 512);
    panel->OnTimer();
    KeepPicture(*window, "meters");

    EXPECT_NEAR(ReadLevel(*level, "Channel1").second, 0.3, 1e-6);
    EXPECT_NEAR(ReadLevel(*reduction, "Channel0").first, 0.5, 1e-6);
    EXPECT_NEAR(ReadLevel(*logarithmic, "Channel0").first, 1 - 12.0412 / 20, 1e-5);
    EXPECT_EQ(ReadLevel(*logarithmic, "Channel1"), std::pair(0.0, 1.0));
    EXPECT_EQ(ReadValue(*level), "-6.02");
    EXPECT_EQ(ReadValue(*reduction), "silence");

    hand.Click(GetControl<ZButton>(*level));
    hand.Click(GetControl<ZButton>(*reduction));
    EXPECT_EQ(ReadValue(*level), "silence");
    EXPECT_EQ(ReadValue(*reduction), "0.00");
}

TEST_F(Meters, ScalesReachAsFarAsTheBars) {
    auto& axis = GetControl<ZStaticAxis>(*panel);
    auto& bar = GetControl<ZBarMeter>(*level);
    const ZRect marks = axis.bounds.Moved(0, axis.originY),
                segments = bar.GetClientRect().Moved(0, bar.originY);
    EXPECT_EQ(marks.top, segments.top);
    EXPECT_EQ(marks.bottom, segments.bottom);
}

TEST_F(Meters, OnlyWhatLooksDifferentIsRepainted) {
    levels.AddPeak(0, 0.5, 512);
    panel->OnTimer();
    EXPECT_TRUE(PaintPending(*window));
    levels.AddPeak(0, 0.49999, 512);
    panel->OnTimer();
    EXPECT_FALSE(PaintPending(*window));
    levels.AddPeak(0, 0, 10000);
    panel->OnTimer();
    EXPECT_TRUE(PaintPending(*window));
}

TEST_F(Meters, WithMoreChannelsThanBarsAMenuChooses) {
    auto& bar = GetControl<ZBarMeter>(*level, "Channel7");
    EXPECT_FALSE(bar.visible);
    hand.Click(GetControl<ZBarMeter>(*level), Hand::Right);

    channels.count = 10;
    panel->OnTimer();
    ASSERT_TRUE(bar.IsShown());
    WhenDialogOpens([&](ZControl& dialog) {
        auto& menu = dynamic_cast<ZMenu&>(dialog);
        ASSERT_EQ(menu.GetItemCount(), 3);
        EXPECT_EQ(menu.GetItem(2)->GetText(), "Show channels 3 & 4 & 5 & 6 & 7 & 8 & 9 & 10");
        hand.Key(menu, ZKey::End);
        hand.Key(menu, ZKey::Enter);
    });
    hand.Click(bar, Hand::Right);
    EXPECT_EQ(channels.GetFirstShown(), 2);
}

TEST_F(MetersOnScreen, TheyAreFedOnlyWhileTheyCanBeSeen) {
    EXPECT_TRUE(Becomes([&] { return channels.isShown.Get(); }));
    levels.AddPeak(0, 0.1, 512);
    EXPECT_TRUE(Becomes([&] { return ReadValue(*level) == "-20.0"; }));
    window->HideWindow();
    EXPECT_TRUE(Becomes([&] { return !channels.isShown; }));
}
