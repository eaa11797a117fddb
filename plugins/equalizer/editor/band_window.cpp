#include "plugins/equalizer/editor/band_window.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/values/switcher.h"
#include "gui/richtext/stml.h"
#include "values/value_list.h"

namespace {

constexpr int Gap = 4;
constexpr int LabelWidth = 90;

}  // namespace

ZBandWindow::ZBandWindow(ZEditedBands& editedBands, int bandIndex, const ZBandPictures& bandPictures)
    : ZWindow(nullptr, "EqBandSettings", ZFormat(ZTranslate("Band {0} settings"), bandIndex + 1)),
      bands(editedBands),
      index(bandIndex),
      pictures(bandPictures) {
    SetCaptionButtons(CloseButton | HelpButton);
    saveSubControlState = false;
    clipboard.AddCaptionButtons(*this);
    clipboard.changeEvent.AddHandler(this, &ZBandWindow::OnBandPasted);

    AddTypeButtons();
    AddGeneralPanel();
    AddHarmonicsPanel();
    AddLayout<ZLayoutOccupyBorder>(0, Gap);
    ZOkCancelButtonBar(*this, false);

    bands.changeEvent.AddHandler(this, [this](ZOnItemParams<int>& band) {
        if (band.item == index) Refresh();
    });
    Refresh();
}

void ZBandWindow::AddTypeButtons() {
    auto& rows = AddLayout<ZLayoutTop>().Add<ZContainer>("bandtype").AddLayout<ZLayoutVertical>();
    ZLayout* row = nullptr;
    for (int i = 0; i < ZEnum<ZFilterType>::Count; ++i) {
        const auto type = static_cast<ZFilterType>(i);
        if (ZEqualizerBase::GetTypeInfo(type).startsRow)
            row = &rows.Add<ZContainer>(ZString::FromInteger(i)).AddLayout<ZLayoutHorizontal>();
        auto& button = row->Add<ZButton>(ZEnum<ZFilterType>::GetName(type), "", this,
                                         [this, type] { OnTypeClicked(type); });
        button.minimalClientHeight = 35;
        button.mouseEvents[LeftDoubleClick].AddHandler(this, &ZControl::EndModalOk);
        typeButtons.Add(&button);
    }
}

void ZBandWindow::AddGeneralPanel() {
    ZControl& panel =
        AddPanel("settings", "General",
                 "<name>General panel</name> contains standard filter settings such as frequency or Q.");
    ZAddCaptionButton(panel, "InvertGain", ZTranslate("Invert gain"),
                      "<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB.")
        .onClick.AddHandler(this, &ZBandWindow::OnInvertGain);

    AddSlider(panel, "freq", "Frequency", ZBandSlider::Frequency,
              "<name>Frequency</name> defines band central frequency, which has a different meaning "
              "depending on the filter type.");
    q = &AddSlider(panel, "Q", "Q", ZBandSlider::Q,
                   "<name>Q</name> defines bandwidth. Note that Q is an engineering term and the higher it "
                   "is, the lower the bandwidth. Therefore our implementation is trying to be more "
                   "user-friendly, and by increasing the value (thus to the right), the bandwidth is "
                   "increased as well. The editor still displays the Q value correctly.");
    gain = &AddSlider(panel, "Gain", "Gain", ZBandSlider::Gain,
                      "<name>Gain</name> defines how the particular frequencies are amplified or attenuated. "
                      "This parameter is used only by peak and shelf filters.");

    RefreshOrderTexts();
    auto orders = std::make_unique<ZValueList>(&bands[index].order, orderTexts);
    orders->defaultIndex = 0;
    order = &AddRow(panel.Add<ZSwitcher>("Order", std::move(orders)), "Order",
                    "<name>Order</name> duplicates a low-pass or high-pass filter, which makes it steeper: "
                    "each step adds the slope of the chosen type once more. For example, a 2-pole filter "
                    "with 12 dB/oct becomes a 4-pole filter with 24 dB/oct.");
    bands.Connect(*order, index, &Band::order);
}

void ZBandWindow::AddHarmonicsPanel() {
    ZControl& panel =
        AddPanel("harmonics", "Harmonics",
                 "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands created at "
                 "defined higher frequencies. This is often useful to remove natural noises, which usually "
                 "bring some harmonics with them etc.");
    AddSlider(panel, "Depth", "Depth", ZBandSlider::HarmonicsDepth,
              "<name>Depth</name> defines gain of the created harmonics. With maximum depth, all harmonics "
              "will have the same gain as the original band. Lower value makes higher harmonics have lower "
              "gain. A negative depth may even make one have positive and the next negative gain and is "
              "particularly useful for creative effects.")
        .minimalClientWidth = 200;
    AddSlider(panel, "maxcount", "Maximal count", ZBandSlider::HarmonicsMaxCount,
              "<name>Maximal count</name> defines maximum number of harmonics created.");
    AddSlider(panel, "Semitones", "Semitones", ZBandSlider::HarmonicsSemitones,
              "<name>Semitones</name> defines frequency of the harmonics. For example if the band is at "
              "100Hz and number of semitones is 12 (default), then the first harmonic will be at 200Hz (12 "
              "semitones higher), second at 400Hz etc.");
    AddHarmonicSwitches(panel);
}

void ZBandWindow::AddHarmonicSwitches(ZControl& panel) {
    auto& switches = panel.Add<ZContainer>("Harmonics");
    panel.AddLabeledControl(ZTranslate("Harmonics"), switches);
    auto& row = switches.AddLayout<ZLayoutTop>();
    for (int i = 0; i < Band::HarmonicCount; ++i) {
        auto& box = row.Add<ZCheckBox>(ZString::FromInteger(i), "", &bands[index].harmonics[i]);
        bands.Connect(box, index, [i](Band& band) -> bool& { return band.harmonics[i]; });
        valueControls.Add(&box);
    }
    switches.children.front()->SetHelp(ZTranslate(
        "<name>Harmonics checkboxes</name> are useful to manually turn on/off particular harmonics."));
}

ZControl& ZBandWindow::AddPanel(const char* panelId, const char* title, const char* helpText) {
    AddLayout<ZLayoutOccupyBorder>(0, Gap);
    return ZAddPanel(AddLayout<ZLayoutTop>(), panelId, title, helpText);
}

ZControl& ZBandWindow::AddSlider(ZControl& panel, const char* sliderId, const char* label, ZBandSlider kind,
                                 const char* helpText) {
    return AddRow(ZAddBandSlider(panel, sliderId, kind, bands, index), label, helpText);
}

ZControl& ZBandWindow::AddRow(ZControl& control, const char* label, const char* helpText) {
    // One width in both panels, so that their sliders line up.
    ZLabel(control, label, helpText).linkedLabel->minimalClientWidth = LabelWidth;
    valueControls.Add(&control);
    return control;
}

void ZBandWindow::Refresh() {
    const ZEqualizerBase::TypeInfo& type = ZEqualizerBase::GetTypeInfo(bands[index].type);
    q->SetEnabled(type.hasQ);
    gain->SetEnabled(type.hasGain);
    order->SetEnabled(type.hasOrder);
    RefreshOrderTexts();
    RefreshAll(valueControls);
    RefreshTypeButtons();
}

void ZBandWindow::RefreshOrderTexts() {
    const int typeSlope = ZEqualizerBase::GetTypeInfo(bands[index].type).slope;
    const int slope = typeSlope ? typeSlope : 12;  // the switcher is grey where there is no slope
    orderTexts.Clear();
    for (int i = 0; i <= Band::MaxOrder; ++i)
        orderTexts.Add(ZFormat(ZTranslate("{0} dB/oct"), slope * (i + 1)));
}

void ZBandWindow::RefreshTypeButtons() {
    const Band& band = bands[index];
    for (int i = 0; i < typeButtons.Count(); ++i) {
        const auto type = static_cast<ZFilterType>(i);
        auto face = std::make_unique<ZSTML>();
        face->AddImage(0, &pictures.GetType(type));
        face->SetText("<tr><td autosize=1><img number=0><td><b>" +
                      ZEqualizerBase::GetTypeText(type, band.order, "<p><i>"));
        typeButtons[i]->SetContent(ZStmlContent(std::move(face)));
        typeButtons[i]->SetSwitched(type == band.type);
    }
}

void ZBandWindow::OnTypeClicked(ZFilterType type) {
    bands.Change(index, [type](Band& band) { band.type = type; });
}

void ZBandWindow::OnInvertGain() {
    // A subtraction, since the negative of 0 would show as "-0.00".
    bands.Change(index, [](Band& band) { band.gain = 0 - band.gain; });
}

void ZBandWindow::OnBandPasted() {
    bands.Change(index, [this](Band& band) { band = bands[index]; });
}
