#pragma once

#include <memory>

#include "core/object.h"

// Combines successive spectra into one curve of the analyzer: an average over some time or since the last
// reset, or the maximum, falling slowly or held. Spectra are natural logarithms of magnitudes, so averages
// are geometric and the maximum falls by the same number of decibels each second.
class ZBlockProcessor : public ZObject {
public:
    enum Kind { Average, AverageInfinite, Maximum, MaximumInfinite };
    static constexpr int KindCount = 4;
    // The least that a bin holds: ln 1e-10.
    static constexpr float Silence = -23.0258509f;

    // For spectra of `binCount` values, `framesPerSecond` of them each second. An average covers the latest
    // `frameCount`. Unknown kinds are averages.
    static std::unique_ptr<ZBlockProcessor> Create(int kind, int binCount, int frameCount,
                                                   double framesPerSecond);

    virtual void Reset() = 0;
    virtual void Process(const float* frame) = 0;
    // Averages leave out pauses, whose level of -200 dB would outweigh the music. Only the moving average can
    // count them, for a sonogram, which shows when nothing is heard.
    virtual void Output(float* out, bool countsPauses) const = 0;
    // Goes on where a processor of the same kind stopped, if it had the same size.
    virtual void TakeHistory(ZBlockProcessor& former) = 0;
};
