#pragma once

#include <optional>

#include "core/threads/synchronizer.h"
#include "dsp/spectrum/spectral_analyzer_settings.h"

// Turns audio into spectra for a display. The audio thread feeds blocks; whenever enough samples have come
// together, they are transformed and handed to the block processors. A display asks for their present result
// when it paints.
//
//     analyzer.lock = &processingLock;  // when the effect is prepared
//     analyzer.ApplySettings(sampleRate, true);
//     analyzer.Process(outputs, sampleCount, channelCount);
//     analyzer.GetSpectrum(0, ZBlockProcessor::Average, analyzer.settings.deharmonize, spectrum);
//
// With super-resolution, short transforms at five sample rates, each half of the one before, take the place
// of a long one: high frequencies are then quick and low ones exact.
class ZSpectralAnalyzer {
public:
    ZSpectralAnalyzer();
    ~ZSpectralAnalyzer();

    // Applies changed settings; without `rebuildChannels` only the window and the prefilter. Averages and
    // maxima so far are kept where they fit. The lock is held only briefly, unless the caller holds it.
    void ApplySettings(double sampleRate, bool rebuildChannels);
    double GetSampleRate() const { return hostSampleRate; }

    // Adds a further signal, with one kind of processor or with all, even those that are off in the settings.
    // Answers its channel number, from 2 on. It is analyzed after the next ApplySettings.
    int AddChannel(std::optional<ZBlockProcessor::Kind> onlyProcessor = {});

    // Processing belongs to the audio thread, under the lock. Nothing happens while the analyzer is not
    // shown, off or frozen.
    void Process(const float* const* channels, int sampleCount, int channelCount);
    void ProcessChannel(int furtherChannel, const float* samples, int sampleCount);
    // For all channels.
    void FeedSilence(int sampleCount);

    // Clears all averages and maxima.
    void ResetAll();

    // The left (or only) channel is 0, the right one 1. Silence where nothing is analyzed. `deharmonize`, 0 …
    // 1, weakens what may be overtones. `countsPauses` is for sonograms: see ZBlockProcessor::Output.
    void GetSpectrum(int channel, ZBlockProcessor::Kind processor, double deharmonize, ZSpectrum& out,
                     bool countsPauses = false);
    void ApplyPrefilter(ZSpectrum& spectrum);

    void StoreSettings(const ZStoreContext& context) { settings.Store(context); }

    // Called for every new spectrum of one channel, on the audio thread.
    class Listener {
    public:
        virtual void OnBlock(ZSpectralAnalyzer& analyzer) = 0;

    protected:
        ~Listener() = default;
    };
    void AddListener(Listener& listener, int channel = 0);
    void RemoveListener(Listener& listener);
    bool HasListeners() const { return !subscriptions.IsEmpty(); }

    ZSpectralAnalyzerSettings settings;
    ZRelaxed<ZSynchronizer*> lock = nullptr;  // the owner's, which guards processing
    ZRelaxed<bool> shown = false;             // a display is open

private:
    struct Engine;
    struct Subscription {
        Listener* listener;
        int channel;
    };
    using FurtherChannels = ZList<std::optional<ZBlockProcessor::Kind>>;

    bool IsRunning() const;

    ZRelaxed<double> hostSampleRate = 44100;
    std::unique_ptr<Engine> engine;  // none before it is first switched on
    bool isSwitchedOn = false;
    FurtherChannels furtherChannels;
    ZList<Subscription> subscriptions;
    bool prefilterActive = false;
    ZSpectrum prefilterGain;
};
