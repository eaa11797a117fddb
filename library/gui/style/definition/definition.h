#pragma once

#include <array>
#include <memory>

#include "core/files/resource_package.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/font.h"
#include "gui/window/cursor.h"
#include "values/enums.h"

// One value for each member of an enumeration.
template <typename Enum, typename Value>
struct ZEnumTable {
    Value& operator[](Enum member) { return values[static_cast<size_t>(member)]; }
    const Value& operator[](Enum member) const { return values[static_cast<size_t>(member)]; }

    // Sets every value to read(member, name of the member).
    template <typename Read>
    void Fill(Read read) {
        for (int i = 0; i < ZEnum<Enum>::Count; ++i) values[i] = read(Enum(i), ZEnum<Enum>::GetName(Enum(i)));
    }

    std::array<Value, ZEnum<Enum>::Count> values{};
};

using ZMainColors = std::array<ZColor, 4>;

// The attribute that holds a main colour, in definitions and in the user's settings.
ZString ZGetMainColorKey(int index);
// A picture that the pack lacks is one transparent pixel.
ZBitmap ZLoadStyleImage(const ZResourcePackage& pack, const ZString& id);
// The id of the picture at twice the size, if the pack has it; otherwise `id` itself.
ZString ZGetLargestImageId(const ZResourcePackage& pack, const ZString& id);

// What every style reads from its pack, whatever it draws with: colours, sizes, fonts and pictures, all
// scaled to the user's size already.
struct ZStyleDefinition {
    using Size = ZVector2DT<int>;

    struct ContentRendering {
        int8_t invert = -1;  // 0 or 1; anything else asks the parent
        uint8_t textShadowAlpha = 100;
    };

    ZStyleDefinition() = default;
    // Throws when something required is missing, and names it.
    explicit ZStyleDefinition(ZResourcePackage& pack);

    // Whether pictures are enlarged: not below 150 %, since a slightly enlarged picture looks blurred.
    bool IsEnlarged() const { return std::max(resizeX, resizeY) >= 1.5; }
    // Makes both the default and the minimal size at least that large.
    void RaiseSizes(ZControlType type, Size size);
    // The alpha as it is shown in a draw state.
    uint8_t FadeByState(uint8_t alpha, uint8_t state) const;
    ZColor FadeByState(ZColor color, uint8_t state) const;

    ZMainColors mainColors;
    double resizeX = 1;
    double resizeY = 1;
    ZEnumTable<ZControlType, Size> defaultSizes;
    ZEnumTable<ZControlType, Size> minimalSizes;
    ZEnumTable<ZControlType, ContentRendering> contentRendering;
    ZEnumTable<ZStdMetric, int> metrics;
    ZEnumTable<ZStdIcon, ZBitmap> icons;
    ZEnumTable<ZStdBitmap, ZBitmap> bitmaps;
    ZEnumTable<ZStdFont, ZFont> fonts;
    ZEnumTable<ZStdCursor, std::unique_ptr<ZCursor>> cursors;
    ZEnumTable<ZStdColor, ZColor> colors;

private:
    void ReadControlSizes(const ZXMLItem& root);
    void ReadMetrics(const ZXMLItem& root);
    void ReadPictures(ZResourcePackage& pack);
    void ReadColors(const ZXMLItem& element);

    float disabledAlpha = 1;
    float focusedAlpha = 1;
    float highlightedAlpha = 1;
    float clickedAlpha = 1;
};
