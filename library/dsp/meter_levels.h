#pragma once

#include <algorithm>
#include <array>

#include "core/threads/relaxed.h"

// The data behind level meters, owned and fed by the object that processes the sound. The controls
// (ZPeakMeter) exist only while the editor does, and only read.
//
//     if (channels.isShown)
//         for (int bar = 0; bar < channels.GetShownCount(); ++bar)
//             output.AddSamples(bar, outputs[channels.GetFirstShown() + bar], count);

// Which of the feeder's channels have a bar. All meters of a panel share it.
class ZMeterChannels {
public:
    static constexpr int MaxShown = 8;

    int GetShownCount() const { return std::min<int>(count, MaxShown); }
    // The channel of bar 0.
    int GetFirstShown() const { return std::clamp<int>(chosen, 0, std::max(count - MaxShown, 0)); }

    ZRelaxed<int> count = MaxShown;  // set by the feeder
    ZRelaxed<int> chosen = 0;        // the first channel that the user wants to see
    ZRelaxed<bool> isShown = false;  // set by the panel; without it there is no need to feed
};

// For each bar a level that falls slowly and a peak that is held for two seconds, and one maximum for all.
class ZMeterLevels {
public:
    // To feed the meter, from one thread at a time.
    void SetSampleRate(double rate);
    void Reset();
    // `peak` is the highest amplitude of `count` samples. NaN and infinity count as silence.
    void AddPeak(int bar, double peak, int count);
    void AddSamples(int bar, const float* samples, int count);

    // To show it. All values are amplitudes.
    double GetLevel(int bar) const;
    double GetHeldPeak(int bar) const { return bars[bar].heldPeak; }
    double GetMaximum() const { return maximumOutdated ? 0 : maximum.Get(); }
    void ResetMaximum() { maximumOutdated = true; }

protected:
    void ResetBars() { bars = {}; }

private:
    struct Bar {
        ZRelaxed<double> energy = 0;
        ZRelaxed<double> heldPeak = 0;
        int64_t heldFor = 0;  // samples
    };
    double GetRelease(int count);

    std::array<Bar, ZMeterChannels::MaxShown> bars;
    ZRelaxed<double> maximum = 0;
    ZRelaxed<bool> maximumOutdated = false;
    double releaseLength = 256;  // samples
    int holdLength = 256;
    // The release factor for the latest count, since most blocks have the same length.
    int releasedCount = 0;
    double release = 1;
};

// The levels of a meter for gains below 1: the deepest ones are held, and the level returns to 1.
class ZGainReductionLevels : private ZMeterLevels {
public:
    using ZMeterLevels::SetSampleRate;
    // Clears the bars, but not the lowest gain.
    void Reset() { ResetBars(); }
    void AddGain(int bar, double gain, int count) { AddPeak(bar, 1 - gain, count); }

    double GetGain(int bar) const { return ToGain(GetLevel(bar)); }
    double GetHeldGain(int bar) const { return ToGain(GetHeldPeak(bar)); }
    double GetLowestGain() const { return ToGain(GetMaximum()); }
    void ResetLowestGain() { ResetMaximum(); }

private:
    static double ToGain(double reduction) { return std::max(1 - reduction, 0.0); }
};
