#include "plugins/equalizer/editor/band_sliders.h"

#include "core/text/formatter.h"
#include "values/unit_values.h"

ZString ZFormatQ(double bandwidth) {
    return ZFormat("{0;.2}", ZEqualizerBase::GetQ(bandwidth));
}

namespace {

// A bandwidth, which grows to the right, shown and typed as the Q that engineers know.
using ZValueQ = ZValueUnit<ZFormatQ, ZEqualizerBase::ReadQ>;

struct SemitonesValue : ZValueNumber<double> {
    SemitonesValue(const ZValueRef<double>& where, double minimum, double maximum)
        : ZValueNumber(where, minimum, maximum) {
        format = "{0.02}";
    }
};

struct SliderMaker {
    template <typename Value, typename Field>
    ZTracker& Make(Field field, ZGraphRange range) const {
        auto value = std::make_unique<Value>(&(bands[index].*field), range.minimum, range.maximum);
        value->defaultValue = ZEqualizerBase::GetDefaultBand(index).*field;
        auto& slider = parent.Add<ZTracker>(id, std::move(value));
        bands.Connect(slider, index, field);
        return slider;
    }

    ZControl& parent;
    const ZString& id;
    ZEditedBands& bands;
    int index;
};

}  // namespace

ZTracker& ZAddBandSlider(ZControl& parent, const ZString& id, ZBandSlider kind, ZEditedBands& bands,
                         int index) {
    using Band = ZEditedBands::Band;
    const SliderMaker maker{parent, id, bands, index};
    switch (kind) {
        case ZBandSlider::Frequency:
            return maker.Make<ZValueFrequencyLog>(&Band::frequency, ZEditedBands::Ranges.x);
        case ZBandSlider::Q:
            return maker.Make<ZValueQ>(&Band::bandwidth, {0, 1});
        case ZBandSlider::Gain:
            return maker.Make<ZValueGain>(&Band::gain, ZEditedBands::Ranges.y);
        case ZBandSlider::HarmonicsDepth:
            return maker.Make<ZValuePercents>(&Band::harmonicsDepth, {-1, 1});
        case ZBandSlider::HarmonicsMaxCount:
            return maker.Make<ZValueNumber<int>>(&Band::harmonicsMaxCount, {1, Band::HarmonicCount});
        default:
            return maker.Make<SemitonesValue>(&Band::harmonicsSemitones, {1, 48});
    }
}
