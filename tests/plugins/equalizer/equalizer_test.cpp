#include "plugins/equalizer/equalizer.h"

#include "tests/support/effect_fixture.h"

namespace {

constexpr int settingCount = ZEqualizerBandAutomation::SettingCount;
enum Setting { enable, frequency, gain, q, type, harmonics, semitones };

class Equalizer : public EffectFixture<ZEqualizerAudioEffectPlugin> {
public:
    using EffectFixture::EffectFixture;

    ZEqualizerBandAutomation& GetBands() {
        auto* adapter = std::get<ZAutomationAdapter*>(Get().info.specialParameters[0].object);
        return static_cast<ZEqualizerBandAutomation&>(*adapter);
    }
    // Texts as a user types them; bands count from 1.
    void SetBand(int band, Setting setting, const ZString& text) {
        const int index = (band - 1) * settingCount + setting;
        GetBands().SetParameter(index, GetBands().ParseParameterValueName(index, text).value(), 0);
    }
    ZString GetBand(int band, Setting setting) {
        return GetBands().GetParameterValueName((band - 1) * settingCount + setting);
    }
    double MeasureLevel(double hertz) {
        const Samples output = Process(MakeSine(hertz, 48000, 0.1));
        return 20 * std::log10(std::abs(MeasureTone(output, hertz)) / 0.1);
    }
};

Samples Filter(ZEqualizerProcessor& filters, Samples samples) {
    float* const channels[] = {samples.data()};
    filters.Process(channels, 1, int(samples.size()));
    return samples;
}

struct Host : ZAutomationHost {
    void SendAutomation(int index, double value) override { sent.push_back({index, value}); }
    void NeedUpdateEditor(ZAutomationAdapter&) override {}
    std::vector<std::pair<int, double>> sent;
};

}  // namespace

TEST(Equalizer, BandsShapeTheSpectrum) {
    Equalizer equalizer;
    equalizer.SetBand(1, enable, "1");
    equalizer.SetBand(1, frequency, "200 Hz");
    equalizer.SetBand(1, gain, "-6");
    equalizer.SetBand(4, frequency, "2000");
    equalizer.SetBand(4, gain, "12");
    equalizer.SetBand(4, q, "4");
    EXPECT_NEAR(equalizer.MeasureLevel(20), -6, 0.1);
    EXPECT_NEAR(equalizer.MeasureLevel(200), -3, 0.1);
    EXPECT_NEAR(equalizer.MeasureLevel(2000), 12, 0.1);
    EXPECT_NEAR(equalizer.MeasureLevel(15000), 0, 0.1);

    equalizer.Set("depth", 0.5);
    EXPECT_NEAR(equalizer.MeasureLevel(20), -3, 0.1);
    EXPECT_NEAR(equalizer.MeasureLevel(2000), 6, 0.1);
    equalizer.Set("gain", 3);
    EXPECT_NEAR(equalizer.MeasureLevel(15000), 3, 0.1);
    equalizer.Set("depth", 0);
    EXPECT_NEAR(equalizer.MeasureLevel(2000), 3, 0.01);
}

// Channels are filtered in pairs, and a single one by other code.
TEST(Equalizer, AllChannelsAreFilteredAlike) {
    Equalizer equalizer(3);
    for (int band = 1; band <= 5; ++band) {
        equalizer.SetBand(band, enable, "1");
        equalizer.SetBand(band, gain, band % 2 ? "6" : "-4");
        const Samples noise = MakeNoise(1000);
        Audio input(3, noise);
        for (float& sample : input[1]) sample *= -0.5f;
        const Audio output = equalizer.Process(input, 301);
        for (size_t i = 0; i < noise.size(); ++i) {
            ASSERT_NEAR(output[0][i], output[2][i], 1e-6);
            ASSERT_NEAR(output[1][i], -0.5 * output[2][i], 1e-6);
        }
    }
}

TEST(Equalizer, AFlatBandComesAndGoesUnheard) {
    Equalizer edited, untouched;
    for (Equalizer* equalizer : {&edited, &untouched}) {
        equalizer->SetBand(4, frequency, "200");
        equalizer->SetBand(4, gain, "12");
    }
    const Samples sine = MakeSine(200, 2400);
    for (const auto& [band, on] : {std::pair{1, "0"}, {2, "1"}, {1, "1"}, {2, "0"}, {1, "0"}}) {
        edited.SetBand(band, enable, on);
        const Samples output = edited.Process(sine), expected = untouched.Process(sine);
        for (size_t i = 0; i < sine.size(); ++i) ASSERT_NEAR(output[i], expected[i], 1e-5) << band << on << i;
    }
}

// One change may come before the last one has faded. What lies high above the tone would be a click.
TEST(Equalizer, BandsThatChangeInQuickSuccessionDoNotClick) {
    constexpr int blockSize = 160;
    const Samples tone = MakeSine(200, 48000);
    Equalizer equalizer;
    ClickMeter clicks;
    for (int block = 0; block < 300; ++block) {
        const int band = 1 + block % 3;
        equalizer.SetBand(band, frequency, "200");
        equalizer.SetBand(band, gain, "12");
        if (block >= 100 && block % 10 < 4) equalizer.SetBand(band, enable, block % 20 < 10 ? "1" : "0");
        equalizer.SetBand(4, gain, "12");
        equalizer.SetBand(4, frequency, block % 40 < 20 ? "3000" : "100");
        const auto begin = tone.begin() + block * blockSize;
        const float click = clicks.Play(equalizer.Process(Samples(begin, begin + blockSize)));
        if (block >= 30) ASSERT_LT(click, 1e-4) << block;
    }
}

// The state of the filters must not make a moved band louder: neither under a fast modulator, nor after a
// click in the editor, which may update the filters several times between two blocks.
TEST(Equalizer, BandsThatMoveGetNoLouder) {
    const Samples noise = MakeNoise(600 * 64);
    const auto playBand = [&](ZFilterType type, auto getWay) {
        ZEqualizerBase settings;
        auto& band = settings.bands[3];
        band.type = type;
        band.harmonicsDepth = -0.5;
        ZEqualizerProcessor filters;
        float loudest = 0;
        for (int block = 0; block < 600; ++block) {
            band.frequency = 1.5;
            filters.Update(settings, 48000, 1);
            band.frequency = 1.9 + 0.1 * getWay(block);
            band.gain = 6 + 6 * getWay(block);
            filters.Update(settings, 48000, 1);
            const auto begin = noise.begin() + block * 64;
            for (const float sample : Filter(filters, Samples(begin, begin + 64)))
                loudest = std::max(loudest, std::abs(sample));
        }
        return loudest;
    };
    for (int type = 0; type < ZEnum<ZFilterType>::Count; ++type) {
        const auto play = [&](auto getWay) { return playBand(ZFilterType(type), getWay); };
        const float steady = std::max(play([](int) { return 1; }), play([](int) { return -1; }));
        EXPECT_LT(play([](int block) { return std::sin(block); }), 1.5 * steady) << type;
        EXPECT_LT(play([](int block) { return block % 100 < 50 ? 1 : -1; }), 1.5 * steady) << type;
    }
}

TEST(Equalizer, HarmonicsRepeatABand) {
    ZEqualizerBase settings;
    auto& band = settings.bands[3];
    band.frequency = 2;
    band.gain = 12;
    band.bandwidth = 0;
    band.harmonicsDepth = 0.5;
    band.harmonicsMaxCount = 3;
    band.harmonics[1] = false;  // 400 Hz
    ZEqualizerProcessor filters;
    filters.Update(settings, 48000, 1);
    EXPECT_EQ(filters.GetSectionCount(), 3);
    Samples output(96000);
    for (const auto& [hertz, level] : {std::pair{100, 12.0}, {200, 6.0}, {400, 0.0}, {800, 1.5}}) {
        filters.Reset();
        output = Filter(filters, MakeSine(hertz, 96000, 0.1));
        EXPECT_NEAR(20 * std::log10(std::abs(MeasureTone(output, hertz)) / 0.1), level, 0.1) << hertz;
    }

    band.harmonicsMaxCount = 10;
    band.harmonicsDepth = 1;
    band.harmonicsSemitones = 48;
    filters.Update(settings, 48000, 1);
    EXPECT_EQ(filters.GetSectionCount(), 2)
        << "100 and 1600 Hz, since 25.6 kHz is beyond the spectrum, less the 2nd";

    band.harmonicsSemitones = 1;
    band.harmonics.fill(true);
    settings.bands.fill(band);
    filters.Update(settings, 48000, 1);
    EXPECT_EQ(filters.GetSectionCount(), 66) << "all that there can be";
}

// Without a limit, the gains of harmonics, repeated filters and sharp corners would add up.
TEST(Equalizer, ABandLiftsNoFurtherThanItsGraph) {
    using enum ZFilterType;
    struct Case {
        ZFilterType type;
        double gain, q, harmonics, semitones;
        int order;
        double highest;
    };
    const Case cases[] = {
        {LowShelf, 6, 0.7071, 0.5, 12, 0, 11.8},  // not limited
        {LowShelf, 6, 0.7071, 1, 12, 0, 24},     {HighShelf, 24, 0.7071, 0.9, 1, 0, 24},
        {Peak, 12, 0.05, 1, 1, 0, 24},           {LowShelf, 24, 20, 0, 12, 0, 26},
        {HighPass, 0, 20, 0, 12, 0, 26},         {HighPass, 0, 20, 0, 12, 9, 26},
        {LowPass, 0, 2, 0, 12, 2, 18.9},  // not limited
        {LowPass, 0, 2, 0, 12, 9, 25.3},
    };
    for (const Case& test : cases) {
        ZEqualizerBase settings;
        auto& band = settings.bands[3];
        band.type = test.type;
        band.frequency = 2.5;
        band.gain = test.gain;
        band.bandwidth = ZEqualizerBase::GetBandwidth(test.q);
        band.harmonicsDepth = test.harmonics;
        band.harmonicsSemitones = test.semitones;
        band.order = test.order;
        ZEqualizerProcessor filters;
        filters.Update(settings, 48000, 1);
        double highest = 0;
        for (double hertz = 10; hertz < 24000; hertz *= 1.01)
            highest = std::max(highest, filters.GetResponse().GetLevel(hertz));
        EXPECT_NEAR(highest, test.highest, 1) << int(test.type) << " " << test.q << " " << test.harmonics;
    }
}

// Listening to a band plays only what it changes, and listening to a region only that region.
TEST(Equalizer, AutoListen) {
    ZEqualizerBase settings;
    settings.highPassFrequency = 3.5;
    auto& band = settings.bands[3];
    band.frequency = 3;
    ZEqualizerProcessor filters;
    const auto measure = [&](double hertz) {
        filters.Update(settings, 48000, 1);
        Samples output(48000);
        output = Filter(filters, MakeSine(hertz, 48000));
        return std::abs(MeasureTone(output, hertz)) / 0.5;
    };
    settings.autoListen = {.enabled = true, .band = 3};
    band.type = ZFilterType::Notch;
    EXPECT_NEAR(measure(1000), 1, 0.001);
    EXPECT_NEAR(measure(50), 0, 0.1);
    band.type = ZFilterType::Peak;
    band.gain = 6.0206;
    EXPECT_NEAR(measure(1000), 2, 0.001);
    EXPECT_NEAR(measure(50), 0, 0.2);
    band.type = ZFilterType::LowPass;
    EXPECT_NEAR(measure(50), 1, 0.001);
    EXPECT_NEAR(measure(8000), 0, 0.02);
    settings.autoListen = {.regionActive = true, .regionFrequency = 4000, .regionWidth = 0};
    EXPECT_NEAR(measure(4000), 1, 0.001);
    EXPECT_NEAR(measure(2000), 0, 0.04);
}

// The state that a low band has from the whole sound would boom for long in its solo.
TEST(Equalizer, SoloBeginsQuietly) {
    ZEqualizerBase settings;
    settings.bands[3].frequency = 1.5;
    ZEqualizerProcessor filters;
    const Samples noise = MakeNoise(4000);
    for (const bool solo : {false, true, false}) {
        settings.autoListen = {.enabled = solo, .band = 3};
        filters.Update(settings, 48000, 1);
        Samples output(4000);
        output = Filter(filters, noise);
        for (const float sample : output) ASSERT_LT(std::abs(sample), 1);
    }
}

TEST(Equalizer, Saturation) {
    Equalizer equalizer;
    equalizer.SetAtOnce("SoftSaturation", 1);
    const Samples output = equalizer.Process(Samples{0.5f, 2, -0.5f});
    EXPECT_NEAR(output[0], 0.7414, 0.0001);
    EXPECT_NEAR(output[1], 1.8, 0.0001);
    EXPECT_NEAR(output[2], -0.6728, 0.0001);
}

TEST(Equalizer, AnyBlocksWithoutAllocation) {
    Equalizer equalizer(8);
    Audio input(8, MakeNoise(4000));
    const auto play = [&](int blockSize, bool inPlace) {
        equalizer.Prepare(8, 48000);
        equalizer.SetBand(2, type, "High-pass (12 dB/oct)");
        equalizer.SetBand(2, enable, "On");
        return equalizer.Process(input, blockSize, inPlace);
    };
    const Audio expected = play(4000, false);
    EXPECT_EQ(play(1, false), expected);
    EXPECT_EQ(play(37, true), expected);
    EXPECT_EQ(equalizer.allocations, 0u);
    const float* nothing[8] = {};
    equalizer.Send(ZPluginMessage::Process,
                   {intptr_t(&equalizer.time), intptr_t(nothing), intptr_t(nothing), 0});
}

TEST(Equalizer, BandsAsHostParameters) {
    Equalizer equalizer;
    ZEqualizerBandAutomation& bands = equalizer.GetBands();
    EXPECT_EQ(bands.count, 42);
    EXPECT_EQ(bands.GetParameterName(23), "Gain 4");
    EXPECT_EQ(bands.GetParameterID(23), "Gain 4");
    EXPECT_EQ(bands.GetParameterSection(23), "Equalizer band 4");
    struct Case {
        Setting setting;
        double position;
        const char* text;
    };
    const Case cases[] = {
        {enable, 1, "On"},
        {enable, 0, "Off"},
        {frequency, (3 - 1.3010299956639813) / 3, "1000 Hz"},
        {gain, 0.75, "+12.00 dB"},
        {q, 0, "20.000000"},
        {q, 1, "0.050000"},
        {type, 0, "Peak"},
        {type, 0.5, "High-pass (12 dB/oct)"},
        {type, 0.625, "Low-pass (6 dB/oct)"},
        {harmonics, 0.75, "50.0%"},
        {semitones, 11 / 47.0, "12.00"},
    };
    for (const auto& [setting, position, text] : cases) {
        EXPECT_EQ(bands.GetParameterValueNameFrom01(setting, position), text);
        EXPECT_NEAR(bands.ParseParameterValueName(setting, text).value(), position, 1e-9) << text;
        EXPECT_FALSE(bands.ParseParameterValueName(setting, "abc")) << text;
        bands.SetParameter(setting, position, 0);
        EXPECT_NEAR(bands.GetParameter(setting), position, 1e-9) << text;
    }
    EXPECT_EQ(bands.ParseParameterValueName(q, "100"), 0);
    EXPECT_FALSE(bands.ParseParameterValueName(frequency, "0"));
    bands.SetParameter(type, 0.5625, 0);
    EXPECT_EQ(bands.GetParameter(type), 5 / 8.0) << "halves go up";
    bands.SetParameter(q, std::nan(""), 0);
    bands.SetParameter(q, 7, 0);
    EXPECT_EQ(bands.GetParameter(q), 1);
}

TEST(Equalizer, TellsTheHostOnlyWhatItDoesNotKnow) {
    Equalizer equalizer;
    Host host;
    ZEqualizerBase settings;
    ZEqualizerBandAutomation bands(equalizer.Get(), settings);
    bands.plugin = &host;
    bands.firstIndex = 3;
    bands.SetParameter(9, 0.25, 0);
    settings.bands[1].frequency = 3;
    bands.SendChangedBandAutomation(1);
    bands.SendChangedBandAutomation(1);
    ASSERT_EQ(host.sent.size(), 1u);
    EXPECT_EQ(host.sent[0], std::pair(3 + 8, bands.GetParameter(8)));
}

TEST(Equalizer, KeepsItsState) {
    Equalizer equalizer;
    ZXMLItem fresh("settings");
    equalizer.Store(fresh);
    EXPECT_EQ(fresh.FindSubItem("Graph")->GetSubItem(3)->GetAttributes().Count(), 4)
        << "what a band leaves out would change in saved projects";
    equalizer.ChangeAllParameters();
    for (int i = 0; i < equalizer.GetBands().count; ++i)
        equalizer.GetBands().SetParameter(i, i % 7 == 0 ? i % 2 : 0.3 + 0.01 * i, 0);
    equalizer.ExpectStateSurvives();
}

TEST(Equalizer, KeepsWhatIsNoHostParameter) {
    ZEqualizerBase settings;
    settings.highPassFrequency = 2;
    settings.highPassType = ZHighPassType::HP48;
    settings.lowPassFrequency = 4;
    settings.lowPassType = ZLowPassType::LP6;
    settings.autoListen.enabled = true;
    auto& band = settings.bands[2];
    band.order = 3;
    band.left = false;
    band.harmonicsMaxCount = 4;
    band.harmonics[5] = false;
    ZAreaSettings areas;
    areas.items.Add({.name = "Voice", .minimum = 2.5, .maximum = 3.5, .color = {1, 2, 3}, .row = 2});
    areas.items.Add({});
    areas.fromTop = true;
    settings.areas.Set(areas);

    ZXMLItem state("settings");
    settings.Store(ZStoreContext::Saving(state));
    ZEqualizerBase loaded;
    loaded.Store(ZStoreContext::Loading(state));
    EXPECT_EQ(loaded.highPassFrequency, 2);
    EXPECT_EQ(loaded.highPassType, ZHighPassType::HP48);
    EXPECT_EQ(loaded.lowPassFrequency, 4);
    EXPECT_EQ(loaded.lowPassType, ZLowPassType::LP6);
    EXPECT_TRUE(loaded.autoListen.enabled);
    EXPECT_EQ(loaded.bands[2].order, 3);
    EXPECT_FALSE(loaded.bands[2].left);
    EXPECT_EQ(loaded.bands[2].harmonicsMaxCount, 4);
    EXPECT_EQ(loaded.bands[2].harmonics, band.harmonics);
    areas = loaded.areas.Get();
    ASSERT_EQ(areas.items.Count(), 2);
    const ZAreaSettings::Item& area = areas.items[0];
    EXPECT_EQ(area.name, "Voice");
    EXPECT_EQ(area.minimum, 2.5);
    EXPECT_EQ(area.maximum, 3.5);
    EXPECT_EQ(area.color, ZColor(1, 2, 3));
    EXPECT_EQ(area.row, 2);
    EXPECT_TRUE(areas.fromTop);

    // The high-pass and the low-pass let 100 Hz to 10 kHz through.
    ZEqualizerProcessor filters;
    filters.Update(loaded, 48000, 0);
    Samples output(48000);
    output = Filter(filters, MakeSine(50, 48000));
    EXPECT_NEAR(20 * std::log10(std::abs(MeasureTone(output, 50)) / 0.5), -48.2, 0.5);
}

TEST(Equalizer, StatesOfFormerVersions) {
    Equalizer equalizer;
    equalizer.Load({{"parameterhighfreq", "3.5"},
                    {"parameterhighgain", "3"},
                    {"parameterlowshelf", "1"},
                    {"parameterlowgain", "20"},
                    {"parametermiddleq", "4"}});
    EXPECT_EQ(equalizer.GetBand(6, frequency), "3162 Hz");
    EXPECT_EQ(equalizer.GetBand(6, gain), "+6.00 dB");
    EXPECT_EQ(equalizer.GetBand(6, type), "Peak");
    EXPECT_EQ(equalizer.GetBand(1, type), "Low-shelf");
    EXPECT_EQ(equalizer.GetBand(1, gain), "+24.00 dB") << "twice as much is too much";
    EXPECT_EQ(equalizer.GetBand(4, q), "4.000000");
    EXPECT_EQ(equalizer.GetBand(4, frequency), "1036 Hz") << "the factory frequency";
    for (const int band : {1, 4, 6}) EXPECT_EQ(equalizer.GetBand(band, enable), "On");
    for (const int band : {2, 3, 5}) EXPECT_EQ(equalizer.GetBand(band, enable), "Off");
}

TEST(Equalizer, StatesAreBroughtIntoRange) {
    ZXMLItem state("settings");
    ZXMLItem& graph = *state.AddSubItem("Graph");
    for (int i = 0; i < 9; ++i) {
        ZXMLItem& point = *graph.AddSubItem("point");
        point.SetAttribute("x", i == 0 ? "1e999" : "3");
        point.SetAttribute("y", "1e30");
        point.SetAttribute("type", "lowpass");
        point.SetAttribute("Order", "1000000");
        point.SetAttribute("Harmonics.MaxCount", "1000000");
        point.SetAttribute("Harmonics.Semitones", "-1e9");
    }
    Equalizer equalizer;
    equalizer.Load(state);
    EXPECT_EQ(equalizer.GetBand(1, frequency), "53.7 Hz");
    EXPECT_EQ(equalizer.GetBand(2, type), "Low-pass (120 dB/oct)");
    EXPECT_EQ(equalizer.GetBand(2, gain), "+24.00 dB");
    EXPECT_EQ(equalizer.GetBand(2, q), "0.050000") << "a band without it is as wide as can be";
    EXPECT_EQ(equalizer.GetBand(2, semitones), "1.00");
    EXPECT_EQ(equalizer.Send(ZPluginMessage::GetTailSize), 61 * 1024);
    for (const float sample : equalizer.Process(MakeNoise(48000))) ASSERT_LT(std::abs(sample), 10);

    equalizer.Prepare(2, 8000);
    equalizer.SetBand(3, frequency, "20000");
    for (const float sample : equalizer.Process(MakeNoise(8000))) ASSERT_LT(std::abs(sample), 10);
}
