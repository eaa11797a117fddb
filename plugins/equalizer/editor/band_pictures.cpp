#include "plugins/equalizer/editor/band_pictures.h"

#include "gui/controls/control.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/definition/definition.h"
#include "plugin/module.h"

namespace {

constexpr uint8_t Hues[ZEqualizerBase::BandCount] = {0, 31, 63, 95, 127, 159};
constexpr ZColor NumberColor(0, 0, 0, 150);

ZBitmap Load(const ZString& key, const ZControl& control) {
    ZBitmap picture;
    ZBoundary("Load band image", [&] {
        const ZResourcePackage& pack = ZModule::Get()->GetResources();
        picture.LoadFromResource(pack.FindResource("eq" + key));
        const int width = control.ScaleX(picture.Width()), height = control.ScaleY(picture.Height());
        if (width > picture.Width() || height > picture.Height())
            picture.LoadFromResource(pack.FindResource(ZGetLargestImageId(pack, "eq" + key)));
        picture.Resize(width, height);
    });
    return picture;
}

}  // namespace

ZColor ZBandPictures::GetColor(int band) {
    return ZSetHSV({0, 0, 0}, {Hues[band], 100, 232});
}

bool ZBandPictures::Fit(const ZControl& control) {
    const ZVector2DT<int> wanted = {control.ScaleX(100), control.ScaleY(100)};
    if (std::exchange(percent, wanted) == wanted) return false;

    for (size_t i = 0; i < types.size(); ++i)
        types[i] = Load(ZEqualizerBase::GetTypeInfo(static_cast<ZFilterType>(i)).picture, control);

    using namespace ZTextLayoutBits;
    ZFont& font = *control.GetStyle().GetFont(ZStdFont::Bold);
    points.fill(Load("eqpoint", control));
    for (int band = 0; band < std::ssize(points); ++band) {
        ZBitmap& point = points[band];
        point.Colorize(GetColor(band));
        ZDrawerToZBitmap(point).AlignedTextOut(font, point.GetArea(), ZString::FromInteger(band + 1),
                                               Centre | VerticalCentre | SingleLine, NumberColor,
                                               ZColorOp::Overlay);
    }
    return true;
}
