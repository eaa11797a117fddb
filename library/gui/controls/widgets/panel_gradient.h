#pragma once

#include <optional>

#include "gui/controls/widgets/static.h"

// A content on a gradient from top to bottom, with a line along any of its edges. A press on it posts its
// notifyEvent; clear `passive` to show that by the cursor.
class ZPanelGradient : public ZStatic {
public:
    // One of the style's colours, made lighter or darker.
    struct Shade {
        ZStdColor color = ZStdColor::Shape;
        float factor = 1;
    };

    ZPanelGradient(ZControl* parentControl, const ZString& controlId, const ZContent& label = {});

    virtual void Activate() { PostNotify(); }

    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;

    Shade topShade{ZStdColor::Light};
    Shade bottomShade{ZStdColor::Dark};
    // When set, these replace the shades.
    std::optional<ZColor> topColor;
    std::optional<ZColor> bottomColor;
    std::optional<Shade> leftLine;
    std::optional<Shade> topLine;
    std::optional<Shade> rightLine;
    std::optional<Shade> bottomLine;
};
