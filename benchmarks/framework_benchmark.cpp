#include "benchmarks/unit.h"
#include "plugin/shell/product_shell.h"

// What a complete plug-in costs around an effect that does nothing, with its parameters at rest and moving.

namespace {

class Nothing : public ZAudioEffectPlugin {
public:
    Nothing() {
        for (ZPluginParameterInfo& parameter : parameters)
            Add(parameter)
                .SetFloat("Depth", "depth", "", 0, 1, 0.5, "")
                .With(ZPluginParameterInfo::Interpolated);
    }
    void Process(const ZHostTimeInfo&, const float* const*, float* const*, int) override {}

private:
    std::array<ZPluginParameterInfo, 12> parameters;
};

constexpr ZProduct product = {
    "Nothing", 0, "", 0, 0, {}, ZEffectInterface<Nothing>, {.presetSlots = true, .multiParameters = true}};

struct Setting {
    const char* name;
    ZChannelMode mode = ZChannelMode::LeftAndRight;
    int upsampling = 1;
    bool moves = false;
    bool metered = false;
};
constexpr Setting settings[] = {
    {"AtRest"},
    {.name = "Metered", .metered = true},
    {"MidSide", ZChannelMode::MonoAndStereo},
    {"ParametersMove", ZChannelMode::LeftAndRight, 1, true},
    {"Upsampled2x", ZChannelMode::LeftAndRight, 2},
};

void BenchmarkShell(benchmark::State& state, const Setting& setting) {
    ZTarvickAudioEffectPlugin shell(product);
    shell.SetSampleRate(unit::sampleRate);
    shell.SetChannelMode(setting.mode);
    shell.SetUpsampling(setting.upsampling, false);
    shell.meters.channels.isShown = setting.metered;

    std::array<float, unit::blockSize> left{}, right{};
    float* const channels[ZPorts::PlacesPerBus] = {left.data(), right.data()};
    double position = 0;
    BenchmarkBlocks(state, [&] {
        if (setting.moves) shell.SetParameter(0, position = 1 - position);
        shell.ProcessAudio(channels, channels, unit::blockSize, true);
    });
}

const bool registered = [] {
    for (const Setting& setting : settings)
        benchmark::RegisterBenchmark(setting.name, BenchmarkShell, setting)->MinTime(0.1);
    return true;
}();

}  // namespace
