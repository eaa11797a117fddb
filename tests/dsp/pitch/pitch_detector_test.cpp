#include "dsp/pitch/pitch_detector.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "tests/dsp/noise.h"
#include "tests/support/allocations.h"

namespace {

using Samples = std::vector<float>;

Samples MakeVoice(double frequency, int rate, double seconds, const std::vector<double>& partials,
                  double noiseLevel = 0) {
    Samples samples = MakeNoise(int(rate * seconds));
    for (size_t i = 0; i < samples.size(); ++i) {
        double sum = noiseLevel * samples[i];
        for (size_t partial = 0; partial < partials.size(); ++partial)
            sum += partials[partial] *
                   std::sin(2 * std::numbers::pi * frequency * double(partial + 1) * double(i) / rate);
        samples[i] = float(sum);
    }
    return samples;
}

void Feed(ZPitchDetectorFFT& detector, const Samples& samples) {
    const size_t before = AllocationCount();
    for (size_t done = 0; done < samples.size(); done += 500)
        detector.Feed(samples.data() + done, int(std::min<size_t>(500, samples.size() - done)));
    EXPECT_EQ(AllocationCount(), before);
}

double GetCents(double frequency, double reference) {
    return 1200 * std::log2(frequency / reference);
}

}  // namespace

TEST(PitchDetector, FindsTheFundamental) {
    const std::vector<double> sine = {0.5}, bright = {0.3, 0.15, 0.1, 0.075, 0.06, 0.05},
                              hollow = {0.3, 0, 0.1, 0, 0.06}, thin = {0.1, 0.3, 0.2, 0.1};
    for (int rate : {22050, 44100, 48000, 192000})
        for (double frequency = 61; frequency < 1900; frequency *= 1.37)
            for (const auto& partials : {sine, bright, hollow, thin}) {
                ZPitchDetectorFFT detector;
                detector.SetSampleRate(rate);
                Feed(detector, MakeVoice(frequency, rate, 0.5, partials, 0.005));
                EXPECT_NEAR(GetCents(detector.pitch, frequency), 0, 2)
                    << frequency << " Hz at " << rate << ", " << partials.size() << " partials";
            }
}

TEST(PitchDetector, FindsAFundamentalThatIsHardlyHeard) {
    ZPitchDetectorFFT detector;
    detector.SetSampleRate(44100);
    Feed(detector, MakeVoice(220, 44100, 0.5, {0.0008, 0.05, 0.3, 0.3}));
    EXPECT_NEAR(GetCents(detector.pitch, 220), 0, 2);
}

// Strings that fade away, 34 dB above hum near half their frequency. The one of 243 Hz is out of tune.
TEST(PitchDetector, IgnoresMainsHum) {
    const struct {
        double string, hum;
    } cases[] = {{246.94, 120}, {243, 120}, {123.47, 60}, {196, 100}, {98, 50}};
    for (const auto& [string, hum] : cases) {
        ZPitchDetectorFFT detector;
        detector.SetSampleRate(44100);
        Samples sound = MakeVoice(string, 44100, 0.5, {0.05, 0.02, 0.01});
        const Samples noise = MakeVoice(hum, 44100, 0.5, {0.001, 0.0005, 0.0005});
        for (size_t i = 0; i < sound.size(); ++i) sound[i] += noise[i];
        Feed(detector, sound);
        EXPECT_NEAR(GetCents(detector.pitch, string), 0, 10) << string << " Hz, hum at " << hum;
    }
}

TEST(PitchDetector, HoldsThePitchUntilAnotherOneIsHeard) {
    ZPitchDetectorFFT detector;
    const Samples silence(5000);
    Feed(detector, silence);  // not prepared yet
    detector.SetSampleRate(44100);
    EXPECT_EQ(detector.pitch, 0);
    Feed(detector, MakeVoice(440, 44100, 0.5, {0.5}));
    EXPECT_NEAR(detector.pitch, 440, 0.1);
    // The end of a tone may still move its pitch a little.
    Feed(detector, silence);
    const double pitch = detector.pitch;
    EXPECT_NEAR(pitch, 440, 1);

    Feed(detector, Samples(5000, NAN));
    EXPECT_EQ(detector.pitch, pitch);
    detector.maxFrequency = 500;
    Feed(detector, MakeVoice(600, 44100, 0.5, {0.5}));
    EXPECT_EQ(detector.pitch, pitch);
    Feed(detector, silence);
    detector.threshold = 0.1;
    Feed(detector, MakeVoice(300, 44100, 0.5, {0.1}));
    EXPECT_EQ(detector.pitch, pitch);
    Feed(detector, MakeVoice(300, 44100, 0.5, {0.3}));
    EXPECT_NEAR(detector.pitch, 300, 0.1);
}

TEST(PitchDetector, StabilizationDelaysANewPitch) {
    ZPitchDetectorFFT detector;
    detector.SetSampleRate(44100);
    detector.stabilizationTime = 0.5;
    detector.UpdateStabilityCount();
    Feed(detector, MakeVoice(220, 44100, 1, {0.5}));
    EXPECT_NEAR(detector.pitch, 220, 0.1);
    Feed(detector, MakeVoice(330, 44100, 0.45, {0.5}));
    EXPECT_NEAR(detector.pitch, 220, 0.1);
    Feed(detector, MakeVoice(330, 44100, 0.25, {0.5}));
    EXPECT_NEAR(detector.pitch, 330, 0.1);
}

// With much overlap, the phase of a bin advances only a little from one frame to the next.
TEST(PitchDetector, OverlapKeepsThePitch) {
    ZPitchDetectorFFT detector;
    detector.SetSampleRate(44100);
    for (double overlap : {0.7, 0.9, 0.995}) {
        const size_t before = AllocationCount();
        detector.overlap = overlap;
        detector.UpdateSettings();
        EXPECT_EQ(AllocationCount(), before);
        EXPECT_EQ(detector.pitch, 0);
        Feed(detector, MakeVoice(440, 44100, 0.2, {0.5, 0.2}));
        EXPECT_NEAR(GetCents(detector.pitch, 440), 0, 1) << overlap;
    }
}
