#include "editor/modulators/rows_panel.h"

#include "editor/panel/record_values.h"
#include "gui/controls/widgets/static.h"

namespace {

ZValueHandle MakeValue(ZPluginParameterInfo& record) {
    if (record.type == ZPluginParameterInfo::Type::Integer)
        return std::make_unique<ZRecordNumber<int>>(record);
    return ZBendValue(std::make_unique<ZRecordNumber<double>>(record), record.curve);
}

}  // namespace

ZRowsPanel::ZRowsPanel(ZControl* parentControl, const ZString& controlId)
    : ZPanel(parentControl, controlId), grid(AddLayout<ZLayoutGrid>(2)) {}

ZTracker& ZRowsPanel::AddSlider(const char* controlId, const char* label, ZPluginParameterInfo& record,
                                const ZString& helpText) {
    return AddRow<ZTracker>(controlId, label, MakeValue(record), helpText);
}

ZCaptionButton& ZRowsPanel::AddSwitch(ZRelaxed<bool>& variable) {
    isOn = &variable;
    auto& button = ZAddCaptionSwitch(*this, "enabled", ZStdIcon::Enable, &variable);
    button.onClick.AddHandler(this, &ZRowsPanel::OnSwitched);
    FollowSwitch();
    return button;
}

void ZRowsPanel::Refresh() {
    if (isOn) FollowSwitch();
    RefreshAll(children);
}

void ZRowsPanel::FollowSwitch() {
    if (std::exchange(childrenFollowEnabled, *isOn) != *isOn) UpdateLayout();
}

void ZRowsPanel::OnSwitched() {
    FollowSwitch();
    Notify();
}
