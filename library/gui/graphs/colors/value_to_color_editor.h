#pragma once

#include "dsp/spectrum/value_to_color.h"
#include "presets/preset_manager.h"

using ZColorMap = ZValueToColor<5>;

// From violet over blue and green to red; the alphas stay.
void ZSetDefaultColors(ZColorMap& map);
// The map from left to right over a dotted ground, which shows its transparency. Its values run over the
// full rectangle.
void ZDrawColorMapPreview(ZDrawer& drawer, const ZColorMap& map, const ZRect& full, const ZRect& drawn);

// A button for each colour of a map above its picture, with presets. The map is edited in place on the GUI
// thread; notifyEvent tells of every change.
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
