#include "plugins/equalizer/editor/band_table.h"

#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/boxes/messages.h"
#include "plugin/shell/configuration.h"
#include "plugins/equalizer/editor/band_sliders.h"

namespace {

using Band = ZEditedBands::Band;
using TypeInfo = ZEqualizerBase::TypeInfo;

constexpr int ButtonColumns = 2;
constexpr struct {
    const char* id;
    const char* header;
    const char* help;
    ZBandSlider slider;
    bool TypeInfo::*isUsed;  // null = by every type
} SliderColumns[] = {
    {"freq", "Frequency", "<name>Frequency</name> defines where the band is in the spectrum.",
     ZBandSlider::Frequency, nullptr},
    {"q", "Q", "<name>Q</name> defines the width of the band: the further to the right, the wider it is.",
     ZBandSlider::Q, &TypeInfo::hasQ},
    {"gain", "Gain", "<name>Gain</name> defines how much the band is amplified or attenuated.",
     ZBandSlider::Gain, &TypeInfo::hasGain},
    {"harmonics", "Harmonics",
     "<name>Harmonics</name> defines the gain of copies of the band at higher frequencies.",
     ZBandSlider::HarmonicsDepth, nullptr},
};

}  // namespace

ZBandTable::ZBandTable(ZControl* parentControl, ZEditedBands& editedBands, const ZBandPictures& bandPictures)
    : ZPanel(parentControl, "editors"), bands(editedBands), pictures(bandPictures) {
    SetCaption(ZTranslate("Bands"), ZCaptionType::Small);
    SetCaptionButtons(0);
    collapsable = true;
    ZAddCaptionButton(*this, "Reset", ZTranslate("Reset"),
                      "<name>Reset button</name> restores the original settings of all bands.")
        .onClick.AddHandler(this, &ZBandTable::OnResetClicked);

    auto& grid = AddLayout<ZLayoutGrid>(ButtonColumns + std::ssize(SliderColumns));
    AddHeaders(grid);
    for (int i = 0; i < ZEditedBands::Count; ++i) AddRow(grid, i);
    bands.changeEvent.AddHandler(this, [this](ZOnItemParams<int>& band) { UpdateBandRow(band.item); });
}

void ZBandTable::AddHeaders(ZLayoutGrid& grid) {
    using namespace ZTextLayoutBits;
    grid.SkipCells(ButtonColumns);
    for (const auto& column : SliderColumns)
        grid.Add<ZStaticMultiLine>(ZString("header") + column.id, ZTranslate(column.header),
                                   Centre | VerticalCentre);
}

void ZBandTable::AddRow(ZLayoutGrid& grid, int index) {
    const ZString number = ZString::FromInteger(index + 1);
    const auto open = [this, index] { Post(openEvent, index); };
    Row& row = rows[index];

    row.enable = &grid.Add<ZButton>("enable" + number, ZContent(&pictures.GetPoint(index), 0));
    row.enable->SetHelp(
        ZTranslate("<name>Number button</name> enables or disables the band. Click on it using the right "
                   "mouse button to edit all settings of the band."));
    row.enable->switchable = true;
    row.enable->SetSwitchedSource(&bands[index].enabled);
    row.enable->mouseEvents[RightClick].AddHandler(this, open);
    bands.Connect(*row.enable, index, &Band::enabled);

    row.type = &grid.Add<ZButton>("type" + number, "", this, open);
    row.type->SetHelp(
        ZTranslate("<name>Type button</name> shows the filter type of the band. Click on it to edit all "
                   "settings of the band."));
    row.enable->layoutRatioX = row.type->layoutRatioX = 0;

    for (const auto& column : SliderColumns) {
        row.sliders.Add(&ZAddBandSlider(*this, column.id + number, column.slider, bands, index));
        row.sliders.back()->SetHelp(ZTranslate(column.help));
        grid.AddControl(row.sliders.back());
    }
    // The help is the same for all bands, so it lists the controls of the first one only.
    for (ZControl* const control : row.sliders) control->includeInHelp = index == 0;
    row.enable->includeInHelp = row.type->includeInHelp = index == 0;
    UpdateBandRow(index);
}

void ZBandTable::UpdateBandRow(int index) {
    const Band& band = bands[index];
    const TypeInfo& type = ZEqualizerBase::GetTypeInfo(band.type);
    const Row& row = rows[index];
    row.enable->Refresh();
    row.type->SetContent(ZContent(&pictures.GetType(band.type), 0));
    row.type->SetEnabled(band.enabled);
    for (int i = 0; i < row.sliders.Count(); ++i) {
        const auto isUsed = SliderColumns[i].isUsed;
        row.sliders[i]->SetEnabled(band.enabled && (!isUsed || type.*isUsed));
    }
    RefreshAll(row.sliders);
}

void ZBandTable::OnResetClicked() {
    const ZControlPointer alive(this);
    const ZString question = ZTranslate("Do you want to reset all bands?");
    const bool isSure =
        !ZPluginConfiguration().IsConfirmationEnabled() || ZAskYesNoQuestion(question, this, false);
    if (!isSure || !alive) return;
    for (int i = 0; i < ZEditedBands::Count; ++i)
        bands.Change(i, [i](Band& band) { band = ZEqualizerBase::GetDefaultBand(i); });
}
