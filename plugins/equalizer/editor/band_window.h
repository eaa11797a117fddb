#pragma once

#include "gui/controls/window.h"
#include "plugins/equalizer/editor/band_pictures.h"
#include "plugins/equalizer/editor/band_sliders.h"
#include "presets/clipboard_manager.h"

class ZButton;

// Every setting of one band. Changes are heard at once, and changes from elsewhere are shown.
class ZBandWindow : public ZWindow {
public:
    ZBandWindow(ZEditedBands& editedBands, int bandIndex, const ZBandPictures& bandPictures);

    void Refresh() override;

private:
    using Band = ZEditedBands::Band;

    void AddTypeButtons();
    void AddGeneralPanel();
    void AddHarmonicsPanel();
    void AddHarmonicSwitches(ZControl& panel);
    ZControl& AddPanel(const char* panelId, const char* title, const char* helpText);
    ZControl& AddSlider(ZControl& panel, const char* sliderId, const char* label, ZBandSlider kind,
                        const char* helpText);
    ZControl& AddRow(ZControl& control, const char* label, const char* helpText);
    void RefreshOrderTexts();
    void RefreshTypeButtons();

    void OnTypeClicked(ZFilterType type);
    void OnInvertGain();
    void OnBandPasted();

    ZEditedBands& bands;
    const int index;
    const ZBandPictures& pictures;
    ZClipboardManagerT<Band> clipboard{bands[index], nullptr, {"EqBand", "Equalizer band", "zeqb"}};

    ZStringList orderTexts;
    ZList<ZButton*> typeButtons;
    ZControlList valueControls;
    ZControl* q = nullptr;
    ZControl* gain = nullptr;
    ZControl* order = nullptr;
};
