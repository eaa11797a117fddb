#pragma once

#include "gui/controls/widgets/button.h"

// A button that shows a colour, either its own or a bound variable.
class ZColorButton : public ZButton {
public:
    ZColorButton(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZColor>& source = {});

    ZColor GetColor() const { return color.Get(); }
    // Binds to a variable, or sets the colour. Does not notify.
    void SetColor(const ZValueRef<ZColor>& source);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override { return {ScaleX(32), ScaleY(16)}; }
    void Draw(ZDrawer& drawer) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

private:
    void ReadColor(const ZXMLItem& item);

    ZValueRef<ZColor> color;
};

// Shows a colour, and opens the colour editor. The button follows every change in the editor, but returns to
// the old colour unless the editor ends with "OK". It posts notifyEvent each time.
//
//     row.Add<ZColorSelectButton>("low", &colors.low).notifyEvent.AddHandler(this, &Editor::OnColors);
class ZColorSelectButton : public ZColorButton {
public:
    using ZColorButton::ZColorButton;

    void Click(int windowX, int windowY) override;

private:
    void Choose(ZColor chosen);
};
