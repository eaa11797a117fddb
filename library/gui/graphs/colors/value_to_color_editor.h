#pragma once

#include "dsp/spectrum/value_to_color.h"
#include "presets/preset_manager.h"

using ZColorMap = ZValueToColor<5>;

// Sets colours from violet over blue and green to red, and keeps their alpha.
void ZSetDefaultColors(ZColorMap& map);
// Draws the map from left to right over a dotted background, which shows its transparency. `full` is the area
// that the map's values span, `drawn` the part of it that is painted.
void ZDrawColorMapPreview(ZDrawer& drawer, const ZColorMap& map, const ZRect& full, const ZRect& drawn);

// Edits a colour map with a button for each colour above a preview, and with presets. The map is changed in
// place on the GUI thread; notifyEvent reports every change.
class ZValueToColorEditor : public ZControl {
public:
    ZValueToColorEditor(ZControl* parentControl, const ZString& controlId, ZColorMap& edited);

    Size ComputeContentSize() override { return {ScaleX(96), ScaleY(24)}; }
    void Draw(ZDrawer& drawer) override;

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);
    bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& presetWindow);

    // The presets' buttons go into the caption of the panel that the editor stands in:
    // presets.AddPresetButtons(panel, true, true).
    ZPresetManagerT<ZValueToColorEditor> presets{"ZValueToColor5", *this};

private:
    void OnChanged();

    ZColorMap& map;
};
