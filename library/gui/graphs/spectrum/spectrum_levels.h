#pragma once

#include "dsp/spectrum/spectral_analyzer_settings.h"
#include "gui/graphs/graph_transform.h"

// A spectrum on a scale of decibels: 0 is the lowest level shown, 1 is 0 dB. Its points run from x = 0 to 1.
class ZSpectrumLevels {
public:
    struct Peak {
        double frequency;  // Hz
        double level;
    };
    static constexpr int MaxPeakCount = 4;

    ZSpectrumLevels() = default;
    ZSpectrumLevels(const ZSpectrum& spectrum, int lowestdB);

    // The level for a column of a plot. A wide plot interpolates between the points; in a narrow one a column
    // shows the highest of its points, so that no peak is skipped.
    double Read(double x, const ZGraphMapping& columns) const;
    // The peaks within 20 dB of the highest point, the loudest first.
    ZList<Peak> FindPeaks() const;

    bool operator==(const ZSpectrumLevels&) const = default;

private:
    double GetPeakFrequency(int point) const;

    std::array<float, ZSpectrum::PointCount> levels{};
    float range = 1;  // dB
};
