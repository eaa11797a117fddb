#include "plugins/utilities/utility/utility.h"

#include <numbers>

#include "dsp/decay.h"
#include "dsp/pieces.h"
#include "values/rounding.h"

namespace {

constexpr double LongestDelayTime = 10;  // seconds
constexpr int MostDelaySamples = 10000;

constexpr const char* Attenuations[] = {"-6dB / octave",  "-12dB / octave", "-18dB / octave",
                                        "-24dB / octave", "-30dB / octave", "-36dB / octave"};

constexpr const char* Bases[] = {"2", "e", "10"};
constexpr double BaseLogarithms[] = {std::numbers::ln2, 1, std::numbers::ln10};

constexpr const char* CoderModes[] = {"Left+Right -> Mono+Stereo", "Mono+Stereo -> Left+Right",
                                      "Left+Right -> Mono", "Left+Right -> Stereo"};
// How much of the left and the right input goes to the left, and to the right output.
constexpr float CoderWeights[][4] = {
    {0.5f, 0.5f, 0.5f, -0.5f}, {1, 1, 1, -1}, {0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, 0.5f, -0.5f}};

// The names of ZUtilityAudioEffectPlugin::Variable.
constexpr const char* VariableNames[] = {"x",  "x1", "x2", "x3", "x4", "y1", "y2",
                                         "y3", "y4", "p1", "p2", "SR", "N"};

constexpr const char* ExpressionHelp =
    "<name>Expression</name> is computed for every sample, and its result becomes the output. These "
    "variables are available:"
    "<p><value>x</value> is the current input sample."
    "<p><value>x1</value> to <value>x4</value> are the previous input samples."
    "<p><value>y1</value> to <value>y4</value> are the previous output samples."
    "<p><value>p1</value> and <value>p2</value> are the values of the parameters below."
    "<p><value>sr</value> is the sampling rate."
    "<p><value>n</value> is the index of the current sample since initialization."
    "<p>Examples: <value>0.3*x + 0.2*x1 - 0.3*x2 - 0.1*y1 + 0.4*y2</value> is a filter, <value>sin(1000 * 2 "
    "* pi * n / sr)</value> is a 1 kHz sine wave."
    "<p>Operators: + - * / ^ (power) % (remainder) == != &lt; &lt;= &gt; &gt;= &amp;&amp; || ^^ ! and "
    "condition ? a : b."
    "<p>Functions: max(a, b), min(a, b), log(a, base), sqrt, sqr, abs, exp, ln, log10, sin, cos, tan, sinh, "
    "cosh, tanh, asin, acos, atan, inv, sgn, floor, ceil, round, and rand(a) for a random value up to a."
    "<p>Constants: pi, e, ln2 and sqrt2."
    "<p>The negative of a function needs brackets, as in -(sin(x)), and numbers begin with a digit: 0.5, not "
    ".5. While a formula cannot be read, the panel does nothing.";

}  // namespace

ZUtilityAudioEffectPlugin::ZUtilityAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    constexpr unsigned UpdateAndRandomize = NeedsUpdate | Randomizable;

    Add(basic).SetByteFlag("Basic",
                           "<name>Basic panel</name> contains the elementary adjustments of the channels.",
                           false, "", nullptr);
    Add(volume)
        .SetFloat("Volume", "Volume",
                  "<name>Volume</name> defines input volume adjustment, which is basically only an "
                  "alternative to gain with a different range.",
                  0, 1, 1, "", &ZParameterTextGainSquared)
        .With(BoldLabel)
        .Without(UpdateAndRandomize);
    Add(gain)
        .SetFloat("Gain", "Gain", "<name>Gain</name> defines input gain.", -24, 24, 0, "{+0.2} dB")
        .With(BoldLabel)
        .Without(UpdateAndRandomize);
    Add(panorama)
        .SetFloat("Panorama", "panorama", "<name>Panorama</name> defines panorama applied to the input.", -1,
                  1, 0, "", &ZDisplayPanorama)
        .With(BoldLabel)
        .Without(UpdateAndRandomize);
    Add(invertLeft)
        .SetSwitch("Invert left channel", "InvertLeft",
                   "<name>Invert left channel</name> inverts the polarity of the left channel.", false)
        .Without(UpdateAndRandomize);
    Add(invertRight)
        .SetSwitch("Invert right channel", "InvertRight",
                   "<name>Invert right channel</name> inverts the polarity of the right channel.", false)
        .Without(UpdateAndRandomize);
    Add(swapLeftRight)
        .SetSwitch("Swap left and right channels", "SwapLeftRight",
                   "<name>Swap left and right channels</name> swaps samples between left and right channels.",
                   false)
        .Without(UpdateAndRandomize);

    AddPanel(dcBlocker, "DC blocker", "DCBlocker", false,
             "<name>DC blocker panel</name> removes the DC component, which is a constant offset of the "
             "signal. It cannot be heard, but it takes headroom.")
        .Without(UpdateAndRandomize);
    Add(dcBlockerQuality)
        .SetFloat("Quality", "DCBlockerQuality",
                  "<name>Quality</name> defines how little the frequencies above DC are affected. Higher "
                  "quality needs more time to remove the DC component.",
                  0, 1, 0.5, "", &ZParameterTextPercents)
        .Without(UpdateAndRandomize);
    Add(dcBlockerAttenuation)
        .SetEnum(
            "Attenuation", "DCBlockerAttenuation",
            "<name>Attenuation</name> defines attenuation for the DC component. Higher attenuation causes "
            "longer filter tail, more effect on the frequencies above DC and higher CPU cost.",
            Attenuations, 0)
        .Without(UpdateAndRandomize);

    AddPanel(delay, "Delay", "DelayEnabled", true,
             "<name>Delay panel</name> delays the signal by an exact number of samples. The samples and the "
             "milliseconds are added together.")
        .Without(Randomizable);
    Add(delaySamples)
        .SetInt("Samples", "DelaySamples",
                "<name>Samples</name> defines number of samples to delay the signal.", 0, MostDelaySamples, 0,
                "")
        .Without(Randomizable);
    Add(delayTime)
        .SetFloat("Milliseconds", "DelayMilliseconds",
                  "<name>Milliseconds</name> defines time to delay the signal.", 0, LongestDelayTime, 0, "",
                  &ZParameterTextTimeMS)
        .SetCurve(FourthPower)
        .With(Interpolated)
        .Without(Randomizable);

    AddPanel(rms, "RMS", "RMSEnabled", false,
             "<name>RMS panel</name> replaces the signal by its RMS level, which is useful for analysis and "
             "for controlling other effects.")
        .Without(Randomizable);
    Add(rmsLength)
        .SetFloat("Length", "RMSLength",
                  "<name>Length</name> defines length of the RMS. Higher value provides smoother results, "
                  "but slower response to transients.",
                  0, 1, 0.01, "", &ZParameterTextTimeMS)
        .SetCurve(Square)
        .Without(Randomizable);
    Add(rmsHold)
        .SetFloat("Hold", "RMSHold",
                  "<name>Hold</name> defines how slowly the signal RMS level falls from its maximum.", 0, 1,
                  0, "", &ZParameterTextTimeMS)
        .SetCurve(FourthPower);

    AddPanel(envelope, "Envelope", "EnvelopeEnabled", true,
             "<name>Envelope panel</name> smooths the level with separate speeds for rising and falling. It "
             "is meant to follow the RMS panel, and halves its decibels: -20dB becomes -10dB.")
        .Without(Randomizable);
    Add(attack)
        .SetFloat("Attack", "Attack",
                  "<name>Attack</name> defines the speed at which the envelope level can rise. The lower the "
                  "value is, the faster the level can increase.",
                  0, 1, 0.01, "", &ZParameterTextTimeMS)
        .SetCurve(FourthPower);
    Add(release)
        .SetFloat("Release", "Release",
                  "<name>Release</name> defines the speed at which the envelope level can fall. The lower "
                  "the value is, the faster the level can decrease.",
                  0, 1, 0.1, "", &ZParameterTextTimeMS)
        .SetCurve(FourthPower);

    AddPanel(math, "Math", "MathEnabled", false,
             "<name>Math panel</name> applies mathematical operations to every sample.");
    Add(add)
        .SetFloat("Add", "Add",
                  "<name>Add</name> increases every sample by specified value. Note that this basically adds "
                  "DC component.",
                  -1, 1, 0, "")
        .Without(UpdateAndRandomize);
    Add(exponential)
        .SetFloat("Exp", "Exp",
                  "<name>Exp</name> defines the ratio between every sample and the base raised to the power "
                  "of the sample.",
                  0, 1, 0, "", &ZParameterTextPercents)
        .Without(UpdateAndRandomize);
    Add(logarithm)
        .SetFloat("Log", "Log",
                  "<name>Log</name> defines the ratio between every sample and its logarithm to the base.", 0,
                  1, 0, "", &ZParameterTextPercents)
        .Without(UpdateAndRandomize);
    Add(base)
        .SetEnum("Base", "Base",
                 "<name>Base</name> defines base for the logarithm and exponential functions.", Bases, 0)
        .Without(UpdateAndRandomize);

    AddPanel(expression, "Expression", "ExpressionEnabled", true,
             "<name>Expression panel</name> lets you write your own formula for the samples. Please note "
             "that it requires much more CPU than the other panels.")
        .Without(Randomizable);
    Add(formula).SetText("Expression", "Expression", ExpressionHelp).textValue = "x";
    Add(parameter1)
        .SetFloat("Parameter 1", "Param1",
                  "<name>Parameter 1</name> defines variable <value>p1</value> (0..1), which may be used in "
                  "the expression.",
                  0, 1, 0, "", &ZParameterTextPercents)
        .Without(UpdateAndRandomize);
    Add(parameter2)
        .SetFloat("Parameter 2", "Param2",
                  "<name>Parameter 2</name> defines variable <value>p2</value> (0..1), which may be used in "
                  "the expression.",
                  0, 1, 0, "", &ZParameterTextPercents)
        .Without(UpdateAndRandomize);

    AddPanel(coder, "Coder", "Coder", false,
             "<name>Coder panel</name> converts between left and right channels and their mono and stereo "
             "components.");
    Add(coderMode)
        .SetEnum("Mode", "CoderMode", "<name>Mode</name> defines type of the encoding to perform.",
                 CoderModes, 0)
        .Without(UpdateAndRandomize);

    info.flags.SetBits(ZPluginInfo::NoScrolling);
    CompileExpression();
}

ZPluginParameterInfo& ZUtilityAudioEffectPlugin::AddPanel(Panel& panel, const ZString& name,
                                                          const ZString& key, bool joinsGroup,
                                                          const ZString& help) {
    return Add(panel.row).SetByteFlag(name, help, joinsGroup, key, &panel.on);
}

void ZUtilityAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    dcBlockerStages.Prepare(GetDCBlockerStages(), sampleRate);
    invertsLeft.Prepare(invertLeft.IsOn(), sampleRate);
    invertsRight.Prepare(invertRight.IsOn(), sampleRate);
    swaps.Prepare(swapLeftRight.IsOn(), sampleRate);
    coding.Prepare(GetCoding(), sampleRate);
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        channel.dcBlocker = {};
        channel.delay.Prepare(static_cast<int>(sampleRate * LongestDelayTime) + MostDelaySamples);
        channel.power = channel.envelope = 0;
        channel.variables = {};
        channel.variables[Rate] = sampleRate;
    }
}

void ZUtilityAudioEffectPlugin::OnParameterChange(int index) {
    if (index >= 0 && index < info.parameters.Count() && info.parameters[index] == &formula)
        CompileExpression();
}

// Runs on the thread that changes the text, since the audio thread must not wait for it.
void ZUtilityAudioEffectPlugin::CompileExpression() {
    std::optional<ZExpression> fresh;
    try {
        fresh.emplace(formula.textValue, VariableNames);
    } catch (const ZException&) {
        // The formula is still being typed; until it makes sense the stage is off.
    }
    ZLockGuard guard(lock);
    compiled.swap(fresh);
}

void ZUtilityAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    // Uses the target of a running ramp at once, not its present step.
    const int length = static_cast<int>(ZRoundHalfUp(sampleRate * delayTime.value) + delaySamples.value);
    isDelaying = delay.IsOn() && length > 0;
    for (int i = 0; i < channelCount; ++i) {
        ZTapeDelay& line = channels[i].delay;
        if (isDelaying)
            line.SetLength(length);
        else
            line.Clear();
    }
    powerDecay = ZGetDecay(rmsLength.Get(), sampleRate);
    powerHold = ZGetDecay(rmsHold.Get(), sampleRate);
    attackDecay = ZGetDecay(attack.Get(), sampleRate);
    releaseDecay = ZGetDecay(release.Get(), sampleRate);
}

int ZUtilityAudioEffectPlugin::GetTailSize() {
    if (expression.IsOn() && compiled) return -1;
    double tail = isDelaying ? channels[0].delay.GetLength() : 0;
    if (dcBlocker.IsOn()) tail += 1024;
    if (rms.IsOn()) tail += std::trunc((rmsLength.Get() + rmsHold.Get()) * 4 * sampleRate);
    if (envelope.IsOn()) tail += std::trunc((release.Get() + attack.Get()) * 4 * sampleRate);
    return static_cast<int>(tail);
}

void ZUtilityAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                        float* const* outputs, int count) {
    ApplyGainAndPan(volume, panorama, inputs, outputs, count);
    ApplyGain(gain, outputs, count);

    const bool startsBlocker = dcBlockerStages.Follow(GetDCBlockerStages());
    invertsLeft.Follow(invertLeft.IsOn());
    invertsRight.Follow(invertRight.IsOn());
    swaps.Follow(swapLeftRight.IsOn());
    coding.Follow(GetCoding());
    for (int i = 0; i < channelCount; ++i) {
        if (startsBlocker) channels[i].dcBlocker = {};
        // Most of the following stages would keep NaN or infinity for ever.
        ZSilenceInvalid(outputs[i], count);
        if (dcBlockerStages.Get() > 0) BlockDC(channels[i], outputs[i], count);
    }
    dcBlockerStages.Fade(outputs, channelCount, count);
    ArrangeChannels(outputs, count);
    for (int i = 0; i < channelCount; ++i) {
        Channel& channel = channels[i];
        float* const samples = outputs[i];
        if (isDelaying) channel.delay.Process(samples, count);
        if (rms.IsOn()) FollowPower(channel, samples, count);
        if (envelope.IsOn()) FollowEnvelope(channel, samples, count);
    }
    if (math.IsOn()) Calculate(outputs, count);
    if (expression.IsOn() && compiled)
        for (int i = 0; i < channelCount; ++i) RunExpression(channels[i], outputs[i], count);
    CodeMidSide(outputs, count);
    if (channelCount == 2) coding.Fade(outputs, channelCount, count);
}

// Each switch fades only the channels that it changes: a mono track has no right one.
void ZUtilityAudioEffectPlugin::ArrangeChannels(float* const* channels, int count) {
    if (invertsLeft.Get()) ZVectorNegate(channels[0], count);
    invertsLeft.Fade(channels, 1, count);
    if (channelCount < 2) return;
    if (invertsRight.Get()) ZVectorNegate(channels[1], count);
    invertsRight.Fade(channels + 1, 1, count);
    if (swaps.Get()) std::swap_ranges(channels[0], channels[0] + count, channels[1]);
    swaps.Fade(channels, 2, count);
}

void ZUtilityAudioEffectPlugin::BlockDC(Channel& channel, float* samples, int count) const {
    const auto feedback = static_cast<float>(0.995 + 0.004 * dcBlockerQuality.Get());
    for (int i = 0; i < dcBlockerStages.Get(); ++i) {
        DCBlockerStage stage = channel.dcBlocker[i];
        for (int k = 0; k < count; ++k) {
            const float input = samples[k];
            stage = {input,
                     feedback * stage.output + (input - stage.input) + static_cast<float>(ZAntiDenormal)};
            samples[k] = stage.output;
        }
        channel.dcBlocker[i] = stage;
    }
}

void ZUtilityAudioEffectPlugin::FollowPower(Channel& channel, float* samples, int count) const {
    for (int i = 0; i < count; ++i) {
        const double average = (1 - powerDecay) * samples[i] * samples[i] + powerDecay * channel.power;
        channel.power = std::max(powerHold * channel.power, average) + ZAntiDenormal;
        samples[i] = static_cast<float>(std::sqrt(channel.power));
    }
}

void ZUtilityAudioEffectPlugin::FollowEnvelope(Channel& channel, float* samples, int count) const {
    for (int i = 0; i < count; ++i) {
        const double decay = samples[i] > channel.envelope ? attackDecay : releaseDecay;
        channel.envelope = (1 - decay) * samples[i] + decay * channel.envelope + ZAntiDenormal;
        samples[i] = static_cast<float>(std::sqrt(std::max(channel.envelope, 0.0)));
    }
}

void ZUtilityAudioEffectPlugin::Calculate(float* const* channels, int count) {
    const double baseLogarithm = BaseLogarithms[base.GetIndex()];
    const auto mix = [&](ZPluginParameterInfo& amount, auto function) {
        const auto ramp = amount.PrepareRamp(count);
        if (!ramp.moving && ramp.start == 0) return;
        for (int channel = 0; channel < channelCount; ++channel)
            for (int i = 0; i < count; ++i) {
                const double x = channels[channel][i];
                channels[channel][i] = static_cast<float>(function(x, ramp.start + i * ramp.step));
            }
    };
    mix(add, [](double x, double amount) { return x + amount; });
    mix(exponential,
        [=](double x, double amount) { return (1 - amount) * x + amount * std::exp(x * baseLogarithm); });
    mix(logarithm, [=](double x, double amount) {
        return (1 - amount) * x + amount * std::log(std::max(x, 1e-20)) / baseLogarithm;
    });
}

void ZUtilityAudioEffectPlugin::RunExpression(Channel& channel, float* samples, int count) const {
    double* const variables = channel.variables.data();
    variables[P1] = parameter1.Get();
    variables[P2] = parameter2.Get();
    for (int i = 0; i < count; ++i) {
        variables[X] = samples[i];
        const double y = compiled->Evaluate(variables);
        samples[i] = std::isnan(y) ? 0 : static_cast<float>(std::clamp(y, -1.0, 1.0));

        std::copy_backward(variables + X, variables + X4, variables + X4 + 1);
        std::copy_backward(variables + Y1, variables + Y4, variables + Y4 + 1);
        variables[Y1] = std::isfinite(y) ? y : 0;
        ++variables[Index];
    }
}

void ZUtilityAudioEffectPlugin::CodeMidSide(float* const* channels, int count) const {
    if (channelCount != 2 || coding.Get() == NoCoding) return;
    const auto& [a, b, c, d] = CoderWeights[coding.Get()];
    ZVectorMatrix2x2(channels[0], channels[1], channels[0], channels[1], count, a, b, c, d);
}
