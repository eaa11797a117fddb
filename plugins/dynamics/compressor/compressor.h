#pragma once

#include <chrono>

#include "dsp/filters.h"
#include "plugin/effect.h"
#include "plugins/dynamics/compressor/compressor_curve.h"

// Makes loud parts quieter. A detector follows the level of the sound, and a curve says how loud that level
// shall be. The detector can listen to a band of the sound only.
class ZCompressorAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZCompressorAudioEffectPlugin();

    void Prepare(int newChannelCount, int newSampleRate) override;
    void Update() override;
    void Process(const ZHostTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override;
    void ProcessSilence(int count) override;
    // Never at rest: the detector has to follow the level of the music during a bypass, too.
    bool IsSilent() override { return false; }
    void SerializeSettings(ZStoreContext& context) override;
    void OnSettingsLoaded() override { hasLoaded = true; }

    // The band that the detector listens to. At the ends of the range its two filters are off.
    struct SideChain {
        static constexpr double LowestFrequency = 20;
        static constexpr double HighestFrequency = 20000;

        bool IsFiltered() const {
            return enabled && (minimumFrequency > LowestFrequency || maximumFrequency < HighestFrequency);
        }
        ZRelaxed<bool> enabled = false;
        ZRelaxed<double> minimumFrequency = LowestFrequency;
        ZRelaxed<double> maximumFrequency = HighestFrequency;
        ZRelaxed<bool> play = false;  // the band is heard in place of the compressed sound
    } sideChain;

    // The curve that the user draws; under the lock. While it is not in use and an editor is open, it shows
    // the corners of the present curve, until the user has changed it.
    ZEnvelope customShape;

    // How loud each channel is, or all linked ones together.
    ZList<double> GetDetectedLevels();
    // Turns a detected level into a gain; under the lock.
    ZCompressorCurve curve;

    // What an open editor shows; not updated while none is open.
    ZRelaxed<bool> editorOpen = false;
    struct Meters {
        ZRelaxed<double> output = 0;  // amplitudes, falling quickly and slowly
        ZRelaxed<double> heldOutput = 0;
        ZRelaxed<double> reduction = 1;  // a gain
    } meters;

private:
    using Clock = std::chrono::steady_clock;

    struct Detector {
        double power = 0;
        double level = 0;
        double peak = 0;  // falls as fast as the level; used only while the curve lifts or the gain glides
        // How far the gain still is from what new settings ask for: the states of two low-passes in series.
        double rest = 0, followingRest = 0;
        // The detected level when the settings changed, 0 if nothing was detected. A louder sound gets a
        // smaller part of the rest.
        double restLevel = 0;
        double GetRestShare(double newLevel) const {
            return restLevel > 0 && newLevel > restLevel ? restLevel / newLevel : 1;
        }
    };
    struct Piece {
        int start, count;
        Ramp inputGain, outputGain;
    };

    void Listen(const float* const* inputs, int count);
    void StartDetectors();
    void ShowCorners();
    void GlideFrom(const std::array<double, MaxChannels>& gainsBefore);
    void Glide(Detector& detector, const double* levels, float* gains, int count) const;
    void ProcessPiece(const Piece& piece, const float* const* inputs, float* const* outputs);
    void Detect(Detector& detector, const float* power, double* levels, int count) const;
    void LimitLift(Detector& detector, const float* loudest, float* gains, int count) const;
    void FollowOutput(double peak, int count);
    void ConvertFormerRatio();

    ZPluginParameterInfo gain, outputGain, attack, release, rmsLength, threshold, ratio, kneeMode, kneeSize;
    ZPluginParameterInfo linkChannels, maximize, customShapeOn;

    std::array<Detector, MaxChannels> detectors;   // linked channels share the first one
    std::array<double, MaxChannels> heardPower{};  // of the latest input, whatever the settings are
    Clock::time_point latestBlock;                 // when it was processed
    bool hasLoaded = false;                        // settings, since it was prepared
    bool isOnlyGain = false;
    bool isLinked = false;
    int glided = 0, glideLength = 0;  // samples
    double powerDecay = 0, attackDecay = 0, releaseDecay = 0;
    ZCompressorCurve::Corners shownCorners;  // in the custom shape, while the user has not changed them

    std::array<ZAudioFilters::BiquadSection, 2> sideChainFilters;
    std::array<std::array<ZAudioFilters::SectionState, 2>, MaxChannels> sideChainStates;
};
