#include "editor/frame/multi_parameter_panels.h"

#include <cmath>

#include "core/xml/escape.h"
#include "editor/frame/editor_frame.h"
#include "editor/frame/multi_parameter_controls.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/values/rotator.h"

namespace {

// The multiparameters that a musician plays, sorted by group. Those without a group come first.
ZList<ZMultiParameter*> GetPlayed(const ZTarvickAudioEffectPlugin& shell) {
    ZList<ZMultiParameter*> played;
    for (const auto& multiParameter : shell.multiParameters)
        if (!multiParameter->name.IsEmpty() && multiParameter->name[0] != '*')
            played.Add(multiParameter.get());
    std::ranges::stable_sort(played, [](const ZMultiParameter* first, const ZMultiParameter* second) {
        return first->group.CompareNoCase(second->group) < 0;
    });
    return played;
}

ZControl& AddSwitch(ZEditorFrame& frame, ZControl& cell, ZMultiParameter& played) {
    auto& button = cell.Add<ZMultiParameterSwitch>(played.name, played.name, frame, played);
    ZContent dimmed = played.name;
    dimmed.Edit().textAlpha = 127;
    button.SetSwitchedContent(dimmed);
    button.minimalClientWidth = 120;
    button.minimalClientHeight = 80;
    button.SetHelp(ZEscapeMarkup(played.information));
    return button;
}

ZControl& AddKnob(ZEditorFrame& frame, ZControl& cell, ZMultiParameter& played) {
    auto& labeled = cell.Add<ZContainer>(played.name);
    auto& column = labeled.AddLayout<ZLayoutVertical>();
    ZContent name = played.name;
    name.Edit().alignment = static_cast<uint8_t>(ZAlignment::Bottom);
    column.Add<ZStatic>("Label", name, true).layoutRatioY = 0;
    auto& knob = column.Add<ZMultiParameterValueT<ZRotator>>(played.name, frame, played);
    knob.layoutPlacement = ZAlignment::Center;
    knob.SetHelp(ZEscapeMarkup(played.information));
    return labeled;
}

void AddCell(ZEditorFrame& frame, ZLayout& row, ZMultiParameter& played) {
    auto& cell = row.Add<ZContainer>(played.name);
    ZControl& control =
        (played.mode == ZMultiParameterMode::Normal ? AddKnob : AddSwitch)(frame, cell, played);
    control.layoutRatioX = control.layoutRatioY = 0;
    control.layoutPlacement = ZAlignment::Center;
    cell.SetClientControl(&control);
}

ZLayout& AddGroup(ZLayout& groups, const ZString& name) {
    if (!groups.GetControls().IsEmpty()) groups.Add<ZSpacer>("spacer", ZControl::Size{8, 8});
    auto& panel = groups.Add<ZPanel>(name);
    panel.SetCaption(name, ZCaptionType::Small);
    return panel.AddLayout<ZLayoutVertical>();
}

}  // namespace

void ZAddMultiParameterPanels(ZEditorFrame& frame, ZControl& area) {
    const ZList<ZMultiParameter*> played = GetPlayed(frame.shell);
    const auto perRow = static_cast<int>(std::ceil(std::sqrt(played.Count())));
    ZLayout& groups = area.AddLayout<ZLayoutVertical>();
    ZLayout* rows = &groups;
    ZLayout* row = nullptr;
    ZString group;
    int freeCells = 0;
    for (ZMultiParameter* multiParameter : played) {
        if (!multiParameter->group.EqualsNoCase(group)) {
            group = multiParameter->group;
            rows = &AddGroup(groups, group);
            freeCells = 0;
        }
        if (freeCells == 0) {
            // The first row has one cell fewer than the others, unless it belongs to a group.
            freeCells = row || rows != &groups ? perRow + 1 : perRow;
            row = &rows->Add<ZContainer>(ZString()).AddLayout<ZLayoutHorizontal>();
        }
        AddCell(frame, *row, *multiParameter);
        --freeCells;
    }
}
