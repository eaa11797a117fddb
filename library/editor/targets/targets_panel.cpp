#include "editor/targets/targets_panel.h"

#include "editor/frame/editor_frame.h"
#include "editor/targets/parameter_selector.h"
#include "editor/targets/target_help.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "values/value_enum.h"

namespace {

ZString GetName(const ZParameterToEdit& target) {
    return target.HasParameter() ? target.GetID() : ZTranslate("(none)");
}

}  // namespace

ZTargetsPanel::ZTargetsPanel(ZControl* parentControl, const ZString& controlId, ZEditorFrame& editorFrame,
                             ZParameterToEditContainer& editedTargets, Owner targetsOwner)
    : ZPanel(parentControl, controlId),
      ZEditorListener(editorFrame),
      targets(editedTargets),
      value(0.5, shell),
      maxValue(0.5, shell) {
    SetCaption(ZTranslate("Parameters"));
    const bool isModulator = targetsOwner == Owner::Modulator;
    if (!isModulator) {
        AddList(AddLayout<ZLayoutLeft>());
        list->minimalClientWidth = 246;  // for names such as "Pitch min recognized frequency (LFO 1)"
    }
    auto& column = AddLayout<ZLayoutVertical>();
    if (isModulator) AddList(column);
    AddSettings(column);
    AddShape(column);
    if (isModulator) AdaptToModulator();
    RefreshTargets();
}

void ZTargetsPanel::AddList(ZLayout& layout) {
    list = &layout.Add<ZStringListBox>("List");
    list->itemChecks = true;
    list->onSelect.AddHandler(this, &ZTargetsPanel::OnTargetSelected);
    list->onItemCheck.AddHandler(this, &ZTargetsPanel::OnTargetChecked);
    list->onEnter.AddHandler(this, &ZTargetsPanel::OnChooseParameter);
    list->mouseEvents[LeftDoubleClick].AddHandler(this, [this](ZOnClickParams& click) {
        if (list->IsOnItem(click)) OnChooseParameter();
    });

    auto& buttons = list->AddLayout<ZLayoutTop>();
    buttons.Add<ZButton>("add", ZStdIcon::Add, this, &ZTargetsPanel::OnAddTarget);
    buttons.Add<ZButton>("delete", ZStdIcon::Delete, this, &ZTargetsPanel::OnDeleteTarget);
}

void ZTargetsPanel::AddSettings(ZLayout& layout) {
    auto& rows = layout.Add<ZContainer>("ParameterSettings");
    rows.layoutRatioY = 0;
    parameterButton = &ZLabel(rows.Add<ZButton>("Parameter", ""), "Parameter", ZTargetHelp::Parameter);
    parameterButton->clickEvent.AddHandler(this, &ZTargetsPanel::OnChooseParameter);
    valueSlider = &ZLabel(rows.Add<ZTracker>("Value", &value), "Value", ZTargetHelp::Value);
    maxValueSlider = &ZLabel(
        rows.Add<ZTracker>("MaxValue", &maxValue), "Maximal value",
        "<name>Maximal value</name> defines limit when <reference>interval mode</reference> is being used.");
    valueSlider->minimalClientWidth = maxValueSlider->minimalClientWidth = 200;
    depthSlider = &ZLabel(rows.Add<ZTracker>("Depth", &depth), "Depth", ZTargetHelp::Depth);
    auto rangeMode = std::make_unique<ZValueEnum<ZRangeMode>>(&options.rangeMode);
    rangeModeSwitcher =
        &ZLabel(rows.Add<ZSwitcher>("RangeMode", std::move(rangeMode)), "Range mode", ZTargetHelp::RangeMode);

    auto& boxes = rows.AddLayout<ZLayoutTop>();
    auto& invertBox = boxes.Add<ZCheckBox>("Invert", ZTranslate("Invert"), &options.invert);
    invertBox.SetHelp(ZTranslate(ZTargetHelp::Invert));
    invertBox.layoutRatioX = 0;
    firstRangeBox = &boxes.Add<ZCheckBox>("UseFirstRange", ZTranslate("Use first parameter's range"),
                                          &options.useFirstRange);
    firstRangeBox->SetHelp(ZTranslate(
        "<name>Use first parameter's range</name> makes the parameter use the same range as the first "
        "parameter in the list. This is often useful if you want to control the range somehow and apply the "
        "range to multiple parameters."));

    for (ZControl* control : ZControlList{rangeModeSwitcher, &invertBox, firstRangeBox})
        control->notifyEvent.AddHandler(this, &ZTargetsPanel::OnTargetOptionChanged);
}

void ZTargetsPanel::AddShape(ZLayout& layout) {
    shapeEditor = &layout.Add<ZEnvelopeEditorControl>("Shape");
    shapeEditor->SetCaption(ZTranslate("Shape"), ZCaptionType::Small);
    shapeEditor->SetControlType(ZControlType::Panel);
    shapeEditor->SetHelp(ZTranslate(
        "<name>Shape graph</name> lets you tweak the shape of the curve used to control selected parameter. "
        "X axis shows the original values, Y axis defines the results. Note that this takes some CPU, "
        "therefore you have to enable it using the <img icon=enable> button in the caption."));
    shapeEditor->notifyEvent.AddHandler(this, [this] { target->SetShape(shape); });

    ZAddCaptionSwitch(*shapeEditor, "ShapeEnabled", ZStdIcon::Enable, &options.shapeEnabled)
        .onClick.AddHandler(this, &ZTargetsPanel::OnTargetOptionChanged);
}

void ZTargetsPanel::AdaptToModulator() {
    SetHelp(
        ZTranslate("<name>Parameters panel</name> configures how the modulator assigns values to the target "
                   "parameters."));
    parameterButton->SetHelp(ZTranslate(
        "<name>Parameter</name> defines target parameter being modulated. The set contains all automatable "
        "parameters."));
    list->minVisibleRows = 8;
    list->layoutRatioY = 0;
}

void ZTargetsPanel::RefreshTargets() {
    list->RemoveAllItems();
    for (int index = 0; index < targets.GetTargetCount(); ++index) {
        const ZParameterToEdit& listed = targets.GetTarget(index);
        list->NewItem(GetName(listed)).SetCheck(listed.GetOptions().enabled);
    }
    selected = std::min(selected, targets.GetTargetCount() - 1);
    list->SetSelectedIndex(selected);
    ShowTarget();
}

void ZTargetsPanel::ShowTarget() {
    target = targets.GetTarget(selected).shared_from_this();
    value.reference = &target->value.value;
    maxValue.reference = &target->maxValue.value;
    depth.reference = &target->range.value;
    value.parameter = maxValue.parameter =
        target->HasParameter() ? std::optional(target->GetIndex()) : std::nullopt;
    options = target->GetOptions();
    shape = target->GetShape();

    parameterButton->SetContent(GetName(*target));
    shapeEditor->SetEnvelope(&shape);
    ShowAvailability();
}

void ZTargetsPanel::ShowAvailability() {
    const bool hasOwnRange = selected == 0 || !options.useFirstRange;
    const bool isInterval = options.rangeMode == ZRangeMode::Interval;
    firstRangeBox->SetEnabled(selected > 0);
    valueSlider->SetEnabled(hasOwnRange);
    rangeModeSwitcher->SetEnabled(hasOwnRange);
    maxValueSlider->SetEnabled(hasOwnRange && isInterval);
    depthSlider->SetEnabled(hasOwnRange && !isInterval);
    shapeEditor->childrenFollowEnabled = options.shapeEnabled;
    UpdateLayout();
}

std::optional<int> ZTargetsPanel::AskForParameter(int current) {
    const int replacementsBefore = replacements;
    const std::optional<int> chosen = SelectParameter(shell, *this, current);
    return chosen && replacements == replacementsBefore ? chosen : std::nullopt;
}

void ZTargetsPanel::OnTargetSelected() {
    selected = list->GetSelectedIndex();
    ShowTarget();
}

void ZTargetsPanel::OnTargetChecked(ZOnItemParams<ZStringListBoxItem*>& params) {
    targets.EnableTarget(list->GetItemIndex(params.item), params.item->check != ZItem::Unchecked);
    options.enabled = target->GetOptions().enabled;
}

void ZTargetsPanel::OnChooseParameter() {
    const std::optional<int> parameter = AskForParameter(target->GetIndex());
    if (!parameter) return;
    targets.SetTargetParameter(selected, *parameter);
    RefreshTargets();
}

void ZTargetsPanel::OnAddTarget() {
    const std::optional<int> parameter = AskForParameter(0);
    if (!parameter) return;
    targets.InsertTarget(++selected, *parameter);
    RefreshTargets();
}

void ZTargetsPanel::OnDeleteTarget() {
    if (targets.GetTargetCount() == 1)
        return ZShowInformationMessage(ZTranslate("There must be at least one parameter."), this);
    targets.RemoveTarget(selected);
    RefreshTargets();
}

void ZTargetsPanel::OnTargetOptionChanged() {
    target->SetOptions(options);
    ShowAvailability();
}

// Only the first target's sliders show host parameters.
void ZTargetsPanel::OnParametersMoved(const ZAutomationAdapter&) {
    if (selected == 0) RefreshAll({valueSlider, maxValueSlider, depthSlider});
}

void ZTargetsPanel::OnSettingsReplaced() {
    ++replacements;
    RefreshTargets();
}
