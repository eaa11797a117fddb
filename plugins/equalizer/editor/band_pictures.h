#pragma once

#include "gui/raster/bitmap.h"
#include "plugins/equalizer/equalizer_base.h"

class ZControl;

// The numbered point of each band and the curve of each filter type, made from the module's pack. A picture
// that the pack lacks is empty. The bitmaps keep their addresses, so that a ZContent may refer to them.
class ZBandPictures {
public:
    // Makes the pictures in the size of the control's style. Answers false if they have that size already.
    bool Fit(const ZControl& control);

    const ZBitmap& GetPoint(int band) const { return points[band]; }
    const ZBitmap& GetType(ZFilterType type) const { return types[static_cast<int>(type)]; }
    static ZColor GetColor(int band);

private:
    std::array<ZBitmap, ZEqualizerBase::BandCount> points;
    std::array<ZBitmap, ZEnum<ZFilterType>::Count> types;
    ZVector2DT<int> percent;
};
