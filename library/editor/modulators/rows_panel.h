#pragma once

#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/values/value_handle.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/values/tracker.h"
#include "plugin/parameters/parameter_info.h"

// A panel of labelled controls that work on live settings, of which the pages of a modulator are made.
// It translates the texts that it is given, and Refresh reaches all that it holds.
class ZRowsPanel : public ZPanel {
public:
    // One width for all panels, so that the controls of those below each other line up.
    static constexpr int LabelWidth = 96;

    ZRowsPanel(ZControl* parentControl, const ZString& controlId);

    // Two labelled controls share each row. Before the first one is added.
    void UseHalfRows() { grid.SetColumnCount(4); }
    template <typename Control>
    Control& AddRow(const char* controlId, const char* label, ZValueHandle value, const ZString& helpText) {
        auto& control = ZLabel(Add<Control>(controlId, std::move(value)), label, helpText);
        control.linkedLabel->minimalClientWidth = LabelWidth;
        return control;
    }
    // With the record's range, default, curve and texts.
    ZTracker& AddSlider(const char* controlId, const char* label, ZPluginParameterInfo& record,
                        const ZString& helpText);
    // A button in the caption, without which the rows are disabled. notifyEvent tells of its clicks.
    ZCaptionButton& AddSwitch(ZRelaxed<bool>& variable);

    void Refresh() override;

    ZLayoutGrid& grid;

private:
    void FollowSwitch();
    void OnSwitched();

    const ZRelaxed<bool>* isOn = nullptr;
};
