#pragma once

#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/panel.h"

// Lies over the caption of its parent and holds the buttons there. From the left: the parent's own caption
// buttons, then help, collapse, minimize, maximize and close. A button is made when it is first needed, and
// from then on only shown and hidden.
class ZCaptionPanel : public ZPanel {
public:
    explicit ZCaptionPanel(ZControl* captioned);
    // Null when the control has none.
    static ZCaptionPanel* Find(const ZControl& captioned);
    // The control that shows a caption button, or null.
    static ZButton* FindButton(ZCaptionButton& source);

    // Updates the buttons to the parent's present state. It runs during a layout, and never requests another.
    void Update(const ZRect& place);
    void Hide();

private:
    void UpdateStandardButtons();
    void UpdateOwnButton(ZCaptionButton& source, int index);
    ZButton* PlaceStandardButton(bool isShown, const char* buttonId, ZStdIcon icon, const char* helpText,
                                 void (*onClick)(ZControl& captioned));
    ZButton& CreateButton(const ZString& buttonId, const ZContent& face, Size minimalSize);
    void Place(ZButton& button);
    void OnDoubleClick();
};
