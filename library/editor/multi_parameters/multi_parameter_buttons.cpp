#include "editor/multi_parameters/multi_parameter_buttons.h"

#include "editor/frame/editor_frame.h"
#include "editor/frame/multi_parameter_controls.h"
#include "editor/multi_parameters/multi_parameter_editor.h"
#include "editor/targets/learn_button.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/renderer.h"
#include "gui/controls/widgets/panel.h"
#include "gui/inputs/values/tracker.h"

namespace {

class MultiParameterButton final : public ZLearnButton {
public:
    MultiParameterButton(ZControl* parentControl, ZEditorFrame& editorFrame, int multiParameterNumber);

private:
    void AddEditors();
    void ShowSettings();

    Size ComputeContentSize() override;
    ZString GetTitle() const override;
    void OpenWindow() override;
    void OnSettingsReplaced() override { ShowSettings(); }

    const int number;
    ZMultiParameter& multiParameter;
    ZLayoutSwitch* editors = nullptr;
    ZMultiParameterValueT<ZTracker>* slider = nullptr;
    ZMultiParameterSwitch* switchButton = nullptr;
};

MultiParameterButton::MultiParameterButton(ZControl* parentControl, ZEditorFrame& editorFrame,
                                           int multiParameterNumber)
    : ZLearnButton(parentControl, "multiparam" + ZString::FromInteger(multiParameterNumber), editorFrame,
                   *editorFrame.shell.multiParameters[multiParameterNumber]),
      number(multiParameterNumber),
      multiParameter(*shell.multiParameters[number]) {
    SetHelp(ZTranslate("<name>Multiparameter button</name> displays settings of a particular multiparameter, "
                       "which can control multiple other parameters at once. ") +
            menuButton.help);
    includeInHelp = number == 0;
    minimalClientHeight = 20;  // for the caption and the spacing under it
    AddEditors();
    ShowSettings();
}

void MultiParameterButton::AddEditors() {
    editors = &AddLayout<ZLayoutBottom>().Add<ZContainer>("Editors").AddLayout<ZLayoutSwitch>();
    slider = &editors->Add<ZMultiParameterValueT<ZTracker>>("value", frame, multiParameter);
    slider->SetHelp(ZTranslate(
        "<name>Multiparameter slider</name> moves all parameters that the multiparameter controls."));
    slider->layoutRatioY = 100;

    ZContent dimmed = ZStdIcon::Enable;
    dimmed.Edit().imageAlpha = 127;
    switchButton = &editors->Add<ZMultiParameterSwitch>("switch", dimmed, frame, multiParameter);
    switchButton->SetSwitchedContent(ZStdIcon::Enable);
    switchButton->SetHelp(
        ZTranslate("<name><img icon=enable> button</name> moves all parameters that the multiparameter "
                   "controls, within its switch time."));
}

void MultiParameterButton::ShowSettings() {
    ShowCaption();
    slider->RefreshMultiParameterControl();
    ZControl* const wanted =
        multiParameter.mode == ZMultiParameterMode::Normal ? static_cast<ZControl*>(slider) : switchButton;
    editors->Show(wanted);
}

// Has room for the default title. A longer name is cut off, or it would widen the whole editor.
ZControl::Size MultiParameterButton::ComputeContentSize() {
    const ZControlDrawerGuard drawer(*this);
    return ZComputeContentSize(MultiParameterEditor::GetTitle(number), *drawer);
}

ZString MultiParameterButton::GetTitle() const {
    return multiParameter.name.IsEmpty() ? MultiParameterEditor::GetTitle(number) : multiParameter.name;
}

void MultiParameterButton::OpenWindow() {
    MultiParameterEditor editor(frame, number);
    editor.notifyEvent.AddHandler(this, &MultiParameterButton::ShowSettings);
    editor.Run();
    // The slider may show the value in the units of a target that has changed.
    ShowSettings();
}

}  // namespace

void CreateMultiParameterButtons(ZEditorFrame& frame, ZControl& container) {
    auto& row = container.AddLayout<ZLayoutTop>();
    for (int number = 0; number < frame.shell.multiParameters.Count(); ++number)
        row.Add<MultiParameterButton>(frame, number);
}
