#pragma once

#include "gui/raster/bitmap.h"
#include "plugins/equalizer/equalizer_base.h"

class ZControl;

// The numbered point of each band and the curve of each filter type, made from the module's pack. A picture
// that the pack lacks is empty. Contents may refer to them: they stay where they are.
class ZBandPictures {
public:
    // Makes them in the size of the control's style. False when they have that already.
    bool Fit(const ZControl& control);

    const ZBitmap& GetPoint(int band) const { return points[band]; }
    const ZBitmap& GetType(ZFilterType type) const { return types[static_cast<int>(type)]; }
    static ZColor GetColor(int band);

private:
    std::array<ZBitmap, ZEqualizerBase::BandCount> points;
    std::array<ZBitmap, ZEnum<ZFilterType>::Count> types;
    ZVector2DT<int> percent;
};
