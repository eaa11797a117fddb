#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <initializer_list>
#include <numbers>
#include <utility>
#include <vector>

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "dsp/curves/signal_generator.h"
#include "dsp/filters.h"
#include "plugin/effect.h"
#include "tests/support/allocations.h"
#include "tests/support/print.h"

using Samples = std::vector<float>;
using Audio = std::vector<Samples>;  // one entry for each channel

inline Samples MakeSine(double frequency, int count, double amplitude = 0.5, int rate = 48000) {
    Samples samples(count);
    for (int i = 0; i < count; ++i)
        samples[i] = float(amplitude * std::sin(2 * std::numbers::pi * frequency * i / rate));
    return samples;
}

inline Samples MakeImpulse(int count) {
    Samples samples(count);
    samples[0] = 1;
    return samples;
}

inline Samples MakeNoise(int count) {
    Samples samples(count);
    unsigned state = 1;
    for (float& sample : samples) sample = int(state = state * 1664525 + 1013904223) * 0x1p-32f;
    return samples;
}

// Amplitude and phase (0 = a sine) of one frequency in the second half of the samples.
inline std::complex<double> MeasureTone(const Samples& samples, double frequency, int rate = 48000) {
    const size_t first = samples.size() / 2, count = samples.size() - first;
    const double w = 2 * std::numbers::pi * frequency / rate;
    std::complex<double> sum = 0;
    for (size_t i = 0; i < count; ++i) {
        const double window = 1 - std::cos(2 * std::numbers::pi * i / count);
        sum += window * samples[first + i] * std::polar(1.0, -w * double(first + i));
    }
    return sum * std::complex<double>(0, 2.0 / count);
}

// Measures clicks in a low tone: whatever lies high above it. Takes one channel, which may come in parts.
class ClickMeter {
public:
    ClickMeter() { highPass.SetHighPass(5000, 48000, 4); }

    // Answers the peak of the clicks.
    float Play(Samples sound) {
        highPass.Process(memory, sound.data(), sound.data(), int(sound.size()));
        float peak = 0;
        for (const float sample : sound) peak = std::max(peak, std::abs(sample));
        return peak;
    }

private:
    ZAudioFilters::Filter highPass;
    ZAudioFilters::FilterState memory;
};

// For a constant sound, in which any step is a click.
inline void ExpectGlide(const Samples& before, const Samples& after) {
    float last = before.back();
    for (const float sample : after) ASSERT_NEAR(std::exchange(last, sample), sample, 0.01);
}

// An effect without its shell, prepared at once. The fixture prepares and plays it by messages to the
// function that a module exports, although the shell calls the audio functions directly.
//
//     EffectFixture<ZTremoloAudioEffectPlugin> tremolo;
//     tremolo.Set("depth", 1);
//     Audio out = tremolo.Process({MakeSine(440, 4800), MakeSine(440, 4800)});
template <typename Effect>
class EffectFixture {
public:
    explicit EffectFixture(int channels = 2, int rate = 48000)
        : effect(reinterpret_cast<ZAudioEffectPlugin*>(
              ZEffectInterface<Effect>(nullptr, ZPluginMessage::GetEffect, nullptr))) {
        Send(ZPluginMessage::Initialize);
        Prepare(channels, rate);
    }
    ~EffectFixture() { Send(ZPluginMessage::Close); }
    EffectFixture(const EffectFixture&) = delete;
    EffectFixture& operator=(const EffectFixture&) = delete;

    intptr_t Send(int message, std::array<intptr_t, 4> values = {}) {
        const ZPluginMessageArguments arguments{values};
        return ZEffectInterface<Effect>(effect, message, &arguments);
    }
    Effect& Get() { return static_cast<Effect&>(*effect); }

    void Prepare(int channels, int rate) {
        channelCount = channels;
        sampleRate = rate;
        Send(ZPluginMessage::Prepare, {channels, rate});
    }

    ZPluginParameterInfo& GetParameter(const ZString& key) {
        for (ZPluginParameterInfo* parameter : effect->info.parameters)
            if (parameter->key == key) return *parameter;
        throw ZException("No parameter has this key.");
    }
    void Set(const ZString& key, double value) {
        GetParameter(key).Set(value);
        effect->info.flags.SetBits(ZPluginInfo::UpdatePending);
    }
    // The first shape that a user can draw.
    ZSignalGenerator& GetShape() {
        return *std::get<ZSignalGenerator*>(effect->info.specialParameters[0].object);
    }
    void SetShape(ZSignalShape newShape) {
        GetShape().shape = double(newShape);
        GetShape().UpdateTable();
    }
    // As before the first block: without a ramp.
    void SetAtOnce(const ZString& key, double value) {
        Set(key, value);
        effect->UpdateIfNeeded();
        effect->SynchronizeParameterValues();
    }

    // Block by block; the host's position goes on with its tempo. In place, the effect finds its input where
    // it writes its output.
    Audio Process(const Audio& input, int blockSize = 512, bool inPlace = false) {
        Audio output = inPlace ? input : Audio(input.size(), Samples(input[0].size()));
        const int count = int(input[0].size());
        for (int done = 0; done < count; done += blockSize) {
            const float* inputs[ZAudioEffectPlugin::MaxChannels];
            float* outputs[ZAudioEffectPlugin::MaxChannels];
            for (size_t channel = 0; channel < input.size(); ++channel) {
                outputs[channel] = output[channel].data() + done;
                inputs[channel] = inPlace ? outputs[channel] : input[channel].data() + done;
            }
            const int length = std::min(blockSize, count - done);
            const size_t before = AllocationCount();
            effect->UpdateIfNeeded();
            Send(ZPluginMessage::Process, {intptr_t(&time), intptr_t(inputs), intptr_t(outputs), length});
            allocations += AllocationCount() - before;
            if (time.position >= 0) time.position += length * time.tempo / 60 / sampleRate;
        }
        return output;
    }
    Samples Process(const Samples& input, int blockSize = 512, bool inPlace = false) {
        return Process(Audio(channelCount, input), blockSize, inPlace)[0];
    }

    void Store(ZXMLItem& item) { Send(ZPluginMessage::StoreSettings, {intptr_t(&item)}); }
    ZString GetState() {
        ZXMLItem item("settings");
        Store(item);
        ZMemoryStream stream;
        item.Save(stream, ZXMLFormat::Indented);
        return stream.ReadAllAsText(true);
    }
    void Load(ZXMLItem& item) { Send(ZPluginMessage::LoadSettings, {intptr_t(&item)}); }
    // A state that holds these attributes and nothing else.
    void Load(std::initializer_list<ZAttribute> attributes) {
        ZXMLItem item("settings");
        for (const ZAttribute& attribute : attributes) item.SetAttribute(attribute.name, attribute.value);
        Load(item);
    }
    // Gives every parameter a value that is not its default.
    void ChangeAllParameters() {
        for (ZPluginParameterInfo* parameter : effect->info.parameters) {
            const double range = parameter->maximum - parameter->minimum;
            const bool isWhole = parameter->type != ZPluginParameterInfo::Type::Double;
            const double value = parameter->minimum + range * (isWhole ? 1 : 0.37);
            parameter->Set(value != parameter->defaultValue ? value : parameter->minimum);
        }
    }
    // What this effect stores, another one loads and stores the same.
    void ExpectStateSurvives() {
        const ZString state = GetState();
        ZXMLItem item("settings");
        Store(item);
        EffectFixture other;
        EXPECT_FALSE(other.GetState() == state);
        other.Load(item);
        EXPECT_EQ(other.GetState(), state);
    }

    ZHostTimeInfo time;
    size_t allocations = 0;  // by blocks, and the updates before them

private:
    ZAudioEffectPlugin* effect;
    int channelCount = 0;
    int sampleRate = 0;
};

// What play(blockSize, inPlace) answers must depend on neither.
template <typename Play>
void ExpectAnyBlocks(Play play) {
    const Audio expected = play(8192, false);
    for (const auto& [blockSize, inPlace] : {std::pair{1, true}, {37, false}, {4096, true}}) {
        const Audio output = play(blockSize, inPlace);
        for (size_t channel = 0; channel < expected.size(); ++channel)
            for (size_t i = 0; i < expected[channel].size(); ++i)
                ASSERT_NEAR(output[channel][i], expected[channel][i], 1e-4)
                    << "blocks of " << blockSize << ", channel " << channel << ", sample " << i;
    }
}
