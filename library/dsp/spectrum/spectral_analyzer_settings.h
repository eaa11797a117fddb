#pragma once

#include <array>

#include "core/threads/relaxed.h"
#include "dsp/curves/envelope.h"
#include "dsp/spectrum/block_processor.h"
#include "dsp/spectrum/value_to_color.h"

// Magnitudes at 1024 frequencies from 20 Hz to 20 kHz, in equal steps of the logarithm.
struct ZSpectrum : std::array<float, 1024> {
    static constexpr int PointCount = 1024;
    static double GetFrequency(double point);

    // Stored as the text of an element. An invalid text gives silence.
    void Store(const ZStoreContext& context);
};

// Everything that a user can set on the analyzer. What concerns the analysis takes effect with
// ZSpectralAnalyzer::ApplySettings, the rest when the analyzer is drawn.
struct ZSpectralAnalyzerSettings {
    ZSpectralAnalyzerSettings();
    void Store(const ZStoreContext& context);

    bool enabled = true;
    bool useSideChain = false;
    bool pre = false;  // analyze what comes in, not what goes out

    double slope = 3;  // dB per octave
    double gain = 0;   // dB
    double deharmonize = 0;
    ZSpectralAnalyzerChannelMode channelMode = ZSpectralAnalyzerChannelMode::Mix;
    bool normalize = true;
    ZRelaxed<bool> freeze = false;
    bool superResolution = false;
    double alpha = 1;                      // opacity of all graphs
    ZRelaxed<double> averageLength = 0.1;  // seconds
    ZRelaxed<double> smoothness = 0.01;
    bool maximizedSmoothing = false;
    int resolutiondB = -60;  // the lowest level shown
    ZSpectralAnalyzerFFTSize fftSize = ZSpectralAnalyzerFFTSize::Size4096;
    int overlap = 4;
    ZSignalWindowType windowType = ZSignalWindowType::Hann;

    ZEnvelope prefilter;  // dB over log10 of the frequency; it is taken off the spectrum
    double prefilterDepth = 1;

    struct Graph {
        void Store(const ZStoreContext& context);

        bool fill = false;
        bool peaks = false;
        bool showColorValues = false;
        bool overrideColor = true;
        ZColor color;
    };
    // One for each kind of ZBlockProcessor.
    std::array<Graph, ZBlockProcessor::KindCount> processors;
    std::array<bool, ZBlockProcessor::KindCount> processorEnabled = {true, false, false, false};

    bool comparisonEnable = false;
    Graph comparison;
    ZSpectrum comparisonSpectrum{};

    bool sonogramEnabled = false;
    double sonogramAlpha = 1;
    ZValueToColor<5> sonogramColors;
};
