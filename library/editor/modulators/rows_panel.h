#pragma once

#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/values/value_handle.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/values/tracker.h"
#include "plugin/parameters/parameter_info.h"

// A panel of labelled controls that work on live settings. The pages of a modulator consist of such panels.
// The panel translates the texts that it gets, and Refresh refreshes all its controls.
class ZRowsPanel : public ZPanel {
public:
    // The same for all panels, so that the controls of panels below each other line up.
    static constexpr int LabelWidth = 96;

    ZRowsPanel(ZControl* parentControl, const ZString& controlId);

    // Puts two labelled controls into each row. Call it before the first control is added.
    void UseHalfRows() { grid.SetColumnCount(4); }
    template <typename Control>
    Control& AddRow(const char* controlId, const char* label, ZValueHandle value, const ZString& helpText) {
        auto& control = ZLabel(Add<Control>(controlId, std::move(value)), label, helpText);
        control.linkedLabel->minimalClientWidth = LabelWidth;
        return control;
    }
    // The slider has the record's range, default, curve and texts.
    ZTracker& AddSlider(const char* controlId, const char* label, ZPluginParameterInfo& record,
                        const ZString& helpText);
    // Adds a caption button that enables or disables the rows. notifyEvent reports its clicks.
    ZCaptionButton& AddSwitch(ZRelaxed<bool>& variable);

    void Refresh() override;

    ZLayoutGrid& grid;

private:
    void FollowSwitch();
    void OnSwitched();

    const ZRelaxed<bool>* isOn = nullptr;
};
