#include "editor/frame/active_presets_view.h"

#include "core/scoped_value.h"
#include "core/xml/escape.h"
#include "editor/frame/editor_frame.h"
#include "editor/frame/multi_parameter_panels.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/color_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/graphs/meters/peak_meter.h"
#include "gui/richtext/stml.h"

namespace {

ZContent GetEditFace() {
    return {ZTranslate("Edit"), ZStdIcon::Process, ZContentData::Arrangement::ImageLeft};
}

}  // namespace

ZActivePresetsView::ZActivePresetsView(ZEditorFrame& editorFrame)
    : ZEditorListener(editorFrame),
      faces(frame.AddLayout<ZLayoutSwitch>()),
      simpleFace(faces.Add<ZContainer>("ActivePresets")),
      fullFace(faces.Add<ZContainer>("ActivePresetsEditor")) {
    ZAddCaptionSwitch(frame, "EditButton", GetEditFace(), &shell.activePresets.editing)
        .onClick.AddHandler(this, &ZActivePresetsView::ShowEditState);

    AddSelector();
    simpleFace.AddLayout<ZLayoutOccupyBorder>(10, 10, 10, 10);
    AddMeters();
    AddPicture();
    editors = &simpleFace.Add<ZContainer>("Editors");
    simpleFace.SetClientControl(editors);
    OnSettingsReplaced();
}

void ZActivePresetsView::AddSelector() {
    auto& column = simpleFace.AddLayout<ZLayoutLeft>();
    auto& edit = column.Add<ZButton>("Edit", GetEditFace(), this, &ZActivePresetsView::ShowEditState);
    edit.switchable = true;
    edit.SetSwitchedSource(&shell.activePresets.editing);
    edit.layoutRatioY = 0;

    selector = &column.Add<ZSelector>("Selector");
    selector->vertical = true;
    selector->SetFont(ZStdFont::Bold);
    selector->layoutRatioX = 0;
    selector->minimalClientWidth = 100;
    for (int index = 0; index < shell.activePresets.GetCount(); ++index)
        selector->AddItem(ZStmlContent("<center>" + ZEscapeMarkup(shell.activePresets.GetName(index))));
    selector->notifyEvent.AddHandler(this, &ZActivePresetsView::OnActivePresetSelected);
}

void ZActivePresetsView::AddMeters() {
    ZShellMeters& levels = shell.meters;
    auto& meters = simpleFace.AddLayout<ZLayoutRight>().Add<ZPeakMeter>("Meters", levels.channels);
    meters.SetControlType(ZControlType::NoBackground);
    meters.layoutRatioX = 0;
    meters.SetHelp(
        ZTranslate("<name>Meters panel</name> contains a powerful metering system for up to 8 surround "
                   "channels. Each of the meters contains a box with maximum value. Click on the box to "
                   "reset the value. <p><value>In</value> shows an input peak meter. <p><value>Out</value> "
                   "shows an output peak meter. It is recommended to keep the output below 0dB."));
    meters.AddLayout<ZLayoutOccupyBorder>(0, 0, 0, 4);
    auto& row = meters.AddLayout<ZLayoutHorizontal>();
    if (levels.hasReduction) {
        constexpr double deepestReduction = -20;
        meters.CreateAxisdBLogarithmic(deepestReduction, 0);
        meters.CreateGainReductionMeterLogarithmic("R", levels.reduction, deepestReduction);
        row.Add<ZSpacer>("Spacer", ZControl::Size{8, 8});
    }
    meters.CreateAxisdB();
    meters.CreatePeakMeter("In", levels.input);
    row.Add<ZStatic>("spacer", "");
    meters.CreatePeakMeter("Out", levels.output);
    if (!levels.hasReduction) meters.CreateAxisdB(true);
}

void ZActivePresetsView::AddPicture() {
    pictureFrame = &simpleFace.AddLayout<ZLayoutLeft>().Add<ZColorBox>("ImageBg");
    pictureFrame->colorAlpha = 0;
    pictureFrame->color = {0, 0, 0, 255};
    pictureView = &pictureFrame->Add<ZStatic>("Image");
    pictureFrame->SetClientControl(pictureView);
}

void ZActivePresetsView::OnActivePresetSelected() {
    shell.activePresets.current = selector->GetSelected();
    shell.LoadActivePreset();
}

void ZActivePresetsView::OnSettingsReplaced() {
    // Not bound: a state from another machine may name a preset outside this list, which must be kept.
    selector->SetSelected(shell.activePresets.current);
    ShowEditState();
}

void ZActivePresetsView::ShowEditState() {
    const bool isEditing = shell.activePresets.editing;
    faces.Show(isEditing ? &fullFace : &simpleFace, false);
    if (isEditing) return frame.UpdateLayout();
    BuildActivePresetControls();
    if (frame.shown) MakeRoom();
}

// The window grows for new knobs, but does not shrink with every preset that has fewer.
void ZActivePresetsView::MakeRoom() {
    const ZScopedValue keepsSize(frame.autoSize, false);
    frame.ResetDetectedMinimalSize();
    frame.SetSize({std::max(frame.width, frame.minimalWidth), std::max(frame.height, frame.minimalHeight)});
}

void ZActivePresetsView::BuildActivePresetControls() {
    const ZShownFlagGuard guard(frame);
    pictureFrame->SetVisible(!picture.IsEmpty());
    pictureView->GetContentRef().Edit().SetBitmap(&picture);
    editors->DestroyChildren();
    ZAddMultiParameterPanels(frame, *editors);
}
