#include "plugin/shell/shell_meters.h"

#include "plugin/effect.h"

void ZShellMeters::Prepare(int channelCount, int sampleRate) {
    channels.count = channelCount;
    const auto prepare = [sampleRate](auto& levels) {
        levels.SetSampleRate(sampleRate);
        levels.Reset();
    };
    prepare(input);
    prepare(output);
    prepare(reduction);
}

void ZShellMeters::MeasureInput(const ZPorts& ports, int count) {
    if (!channels.isShown) return;
    const int first = channels.GetFirstShown();
    for (int bar = 0; bar < channels.GetShownCount(); ++bar)
        input.AddSamples(bar, ports.inputs[first + bar], count);
}

void ZShellMeters::MeasureOutput(const ZPorts& ports, const ZPluginDisplayState& effect, int count) {
    if (!channels.isShown) return;
    const int first = channels.GetFirstShown();
    for (int bar = 0; bar < channels.GetShownCount(); ++bar) {
        output.AddSamples(bar, ports.outputs[first + bar], count);
        if (hasReduction) reduction.AddGain(bar, effect.factors[first + bar], count);
    }
}
