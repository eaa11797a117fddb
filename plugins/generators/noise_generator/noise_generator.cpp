#include "plugins/generators/noise_generator/noise_generator.h"

#include <random>

#include "dsp/vector.h"

namespace {

enum Mode { White, Pink, Clicks, Stairs };
constexpr const char* ModeNames[] = {"White noise", "Pink noise", "Clicks & pops", "Stairs"};

}  // namespace

ZNoiseGeneratorAudioEffectPlugin::ZNoiseGeneratorAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    Add(mode)
        .SetEnum(
            "Mode", "Mode",
            "<name>Mode</name> defines the type of the random signal. <value>White noise</value> "
            "generates standard white noise, which has equal energy in each frequency. <value>Pink "
            "noise</value> provides an accurate approximation of pink noise, where energy is decreasing by "
            "3dB per octave. <value>Clicks & pops</value> generates random peaks with the specified "
            "probability. <value>Stairs</value> is similar to clicks & pops, but after each peak the value "
            "stays instead of returning to zero. Hence the resulting waveform looks like random stairs.",
            ModeNames, White)
        .Without(Randomizable);
    Add(probability)
        .SetFloat("Probability", "Probability",
                  "<name>Probability</name> defines a probability coefficient used in some of the modes. "
                  "For example for clicks & pops mode it affects how often the clicks happen.",
                  0, 1, 0.1, "", &ZParameterTextPercents)
        .SetCurve(Square)
        .Without(NeedsUpdate);
}

void ZNoiseGeneratorAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZGeneratorEffectPlugin::Prepare(newChannelCount, newSampleRate);
    random.Seed();
    pinkFilters.fill({});
    stairs.fill(0);
}

void ZNoiseGeneratorAudioEffectPlugin::Update() {
    SetParameterEnabled(probability, mode.GetIndex() > Pink);
}

void ZNoiseGeneratorAudioEffectPlugin::Generate(float* const* outputs, int count) {
    const double chance = probability.value;
    for (int channel = 0; channel < channelCount; ++channel) {
        float* const samples = outputs[channel];
        float* const end = samples + count;
        const auto fill = [samples, end](auto next) {
            for (float* sample = samples; sample != end; ++sample) *sample = next();
        };
        switch (mode.GetIndex()) {
            case White:
                fill([&] { return random.Next(); });
                break;
            case Pink:
                fill([&] { return pinkFilters[channel].Process(random.Next()); });
                ZVectorClamp(samples, count, -1, 1);
                break;
            case Clicks:
                fill([&] {
                    return random.Happens(chance) ? random.Next() : static_cast<float>(ZAntiDenormal);
                });
                break;
            case Stairs:
                fill([&] {
                    return random.Happens(chance) ? stairs[channel] = random.Next() : stairs[channel];
                });
                break;
        }
    }
}

// Plug-ins that start together must not play the same noise, whatever process they run in.
void ZNoiseGeneratorAudioEffectPlugin::Random::Seed() {
    std::random_device device;
    state = static_cast<uint64_t>(device()) << 32 | device();
}

// Falls by 3 dB per octave from 10 Hz to 20 kHz, exact to 0.05 dB at 44.1 and 48 kHz.
float ZNoiseGeneratorAudioEffectPlugin::PinkFilter::Process(double white) {
    constexpr double feedback[] = {0.99886, 0.99332, 0.969, 0.8665, 0.55, -0.7616};
    constexpr double input[] = {0.0555179, 0.0750759, 0.153852, 0.3104856, 0.5329522, -0.016898};
    constexpr double loudness = 0.14125375446227545;  // -17 dB: hardly any peak exceeds those of white noise

    double sum = previous + 0.5362 * white;
    for (size_t i = 0; i < poles.size(); ++i) sum += poles[i] = feedback[i] * poles[i] + input[i] * white;
    previous = 0.115926 * white;
    return static_cast<float>(sum * loudness);
}
