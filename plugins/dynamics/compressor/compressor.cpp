#include "plugins/dynamics/compressor/compressor.h"

#include "dsp/decay.h"
#include "dsp/pieces.h"
#include "plugins/dynamics/stored_settings.h"

namespace {

// In the order of ZCompressorCurve::Knee.
constexpr const char* KneeModes[] = {"Hard", "Linear", "Soft"};

// With a length of 0 the detector reacts to single samples.
constexpr const char* NoLengthText = "Peak";
constexpr ZParameterText DisplayRMSLength{
    [](const ZPluginParameterInfo& parameter, double seconds) {
        return seconds <= 1e-5 ? ZString(NoLengthText) : ZParameterTextTimeMS.show(parameter, seconds);
    },
    [](const ZPluginParameterInfo& parameter, const ZString& text) {
        return text.Trim().EqualsNoCase(NoLengthText) ? 0 : ZParameterTextTimeMS.read(parameter, text);
    },
};

ZEnvelope MakeDefaultShape() {
    ZEnvelope shape;
    shape.AddEndPoints(0, 1);
    shape.points.InsertAt(1, {.x = 0.5, .y = 0.5});
    return shape;
}

}  // namespace

ZCompressorAudioEffectPlugin::ZCompressorAudioEffectPlugin() : customShape(MakeDefaultShape()) {
    using enum ZPluginParameterInfo::Flags;
    using enum ZPluginParameterInfo::Curve;
    Add(gain)
        .SetFloat(
            "Gain", "gain",
            "<name>Gain</name> defines power modification applied to the incoming signal. If you set ratio "
            "to 1:1 and custom shape is disabled, then the plugin works simply as a fast gain processor.",
            -24, 24, 0, "{+0.2} dB")
        .Without(Randomizable);
    Add(outputGain)
        .SetFloat("Output gain", "outputgain",
                  "<name>Output gain</name> defines power modification applied to the output signal. If you "
                  "set ratio to 1:1 and custom shape is disabled, then the plugin works simply as a fast "
                  "gain processor.",
                  -24, 24, 0, "{+0.2} dB")
        .Without(Randomizable);
    Add(attack)
        .SetFloat("Attack", "attack",
                  "<name>Attack</name> defines time required for compressor to adapt to input signal power "
                  "exceeding threshold. Smaller value causes the detected power to increase faster.",
                  0, 1, 0.01, "", &ZParameterTextTimeMS)
        .SetCurve(FourthPower)
        .With(BoldLabel);
    Add(release)
        .SetFloat("Release", "release",
                  "<name>Release</name> defines time required for compressor to adapt to input signal power "
                  "falling below threshold. Smaller value causes the detected power to decrease faster.",
                  0, 1, 0.05, "", &ZParameterTextTimeMS)
        .SetCurve(FourthPower)
        .With(BoldLabel);
    Add(rmsLength)
        .SetFloat("RMS length", "rmslength",
                  "<name>RMS length</name> defines time to reach approximately 36% of original volume "
                  "intensity when receiving silence. Therefore increasing this value provides slower "
                  "response. Conversely, setting this value to minimal value makes it a peak compressor.",
                  0, 0.1, 0.001, "", &DisplayRMSLength)
        .SetCurve(Square);
    Add(threshold)
        .SetFloat(
            "Threshold", "threshold",
            "<name>Threshold</name> determines the minimal signal power at which the effect starts to apply.",
            0.01, 1, 0.5, "", &ZParameterTextGainSquared)
        .With(BoldLabel);
    Add(ratio)
        .SetFloat("Ratio", "ratio",
                  "<name>Ratio</name> defines compression ratio of input signal above threshold.", 1, 20, 1.8,
                  "{0.2} : 1")
        .SetCurve(Square)
        .With(BoldLabel);
    Add(kneeMode).SetEnum("Knee mode", "kneemode",
                          "<name>Knee mode</name> defines the type of knee separating the compressed part "
                          "from the uncompressed one.",
                          KneeModes, 0);
    Add(kneeSize).SetFloat("Knee size", "kneesize",
                           "<name>Knee size</name> defines size of the knee if not hard.", 0, 1, 0.25, "",
                           &ZParameterTextPercents);
    Add(linkChannels)
        .SetSwitch("Link channels", "linkchannels",
                   "<name>Link channels</name> defines if the power is measured in all channels together "
                   "instead of in each channel separately.",
                   true);
    Add(maximize).SetSwitch("Maximize signal strength to 0dB", "maximize",
                            "<name>Maximize</name> defines if the resulting signal power should be maximized "
                            "to approach 0dB if possible.",
                            false);
    Add(customShapeOn)
        .SetSwitch("Enable custom compressor shape", "customshape",
                   "<name>Custom shape</name> is useful to specify your own compression shape.", false);
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZCompressorAudioEffectPlugin::Prepare(int newChannelCount, int newSampleRate) {
    ZAudioEffectPlugin::Prepare(newChannelCount, newSampleRate);
    StartDetectors();
    glided = glideLength = 0;
    sideChainStates = {};
    meters.output = meters.heldOutput = 0;
}

// When other settings are loaded in the music, the detectors begin at its level, or it would be too loud
// until they had caught up. When the host starts the processing, they begin at zero, so that each export is
// the same.
void ZCompressorAudioEffectPlugin::StartDetectors() {
    detectors = {};
    // Some hosts process nothing while the song stands still.
    const bool isPlaying = Clock::now() - latestBlock < std::chrono::milliseconds(500);
    if (!std::exchange(hasLoaded, false) || !isPlaying) heardPower = {};
    if (sideChain.IsFiltered()) return;  // how loud that band was is unknown
    const double inputGain = ComputeGainRamp(gain, 1).start;
    const int group = linkChannels.IsOn() ? channelCount : 1;
    for (int first = 0; first < channelCount; first += group) {
        Detector& detector = detectors[first];
        for (int i = 0; i < group; ++i)
            detector.power += inputGain * inputGain * heardPower[first + i] / group;
        detector.level = std::sqrt(detector.power);
    }
}

void ZCompressorAudioEffectPlugin::Listen(const float* const* inputs, int count) {
    // Short enough to forget a beat before the next one.
    constexpr double memory = 0.02;  // seconds
    latestBlock = Clock::now();
    ZForEachPiece(count, [&](int start, int length) {
        const double share = std::min(length / (memory * sampleRate), 1.0);
        for (int channel = 0; channel < channelCount; ++channel) {
            const float* const input = inputs[channel] + start;
            const float power = ZVectorDot(input, input, length) / static_cast<float>(length);
            // An infinite power would never fall.
            if (std::isfinite(power)) heardPower[channel] += share * (power - heardPower[channel]);
        }
    });
}

void ZCompressorAudioEffectPlugin::Update() {
    ZLockGuard guard(lock);
    if (sampleRate <= 0) return;
    const auto knee = static_cast<ZCompressorCurve::Knee>(kneeMode.GetIndex());
    SetParameterEnabled(kneeSize, knee != ZCompressorCurve::Knee::Hard);

    isOnlyGain = ratio.Get() <= 1 && !customShapeOn.IsOn();
    if (linkChannels.IsOn())
        std::fill(detectors.begin() + 1, detectors.end(), Detector());
    else if (isLinked)
        std::fill_n(detectors.begin() + 1, channelCount - 1, detectors[0]);
    isLinked = linkChannels.IsOn();
    powerDecay = ZGetDecay(rmsLength.Get(), sampleRate);
    attackDecay = ZGetDecay(attack.Get(), sampleRate);
    releaseDecay = ZGetDecay(release.Get(), sampleRate);

    std::array<double, MaxChannels> gainsBefore;
    std::ranges::transform(detectors, gainsBefore.begin(),
                           [&](auto& it) { return curve.GetGainAt(it.level); });
    curve.Set(threshold.Get() * threshold.Get(), ratio.Get(), knee, kneeSize.Get(), maximize.IsOn());
    if (editorOpen && !customShapeOn.IsOn()) ShowCorners();
    curve.SetDrawing(customShape, customShapeOn.IsOn());
    GlideFrom(gainsBefore);

    using enum ZFilterType;
    sideChainFilters = {};
    if (sideChain.maximumFrequency < SideChain::HighestFrequency)
        sideChainFilters[0].Set(LowPass, 0, sideChain.maximumFrequency, sampleRate, 1);
    if (sideChain.minimumFrequency > SideChain::LowestFrequency)
        sideChainFilters[1].Set(HighPass, 0, sideChain.minimumFrequency, sampleRate, 1);
}

// Draws the corners of the present curve into `customShape`, unless the user has drawn a curve there.
void ZCompressorAudioEffectPlugin::ShowCorners() {
    const ZCompressorCurve::Corners corners = curve.GetCorners();
    if (!shownCorners.AreIn(customShape) && !corners.AreIn(customShape)) return;
    corners.Draw(customShape);
    shownCorners = corners;
}

// New settings may ask for a very different gain, so the difference to the former gain fades out. It is added
// to what is left of earlier differences, so that a moving slider is followed smoothly in blocks of any
// length. A louder sound gets only a part of the difference, which may be far more than its own gain.
void ZCompressorAudioEffectPlugin::GlideFrom(const std::array<double, MaxChannels>& gainsBefore) {
    bool jumps = false;
    for (int i = 0; i < MaxChannels; ++i) {
        Detector& detector = detectors[i];
        const double jump = gainsBefore[i] - curve.GetGainAt(detector.level);
        jumps |= jump != 0;
        if (glideLength == 0) continue;
        const double share = detector.GetRestShare(detector.level);
        detector.rest = share * detector.rest + jump;
        detector.followingRest *= share;
        detector.restLevel = detector.level;
    }
    if (jumps) glided = 0;
}

void ZCompressorAudioEffectPlugin::Glide(Detector& detector, const double* levels, float* gains,
                                         int count) const {
    const double decay = ZGetDecay(0.0015, sampleRate);
    for (int i = 0; i < count; ++i) {
        const double rest = detector.GetRestShare(levels[i]) * (detector.rest + detector.followingRest);
        gains[i] = std::max(gains[i] + static_cast<float>(rest), 0.0f);
        detector.followingRest = decay * (detector.followingRest + (1 - decay) * detector.rest);
        detector.rest *= decay;
    }
}

void ZCompressorAudioEffectPlugin::Process(const ZHostTimeInfo&, const float* const* inputs,
                                           float* const* outputs, int count) {
    Listen(inputs, count);
    const bool isAtRest = isOnlyGain && glided == glideLength;
    if (isAtRest && !sideChain.IsFiltered()) {
        MixGain(gain, inputs, outputs, count);
        ApplyGain(outputGain, outputs, count);
    } else {
        const Ramp inputRamp = ComputeGainRamp(gain, count);
        const Ramp outputRamp = ComputeGainRamp(outputGain, count);
        ZForEachPiece(count, [&](int start, int length) {
            ProcessPiece({start, length, inputRamp, outputRamp}, inputs, outputs);
            glided = std::min(glided + length, glideLength);
        });
        if (glided == glideLength)
            for (Detector& detector : detectors) detector.rest = detector.followingRest = 0;
    }
    if (isAtRest) detectors = {};
    // Before the first block there is nothing to glide from.
    if (glideLength == 0) glided = glideLength = sampleRate / 50;
    if (!editorOpen) return;
    float peak = 0;
    for (int channel = 0; channel < channelCount; ++channel)
        peak = std::max(peak, ZVectorMaxAbs(outputs[channel], count));
    // An infinite peak would never fall.
    FollowOutput(std::isfinite(peak) ? peak : 0, count);
}

void ZCompressorAudioEffectPlugin::ProcessPiece(const Piece& piece, const float* const* inputs,
                                                float* const* outputs) {
    const int start = piece.start, count = piece.count;
    const bool isFiltered = sideChain.IsFiltered();
    const bool playsSideChain = isFiltered && sideChain.play;

    // Channels that share a detector.
    const int group = isLinked ? channelCount : 1;
    const bool isGliding = glided < glideLength;
    for (int first = 0; first < channelCount; first += group) {
        float filtered[MaxChannels][ZPieceSize];
        float power[ZPieceSize] = {};
        for (int channel = first; channel < first + group; ++channel) {
            const float* heard = inputs[channel] + start;
            if (isFiltered) {
                ProcessSections(sideChainFilters.data(), sideChainStates[channel].data(), 2, heard,
                                filtered[channel], count);
                heard = filtered[channel];
            }
            for (int i = 0; i < count; ++i) power[i] += heard[i] * heard[i];
        }
        ZVectorScale(power, count, 1 / static_cast<float>(group));
        // Twice, since a power goes with the square of the gain.
        ZApplyRamp(piece.inputGain, power, start, count);
        ZApplyRamp(piece.inputGain, power, start, count);

        double detected[ZPieceSize];
        float gains[ZPieceSize];
        Detect(detectors[first], power, detected, count);
        curve.ComputeGains(detected, gains, count);
        if (isGliding) Glide(detectors[first], detected, gains, count);
        if (curve.CanLift() || isGliding) {
            float loudest[ZPieceSize] = {};
            for (int channel = first; channel < first + group; ++channel)
                for (int i = 0; i < count; ++i)
                    loudest[i] = std::max(loudest[i], std::abs(inputs[channel][start + i]));
            ZApplyRamp(piece.inputGain, loudest, start, count);
            LimitLift(detectors[first], loudest, gains, count);
        } else {
            detectors[first].peak = 0;
        }
        ZApplyRamp(piece.inputGain, gains, start, count);
        ZApplyRamp(piece.outputGain, gains, start, count);
        for (int channel = first; channel < first + group; ++channel) {
            float* const output = outputs[channel] + start;
            if (playsSideChain)
                std::copy_n(filtered[channel], count, output);
            else
                ZVectorMultiply(output, inputs[channel] + start, gains, count);
        }
    }
}

void ZCompressorAudioEffectPlugin::Detect(Detector& detector, const float* power, double* levels,
                                          int count) const {
    double average = detector.power;
    for (int i = 0; i < count; ++i) {
        average = (1 - powerDecay) * power[i] + ZAntiDenormal + powerDecay * average;
        levels[i] = average;
    }
    for (int i = 0; i < count; ++i) levels[i] = std::sqrt(levels[i]);

    double level = detector.level;
    for (int i = 0; i < count; ++i) {
        const double rising = (1 - attackDecay) * levels[i] + ZAntiDenormal + attackDecay * level;
        const double falling = (1 - releaseDecay) * levels[i] + ZAntiDenormal + releaseDecay * level;
        level = levels[i] > level ? rising : falling;
        levels[i] = level;
    }
    // NaN or infinity would stay for ever.
    const bool isValid = std::isfinite(average + level);
    detector.power = isValid ? average : 0;
    detector.level = isValid ? level : 0;
}

// A drawn curve and make-up gain lift quiet sounds by a lot, and the detector reacts only after a note has
// begun. So nothing is lifted further than 6 dB over full scale: the gain falls with the first peak, until
// the detector has caught up. That distorts no more than one wave of the note.
void ZCompressorAudioEffectPlugin::LimitLift(Detector& detector, const float* loudest, float* gains,
                                             int count) const {
    constexpr double Highest = 2;
    double peak = detector.peak;
    for (int i = 0; i < count; ++i) {
        peak = std::max<double>(loudest[i], releaseDecay * peak + ZAntiDenormal);
        gains[i] = std::min(gains[i], static_cast<float>(std::max(Highest / peak, 1.0)));
    }
    detector.peak = std::isfinite(peak) ? peak : 0;
}

ZList<double> ZCompressorAudioEffectPlugin::GetDetectedLevels() {
    ZList<double> levels;
    levels.reserve(MaxChannels);
    ZLockGuard guard(lock);
    for (int i = 0; i < (isLinked ? 1 : channelCount); ++i) levels.Add(detectors[i].level);
    return levels;
}

void ZCompressorAudioEffectPlugin::FollowOutput(double peak, int count) {
    constexpr double Fast = 0.2, Slow = 5;  // seconds
    const double blocksPerSecond = static_cast<double>(sampleRate) / count;
    meters.output = std::max(peak, meters.output * ZGetDecay(Fast, blocksPerSecond));
    meters.heldOutput = std::max(peak, meters.heldOutput * ZGetDecay(Slow, blocksPerSecond));

    double loudest = 0;
    for (const Detector& detector : detectors) loudest = std::max(loudest, detector.level);
    meters.reduction = isOnlyGain ? 1 : curve.GetReduction(loudest);
}

void ZCompressorAudioEffectPlugin::ProcessSilence(int count) {
    sideChainStates = {};
    constexpr float silence[ZPieceSize] = {};
    for (Detector& detector : detectors) {
        if (detector.level == 0) continue;
        detector.peak *= std::pow(releaseDecay, count);
        ZForEachPiece(count, [&](int, int length) {
            double detected[ZPieceSize];
            Detect(detector, silence, detected, length);
        });
    }
    if (editorOpen) FollowOutput(0, count);
}

void ZCompressorAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    ZStoreDrawnCurve(context, customShape, MakeDefaultShape());
    if (!context.IsSaving()) shownCorners = {};
    context.AlwaysValue("SideChainEnable", sideChain.enabled, false);
    const ZStoreContext hertz = context.Within(SideChain::LowestFrequency, SideChain::HighestFrequency);
    hertz.AlwaysValue("SideChainMinFrequency", sideChain.minimumFrequency, SideChain::LowestFrequency);
    hertz.AlwaysValue("SideChainMaxFrequency", sideChain.maximumFrequency, SideChain::HighestFrequency);
    context.AlwaysValue("SideChainPlay", sideChain.play, false);

    ZStoreFullGain(context, gain);
    bool isAmplitudeRatio = false;
    context.AlwaysValue("amplituderatio", isAmplitudeRatio, true);
    if (!context.IsSaving() && isAmplitudeRatio) ConvertFormerRatio();
}

// The ratio of former versions was the slope of the line above the threshold. The new line meets the old one
// at full scale.
void ZCompressorAudioEffectPlugin::ConvertFormerRatio() {
    const double level = threshold.value * threshold.value;
    if (level >= 1) return;
    const double fullScale = level + (1 - level) / ratio.value;
    const double newRatio = 1 / (1 - std::log(fullScale) / std::log(level));
    ratio.Set(std::clamp(newRatio, ratio.minimum, ratio.maximum));
}
