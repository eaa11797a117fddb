#pragma once

#include "dsp/curves/signal_generator.h"
#include "plugin/audio/host_sync.h"
#include "plugin/modulators/lfo_envelope.h"
#include "plugin/modulators/lfo_follower.h"
#include "plugin/modulators/lfo_pitch.h"
#include "plugin/modulators/lfo_randomizer.h"

class ZAutomationAdapter;

enum class ZLFOMode { Normal, Envelope, MIDIEnvelope, Random, Pitch };
template <>
inline constexpr auto ZEnumNames<ZLFOMode> =
    std::array{"Normal", "Envelope", "MIDI Envelope", "Random", "Pitch"};

// A modulator that moves its targets by a drawn shape, or by a source such as an envelope.
class ZLFO final : public ZModulator {
public:
    ZLFO(ZAudioPlugin& plugin, ZPlugin& owner, int number);

    void Register(ZParameterTable& table) override;
    void Prepare(double rate) override;
    void Forget() override { follower.Forget(); }
    bool IsRunning() const override { return enabled.IsOn() && !IsLearning(); }
    void Process(const ZModulatorInput& input) override;
    void ProcessNote(int channel, int note, double velocity, bool on) override;
    void Randomize(const ZParameterTable& table) override;
    void Store(const ZStoreContext& context) override;
    void OnSettingsLoaded() override;

    // The user's operations; these and Store take the locks by themselves. The modulator borrows its targets:
    // while it runs, each remembers the value that the user has set, and restores it when the modulator stops
    // or drops the target. This also holds when the host or a state switches it.
    void SetEnabled(bool on);
    void InsertTarget(int position, int parameter) override;
    void SetTargetParameter(int target, int parameter) override;
    void RemoveTarget(int target) override;
    void EnableTarget(int target, bool on) override;
    void StartLearning(bool clear) override;
    void StopLearning() override;
    // Takes over another modulator's settings, while the parameters stay where they are.
    void Paste(ZXMLItem& settings);
    void SetMode(ZLFOMode newMode);
    void SetEnvelopeMode(ZLFOEnvelopeMode newMode);

    ZLFOMode GetMode() const { return mode; }
    // The host has connected more channels than one bus has.
    bool HasSideChain() const;
    // Whether the adapter shows one of this modulator's settings to the host.
    bool IsOwnAdapter(const ZAutomationAdapter& adapter) const;

    // Lets notes restart the shape.
    struct Reset {
        void Store(const ZStoreContext& context);

        ZRelaxed<bool> enabled = false;
        ZRelaxed<double> minVelocity = 0;
        ZRelaxed<double> maxVelocity = 1;
        ZRelaxed<double> phase = 0;
        ZRelaxed<int> channel = 0;  // 0 = all
    };

    ZPluginParameterInfo enabled;
    ZPluginParameterInfo frequency;
    ZRelaxed<bool> highSpeed = false;  // ten times the frequency
    ZRelaxed<bool> sideChain = false;  // sources listen to it, not to the main input
    ZSignalGenerator shape;
    ZAudioPluginHostSync sync;
    Reset reset;
    ZLFOFollower follower;
    ZLFOEnvelope envelope;
    ZLFORandomizer randomizer;
    ZLFOPitch pitch;

private:
    double AdvanceShape(const ZModulatorInput& input);
    double GetSourceValue(ZLFOSource& source, const ZModulatorInput& input, double lfo);
    template <typename Change>
    void WhileStopped(Change change);
    void OnSwitched();
    // Called under the processing lock.
    void BorrowTargets();
    void ReturnTargets();
    void ForgetBackups();
    // Chooses a random target; answers false when it finds none.
    bool DrawTarget(const ZParameterTable& table);

    ZPlugin& effect;
    const ZString title;
    // In the order of the modes.
    const std::array<ZLFOSource*, 5> sources = {nullptr, &follower, &envelope, &randomizer, &pitch};
    ZRelaxed<ZLFOMode> mode = ZLFOMode::Normal;
    bool isReturning = false;
    double phase = 0;  // in periods
    double sampleRate = 44100;
};
