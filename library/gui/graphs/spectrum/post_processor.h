#pragma once

#include "dsp/spectrum/smoothing_filter.h"
#include "dsp/spectrum/spectral_analyzer.h"

// Changes a spectrum for display only: by the analyzer's prefilter, a slope, a gain and smoothing.
class ZSpectrumPostProcessor {
public:
    struct Settings {
        double slope = 0;  // dB per octave, from the lowest point on
        double gain = 0;   // dB
        double smoothness = 0;
        bool maximizedSmoothing = false;
        bool operator==(const Settings&) const = default;
    };

    explicit ZSpectrumPostProcessor(ZSpectralAnalyzer& source) : analyzer(source) { factors.fill(1); }

    const Settings& GetSettings() const { return settings; }
    void SetSettings(const Settings& newSettings);
    void Process(ZSpectrum& spectrum);

private:
    ZSpectralAnalyzer& analyzer;
    Settings settings;
    ZSpectrum factors;  // slope and gain
    ZSmoothingFilter smoother;
};
