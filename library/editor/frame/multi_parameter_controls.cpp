#include "editor/frame/multi_parameter_controls.h"

#include "editor/panel/record_values.h"
#include "gui/controls/values/control_value.h"
#include "plugin/parameters/multi_parameter.h"

ZMultiParameterValueLink::ZMultiParameterValueLink(ZControlValue& valueControl, ZEditorFrame& editorFrame,
                                                   ZMultiParameter& played)
    : ZEditorListener(editorFrame), control(valueControl), multiParameter(played) {
    auto owned = std::make_unique<ZRecordNumber<double>>(played.value);
    number = owned.get();
    control.SetValue(std::move(owned));
    control.notifyEvent.AddHandler(&control, [&played] { played.OnValueEdited(); });
}

void ZMultiParameterValueLink::RefreshMultiParameterControl() {
    number->defaultValue = multiParameter.value.defaultValue;
    control.Refresh();
}

void ZMultiParameterValueLink::OnParametersMoved(const ZAutomationAdapter& adapter) {
    if (&adapter == &multiParameter.GetAdapter()) RefreshMultiParameterControl();
}

ZMultiParameterSwitch::ZMultiParameterSwitch(ZControl* parentControl, const ZString& controlId,
                                             const ZContent& face, ZEditorFrame& editorFrame,
                                             ZMultiParameter& played)
    : ZButton(parentControl, controlId, face), ZEditorListener(editorFrame), multiParameter(played) {
    switchable = true;
    clickEvent.AddHandler(this, &ZMultiParameterSwitch::OnMultiParameterSwitch);
    OnTick();
}

void ZMultiParameterSwitch::OnMultiParameterSwitch() {
    multiParameter.ToggleSwitch();
    OnTick();
}

// Polls the state: the audio thread turns the switch some time after the value has crossed the middle.
void ZMultiParameterSwitch::OnTick() {
    const bool isOn = multiParameter.IsSwitchedOn();
    if (isOn != IsSwitched()) SetSwitched(isOn);
}
