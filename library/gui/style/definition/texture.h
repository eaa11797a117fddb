#pragma once

#include <array>
#include <optional>
#include <vector>

#include "gui/raster/drawer.h"
#include "gui/style/definition/definition.h"

struct ZTextureSource {
    // Textures are not resampled for the user's size, but a skin may bring a larger picture.
    ZBitmap LoadImage(const ZString& id) const;

    const ZResourcePackage& pack;
    const ZMainColors& mainColors;
    bool isEnlarged = false;
};

// One state of a texture: a nine-slice bitmap, a fill over it, and an outline over both. Tinted when read.
class ZStateImage {
public:
    using Size = ZVector2DT<int>;

    // The values that a state takes from its texture element, unless it has its own.
    struct Shape {
        void Read(const ZXMLItem& element);

        Size size;
        bool minimalSizeByCorners = false;
        int cornerSize = 0;
        ZColorOp op = ZColorOp::Alphablend;
        uint8_t alpha = 255;  // of the bitmap only
        ZColor color{0, 0, 0, 0};
        ZColor rectangleColor{0, 0, 0, 0};
        Size rectangleBorder;
    };
    // The settings of a layer, which it inherits from its state.
    struct LayerRules {
        void Read(const ZXMLItem& element);
        template <typename Tint>
        void ForEachTint(const ZMainColors& mainColors, Tint tint) const;

        Size minimalSize;
        ZBitmapFrame frame;
        std::array<uint8_t, 4> mainColorWeights{};
        bool colorizeWithSaturation = true;
    };
    // A bitmap for areas of at least `minimalSize`. Only the first layer that fits is drawn.
    struct Layer {
        Layer(const ZXMLItem& element, LayerRules rules, const ZTextureSource& source);

        Size minimalSize;
        ZBitmapFrame frame;
        ZBitmap image;
    };

    ZStateImage() = default;
    ZStateImage(const ZXMLItem& element, const Shape& inheritedShape, LayerRules rules,
                const ZTextureSource& source);

    void Draw(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const;
    // Centres the whole bitmap, reduced if necessary, and fills the rectangle without a gradient.
    void DrawFitted(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const;
    // Draws at its own height from the rectangle's top, and cuts off what lies below the rectangle.
    void DrawClipped(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const;

    // The least size of a control that shows it.
    Size GetSize() const;
    Size GetFirstLayerSize() const { return layers.empty() ? Size() : shape.size; }
    // The height of the first layer, or else what the element says.
    int GetHeight() const { return shape.size.y; }
    void ScaleMinimalWidth(double factor);

private:
    const Layer* FindLayer(const ZRect& rect) const;
    uint8_t GetLayerOpacity(uint8_t opacity) const;
    void DrawColors(ZDrawer& drawer, const ZRect& rect, uint8_t opacity, int shading) const;

    Shape shape;
    int gradient = 16;
    std::vector<Layer> layers;
};

// How one part of a control looks in each of its states. A state without an image uses that of a similar
// state, but always has its own opacity.
class ZTexture {
public:
    enum State { Normal, Focused, Hot, FocusedHot, Clicked, ClickedHot, Disabled, StateCount };

    // Draws nothing.
    ZTexture() = default;
    ZTexture(const ZXMLItem& element, const ZTextureSource& source);

    // The state is made of the bits of ZDrawState.
    const ZStateImage& SelectState(uint8_t state) const;
    uint8_t SelectAlpha(uint8_t state) const;
    void Draw(ZDrawer& drawer, const ZRect& rect, uint8_t state) const {
        SelectState(state).Draw(drawer, rect, SelectAlpha(state));
    }
    void DrawFitted(ZDrawer& drawer, const ZRect& rect, uint8_t state) const {
        SelectState(state).DrawFitted(drawer, rect, SelectAlpha(state));
    }
    void DrawClipped(ZDrawer& drawer, const ZRect& rect, uint8_t state) const {
        SelectState(state).DrawClipped(drawer, rect, SelectAlpha(state));
    }

    // The normal state, which also determines all sizes.
    ZStateImage& GetNormal() { return *images[Normal]; }
    const ZStateImage& GetNormal() const { return *images[Normal]; }

    // The place of the control's content, when this is the control's main texture.
    ZVector2DT<int> border;
    ZVector2DT<int> contentOffset;

private:
    std::array<std::optional<ZStateImage>, StateCount> images{ZStateImage()};
    std::array<uint8_t, StateCount> alphas{};
};
