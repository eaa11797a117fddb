#include "plugins/equalizer/equalizer_base.h"

#include <algorithm>
#include <cmath>

#include "core/globals.h"
#include "core/text/formatter.h"
#include "core/text/number.h"

double ZEqualizerBase::GetQ(double bandwidth) {
    return 20 - 19.95 * std::pow(bandwidth, 0.25);
}

double ZEqualizerBase::GetBandwidth(double q) {
    return std::pow((20 - std::clamp(q, 0.05, 20.0)) / 19.95, 4);
}

std::optional<double> ZEqualizerBase::ReadQ(const ZString& text) {
    const std::optional<double> q = ZReadTypedNumber(text);
    return q ? std::optional(GetBandwidth(*q)) : std::nullopt;
}

const ZEqualizerBase::TypeInfo& ZEqualizerBase::GetTypeInfo(ZFilterType type) {
    static constexpr TypeInfo types[] = {
        {.name = "Peak", .picture = "peak", .hasGain = true, .hasQ = true, .startsRow = true},
        {.name = "Low-shelf", .picture = "lowshelf", .hasGain = true, .hasQ = true, .startsRow = true},
        {.name = "High-shelf", .picture = "highshelf", .hasGain = true, .hasQ = true},
        {.name = "Low-pass",
         .picture = "lowpass",
         .slope = 12,
         .hasOrder = true,
         .hasQ = true,
         .startsRow = true},
        {.name = "High-pass", .picture = "highpass", .slope = 12, .hasOrder = true, .hasQ = true},
        {.name = "Low-pass", .picture = "lowpass", .slope = 6, .hasOrder = true, .startsRow = true},
        {.name = "High-pass", .picture = "highpass", .slope = 6, .hasOrder = true},
        {.name = "Band-pass", .picture = "bandpass", .hasQ = true, .startsRow = true},
        {.name = "Notch", .picture = "notch", .hasQ = true},
    };
    static_assert(std::size(types) == ZEnum<ZFilterType>::Count);
    return types[static_cast<int>(type)];
}

ZString ZEqualizerBase::GetTypeText(ZFilterType type, int order, const ZString& separator) {
    const TypeInfo& info = GetTypeInfo(type);
    if (info.slope == 0) return info.name;
    return ZFormat("{0}{2}({1} dB/oct)", ZString(info.name), info.slope * (order + 1), separator);
}

void ZEqualizerBase::BandPoint::Store(const ZStoreContext& context) {
    context.Within(MinFrequency, MaxFrequency).Value("x", frequency);
    context.Within(-MaxGain, MaxGain).Value("y", gain);
    context.Value("enabled", enabled, true);
    // A stored band without a Q gets the largest bandwidth.
    auto storedQ = static_cast<float>(context.IsSaving() ? GetQ(bandwidth) : 0);
    context.Value("q", storedQ);
    if (!context.IsSaving()) bandwidth = GetBandwidth(storedQ);
    context.Value("type", type);
    context.Within(0, MaxOrder).Value("Order", order, 0);
    context.Within(-1, 1).Value("Harmonics.Depth", harmonicsDepth, 0);
    context.Within(1, HarmonicCount).Value("Harmonics.MaxCount", harmonicsMaxCount, HarmonicCount);
    context.Within(1, 48).Value("Harmonics.Semitones", harmonicsSemitones, 12);
    context.Value("L", left, true);
    context.Value("R", right, true);
    if (context.HasChild("Harmonics")) context.Child("Harmonics").Values("Item", harmonics);
}

void ZEqualizerBase::BandPoint::ResetSettings() {
    const BandPoint defaults;
    bandwidth = defaults.bandwidth;
    type = defaults.type;
    order = defaults.order;
    left = defaults.left;
    right = defaults.right;
    harmonicsDepth = defaults.harmonicsDepth;
    harmonicsSemitones = defaults.harmonicsSemitones;
    harmonicsMaxCount = defaults.harmonicsMaxCount;
    harmonics = defaults.harmonics;
}

void ZEqualizerBase::BandPoint::Clamp() {
    frequency = std::clamp<double>(frequency, MinFrequency, MaxFrequency);
    gain = std::clamp<double>(gain, -MaxGain, MaxGain);
    bandwidth = std::clamp<double>(bandwidth, 0, 1);
    order = std::clamp<int>(order, 0, MaxOrder);
    harmonicsDepth = std::clamp<double>(harmonicsDepth, -1, 1);
    harmonicsSemitones = std::clamp<double>(harmonicsSemitones, 1, 48);
    harmonicsMaxCount = std::clamp(harmonicsMaxCount, 1, HarmonicCount);
}

ZEqualizerBase::BandPoint ZEqualizerBase::GetDefaultBand(int index) {
    BandPoint band;
    band.frequency = MinFrequency + (MaxFrequency - MinFrequency) * (index + 1) / (BandCount + 1);
    band.enabled = index == 3;
    if (index == 0) band.type = ZFilterType::LowShelf;
    if (index == BandCount - 1) band.type = ZFilterType::HighShelf;
    return band;
}

void ZEqualizerBase::ResetBands() {
    for (int i = 0; i < BandCount; ++i) bands[i] = GetDefaultBand(i);
}

void ZEqualizerBase::RandomizeBands(double amount) {
    ZRandom& random = ZRandom::Global();
    const auto move = [&](double distance) { return distance * amount * (2 * random.NextUnit() - 1); };
    for (BandPoint& band : bands) {
        band.frequency = band.frequency + move(3);
        band.gain = band.gain + move(24);
        band.bandwidth = band.bandwidth + move(1);
        band.Clamp();
        if (amount < 0.5) continue;
        band.type = static_cast<ZFilterType>(random.Next() % ZEnum<ZFilterType>::Count);
        band.enabled = random.Next() & 1;
    }
}

void ZEqualizerBase::Store(const ZStoreContext& context) {
    const ZStoreContext graph = context.Child("Graph");
    if (context.IsSaving()) {
        graph.GetItem().DeleteSubItems();
        for (BandPoint& band : bands) band.Store(ZStoreContext::Saving(*graph.GetItem().AddSubItem("point")));
    } else {
        ResetBands();
        ZXmlChildIterator points(graph.GetItem(), "point");
        for (BandPoint& band : bands) {
            band.enabled = false;
            if (ZXMLItem* point = points.Next()) band.Store(ZStoreContext::Loading(*point));
        }
    }
    areas.Store(context.Child("Areas"));
    context.Value("AutoListenEnabled", autoListen.enabled, false);
    context.Within(MinFrequency, MaxFrequency).Value("HighPassF", highPassFrequency, MinFrequency);
    context.Value("HighPassType", highPassType);
    context.Within(MinFrequency, MaxFrequency).Value("LowPassF", lowPassFrequency, MaxFrequency);
    context.Value("LowPassType", lowPassType);

    // Former versions stored half of each gain, and no attribute "halfgain".
    int halfGain = 0;
    context.AlwaysValue("halfgain", halfGain, 1);
    if (context.IsSaving()) return;

    if (context.GetItem().HasAttribute("parameterhighfreq")) LoadThreeBands(context);
    if (halfGain)
        for (BandPoint& band : bands) band.gain = std::clamp(2 * band.gain, -MaxGain, MaxGain);
}

// The first versions had three bands, whose settings were ordinary parameters.
void ZEqualizerBase::LoadThreeBands(const ZStoreContext& context) {
    static constexpr struct {
        int band;
        ZFilterType shelf;
        const char *shelfKey, *frequencyKey, *gainKey, *qKey;
    } formerBands[] = {
        {0, ZFilterType::LowShelf, "parameterlowshelf", "parameterlowfreq", "parameterlowgain",
         "parameterlowq"},
        {3, ZFilterType::Peak, "", "parametermidfreq", "parametermiddlegain", "parametermiddleq"},
        {5, ZFilterType::HighShelf, "parameterhighshelf", "parameterhighfreq", "parameterhighgain",
         "parameterhighq"},
    };
    for (const auto& former : formerBands) {
        BandPoint& band = bands[former.band];
        bool isShelf = false;
        double formerQ = 1;
        context.LoadValue(former.shelfKey, isShelf);
        context.Within(MinFrequency, MaxFrequency).LoadValue(former.frequencyKey, band.frequency);
        context.Within(-MaxGain, MaxGain).AlwaysValue(former.gainKey, band.gain, 0);
        context.LoadValue(former.qKey, formerQ);
        band.type = isShelf ? former.shelf : ZFilterType::Peak;
        band.bandwidth = GetBandwidth(formerQ);
        band.enabled = true;
    }
}
