#pragma once

#include <array>
#include <functional>

#include "dsp/curves/adsr.h"
#include "dsp/curves/signal_generator.h"
#include "plugin/effect.h"
#include "plugin/midi/midi_processor.h"

// A gain with a parameter of every kind, most of which do nothing. It remembers what it was given.
class ZTestAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    static constexpr const char* Modes[] = {"Soft", "Normal", "Hard"};

    ZTestAudioEffectPlugin() {
        using Info = ZPluginParameterInfo;
        Add(gain).SetFloat("Gain", "gain", "", -24, 24, 0, "{+0.2} dB").With(Info::Interpolated);
        Add(dryWet).SetFloat("Dry/wet", "drywet", "", 0, 1, 1, "", &ZParameterTextPercents).SetSortKey(51);
        Add(character).SetByteFlag("Character", "", false, "character", &characterOn);
        Add(amount).SetInt("Amount", "amount", "", -5, 44, 3, "{0} steps").With(Info::Interpolated);
        Add(mode).SetEnum("Mode", "mode", "", Modes, 1);
        Add(invert).SetSwitch("Invert", "invert", "", false);
        Add(rate)
            .SetFloat("Rate", "rate", "", 0, 10, 2.5, "")
            .SetCurve(Info::Curve::Square)
            .With(Info::EndsGroup);
        Add(note).SetText("Note", "note", "");
        info.specialParameters.Add({&shape, "Shape", "LFO", 5});
        info.specialParameters.Add({&envelope, "Envelope", "", 5});
        info.midiReceiver = &notes;
        info.inputBusCount = info.maximumInputBusCount = 2;
        info.flags.SetBits(ZPluginInfo::NeedsHostTime);
    }

    void Update() override { ++updates; }
    void Process(const ZHostTimeInfo& hostTime, const float* const* inputs, float* const* outputs,
                 int count) override {
        time = hostTime;
        if (pieceCount < int(pieces.size())) pieces[pieceCount++] = {count, gain.Get(), time.position};
        if (whileProcessing) whileProcessing();
        const double factor = invert.IsOn() ? -1 : 1;
        MixGain(gain, inputs, outputs, count, factor, false);
    }
    int GetLatency() override {
        if (whilePreparing) whilePreparing();
        return latency;
    }

    struct Notes : ZMIDIProcessorBase {
        void ProcessNote(int, double, int, int note, double, bool on) override {
            sounding += on ? 1 : -1;
            last = note;
        }
        void ProcessPitchBend(int, double, int, double value) override { bend = value; }
        int sounding = 0;
        int last = -1;
        double bend = 0;
    };
    struct Piece {
        int count;
        double gain;
        double position;
    };

    ZPluginParameterInfo gain, dryWet, character, amount, mode, invert, rate, note;
    ZRelaxed<bool> characterOn = false;
    ZSignalGenerator shape;
    ZADSR envelope;
    Notes notes;
    ZHostTimeInfo time;
    int latency = 0;
    std::function<void()> whilePreparing;
    std::function<void()> whileProcessing;
    int updates = 0;
    std::array<Piece, 64> pieces;
    int pieceCount = 0;

    using ZPlugin::SendToHost;
    int PreparedChannels() const { return channelCount; }
    int PreparedRate() const { return sampleRate; }
};
