#include "editor/panel/panel_builder.h"

#include "editor/panel/parameter_control.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "plugin/plugin_host.h"

namespace {

using Record = ZPluginParameterInfo;

constexpr int CellsPerParameter = 2;  // label and control
constexpr int MinimalGroupWidth = 195;

}  // namespace

ZPluginParameters::Builder::Builder(ZPluginParameters& builtPanel)
    : panel(builtPanel), area(*panel.areas.parameters), container(&area) {}

ZList<ZControl*> ZPluginParameters::Builder::BuildParameterControls() {
    // A joined first group shares a row with the records before it, which need a container for that.
    if (IsFirstGroupJoined()) {
        row = &area.AddLayout<ZLayoutTop>();
        container = &row->Add<ZContainer>("MainContainer");
    }
    grid = &container->AddLayout<ZLayoutGrid>(CellsPerParameter);

    ZList<ZControl*> built;
    for (int index = 0; index < panel.host->GetInfo().parameters.Count(); ++index) {
        ZControl* const control = Build(index);
        if (control) control->SetEnabled(panel.GetRecord(index).Has(Record::Enabled));
        built.Add(control);
    }
    return built;
}

bool ZPluginParameters::Builder::IsFirstGroupJoined() const {
    for (const Record* record : panel.host->GetInfo().parameters)
        if (record->type == Record::Type::Group && !record->Has(Record::HiddenInPanel))
            return record->Has(Record::JoinsGroup);
    return false;
}

ZControl* ZPluginParameters::Builder::Build(int index) {
    const Record& record = panel.GetRecord(index);
    if (record.Has(Record::HiddenInPanel) || record.type == Record::Type::None) return nullptr;
    if (record.type == Record::Type::Group) return &AddGroup(index);
    return record.type == Record::Type::Button ? &AddButton(index) : &AddValue(index);
}

ZControl& ZPluginParameters::Builder::AddGroup(int index) {
    const Record& record = panel.GetRecord(index);
    const bool isJoined = record.Has(Record::JoinsGroup);
    if (!isJoined) row = &area.AddLayout<ZLayoutTop>();
    auto& group = row->Add<ZPanel>("Group" + ZString::FromInteger(index), record.Has(Record::Framed));
    group.minimalClientWidth = MinimalGroupWidth;
    group.SetCaption(ZTranslate(record.name), ZCaptionType::Small);
    group.collapsable = record.Has(Record::Collapsible);
    container->collapsable = false;
    if (isJoined) group.collapseGroupNext = container;
    container = &group;

    if (!record.picture.IsEmpty()) group.AddLayout<ZLayoutRight>().Add<ZStatic>("icon", record.picture);
    grid = &group.AddLayout<ZLayoutGrid>(CellsPerParameter * record.columns);
    if (record.groupSwitch) AddGroupSwitch(index);
    group.SetHelp(ZTranslate(record.help));
    if (record.help.IsEmpty()) {
        group.SetCaptionButtons(CloseButton | MaximizeButton | MinimizeButton);
        group.collectChildHelp = true;
    }
    return group;
}

void ZPluginParameters::Builder::AddGroupSwitch(int index) {
    const Record& record = panel.GetRecord(index);
    ZAddCaptionSwitch(*container, "enable", ZContent(ZStdIcon::Enable, 0), record.groupSwitch,
                      "<name><img icon=enable> button</name> enables or disables everything in the panel.")
        .onClick.AddHandler(&panel, [owner = &panel, index] { owner->OnGroupEnableClick(index); });
    container->childrenFollowEnabled = record.IsOn();
}

ZControl& ZPluginParameters::Builder::AddButton(int index) {
    const Record& record = panel.GetRecord(index);
    auto& button = container->Add<ZButton>("Button" + ZString::FromInteger(index), ZTranslate(record.name),
                                           &panel, [&record, index] { record.action(index); });
    button.SetHelp(ZTranslate(record.help));
    AddWide(button);
    return button;
}

ZControl& ZPluginParameters::Builder::AddValue(int index) {
    Record& record = panel.GetRecord(index);
    const auto [control, wantsLabel] = ZCreateParameterControl(record, *container);
    control.notifyEvent.AddHandler(&panel, [owner = &panel, index] { owner->OnControlChanged(index); });
    if (!wantsLabel) {
        AddWide(control);
        return control;
    }
    auto& label = grid->Add<ZStatic>(record.name + "Label", ZTranslate(record.name));
    label.layoutBorderX = 2;
    if (record.Has(Record::BoldLabel)) label.SetFont(ZStdFont::Bold);
    control.linkedLabel = &label;
    grid->AddControl(control);
    return control;
}

void ZPluginParameters::Builder::AddWide(ZControl& control) {
    grid->AddControl(control);
    grid->SetColumnSpan(&control, CellsPerParameter, true);
}
