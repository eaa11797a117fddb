#include "plugin/audio/block_path.h"

#include <cmath>

#include "dsp/fade.h"
#include "dsp/vector.h"

void ZBlockPath::Prepare(const ZChannelLayout& layout, const Settings& newSettings) {
    settings = newSettings;
    // An effect without inputs gets one bus of silence.
    busCount = std::max(layout.GetInputBusCount(), 1);
    givenInputs = layout.GetGivenInputs();
    givenOutputs = layout.GetGivenOutputs();
    channelCount = layout.GetChannelCount();
    hostChannels = layout.GetHostChannelCount();

    const int longestBlock = settings.longestBlock;
    upsamplers.Clear();
    if (settings.upsampling > 1) upsamplers.SetCount(busCount * hostChannels);
    for (ZUpsampler& upsampler : upsamplers)
        upsampler.Configure(settings.sampleRate, settings.upsampling, settings.highQualityUpsampling,
                            longestBlock);
    modes.Prepare(layout, longestBlock * settings.upsampling);
    passedPart = Unknown;
    unheardSamples = 0;
    missingPart = 0;
    passed.Reserve(hostChannels, longestBlock);
    inputCopies.Reserve(busCount * hostChannels, longestBlock);
    sums.Reserve(channelCount, longestBlock);
    silence.assign(longestBlock, 0);
    lost.assign(longestBlock, 0);
}

void ZBlockPath::SetLatency(int effectLatency) {
    latency = effectLatency / settings.upsampling;
    if (!upsamplers.IsEmpty()) latency += upsamplers[0].GetLatency();
    modes.SetLatency(effectLatency);
    for (int channel = 0; channel < channelCount; ++channel) delays[channel].Reset(latency);
}

ZPorts ZBlockPath::Connect(const float* const* inputs, float* const* outputs, int offset) {
    ZPorts ports(busCount);
    const int inputCount = inputs ? givenInputs : 0;
    for (int bus = 0; bus < busCount; ++bus) {
        const float** const places = ports.GetBus(bus);
        const float* beside = silence.data();
        for (int channel = 0; channel < inputCount; ++channel) {
            const float* const given = inputs[bus * ZPorts::PlacesPerBus + channel];
            places[channel] = beside = given ? given + offset : beside;
        }
        std::fill(places + inputCount, places + ZPorts::PlacesPerBus, beside);
    }
    for (int channel = 0; channel < givenOutputs; ++channel)
        ports.outputs[channel] = outputs[channel] ? outputs[channel] + offset : lost.data();
    std::fill(ports.outputs.begin() + givenOutputs, ports.outputs.end(), lost.data());
    return ports;
}

void ZBlockPath::Process(ZPorts& ports, int count, bool bypassed, bool replacing, Target& target) {
    if (replacing) return PassOrProcess(ports, count, bypassed, target);

    ZPorts own = ports;
    for (int channel = 0; channel < channelCount; ++channel) own.outputs[channel] = sums.Get(channel);
    PassOrProcess(own, count, bypassed, target);
    for (int channel = 0; channel < channelCount; ++channel)
        ZVectorAdd(ports.outputs[channel], sums.Get(channel), count);
}

void ZBlockPath::PassOrProcess(ZPorts& ports, int count, bool bypassed, Target& target) {
    if (MustCopyInputs(ports) || !IsFinite(ports, count)) CopyInputs(ports, count);
    if (passedPart == Unknown) passedPart = bypassed ? 1 : 0;
    const bool rests = bypassed && passedPart == 1 && target.SkipBlock(count * settings.upsampling);
    const bool isPassing = bypassed || passedPart > 0;
    for (int channel = 0; channel < channelCount; ++channel) {
        const float* const input = ports.inputs[channel];
        if (channel >= hostChannels || rests)
            delays[channel].Process(input, ports.outputs[channel], count);
        else if (isPassing)
            delays[channel].Process(input, passed.Get(channel), count);
        else
            // Keeps the delay line filled, so that a later bypass continues with the present audio.
            delays[channel].Feed(input, count);
    }
    if (rests) {
        unheardSamples = latency + static_cast<int>(ZFadeSeconds * settings.sampleRate);
        FadeInputsIn();
        return;
    }
    if (missingPart > 0) RaiseInputs(ports, count);
    if (upsamplers.IsEmpty())
        ProcessWithModes(ports, count, target);
    else
        ProcessUpsampled(ports, count, target);
    if (isPassing) MixPassed(ports, count, bypassed);
}

void ZBlockPath::MixPassed(const ZPorts& ports, int count, bool bypassed) {
    if (bypassed && passedPart == 1) {
        for (int channel = 0; channel < hostChannels; ++channel)
            std::copy_n(passed.Get(channel), count, ports.outputs[channel]);
        return;
    }
    const int unheard = bypassed ? 0 : std::min(unheardSamples, count);
    unheardSamples -= unheard;
    const double step = (bypassed ? 1 : -1) / (ZFadeSeconds * settings.sampleRate);
    const auto getPart = [&](int i) {
        return std::clamp(passedPart + std::max(i - unheard, 0) * step, 0.0, 1.0);
    };
    for (int i = 0; i < count; ++i) {
        const float level = ZFadeIn(getPart(i));
        for (int channel = 0; channel < hostChannels; ++channel) {
            float& output = ports.outputs[channel][i];
            output += level * (passed.Get(channel)[i] - output);
        }
    }
    passedPart = getPart(count);
}

void ZBlockPath::RaiseInputs(ZPorts& ports, int count) {
    CopyInputs(ports, count);
    const double step = 1 / (ZFadeSeconds * settings.sampleRate);
    for (int i = 0; i < count; ++i) {
        const float level = ZFadeIn(1 - missingPart + i * step);
        for (int input = 0; input < busCount * hostChannels; ++input) inputCopies.Get(input)[i] *= level;
    }
    missingPart = std::max(missingPart - count * step, 0.0);
}

// Effects process one channel after the other, so an input may share memory only with the output of the same
// channel. Effects with copyInputsInPlace do not allow even that.
bool ZBlockPath::MustCopyInputs(const ZPorts& ports) const {
    for (int bus = 0; bus < busCount; ++bus)
        for (int input = 0; input < channelCount; ++input)
            for (int output = 0; output < channelCount; ++output)
                if (ports.inputs[bus * ZPorts::PlacesPerBus + input] == ports.outputs[output] &&
                    (settings.copyInputsInPlace || bus > 0 || input != output))
                    return true;
    return false;
}

// A single NaN or infinity would stay in an effect's filters for ever.
bool ZBlockPath::IsFinite(const ZPorts& ports, int count) const {
    float sum = 0;
    for (int bus = 0; bus < busCount; ++bus)
        for (int channel = 0; channel < hostChannels; ++channel)
            sum += ZVectorSum(ports.inputs[bus * ZPorts::PlacesPerBus + channel], count);
    return std::isfinite(sum);
}

void ZBlockPath::CopyInputs(ZPorts& ports, int count) {
    for (int bus = 0; bus < busCount; ++bus) {
        const float** places = ports.GetBus(bus);
        for (int channel = 0; channel < hostChannels; ++channel) {
            float* const copy = inputCopies.Get(bus * hostChannels + channel);
            std::transform(places[channel], places[channel] + count, copy,
                           [](float sample) { return std::isfinite(sample) ? sample : 0; });
            places[channel] = copy;
        }
    }
}

void ZBlockPath::ProcessUpsampled(ZPorts& ports, int count, Target& target) {
    ZPorts upsampled = ports;
    for (int bus = 0; bus < busCount; ++bus) {
        for (int channel = 0; channel < hostChannels; ++channel) {
            ZUpsampler& upsampler = upsamplers[bus * hostChannels + channel];
            upsampler.Upsample(ports.GetBus(bus)[channel], count);
            upsampled.GetBus(bus)[channel] = upsampler.GetInput();
            if (bus == 0) upsampled.outputs[channel] = upsampler.GetOutput();
        }
    }
    ProcessWithModes(upsampled, count * settings.upsampling, target);
    for (int channel = 0; channel < hostChannels; ++channel) {
        float* const output = ports.outputs[channel];
        upsamplers[channel].Downsample(output, count, false);
        const auto level = static_cast<float>(settings.clipLevel);
        if (level >= 0) ZVectorClamp(output, count, -level, level);
    }
}

void ZBlockPath::ProcessWithModes(ZPorts& ports, int count, Target& target) {
    if (!modes.IsActive()) return target.ProcessBlock(ports, count);
    modes.Begin(ports, count);
    target.ProcessBlock(ports, count);
    if (float* const passed = modes.PassOtherChannel(ports, count))
        target.OnPassThroughChannel(passed, count);
    modes.End(ports, count);
}
