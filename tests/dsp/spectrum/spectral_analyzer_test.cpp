#include "dsp/spectrum/spectral_analyzer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <limits>
#include <numbers>
#include <thread>
#include <vector>

#include "tests/support/allocations.h"
#include "tests/support/print.h"

namespace {

struct SpectralAnalyzer : testing::Test {
    SpectralAnalyzer() {
        analyzer.lock = &lock;
        analyzer.shown = true;
        settings.averageLength = 0;
    }

    void Apply(double rate = 44100) {
        sampleRate = rate;
        analyzer.ApplySettings(rate, true);
    }

    // Plays a sine of the amplitude 1 on each channel, in blocks that do not fit the transforms.
    void Play(double left, double right = 0, double seconds = 1.5, int blockSize = 441) {
        const int end = time + static_cast<int>(seconds * sampleRate);
        std::vector<float> samples[2];
        const float* pointers[2];
        for (; time < end; time += blockSize) {
            for (int channel = 0; channel < 2; ++channel) {
                samples[channel].resize(blockSize);
                const double step = 2 * std::numbers::pi * (channel ? right : left) / sampleRate;
                for (int i = 0; i < blockSize; ++i)
                    samples[channel][i] = static_cast<float>(std::sin(step * (time + i)));
                pointers[channel] = samples[channel].data();
            }
            ZLockGuard guard(lock);
            analyzer.Process(pointers, blockSize, right ? 2 : 1);
        }
    }

    // The loudest point near a frequency.
    double GetLevel(double frequency, int channel = 0,
                    ZBlockProcessor::Kind processor = ZBlockProcessor::Average) {
        ZSpectrum spectrum;
        analyzer.GetSpectrum(channel, processor, settings.deharmonize, spectrum);
        double level = 0;
        for (int i = 0; i < ZSpectrum::PointCount; ++i) {
            if (std::abs(std::log(ZSpectrum::GetFrequency(i) / frequency)) < 0.1)
                level = std::max<double>(level, spectrum[i]);
        }
        return level;
    }

    ZLock lock;
    ZSpectralAnalyzer analyzer;
    ZSpectralAnalyzerSettings& settings = analyzer.settings;
    double sampleRate = 0;
    int time = 0;
};

// The level that a sine of the amplitude 1 shows: 0.5, less the loss between two bins.
constexpr double sine = 0.43;
constexpr double tolerance = 0.09;
constexpr double quiet = 1e-4;

}  // namespace

TEST_F(SpectralAnalyzer, ShowsASineWhereItIs) {
    for (double rate : {32000.0, 44100.0, 96000.0, 192000.0, 400000.0}) {
        Apply(rate);
        analyzer.ResetAll();
        Play(2000);
        EXPECT_NEAR(GetLevel(2000), sine, tolerance) << rate;
        for (double frequency : {200.0, 1000.0, 4000.0, 18000.0})
            EXPECT_LT(GetLevel(frequency), quiet) << rate << " " << frequency;
    }
}

// A frequency that falls exactly on a bin loses nothing.
TEST_F(SpectralAnalyzer, ShowsHalfTheAmplitude) {
    Apply();
    Play(44100.0 / 4096 * 200);
    EXPECT_NEAR(GetLevel(44100.0 / 4096 * 200), 0.5, 0.001);
}

TEST_F(SpectralAnalyzer, HighSampleRatesMirrorNothing) {
    Apply(400000);
    for (int blockSize : {1, 333}) {
        analyzer.ResetAll();
        Play(97000, 0, 0.5, blockSize);  // its alias would be at 3 kHz
        EXPECT_LT(GetLevel(3000), 0.003);
        Play(3000, 0, 0.5, blockSize);
        EXPECT_NEAR(GetLevel(3000), sine, tolerance);
    }
}

TEST_F(SpectralAnalyzer, SuperResolutionMirrorsNothing) {
    settings.superResolution = true;
    Apply();
    Play(5562, 0, 3);
    EXPECT_NEAR(GetLevel(5562), sine, tolerance);
    EXPECT_LT(GetLevel(50), quiet);
    EXPECT_LT(GetLevel(500), quiet);
    for (double frequency : {50.0, 150.0, 700.0, 2000.0, 10000.0}) {
        Play(frequency, 0, 3);
        EXPECT_NEAR(GetLevel(frequency), sine, tolerance) << frequency;
    }
    // Far finer than the 21 Hz between two bins of the short transform.
    Play(60, 0, 3);
    EXPECT_LT(GetLevel(40), 0.01);
}

TEST_F(SpectralAnalyzer, HearsTheChosenChannels) {
    using enum ZSpectralAnalyzerChannelMode;
    struct {
        ZSpectralAnalyzerChannelMode mode;
        double left, right, second;
    } cases[] = {
        {Left, 0.46, 0, 0}, {Right, 0, 0.46, 0}, {Mix, 0.23, 0.23, 0}, {LeftAndRight, 0.46, 0, 0.46}};
    for (const auto& test : cases) {
        settings.channelMode = test.mode;
        Apply();
        analyzer.ResetAll();
        Play(500, 3000);
        EXPECT_NEAR(GetLevel(500), test.left, tolerance);
        EXPECT_NEAR(GetLevel(3000), test.right, tolerance);
        EXPECT_NEAR(GetLevel(3000, 1), test.second, tolerance);
    }
    Play(500);  // one channel only
    EXPECT_NEAR(GetLevel(500), sine, tolerance);
}

TEST_F(SpectralAnalyzer, RestsWhileNobodyLooks) {
    Apply();
    ZSpectralAnalyzer& subject = analyzer;
    const auto expectRest = [&](auto& field, bool resting) {
        field = resting;
        subject.ResetAll();
        Play(1000);
        EXPECT_LT(GetLevel(1000), quiet);
        field = !resting;
    };
    expectRest(subject.shown, false);
    expectRest(settings.freeze, true);
    settings.enabled = false;
    Apply();
    Play(1000);
    EXPECT_LT(GetLevel(1000), quiet);
    settings.sonogramEnabled = true;
    Apply();
    Play(1000);
    EXPECT_GT(GetLevel(1000), 0.4);
}

TEST_F(SpectralAnalyzer, KeepsItsSpectraWhileItIsOff) {
    settings.processorEnabled[ZBlockProcessor::MaximumInfinite] = true;
    Apply();
    Play(1000);
    for (const bool on : {false, true}) {
        settings.enabled = on;
        Apply();
        EXPECT_NEAR(GetLevel(1000, 0, ZBlockProcessor::MaximumInfinite), sine, tolerance);
        if (!on) Play(3000);
        EXPECT_LT(GetLevel(3000, 0, ZBlockProcessor::MaximumInfinite), quiet);
    }
}

TEST_F(SpectralAnalyzer, RecoversFromBrokenSamples) {
    settings.averageLength = 0.1;
    Apply();
    float broken[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e38f,
                      -1e38f};
    const float* channels[] = {broken};
    analyzer.Process(channels, 4, 1);
    Play(1000);
    EXPECT_NEAR(GetLevel(1000), sine, tolerance);
}

TEST_F(SpectralAnalyzer, KeepsWhatFitsNewSettings) {
    settings.processorEnabled[ZBlockProcessor::MaximumInfinite] = true;
    Apply();
    Play(1000);
    settings.overlap = 8;
    settings.averageLength = 0.5;
    settings.windowType = ZSignalWindowType::Blackman;
    Apply();
    EXPECT_GT(GetLevel(1000, 0, ZBlockProcessor::MaximumInfinite), 0.4);
    analyzer.FeedSilence(44100);
    EXPECT_GT(GetLevel(1000, 0, ZBlockProcessor::MaximumInfinite), 0.4);
    EXPECT_LT(GetLevel(1000), quiet);
    analyzer.ResetAll();
    EXPECT_LT(GetLevel(1000, 0, ZBlockProcessor::MaximumInfinite), quiet);

    Play(1000);
    settings.fftSize = ZSpectralAnalyzerFFTSize::Size16384;
    Apply();
    EXPECT_LT(GetLevel(1000, 0, ZBlockProcessor::MaximumInfinite), quiet);
}

TEST_F(SpectralAnalyzer, HeldPeaksDoNotMoveWithTheSampleRate) {
    settings.processorEnabled[ZBlockProcessor::MaximumInfinite] = true;
    for (const double rate : {48000.0, 96000.0}) {
        Apply(rate);
        Play(1000);
    }
    EXPECT_LT(GetLevel(2000, 0, ZBlockProcessor::MaximumInfinite), quiet);
}

TEST_F(SpectralAnalyzer, WindowTypeReachesTheAnalysis) {
    for (const auto& [type, leakage] :
         {std::pair(ZSignalWindowType::Rectangular, 1e-3), {ZSignalWindowType::Kaiser, 1e-7}}) {
        settings.windowType = type;
        analyzer.ApplySettings(44100, false);
        sampleRate = 44100;
        analyzer.ResetAll();
        Play(1005);
        const double level = GetLevel(3000);
        EXPECT_LT(level, leakage * 10);
        EXPECT_GT(level, leakage / 1000);
        EXPECT_EQ(level > 1e-5, type == ZSignalWindowType::Rectangular);
    }
}

TEST_F(SpectralAnalyzer, WeakensOvertones) {
    Apply();
    Play(1000, 2000);  // the analyzer mixes both channels
    EXPECT_NEAR(GetLevel(2000), sine / 2, tolerance);
    settings.deharmonize = 0.5;
    EXPECT_NEAR(GetLevel(1000), sine / 2, tolerance);
    EXPECT_LT(GetLevel(2000), 0.01);
}

TEST_F(SpectralAnalyzer, TakesThePrefilterOffTheSpectrum) {
    ZSpectrum spectrum;
    const auto apply = [&] {
        analyzer.ApplySettings(44100, false);
        spectrum.fill(1);
        analyzer.ApplyPrefilter(spectrum);
    };
    apply();
    EXPECT_EQ(spectrum[0], 1);
    for (ZEnvelope::Point& point : settings.prefilter.points) point.y = -20;
    apply();
    EXPECT_NEAR(spectrum[0], 10, 1e-4);
    settings.prefilterDepth = 0.5;
    apply();
    EXPECT_NEAR(spectrum[1023], std::sqrt(10), 1e-4);
}

TEST_F(SpectralAnalyzer, TellsOfEverySpectrumAndAllocatesNothing) {
    struct Counter : ZSpectralAnalyzer::Listener {
        void OnBlock(ZSpectralAnalyzer& analyzer) override {
            ++count;
            analyzer.GetSpectrum(0, ZBlockProcessor::Average, 0, spectrum);
        }
        int count = 0;
        ZSpectrum spectrum;
    } counter;
    settings.superResolution = true;
    Apply(192000);
    analyzer.AddListener(counter);
    const std::vector<float> samples(20480);
    const float* channels[] = {samples.data(), samples.data()};
    const size_t before = AllocationCount();
    analyzer.Process(channels, 20480, 2);
    EXPECT_EQ(AllocationCount(), before);
    // 10240 samples at 96 kHz: one transform after 2048, then one every 512.
    EXPECT_EQ(counter.count, 17);

    // An overlap that does not divide the size: 816 of 1024 samples stay.
    settings.superResolution = false;
    settings.fftSize = ZSpectralAnalyzerFFTSize::Size1024;
    settings.overlap = 5;
    Apply();
    counter.count = 0;
    analyzer.Process(channels, 20480, 2);
    EXPECT_EQ(counter.count, 1 + (20480 - 1024) / (1024 - 816));
}

TEST_F(SpectralAnalyzer, AnalyzesFurtherChannelsForTheirOwnListeners) {
    struct Counter : ZSpectralAnalyzer::Listener {
        void OnBlock(ZSpectralAnalyzer&) override { ++count; }
        int count = 0;
    } first, second, ofMain;
    Apply();
    const int withAll = analyzer.AddChannel(), withOne = analyzer.AddChannel(ZBlockProcessor::Maximum);
    analyzer.ApplySettings(44100, false);
    analyzer.AddListener(first, withOne);
    analyzer.AddListener(second, withOne);
    analyzer.AddListener(ofMain);

    std::vector<float> tone(44100);
    for (int i = 0; i < 44100; ++i) tone[i] = float(std::sin(2 * std::numbers::pi * 2000 * i / 44100));
    for (const int channel : {withAll, withOne, withOne + 1})
        analyzer.ProcessChannel(channel, tone.data(), 44100);
    EXPECT_NEAR(GetLevel(2000, withAll, ZBlockProcessor::MaximumInfinite), sine, tolerance);
    EXPECT_NEAR(GetLevel(2000, withOne, ZBlockProcessor::Maximum), sine, tolerance);
    EXPECT_EQ(GetLevel(2000, withOne), 0);
    EXPECT_LT(GetLevel(2000), quiet);
    EXPECT_GT(first.count, 0);
    EXPECT_EQ(second.count, first.count);
    EXPECT_EQ(ofMain.count, 0);

    analyzer.RemoveListener(first);
    analyzer.FeedSilence(44100);
    EXPECT_GT(second.count, first.count);
    EXPECT_LT(GetLevel(2000, withAll), quiet);
    analyzer.ResetAll();
    EXPECT_LT(GetLevel(2000, withAll, ZBlockProcessor::MaximumInfinite), quiet);
}

TEST_F(SpectralAnalyzer, SettingsChangeWhileItRuns) {
    Apply();
    std::atomic<bool> playing = true;
    std::thread audio([&] {
        while (playing) Play(1000, 0, 0.01);
    });
    for (int i = 0; i < 40; ++i) {
        {
            ZLockGuard guard(lock);
            settings.fftSize = static_cast<ZSpectralAnalyzerFFTSize>(i % 5);
            settings.superResolution = i % 3 == 0;
        }
        settings.freeze = i % 7 == 0;
        analyzer.ApplySettings(44100, true);
        GetLevel(1000);
        analyzer.ResetAll();
    }
    playing = false;
    audio.join();
    settings.freeze = false;
    Play(1000);
    EXPECT_NEAR(GetLevel(1000), sine, tolerance);
}

TEST_F(SpectralAnalyzer, IgnoresImpossibleSampleRates) {
    for (double rate : {0.0, -1.0, std::numeric_limits<double>::quiet_NaN()}) {
        Apply(rate);
        EXPECT_EQ(GetLevel(1000), 0);
    }
}

TEST(SpectralAnalyzerSettings, AreRestored) {
    ZSpectralAnalyzer saved;
    ZXMLItem item;
    saved.StoreSettings(ZStoreContext::Saving(item));
    ZList<ZString> names;
    for (const ZAttribute& attribute : item.GetAttributes()) names.Add(attribute.name);
    EXPECT_EQ(names, (ZList<ZString>{"AnalyzerChannelMode", "Enabled", "FFTSize", "Overlap", "Pre",
                                     "UseSideChain", "WindowType"}));
    EXPECT_FALSE(item.FindSubItem("Comparison"));

    saved.settings.slope = 1.5;
    saved.settings.smoothness = 0.1;
    saved.settings.comparisonEnable = true;
    saved.settings.comparisonSpectrum[1023] = 0.125f;
    saved.settings.processors[2].color = {1, 2, 3};
    saved.settings.sonogramColors.colors[4] = {4, 5, 6, 7};
    saved.settings.prefilter.points[0].y = -3;
    saved.StoreSettings(ZStoreContext::Saving(item));
    ZSpectralAnalyzer loaded;
    loaded.StoreSettings(ZStoreContext::Loading(item));
    EXPECT_EQ(loaded.settings.slope, 1.5);
    EXPECT_EQ(loaded.settings.overlap, 4);
    EXPECT_EQ(loaded.settings.comparisonSpectrum, saved.settings.comparisonSpectrum);
    EXPECT_EQ(loaded.settings.processors[2].color, ZColor(1, 2, 3));
    EXPECT_EQ(loaded.settings.sonogramColors.colors[4], ZColor(4, 5, 6, 7));
    EXPECT_EQ(loaded.settings.prefilter.points[0].y, -3);
}

TEST(SpectralAnalyzerSettings, LoadsWhatIsMissingOrWrong) {
    ZSpectralAnalyzerSettings settings;
    settings.enabled = false;
    settings.slope = 7;
    ZXMLItem empty;
    settings.Store(ZStoreContext::Loading(empty));
    EXPECT_FALSE(settings.enabled);
    EXPECT_EQ(settings.slope, 3);
    EXPECT_EQ(settings.overlap, 2);
    EXPECT_EQ(settings.windowType, ZSignalWindowType::Hann);
    EXPECT_EQ(settings.prefilter.points.Count(), 2);
    EXPECT_EQ(settings.sonogramAlpha, 0.5);

    ZXMLItem wrong;
    for (const char* name : {"Overlap", "ResolutiondB"}) wrong.SetAttribute(name, "0");
    wrong.SetAttribute("AverageLength", "1e9");
    wrong.SetAttribute("AnalyzerChannelMode", "Stereo");
    wrong.SetAttribute("WindowType", "");
    wrong.SetAttribute("ShowComparison", "1");
    wrong.AddSubItem("Comparison")->SetText("0011");
    settings.comparisonSpectrum.fill(1);
    settings.Store(ZStoreContext::Loading(wrong));
    EXPECT_EQ(settings.overlap, 1);
    EXPECT_EQ(settings.resolutiondB, -30);
    EXPECT_EQ(settings.averageLength, 5);
    EXPECT_EQ(settings.channelMode, ZSpectralAnalyzerChannelMode::Mix);
    EXPECT_EQ(settings.windowType, ZSignalWindowType::Hann);
    EXPECT_TRUE(settings.comparisonEnable);
    EXPECT_EQ(settings.comparisonSpectrum, ZSpectrum{});
}

TEST(SpectralAnalyzerSettings, OutlastADamagedComparison) {
    for (const auto& [stored, overlap] : {std::pair{0, 1}, {100000, 16}}) {
        const ZStoreContext state;
        state.GetItem().SetIntAttribute("Overlap", stored);
        state.GetItem().SetIntAttribute("Smoothness", 1);
        state.GetItem().SetIntAttribute("ComparisonEnable", 1);
        state.GetItem().AddSubItem("Comparison")->SetText("zz");
        ZSpectralAnalyzerSettings settings;
        settings.comparisonSpectrum.fill(1);
        settings.Store(state);
        EXPECT_EQ(settings.overlap, overlap);
        EXPECT_EQ(settings.smoothness, 0.2);
        EXPECT_EQ(settings.comparisonSpectrum, ZSpectrum{});
    }
}

TEST(ValueToColor, RunsThroughItsColors) {
    ZValueToColor<5> map;
    map.colors = {ZColor(0, 0, 0, 0), {255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {255, 255, 255}};
    struct {
        double value;
        ZColor color;
    } cases[] = {{-1, {0, 0, 0, 0}},
                 {std::numeric_limits<double>::quiet_NaN(), {0, 0, 0, 0}},
                 {0.1, {126, 0, 0, 126}},
                 {0.9, {254, 254, 254, 254}},
                 {std::numeric_limits<double>::infinity(), {254, 254, 254, 254}}};
    for (const auto& test : cases) EXPECT_EQ(map.GetColor(test.value), test.color) << test.value;
}
