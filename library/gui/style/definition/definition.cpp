#include "gui/style/definition/definition.h"

#include "gui/controls/style.h"
#include "gui/style/definition/attributes.h"
#include "gui/style/definition/font_definition.h"

namespace {

// Clamped, because the factors come from a file that the user may have edited.
double ReadResizeFactor(const ZXMLItem& root, const char* name) {
    const double factor = ZStyleAttributes(root).Get(name, 1.0);
    return factor > 0 ? std::clamp(factor, 0.25, 8.0) : 1.0;
}

std::unique_ptr<ZCursor> LoadCursor(ZResourceEntry& resource) {
    ZBitmap image;
    image.LoadFromResource(resource);
    const ZStyleAttributes attributes(resource.GetElement());
    const ZVector2DT<int> hotSpot{attributes.Get<int16_t>("hotx", 0), attributes.Get<int16_t>("hoty", 0)};
    return std::make_unique<ZCursor>(image, hotSpot, attributes.Get<uint8_t>("minalpha", 50));
}

ZStyleDefinition::ContentRendering ReadContentRendering(const ZXMLItem& element) {
    ZStyleDefinition::ContentRendering rendering;
    const ZStyleAttributes attributes(element);
    attributes.Read("invert", rendering.invert);
    attributes.Read("textshadowalpha", rendering.textShadowAlpha);
    return rendering;
}

}  // namespace

ZString ZGetMainColorKey(int index) {
    return "maincolor" + ZString::FromInteger(index);
}

ZString ZGetLargestImageId(const ZResourcePackage& pack, const ZString& id) {
    return pack.HasResource(id + "2x") ? id + "2x" : id;
}

ZBitmap ZLoadStyleImage(const ZResourcePackage& pack, const ZString& id) {
    ZBitmap image(1, 1);
    if (pack.HasResource(id)) image.LoadFromResource(pack.FindResource(id));
    return image;
}

ZStyleDefinition::ZStyleDefinition(ZResourcePackage& pack) {
    ZXMLItem& root = pack.GetIndex();
    for (int i = 0; i < std::ssize(mainColors); ++i)
        mainColors[i] = ZStyleAttributes(root).Get(ZGetMainColorKey(i), ZColor(255, 255, 255));
    root.GetRequiredAttribute("iconcolor");  // the format demands it, although icons are never tinted
    resizeX = ReadResizeFactor(root, "ResizeX");
    resizeY = ReadResizeFactor(root, "ResizeY");

    ReadControlSizes(root);
    ReadMetrics(root);
    RaiseSizes(ZControlType::CheckBox, {metrics[ZStdMetric::CheckBoxIconSize], 0});
    ReadPictures(pack);
    fonts.Fill([&](ZStdFont font, const ZString&) { return ZLoadStyleFont(pack, font, resizeX, resizeY); });
    cursors.Fill(
        [&](ZStdCursor, const ZString& name) { return LoadCursor(pack.FindResource("cursor" + name)); });
    ReadColors(*root.GetOrAddSubItem("colors"));
    ZXMLItem& rendering = *root.GetOrAddSubItem("contentrendering");
    contentRendering.Fill([&](ZControlType, const ZString& name) {
        return ReadContentRendering(*rendering.GetOrAddSubItem(name));
    });
}

void ZStyleDefinition::ReadControlSizes(const ZXMLItem& root) {
    const ZStyleAttributes defaults(*root.GetRequiredSubItem("defaultcontrolsizes"));
    const ZStyleAttributes minimal(*root.GetRequiredSubItem("minimalcontrolsizes"));
    for (int i = static_cast<int>(ZControlType::Panel); i < ZEnum<ZControlType>::Count; ++i) {
        const auto type = static_cast<ZControlType>(i);
        // If a type has no minimal size, the plain "x" or "y" of the default sizes is used, and vice versa.
        const auto read = [&](const char* axis, int Size::*side, double factor) {
            const ZString key = ZEnum<ZControlType>::GetName(type) + axis;
            const int least = minimal.Get(key, defaults.Get(axis, 12));
            minimalSizes[type].*side = least;
            defaultSizes[type].*side =
                ZScaleSize(defaults.Get(key, std::max(minimal.Get(axis, 12), least)), factor);
        };
        read("x", &Size::x, resizeX);
        read("y", &Size::y, resizeY);
    }
}

void ZStyleDefinition::ReadMetrics(const ZXMLItem& root) {
    using enum ZStdMetric;
    metrics.Fill([&](ZStdMetric, const ZString& name) { return ZStyleAttributes(root).Get(name, 0); });
    // Not the heights of rows: lists, trees and menus scale those themselves.
    for (const ZStdMetric metric :
         {XSpaceInZContent, XBorderInZContent, MaxStdIconSizeX, MaxStdBitmapSizeX, VSplitterSize,
          WindowBorderSizeX, CheckBoxIconSize, ListBoxItemCheckBoxSize, TreeItemCheckBoxSize})
        metrics[metric] = ZScaleSize(metrics[metric], resizeX);
    for (const ZStdMetric metric : {MaxStdIconSizeY, MaxStdBitmapSizeY, HSplitterSize})
        metrics[metric] = ZScaleSize(metrics[metric], resizeY);
}

void ZStyleDefinition::ReadPictures(ZResourcePackage& pack) {
    const bool isScaled = IsEnlarged() || std::min(resizeX, resizeY) < 1;
    const auto load = [&](const ZString& id, const char* invertKey) {
        ZBitmap image = ZLoadStyleImage(pack, id);
        const int width = std::max(ZScaleSize(image.Width(), resizeX), 1);
        const int height = std::max(ZScaleSize(image.Height(), resizeY), 1);
        if (IsEnlarged()) image = ZLoadStyleImage(pack, ZGetLargestImageId(pack, id));
        if (isScaled) image.Resize(width, height);
        if (ZStyleAttributes(pack.GetIndex()).Get(invertKey, false)) image.InvertColors();
        return image;
    };
    icons.Fill([&](ZStdIcon, const ZString& name) { return load("icon" + name, "inverticons"); });
    bitmaps.Fill([&](ZStdBitmap, const ZString& name) { return load("bitmap" + name, "invertbitmaps"); });
}

void ZStyleDefinition::ReadColors(const ZXMLItem& element) {
    colors.Fill(
        [&](ZStdColor, const ZString& name) { return ZColor::ParseHex(element.GetRequiredAttribute(name)); });
    const ZStyleAttributes attributes(element);
    attributes.Read("disabledalpha", disabledAlpha);
    attributes.Read("focusedalpha", focusedAlpha);
    attributes.Read("highlightedalpha", highlightedAlpha);
    attributes.Read("clickedalpha", clickedAlpha);
}

void ZStyleDefinition::RaiseSizes(ZControlType type, Size size) {
    for (Size* raised : {&defaultSizes[type], &minimalSizes[type]})
        *raised = {std::max(raised->x, size.x), std::max(raised->y, size.y)};
}

uint8_t ZStyleDefinition::FadeByState(uint8_t alpha, uint8_t state) const {
    float factor = state & ZDrawState::Enabled ? 1 : disabledAlpha;
    if (state & ZDrawState::Focused) factor *= focusedAlpha;
    if (state & ZDrawState::Hot) factor *= highlightedAlpha;
    if (state & ZDrawState::Pressed) factor *= clickedAlpha;
    return static_cast<uint8_t>(std::clamp(factor * alpha, 0.f, 255.f));
}

ZColor ZStyleDefinition::FadeByState(ZColor color, uint8_t state) const {
    color.alpha = FadeByState(color.alpha, state);
    return color;
}
