#pragma once

#include <array>
#include <optional>

#include "core/threads/relaxed.h"
#include "plugins/equalizer/areas.h"
#include "values/enums.h"

// Everything that a user can set on the equalizer's filters: six bands, a high-pass and a low-pass. The
// processor makes filters of it, the automation shows it to the host, and an editor draws it.
struct ZEqualizerBase {
    static constexpr int BandCount = 6;
    // Frequencies are log10 of hertz, gains are decibels.
    static constexpr double MinFrequency = 1.3010299956639813;  // 20 Hz
    static constexpr double MaxFrequency = 4.301029995663981;   // 20 kHz
    static constexpr double MaxGain = 24;

    // Users read Q, from 20 to 0.05. Bands keep it as a bandwidth from 0 to 1, in which equal steps sound
    // alike.
    static double GetQ(double bandwidth);
    static double GetBandwidth(double q);
    // The bandwidth for a typed Q.
    static std::optional<double> ReadQ(const ZString& text);

    struct TypeInfo {
        const char* name;
        const char* picture;
        int slope = 0;  // of one filter, in dB per octave; 0 where it has none
        bool hasGain = false;
        bool hasOrder = false;
        bool hasQ = false;
        bool startsRow = false;  // of the buttons that choose a type
    };
    static const TypeInfo& GetTypeInfo(ZFilterType type);
    // "Low-pass (24 dB/oct)"
    static ZString GetTypeText(ZFilterType type, int order, const ZString& separator = " ");

    struct BandPoint {
        static constexpr int HarmonicCount = 10;
        static constexpr int MaxOrder = 9;

        void Store(const ZStoreContext& context);
        // Resets everything but the place in the graph and whether the band is on.
        void ResetSettings();
        void Clamp();
        bool operator==(const BandPoint&) const = default;

        ZRelaxed<double> frequency = 3;
        ZRelaxed<double> gain = 0;
        ZRelaxed<bool> enabled = true;
        ZRelaxed<double> bandwidth = GetBandwidth(0.7071067811865476);
        ZRelaxed<ZFilterType> type = ZFilterType::Peak;
        ZRelaxed<int> order = 0;  // low-pass and high-pass: how often the filter is repeated
        // Only stored, without any effect: each band filters all channels.
        bool left = true;
        bool right = true;

        // Harmonics: copies of a peak or shelf at higher frequencies.
        ZRelaxed<double> harmonicsDepth = 0;  // the gain of each one as a part of the one before, −1 … 1
        ZRelaxed<double> harmonicsSemitones = 12;  // the distance between them
        int harmonicsMaxCount = HarmonicCount;
        std::array<bool, HarmonicCount> harmonics;  // which of them are heard

        BandPoint() { harmonics.fill(true); }
    };

    // As a new equalizer has it.
    static BandPoint GetDefaultBand(int index);

    ZEqualizerBase() { ResetBands(); }
    void ResetBands();
    void RandomizeBands(double amount);
    void Store(const ZStoreContext& context);

    std::array<BandPoint, BandCount> bands;

    // The high-pass is off at 20 Hz, the low-pass at 20 kHz.
    double highPassFrequency = MinFrequency;
    double lowPassFrequency = MaxFrequency;
    ZHighPassType highPassType = ZHighPassType::HP12;
    ZLowPassType lowPassType = ZLowPassType::LP12;

    // Plays only what a band does while the user drags it, or only a region of the spectrum.
    struct AutoListen {
        bool IsSolo() const { return enabled && band >= 0; }

        ZRelaxed<bool> enabled = false;
        int band = -1;
        bool regionActive = false;
        double regionFrequency = 1000;  // Hz
        double regionWidth = 0;         // as the bandwidth of a band
    } autoListen;

    ZAreas areas;

private:
    void LoadThreeBands(const ZStoreContext& context);
};
