#include "editor/multi_parameters/multi_parameter_editor.h"

#include "editor/frame/editor_frame.h"
#include "editor/frame/settings_watch.h"
#include "editor/panel/record_values.h"
#include "editor/targets/targets_panel.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "gui/window/clipboard.h"
#include "values/store_context.h"
#include "values/value_enum.h"
#include "values/value_scale.h"

namespace {

constexpr const char* ClipboardFormat = "TarvickMultiParameter";

template <typename Enum>
ZSwitcher& AddSwitcher(ZControl& fields, const char* id, ZRelaxed<Enum>& variable) {
    auto choice = std::make_unique<ZValueEnum<Enum>>(&variable);
    choice->defaultIndex = 0;
    return fields.Add<ZSwitcher>(id, std::move(choice));
}

}  // namespace

MultiParameterEditor::MultiParameterEditor(ZEditorFrame& editorFrame, int number)
    : ZShellDialog(editorFrame, "MultiParameterEditor", GetTitle(number)),
      multiParameter(*shell.multiParameters[number]) {
    minimalClientWidth = 300;
    AddClipboardButtons();

    auto& fields = AddLayout<ZLayoutTop>().Add<ZContainer>("global");
    auto& grid = fields.AddLayout<ZLayoutGrid>(4);
    AddTexts(grid, fields);
    AddModes(fields);
    AddSwitchTimeAndDefault(grid, fields);
    fields.AddLayout<ZLayoutOccupyBorder>(0, 4, 0, 0);

    targetsPanel = &Add<ZTargetsPanel>("MultiParamParameters", frame, multiParameter,
                                       ZTargetsPanel::Owner::MultiParameter);
    SetClientControl(targetsPanel);
}

ZString MultiParameterEditor::GetTitle(int number) {
    return ZTranslate("Multiparameter ") + ZString::FromInteger(number + 1);
}

void MultiParameterEditor::Run() {
    ZXMLItem snapshot;
    multiParameter.Store(ZStoreContext::Saving(snapshot));
    const ZSettingsWatch watch(frame,
                               [this](const ZStoreContext& context) { multiParameter.Store(context); });
    if (RunDialog() == End::Cancel) {
        multiParameter.Store(ZStoreContext::Loading(snapshot));
        // The host was told of parameters that were moved, and must be told that they are back.
        multiParameter.SendAutomation();
    }
    watch.TellHost();
}

void MultiParameterEditor::AddClipboardButtons() {
    ZAddCaptionButton(*this, "Copy", ZStdIcon::ClipboardCopy)
        .onClick.AddHandler(this, &MultiParameterEditor::OnCopy);
    ZAddCaptionButton(*this, "Paste", ZStdIcon::ClipboardPaste)
        .onClick.AddHandler(this, &MultiParameterEditor::OnPaste);
}

void MultiParameterEditor::AddTexts(ZLayoutGrid& grid, ZControl& fields) {
    nameEdit = &ZLabel(fields.Add<ZEdit>("Name"), "Name",
                       "<name>Name</name> specifies name of the parameter, which is shown on the "
                       "multiparameter button. Where active presets are installed, they only show "
                       "multiparameters with a name, and none whose name begins with *. This is useful if "
                       "you need some internal multiparameters, which you don't want to show.");
    groupEdit = &ZLabel(fields.Add<ZEdit>("Group"), "Group",
                        "<name>Group</name> places multiparameters with the same group in one panel, if "
                        "active presets are installed.");
    informationEdit =
        &ZLabel(fields.Add<ZMultiLineEdit>("Info"), "Information",
                "<name>Information</name> may contain additional information about the multiparameter.");
    informationEdit->minimalClientHeight = 80;
    grid.SetColumnSpan(informationEdit, 3, true);

    ShowTexts();
    for (ZEdit* edit : {nameEdit, groupEdit, informationEdit})
        edit->notifyEvent.AddHandler(this, &MultiParameterEditor::OnTextChanged);
}

void MultiParameterEditor::AddModes(ZControl& fields) {
    ZLabel(
        AddSwitcher(fields, "Mode", multiParameter.mode), "Mode",
        "<name>Mode</name> controls the behaviour of the multiparameter. <value>Normal</value> mode makes "
        "the multiparameter work like any other slider. <value>Switch</value> mode hides the slider and "
        "shows a button instead. The button has 2 states. By pushing the button, the multiparameter value "
        "goes from 0% to 100% over a specified time interval. By pushing it again the value goes back to "
        "0%. You could do the same thing having the multiparameter in normal mode and moving the slider "
        "from left to right and then back, but this performs that automatically and maintains the time "
        "interval. <value>Trigger</value> mode is similar to switch mode, but the button has only a single "
        "state and when you push it, the value automatically goes from 0% to 100% and then back without "
        "any need to push the button again.")
        .notifyEvent.AddHandler(this, [this] { Notify(); });
    ZLabel(AddSwitcher(fields, "ValueMode", multiParameter.valueMode), "Value mode",
           "<name>Value mode</name> controls units displayed on the multiparameter. <value>Percent</value> "
           "mode lets the plugin display 0% to 100%. <value>By first parameter</value> mode uses the current "
           "value of the first parameter controlled by the multiparameter. For example, if you want to "
           "control a plugin gain, but also in addition to the changed gain control other parameters, you "
           "may still want to call the multiparameter gain and the units should be decibels as usual, not "
           "percent, which does not make much sense for that parameter.")
        .notifyEvent.AddHandler(this, [this] { Notify(); });
}

void MultiParameterEditor::AddSwitchTimeAndDefault(ZLayoutGrid& grid, ZControl& fields) {
    auto seconds = std::make_unique<ZRecordNumber<double>>(multiParameter.switchTime);
    seconds->inc = 0.001;
    seconds->maxinc = 0.01;
    switchTimeSlider = &ZLabel(
        fields.Add<ZTracker>("SwitchTime", std::make_unique<ZValueScaleSqr>(std::move(seconds))),
        "Switch time",
        "<name>Switch time</name> defines time needed to switch from the minimum value to the maximum one, "
        "or conversely. It is used only in <value>switch</value> and <value>trigger</value> modes.");

    auto& setDefault = grid.Add<ZButton>("SetDefault", ZTranslate("Set current value as default"), this,
                                         &MultiParameterEditor::OnSetDefault);
    setDefault.SetHelp(
        ZTranslate("<name>Set current value as default</name> stores current value as default one for the "
                   "multiparameter."));
    grid.SetColumnSpan(&setDefault, 2, true);
}

void MultiParameterEditor::ShowTexts() {
    nameEdit->ReplaceText(multiParameter.name);
    groupEdit->ReplaceText(multiParameter.group);
    informationEdit->ReplaceText(multiParameter.information);
}

void MultiParameterEditor::OnTextChanged() {
    if (WereSettingsReplaced()) return;
    multiParameter.SetTexts(nameEdit->GetText(), groupEdit->GetText(), informationEdit->GetText());
    Notify();
}

void MultiParameterEditor::OnSetDefault() {
    multiParameter.SetDefaultToCurrent();
    Notify();
}

void MultiParameterEditor::OnCopy() {
    ZXMLItem element("MultiParameter");
    multiParameter.Store(ZStoreContext::Saving(element));
    ZClipboard::SetItem(ClipboardFormat, element);
}

void MultiParameterEditor::OnPaste() {
    ZXMLItem element;
    if (!ZClipboard::FindItem(ClipboardFormat, element) || WereSettingsReplaced()) return;
    multiParameter.Store(ZStoreContext::Loading(element));
    ShowTexts();
    targetsPanel->RefreshTargets();
    UpdateLayout();
    Notify();
}

void MultiParameterEditor::OnParametersMoved(const ZAutomationAdapter&) {
    switchTimeSlider->Refresh();
}
