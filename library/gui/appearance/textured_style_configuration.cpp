#include "gui/appearance/textured_style_configuration.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/values/tracker.h"
#include "gui/richtext/stml.h"
#include "values/unit_values.h"

namespace {

// Dragging this slider changes its own length and place. Positions therefore refer to the slider as it was at
// the press; otherwise every change of the value would cause the next.
class SizeSlider : public ZTracker {
public:
    SizeSlider(ZControl* parentControl, const ZString& controlId, double& factor)
        : ZTracker(parentControl, controlId, MakeValue(factor)) {}

private:
    static std::unique_ptr<ZValueStepPercents> MakeValue(double& factor) {
        auto percents = std::make_unique<ZValueStepPercents>(&factor, 0.1, 0.8, 2.0);
        percents->defaultValue = 1;
        return percents;
    }

    double GetPositionAt(const ZSystemEvent& event) override {
        const int onScreen = window->x + event.x;
        if (event.IsPress()) {
            grip = onScreen;
            atGrip = ZTracker::GetPositionAt(event);
            perPixel = GetStyle().GetTrackerValueAt(*this, ToLocal(event).x + 1) - atGrip;
        }
        return atGrip + (onScreen - grip) * perPixel;
    }

    int grip = 0;
    double atGrip = 0;
    double perPixel = 0;
};

ZControl& AddPanel(ZLayout& column, const char* id, const char* title) {
    ZPanel& panel = ZAddPanel(column, id, title, {}, ZCaptionType::Normal);
    panel.layoutRatioY = 0;
    return panel;
}

}  // namespace

void ZInstallStyleConfiguration(ZTexturedStyle& style) {
    style.showConfiguration = [&style](ZControl* owner) {
        ZTexturedStyleConfiguration window(owner, style);
        window.ShowModal();
        return window.HasChanged();
    };
}

ZTexturedStyleConfiguration::ZTexturedStyleConfiguration(ZControl* ownerControl,
                                                         ZTexturedStyle& configuredStyle)
    : ZBaseStyleConfiguration(ownerControl, configuredStyle, WithoutContent()),
      textured(configuredStyle),
      resizeX(textured.GetResizeX()),
      resizeY(textured.GetResizeY()) {
    auto& bottom = AddLayout<ZLayoutBottom>();
    auto& column = AddLayout<ZLayoutVertical>();
    AddWarning(column);
    AddStyleList(column);
    AddSizes(AddPanel(column, "size", "Size"));
    AddColors(AddPanel(column, "colors", "Color settings"));
    AddOkAndCancel(bottom);
}

void ZTexturedStyleConfiguration::AddWarning(ZLayout& column) {
    auto& warning = column.Add<ZStaticMultiLine>(
        "warning",
        ZStmlContent(ZTranslate(
            "When you select a different style, the size of most controls will change. However, some of the "
            "properties cannot be adjusted correctly, so the style will be fully updated after you open the "
            "editor again.")));
    warning.layoutRatioX = 100;
    warning.layoutRatioY = 0;
    warning.plastic = true;
}

void ZTexturedStyleConfiguration::AddStyleList(ZLayout& column) {
    styleList = &column.Add<ZStringListBox>("styles");
    styleList->SetCaption(ZTranslate("Available styles"));
    styleList->minVisibleRows = 8;
    styleList->minimalClientWidth = 300;
    for (const ZString& name : textured.GetStyleNames()) styleList->NewItem(name);
    SelectPresentStyle();
    styleList->onSelect.AddHandler(this, &ZTexturedStyleConfiguration::OnStyleChosen);
}

void ZTexturedStyleConfiguration::AddSizes(ZControl& panel) {
    const auto addSlider = [&](const char* label, const char* sliderId, double& factor) {
        auto& slider = panel.Add<SizeSlider>(sliderId, factor);
        slider.notifyEvent.AddHandler(this, &ZTexturedStyleConfiguration::OnSizeChanged);
        panel.AddLabeledControl(label, slider);
    };
    addSlider("X", "resizex", resizeX);
    addSlider("Y", "resizey", resizeY);
}

void ZTexturedStyleConfiguration::SelectPresentStyle() {
    for (int i = 0; i < styleList->GetItemCount(); ++i)
        if (styleList->GetItem(i)->text.EqualsNoCase(textured.GetStyleName()))
            return styleList->SetSelectedIndex(i);
}

// Includes the colours, so that loading a style file does not reset them.
void ZTexturedStyleConfiguration::StoreChoices(ZXMLItem& settings) {
    textured.StoreSettings(settings);
    if (const auto* const chosen = styleList->GetSelectedItem()) settings.SetAttribute("Style", chosen->text);
    settings.SetDoubleAttribute("ResizeX", resizeX);
    settings.SetDoubleAttribute("ResizeY", resizeY);
}

void ZTexturedStyleConfiguration::OnStyleChosen() {
    ZXMLItem settings;
    StoreChoices(settings);
    if (Apply([&] { textured.LoadSettings(settings); })) return;
    SelectPresentStyle();
    ShowLoadingError();
}

// The size changes even without a readable style file.
void ZTexturedStyleConfiguration::OnSizeChanged() {
    ZXMLItem settings;
    StoreChoices(settings);
    if (styleList->GetSelectedItem() && Apply([&] { textured.LoadSettings(settings); })) return;
    Apply([&] { textured.ZBaseStyle::LoadSettings(settings); });
}
