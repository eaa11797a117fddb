#include "editor/modulators/modulator_buttons.h"

#include "editor/frame/editor_frame.h"
#include "editor/frame/settings_watch.h"
#include "editor/modulators/lfo_editor.h"
#include "editor/targets/learn_button.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/check_box.h"
#include "plugin/modulators/lfo.h"

namespace {

class ModulatorButton final : public ZLearnButton {
public:
    ModulatorButton(ZControl* parentControl, ZEditorFrame& editorFrame, ZLFO& modulator, int modulatorNumber);

private:
    void ShowSwitch() { box.SetCheck(lfo.enabled.IsOn()); }
    void OnSwitched() {
        lfo.SetEnabled(box.IsChecked());
        shell.SendAllParametersToHost();
    }

    ZString GetTitle() const override { return "Modulator " + ZString::FromInteger(number + 1); }
    void OpenWindow() override;
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnSettingsReplaced() override;

    ZLFO& lfo;
    const int number;
    ZCheckBox& box;  // not bound to lfo.enabled, since switching the modulator also moves its targets
};

ModulatorButton::ModulatorButton(ZControl* parentControl, ZEditorFrame& editorFrame, ZLFO& modulator,
                                 int modulatorNumber)
    : ZLearnButton(parentControl, "lfo" + ZString::FromInteger(modulatorNumber), editorFrame, modulator),
      lfo(modulator),
      number(modulatorNumber),
      box(AddLayout<ZLayoutLeft>().Add<ZCheckBox>("enable" + ZString::FromInteger(number))) {
    SetHelp(
        ZTranslate("<name>Modulator button</name> displays settings of the modulator. It also contains a "
                   "checkbox, which you can use to enable or disable the modulator."));
    includeInHelp = menuButton.includeInHelp = number == 0;
    box.SetHelp(ZTranslate("<name>Checkbox</name> enables or disables the modulator."));
    box.layoutRatioX = 0;
    box.layoutRatioY = 100;
    box.notifyEvent.AddHandler(this, &ModulatorButton::OnSwitched);
    ShowSwitch();
    ShowCaption();
}

void ModulatorButton::OpenWindow() {
    ZBoundary("LFOEditor", [this] {
        LFOEditor editor(frame, lfo, number);
        editor.notifyEvent.AddHandler(this, &ModulatorButton::ShowSwitch);
        const ZSettingsWatch watch(frame, [this](const ZStoreContext& context) { lfo.Store(context); });
        editor.ShowModal(&frame);
        watch.TellHost();
    });
}

void ModulatorButton::OnParametersMoved(const ZAutomationAdapter& adapter) {
    if (lfo.IsOwnAdapter(adapter)) ShowSwitch();
}

void ModulatorButton::OnSettingsReplaced() {
    ShowSwitch();
    ShowCaption();
}

}  // namespace

void ZCreateModulatorButtons(ZEditorFrame& frame, ZControl& container) {
    auto& row = container.AddLayout<ZLayoutTop>();
    for (int number = 0; number < frame.shell.modulators.Count(); ++number)
        row.Add<ModulatorButton>(frame, static_cast<ZLFO&>(*frame.shell.modulators[number]), number);
}
