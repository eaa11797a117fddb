#pragma once

#include "gui/appearance/color_field.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/panel.h"
#include "presets/preset_manager.h"

class ZEdit;

// Edits one colour, either its own or a bound variable, in synchronised views: a palette, a picker, seven
// sliders and the hexadecimal text. Its caption copies, pastes and keeps presets. Every change by the user
// posts notifyEvent.
class ZColorEditor : public ZPanel {
public:
    ZColorEditor(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZColor>& source = {});

    // The colour that the sliders show.
    ZColor GetColor() const { return {channels[0], channels[1], channels[2], channels[3]}; }
    // The colour of the hexadecimal text, which the sliders follow only after Enter.
    ZColor GetTypedColor() const;
    // Binds to a variable, or sets the colour. Does not notify.
    void SetColor(const ZValueRef<ZColor>& source);

    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);
    bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& presetWindow);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override { return {ScaleX(32), ScaleY(32)}; }
    void Draw(ZDrawer& drawer) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

private:
    void AddCaptionButtons();
    void AddPalette();
    void AddField();
    void AddSliders();
    ZControl& AddSlider(ZLayout& grid, const char* name, int& number);

    ZHSV GetHSV() const;
    void SetHSV(ZHSV hsv) { components = {hsv.hue, hsv.saturation, hsv.value}; }
    void ReadColor(const ZXMLItem& item);
    void ShowAxis();
    // Set the colour and notify.
    void Choose(ZColor chosen);
    void ChooseHSV(ZHSV hsv);
    void OnCopy();
    void OnPaste();

    ZValueRef<ZColor> color;
    std::array<int, 4> channels{255, 255, 255, 255};  // red, green, blue, alpha
    std::array<int, 3> components{255, 255, 255};     // hue, saturation, value
    ZColorEditorField* field = nullptr;
    ZCheckBoxGroup axes;
    ZControlList sliders;
    ZEdit* hexEdit = nullptr;
    ZPresetManagerT<ZColorEditor> presets{"zcolor", *this};
};
