#pragma once

#include <filesystem>
#include <random>
#include <string>

#include "benchmarks/unit.h"
#include "plugin/shell/product_shell.h"
#include "plugin/vst2/adapter.h"
#include "products.h"

// Runs the benchmarks that main has registered: static initialisers may run before the products' records are
// complete. An empty configuration folder keeps the user's settings from changing a figure.
inline int RunProductBenchmarks(int argumentCount, char** arguments) {
    benchmark::Initialize(&argumentCount, arguments);
    if (benchmark::ReportUnrecognizedArguments(argumentCount, arguments)) return 1;
    std::string home = std::filesystem::temp_directory_path() / "zbenchmark-XXXXXX";
    if (!mkdtemp(home.data())) throw std::runtime_error("Cannot create " + home);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(home);
    return 0;
}

// A product as a VST 2.4 host plays it, in a song of 120 beats per minute, with noise as its input.
class PlayedProduct {
public:
    PlayedProduct(const ZProduct& product, int samplesPerBlock) : blockSize(samplesPerBlock) {
        std::unique_ptr<ZAudioPlugin> shell = ZCreateProductShell(product);
        plugin = static_cast<ZTarvickAudioEffectPlugin*>(shell.get());
        effect = (new Vst2::ZAudioPluginVSTAdapter(Answer, std::move(shell)))->GetEffect();
        effect->dispatcher(effect, Vst2::effSetSampleRate, 0, 0, nullptr, unit::sampleRate);
        effect->dispatcher(effect, Vst2::effSetBlockSize, 0, blockSize, nullptr, 0);
        effect->dispatcher(effect, Vst2::effMainsChanged, 0, 1, nullptr, 0);
    }
    ~PlayedProduct() { effect->dispatcher(effect, Vst2::effClose, 0, 0, nullptr, 0); }
    PlayedProduct(const PlayedProduct&) = delete;
    PlayedProduct& operator=(const PlayedProduct&) = delete;

    void Set(int index, double position) { effect->setParameter(effect, index, float(position)); }
    void Set(const ZString& id, double position) { Set(plugin->FindParameterByID(id), position); }

    void ProcessBlock() {
        float* const left = &noise[played];
        float* const right = left + noiseLength;
        float* inputs[] = {left, right, left, right};
        float* outputs[] = {output[0].data(), output[1].data()};
        effect->processReplacing(effect, inputs, outputs, blockSize);
        played = (played + blockSize) % noiseLength;
    }

    ZTarvickAudioEffectPlugin* plugin;

private:
    static intptr_t Answer(Vst2::AEffect*, int32_t opcode, int32_t, intptr_t, void*, float) {
        static Vst2::VstTimeInfo time{.tempo = 120, .flags = Vst2::kVstTempoValid};
        if (opcode == Vst2::audioMasterGetTime) return reinterpret_cast<intptr_t>(&time);
        return opcode == Vst2::audioMasterVersion ? 2400 : 0;
    }

    // Too long for the branch predictor to learn.
    static constexpr int noiseLength = 1 << 16;
    // Shared by all products, so that it is in the cache, like audio that a host has just computed.
    static inline std::vector<float> noise = [] {
        std::minstd_rand random;
        std::vector<float> samples(2 * noiseLength);
        for (float& sample : samples) sample = std::uniform_real_distribution(-0.5f, 0.5f)(random);
        return samples;
    }();

    const int blockSize;
    Vst2::AEffect* effect;
    std::array<std::array<float, unit::blockSize>, 2> output;
    int played = 0;
};
