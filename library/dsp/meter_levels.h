#pragma once

#include <algorithm>
#include <array>

#include "core/threads/relaxed.h"

// What level meters show, as plain data. Whoever has the sound owns it and feeds it; the controls
// (ZPeakMeter) come and go with the editor and only read.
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
    // The feeder's side: one thread at a time.
    void SetSampleRate(double rate);
    void Reset();
    // The highest amplitude of so many samples. One that is not finite counts as silence.
    void AddPeak(int bar, double peak, int count);
    void AddSamples(int bar, const float* samples, int count);

    // The display's side. All values are amplitudes.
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
    // Blocks mostly have one length.
    int releasedCount = 0;
    double release = 1;
};

// The levels of a meter for gains below 1: the deepest ones are held, and the level returns to 1.
class ZGainReductionLevels : private ZMeterLevels {
public:
    using ZMeterLevels::SetSampleRate;
    // The lowest gain stays.
    void Reset() { ResetBars(); }
    void AddGain(int bar, double gain, int count) { AddPeak(bar, 1 - gain, count); }

    double GetGain(int bar) const { return ToGain(GetLevel(bar)); }
    double GetHeldGain(int bar) const { return ToGain(GetHeldPeak(bar)); }
    double GetLowestGain() const { return ToGain(GetMaximum()); }
    void ResetLowestGain() { ResetMaximum(); }

private:
    static double ToGain(double reduction) { return std::max(1 - reduction, 0.0); }
};
