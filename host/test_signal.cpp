#include "host/test_signal.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

namespace {

double Sine(double cycles) {
    return std::sin(2 * std::numbers::pi * cycles);
}
double Saw(double cycles) {
    return 2 * (cycles - std::floor(cycles)) - 1;
}

struct Noise {
    double Next() { return static_cast<int32_t>(state = state * 1664525 + 1013904223) * 0x1p-31; }
    uint32_t state = 1;
};

double NoteFrequency(int note) {
    return 440 * std::exp2((note - 69) / 12.0);
}

// One bar of four beats, half a second each, over a bass line of four bars.
struct Loop {
    void Play(double time, float& left, float& right) {
        const double beat = time * 2;
        const double inBeat = std::fmod(time, 0.5);
        const double inEighth = std::fmod(time, 0.25);
        const bool isBackbeat = static_cast<int>(beat) % 2 == 1;

        const double kick = Sine(45 * inBeat + 2 * (1 - std::exp(-inBeat * 40))) * std::exp(-inBeat * 9);
        const double hiss = noise.Next();
        const double snare = isBackbeat ? hiss * std::exp(-inBeat * 16) : 0;
        const double hat = (hiss - lastHiss) * std::exp(-inEighth * 60);
        lastHiss = hiss;

        constexpr int roots[] = {45, 41, 48, 43};
        const int root = roots[static_cast<int>(beat / 4) % 4];
        const double bass = Saw(NoteFrequency(root - 12) * time) * std::exp(-inEighth * 8);
        double chordLeft = 0, chordRight = 0;
        for (int interval : {0, 7, 12, 16}) {
            const double frequency = NoteFrequency(root + 12 + interval);
            chordLeft += Saw(frequency * 0.998 * time);
            chordRight += Saw(frequency * 1.002 * time);
        }
        const double drums = 0.45 * kick + 0.15 * snare + 0.15 * bass;
        left = static_cast<float>(drums + 0.05 * hat + 0.03 * chordLeft);
        right = static_cast<float>(drums + 0.08 * hat + 0.03 * chordRight);
    }

    Noise noise;
    double lastHiss = 0;
};

}  // namespace

ZAudio ZMakeTestSignal(const std::string& name, int sampleRate, double seconds) {
    const auto count = static_cast<size_t>(seconds * sampleRate);
    ZAudio audio(2, std::vector<float>(count));
    const auto fill = [&](auto sample) {
        for (size_t i = 0; i < count; ++i) audio[0][i] = audio[1][i] = static_cast<float>(sample(i));
    };
    if (name == "loop") {
        Loop loop;
        for (size_t i = 0; i < count; ++i)
            loop.Play(static_cast<double>(i) / sampleRate, audio[0][i], audio[1][i]);
    } else if (name == "sine") {
        fill([&](size_t i) { return 0.5 * Sine(440.0 * static_cast<double>(i) / sampleRate); });
    } else if (name == "noise") {
        fill([noise = Noise()](size_t) mutable { return 0.5 * noise.Next(); });
    } else if (name == "impulse") {
        fill([](size_t i) { return i == 0; });
    } else if (name != "silence") {
        throw std::runtime_error("There is no test signal \"" + name + "\".");
    }
    return audio;
}
