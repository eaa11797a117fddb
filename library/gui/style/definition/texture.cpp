#include "gui/style/definition/texture.h"

#include "gui/controls/control.h"
#include "gui/controls/style.h"
#include "gui/raster/color_model.h"
#include "gui/style/definition/attributes.h"

namespace {

struct StateNames {
    const char* element;
    const char* alpha;
};
constexpr StateNames States[ZTexture::StateCount] = {
    {"normal", "normalalpha"},       {"focused", "Focusedalpha"}, {"hl", "HLalpha"},
    {"focusedhl", "FocusedHLalpha"}, {"clicked", "Clickedalpha"}, {"clickedhl", "ClickedHLalpha"},
    {"disabled", "Disabledalpha"},
};

void Adjust(ZBitmap& image, const ZStyleAttributes& attributes) {
    const float contrast = attributes.Get("changecontrast", 1.f);
    const float brightness = attributes.Get("changebrightness", 0.f);
    if (contrast != 1 || brightness != 0)
        image.AdjustContrastBrightness(static_cast<int>(contrast * 255), static_cast<int>(brightness * 255));
    const float saturation = attributes.Get("changesaturation", 0.f);
    const float factor = attributes.Get("multiplysaturation", 1.f);
    if (saturation != 0 || factor != 1) image.AdjustSaturation(static_cast<int>(saturation), factor);
}

}  // namespace

ZBitmap ZTextureSource::LoadImage(const ZString& id) const {
    return ZLoadStyleImage(pack, isEnlarged ? ZGetLargestImageId(pack, id) : id);
}

void ZStateImage::Shape::Read(const ZXMLItem& element) {
    const ZStyleAttributes attributes(element);
    attributes.Read("width", size.x);
    attributes.Read("height", size.y);
    attributes.Read("minimalsizebycorners", minimalSizeByCorners);
    attributes.Read("cornersize", cornerSize);
    attributes.Read("op", op);
    attributes.Read("alpha", alpha);
    attributes.Read("color", color);
    attributes.Read("rectanglecolor", rectangleColor);
    attributes.Read("rectangleborderx", rectangleBorder.x);
    attributes.Read("rectanglebordery", rectangleBorder.y);
}

void ZStateImage::LayerRules::Read(const ZXMLItem& element) {
    const ZStyleAttributes attributes(element);
    attributes.Read("minw", minimalSize.x);
    attributes.Read("minh", minimalSize.y);
    attributes.Read("hcorner", frame.cornerWidth);
    attributes.Read("vcorner", frame.cornerHeight);
    attributes.Read("hfill", frame.horizontalEdges);
    attributes.Read("vfill", frame.verticalEdges);
    attributes.Read("fill", frame.centre);
    for (int i = 0; i < std::ssize(mainColorWeights); ++i)
        attributes.Read("changecolortomain" + ZString::FromInteger(i), mainColorWeights[i]);
    attributes.Read("colorizewithsaturation", colorizeWithSaturation);
}

// Calls tint(colour, withSaturation) for each main colour that has a weight.
template <typename Tint>
void ZStateImage::LayerRules::ForEachTint(const ZMainColors& mainColors, Tint tint) const {
    for (size_t i = 0; i < mainColors.size(); ++i)
        if (mainColorWeights[i] != 0) tint(ZFade(mainColors[i], mainColorWeights[i]), colorizeWithSaturation);
}

ZStateImage::Layer::Layer(const ZXMLItem& element, LayerRules rules, const ZTextureSource& source)
    : image(source.LoadImage(element.GetAttribute("id"))) {
    rules.Read(element);
    frame = rules.frame;
    minimalSize = {std::max(rules.minimalSize.x, 2 * frame.cornerWidth + 1),
                   std::max(rules.minimalSize.y, 2 * frame.cornerHeight + 1)};
    Adjust(image, ZStyleAttributes(element));
    rules.ForEachTint(source.mainColors,
                      [this](ZColor tint, bool withSaturation) { image.Colorize(tint, withSaturation); });
}

ZStateImage::ZStateImage(const ZXMLItem& element, const Shape& inheritedShape, LayerRules rules,
                         const ZTextureSource& source)
    : shape(inheritedShape) {
    shape.Read(element);
    ZStyleAttributes(element).Read("Gradient", gradient);
    rules.Read(element);
    for (ZXmlChildIterator images(element, "image"); const ZXMLItem* image = images.Next();)
        layers.emplace_back(*image, rules, source);
    if (!layers.empty()) shape.size = {layers[0].image.Width(), layers[0].image.Height()};

    rules.ForEachTint(source.mainColors, [this](ZColor tint, bool withSaturation) {
        for (ZColor* color : {&shape.color, &shape.rectangleColor})
            *color = ZColorize(*color, tint, withSaturation);
    });
}

ZStateImage::Size ZStateImage::GetSize() const {
    if (layers.empty()) return shape.size;
    if (!shape.minimalSizeByCorners) return {layers.back().image.Width(), layers.back().image.Height()};
    Size size;
    for (const Layer& layer : layers)
        size = {std::max(size.x, layer.minimalSize.x), std::max(size.y, layer.minimalSize.y)};
    return size;
}

void ZStateImage::ScaleMinimalWidth(double factor) {
    if (!layers.empty()) layers[0].minimalSize.x = ZScaleSize(layers[0].minimalSize.x, factor);
}

const ZStateImage::Layer* ZStateImage::FindLayer(const ZRect& rect) const {
    for (const Layer& layer : layers) {
        if (layer.minimalSize.x <= rect.Width() && layer.minimalSize.y <= rect.Height()) return &layer;
    }
    return nullptr;
}

uint8_t ZStateImage::GetLayerOpacity(uint8_t opacity) const {
    return static_cast<uint8_t>(opacity * (shape.alpha + 1) >> 8);
}

void ZStateImage::Draw(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const {
    if (const Layer* layer = FindLayer(rect))
        drawer.DrawBitmapFrame(rect, layer->image, layer->image.GetArea(), layer->frame,
                               GetLayerOpacity(opacity), shape.op);
    const auto [x, y] = shape.rectangleBorder;
    DrawColors(drawer, {rect.left + x, rect.top + y, rect.right - x, rect.bottom - y}, opacity, gradient);
}

void ZStateImage::DrawFitted(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const {
    if (const Layer* layer = FindLayer(rect))
        drawer.DrawBitmapFitted(rect, layer->image, layer->image.GetArea(), 0, GetLayerOpacity(opacity),
                                shape.op);
    DrawColors(drawer, rect, opacity, 0);
}

void ZStateImage::DrawClipped(ZDrawer& drawer, const ZRect& rect, uint8_t opacity) const {
    const ZDrawerClipGuard clip(drawer, rect);
    Draw(drawer, {rect.left, rect.top, rect.right, rect.top + GetHeight() - 1}, opacity);
}

void ZStateImage::DrawColors(ZDrawer& drawer, const ZRect& rect, uint8_t opacity, int shading) const {
    const bool isRound = shape.cornerSize >= 1;
    if (shape.color.alpha != 0) {
        const ZColor fill = ZFade(shape.color, opacity);
        if (isRound)
            drawer.FillRoundRectangle(rect, shape.cornerSize, fill, shape.op);
        else if (shading == 0)
            drawer.FillRectangle(rect, fill, shape.op);
        else
            drawer.FillRectangleGradientMirrored(rect, fill, ZShade(fill, static_cast<uint8_t>(shading)),
                                                 ZControl::Vertical, shape.op);
    }
    if (shape.rectangleColor.alpha == 0) return;
    const ZColor outline = ZFade(shape.rectangleColor, opacity);
    if (isRound)
        drawer.RoundRectangle(rect, shape.cornerSize, outline, shape.op);
    else
        drawer.Rectangle(rect, outline, shape.op);
}

ZTexture::ZTexture(const ZXMLItem& element, const ZTextureSource& source) {
    ZStateImage::Shape shape;
    shape.Read(element);
    ZStateImage::LayerRules rules;
    rules.Read(element);
    const ZStyleAttributes attributes(element);
    for (int i = 0; i < StateCount; ++i) {
        const ZXMLItem* state = i == Normal ? element.GetRequiredSubItem(States[i].element)
                                            : element.FindSubItem(States[i].element);
        if (state) images[i] = ZStateImage(*state, shape, rules, source);
        alphas[i] = attributes.Get<uint8_t>(States[i].alpha, 255);
    }
    border = {attributes.Get("borderx", 0), attributes.Get("bordery", 0)};
    contentOffset = {attributes.Get("contentoffsetx", 0), attributes.Get("contentoffsety", 0)};
}

const ZStateImage& ZTexture::SelectState(uint8_t state) const {
    const bool hot = state & ZDrawState::Hot, focused = state & ZDrawState::Focused;
    const bool pressed = state & ZDrawState::Pressed;
    if (!(state & ZDrawState::Enabled)) {
        if (images[Disabled]) return *images[Disabled];
        // A disabled control that is switched on must still look so.
        return pressed && images[Clicked] ? *images[Clicked] : GetNormal();
    }

    const std::pair<State, bool> candidates[] = {{ClickedHot, pressed && hot},
                                                 {Clicked, pressed},
                                                 {FocusedHot, focused && hot},
                                                 {Focused, focused},
                                                 {Hot, hot}};
    for (const auto& [candidate, applies] : candidates) {
        if (applies && images[candidate]) return *images[candidate];
    }
    return GetNormal();
}

uint8_t ZTexture::SelectAlpha(uint8_t state) const {
    const bool hot = state & ZDrawState::Hot;
    if (!(state & ZDrawState::Enabled)) return alphas[Disabled];
    if (state & ZDrawState::Pressed) return alphas[hot ? ClickedHot : Clicked];
    if (state & ZDrawState::Focused) return alphas[hot ? FocusedHot : Focused];
    return alphas[hot ? Hot : Normal];
}
