#include "gui/style/base_style.h"

#include "core/files/files.h"
#include "gui/controls/control.h"
#include "gui/controls/refit.h"
#include "gui/raster/color_model.h"
#include "gui/style/definition/attributes.h"
#include "gui/window/gui_context.h"

void ZBaseStyle::LoadResources(ZStream& stream) {
    auto pack = std::make_unique<ZResourcePackage>();
    pack->Load(stream);
    resources = std::move(pack);
}

void ZBaseStyle::LoadStylePack() {
    ZMemoryStream bytes(builtIn.data(), static_cast<int>(builtIn.size()));
    auto pack = std::make_unique<ZResourcePackage>();
    pack->LoadFromMemory(bytes);
    resources = std::move(pack);
}

ZResourcePackage& ZBaseStyle::GetResources() const {
    if (!resources) throw ZException(ZTranslate("Style resources have not been loaded."));
    return *resources;
}

ZString ZBaseStyle::GetDataPath() const {
    return dataPath.IsEmpty() ? ZCombinePath(ZGetSystemPath(ZSystemPath::SharedData), "ZStyles") : dataPath;
}

void ZBaseStyle::LoadSettings(const ZXMLItem& settings) {
    ZXMLItem& root = GetResources().GetIndex();
    for (int i = 0; i < std::ssize(definition.mainColors); ++i) {
        const ZString key = ZGetMainColorKey(i);
        if (const ZString color = settings.GetAttribute(key); !color.IsEmpty()) root.SetAttribute(key, color);
    }
    for (const char* key : {"ResizeX", "ResizeY"})
        root.SetDoubleAttribute(key, ZStyleAttributes(settings).Get(key, 1.0));
}

void ZBaseStyle::LoadBuiltIn(const ZXMLItem& settings) {
    LoadStylePack();
    ZBaseStyle::LoadSettings(settings);
}

void ZBaseStyle::StoreSettings(ZXMLItem& settings) {
    const ZXMLItem& root = GetResources().GetIndex();
    for (int i = 0; i < std::ssize(definition.mainColors); ++i)
        settings.SetAttribute(ZGetMainColorKey(i), root.GetRequiredAttribute(ZGetMainColorKey(i)));
    settings.SetDoubleAttribute("ResizeX", definition.resizeX);
    settings.SetDoubleAttribute("ResizeY", definition.resizeY);
}

void ZBaseStyle::SetMainColors(const ZMainColors& colors) {
    for (int i = 0; i < std::ssize(colors); ++i)
        GetResources().GetIndex().SetAttribute(ZGetMainColorKey(i), colors[i].ToHexText());
}

void ZBaseStyle::LoadDefinition() {
    if (!resources) LoadStylePack();
    ZStyleDefinition newDefinition(*resources);
    LoadElements(newDefinition);
    definition = std::move(newDefinition);
}

void ZBaseStyle::Change(const std::function<void()>& load) {
    const auto before = resources;
    try {
        load();
        LoadDefinition();
    } catch (...) {
        resources = before;
        throw;
    }
}

void ZBaseStyle::RelayoutWindows() const {
    for (ZControl* window : ZGUIContext::Get()->controlWindows) {
        if (&window->GetStyle() == this) ZRefitWindow(*window);
    }
}

ZColor ZBaseStyle::GetStateColor(ZStdColor color, const ZControl* control, uint8_t state) const {
    if (!control) return definition.colors[color];
    const ZColor faded = definition.FadeByState(definition.colors[color], state);
    // Red, green and blue have a meaning and are never inverted.
    const bool isInverted = color < ZStdColor::Red && control->invertColors != control->selectedDrawing;
    return isInverted ? ZInvertBrightness(faded) : faded;
}

uint8_t ZBaseStyle::GetTextShadowAlpha(const ZControl& control) const {
    return definition.contentRendering[control.controlType].textShadowAlpha;
}

void ZBaseStyle::UpdateInversion(ZControl& control) {
    control.invertColors = false;
    for (const ZControl* asked = &control; asked; asked = asked->parent) {
        const int invert = definition.contentRendering[asked->controlType].invert;
        if (invert != 0 && invert != 1) continue;
        control.invertColors = invert == 1;
        return;
    }
}

int ZBaseStyle::ScaleX(int size) const {
    return ZScaleSize(size, definition.resizeX);
}

int ZBaseStyle::ScaleY(int size) const {
    return ZScaleSize(size, definition.resizeY);
}

ZStyle::Point ZBaseStyle::GetFrameBorder(const ZControl& control) const {
    if (!control.windowBorder) return GetBorderSize(control.controlType);
    return {GetMetric(ZStdMetric::WindowBorderSizeX), GetMetric(ZStdMetric::WindowBorderSizeY)};
}

ZStyle::Point ZBaseStyle::GetDefaultSize(const ZControl& control) const {
    const Point size = definition.defaultSizes[control.controlType];
    const Point least = definition.minimalSizes[control.controlType];
    return {std::max(size.x, least.x), std::max(size.y, least.y)};
}

ZStyle::Point ZBaseStyle::GetMinimalContentSize(const ZControl& control) const {
    const Point least = definition.minimalSizes[control.controlType];
    return {RemoveFrameSize(control, false, least.x), RemoveFrameSize(control, true, least.y)};
}

ZStyle::Point ZBaseStyle::ContentToControlSize(const ZControl& control, Point content) const {
    const Point border = GetFrameBorder(control);
    ZRect margins{border.x, border.y, border.x, border.y};
    AdjustRectForCaption(control, margins);
    return {margins.left + content.x + margins.right, margins.top + content.y + margins.bottom};
}

int ZBaseStyle::AddFrameSize(const ZControl& control, bool vertical, int size) const {
    const Point border = GetFrameBorder(control);
    return size + 2 * (vertical ? border.y : border.x);
}

int ZBaseStyle::RemoveFrameSize(const ZControl& control, bool vertical, int size) const {
    return size - AddFrameSize(control, vertical, 0);
}

void ZBaseStyle::GetFrameRects(const ZControl& control, ZRect& frame, ZRect& content) const {
    const auto [x, y] = GetFrameBorder(control);
    frame = {x, y, control.GetWidth() - 1 - x, control.GetHeight() - 1 - y};
    AdjustRectForCaption(control, frame);
    content = frame;
}

void ZBaseStyle::AdjustRectForCaption(const ZControl& control, ZRect& rect) const {
    if (control.captionType != ZCaptionType::None)
        rect.top = GetCaptionHeight(control.controlType, control.captionType, control.windowBorder);
}

bool ZBaseStyle::HitTest(const ZControl& control, int x, int y) const {
    return control.visibleRect.Contains({x, y});
}

bool ZBaseStyle::IsInCaption(const ZControl& control, int, int y) const {
    if (control.captionType == ZCaptionType::None) return y < GetBorderSize(control.controlType).y;
    return y < GetCaptionHeight(control.controlType, control.captionType, false);
}
