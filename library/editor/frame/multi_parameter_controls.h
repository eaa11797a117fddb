#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/widgets/button.h"

class ZControlValue;
class ZMultiParameter;
template <typename T>
class ZValueNumber;

// The controls by which a person plays a multiparameter. Each applies its edits to the targets and tells the
// host. It follows the multiparameter by itself, so several controls can show the same one.

// The common part of sliders and knobs.
class ZMultiParameterValueLink : private ZEditorListener {
public:
    ZMultiParameterValueLink(ZControlValue& valueControl, ZEditorFrame& editorFrame, ZMultiParameter& played);
    // Also takes over the multiparameter's default.
    void RefreshMultiParameterControl();

private:
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnSettingsReplaced() override { RefreshMultiParameterControl(); }

    ZControlValue& control;
    ZMultiParameter& multiParameter;
    ZValueNumber<double>* number;  // owned by the control
};

// For the mode Normal; Control is ZTracker or ZRotator.
template <typename Control>
class ZMultiParameterValueT final : public Control, public ZMultiParameterValueLink {
public:
    ZMultiParameterValueT(ZControl* parentControl, const ZString& controlId, ZEditorFrame& editorFrame,
                          ZMultiParameter& played)
        : Control(parentControl, controlId), ZMultiParameterValueLink(*this, editorFrame, played) {}
};

// For the modes Switch and Trigger.
class ZMultiParameterSwitch final : public ZButton, private ZEditorListener {
public:
    ZMultiParameterSwitch(ZControl* parentControl, const ZString& controlId, const ZContent& face,
                          ZEditorFrame& editorFrame, ZMultiParameter& played);

private:
    void OnMultiParameterSwitch();
    void OnTick() override;

    ZMultiParameter& multiParameter;
};
