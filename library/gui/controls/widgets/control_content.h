#pragma once

#include "gui/controls/control.h"

// The base of every control that shows one ZContent: it is as large as the content needs, and draws it over
// the style's background.
class ZControlContent : public ZControl {
public:
    ZControlContent(ZControl* parentControl, const ZString& controlId, const ZContent& firstContent = {})
        : ZControl(parentControl, controlId), content(firstContent) {}

    // Repaints, but lays nothing out.
    void SetContent(const ZContent& newContent);
    // Without repainting.
    void ReplaceContent(const ZContent& newContent);
    const ZContent& GetContent() const { return content; }
    ZContent& GetContentRef() { return content; }
    // The content to measure and draw; a switched button may have another one.
    virtual ZContent GetShownContent() { return content; }

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    int ComputePlasticSize(bool widthFromHeight, int size) override;
    void DrawBackground(ZDrawer& drawer) override;
    void Draw(ZDrawer& drawer) override;

protected:
    // May adjust every content that is installed after construction.
    virtual void OnContentChanged(ZContent& /*installed*/) {}
    // Lays the colour over the whole control, fainter when that is disabled.
    void Tint(ZDrawer& drawer, ZColor color) const;

    ZContent content;
};
