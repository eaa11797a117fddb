#include "plugins/modulation/ring_modulator/ring_modulator.h"

#include "tests/support/effect_fixture.h"

namespace {

using RingModulator = EffectFixture<ZRingModulatorAudioEffectPlugin>;

}  // namespace

// Both run at 1000 Hz, so that the difference of their phases can be heard.
TEST(RingModulator, AnOscillatorThatIsSwitchedOnJoinsTheOther) {
    const auto play = [](bool isOnFromTheStart) {
        RingModulator modulator;
        modulator.SetAtOnce("enable1", isOnFromTheStart);
        modulator.Process(Samples(700, 0.5f));
        modulator.Set("enable1", 1);
        return modulator.Process(Samples(4800, 0.5f));
    };
    const Samples expected = play(true), sound = play(false);
    // Once the second oscillator has faded in.
    for (int i = 2400; i < 4800; ++i) ASSERT_NEAR(sound[i], expected[i], 1e-6) << i;
}

// The second oscillator runs at 1500 Hz.
TEST(RingModulator, MultipliesByItsOscillators) {
    struct Case {
        bool modulate, enable0, enable1;
        double depth0, depth1;
        double (*gain)(double first, double second);
    };
    const Case cases[] = {
        {false, true, false, 1, 1, [](double first, double) { return first; }},
        {true, true, false, 0.5, 1, [](double first, double) { return 0.5 + 0.5 * first; }},
        {false, true, true, 1, 1, [](double first, double second) { return first * second; }},
        {true, true, true, 1, 1, [](double first, double second) { return first + second; }},
        {true, true, true, 1, 0, [](double first, double second) { return 0.5 + 0.5 * (first + second); }},
        {false, false, false, 1, 1, [](double, double) { return 1.0; }},
    };
    for (const Case& test : cases) {
        RingModulator modulator;
        modulator.SetAtOnce("modulate", test.modulate);
        modulator.SetAtOnce("enable0", test.enable0);
        modulator.SetAtOnce("enable1", test.enable1);
        modulator.SetAtOnce("depth0", test.depth0);
        modulator.SetAtOnce("depth1", test.depth1);
        modulator.SetAtOnce("frequency1", std::log10(1500));
        modulator.SetAtOnce("phase1", 0.25);
        const Audio output = modulator.Process(Audio(2, Samples(3000, 0.5f)), 700);
        for (int channel = 0; channel < 2; ++channel)
            for (int i = 0; i < 3000; i += 7) {
                const auto wave = [&](double frequency, double phase) {
                    return std::sin(2 * std::numbers::pi * (frequency * i / 48000 + phase * channel));
                };
                ASSERT_NEAR(output[channel][i], 0.5 * test.gain(wave(1000, 0.1), wave(1500, 0.25)), 2e-5)
                    << "case " << &test - cases << ", channel " << channel << ", sample " << i;
            }
    }
}
