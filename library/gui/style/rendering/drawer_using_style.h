#pragma once

#include "gui/controls/control.h"
#include "gui/controls/style.h"
#include "gui/raster/drawer_to_bitmap.h"

// The drawer that a control is painted with. It takes colours, fonts and sizes from the control's style, and
// begins in the control's draw state. SetState changes that for a part of the control, and colours follow.
class ZDrawerUsingStyle : public ZDrawerToZBitmap {
public:
    ZDrawerUsingStyle(const ZControl& drawnControl, ZBitmap& pixels)
        : ZDrawerToZBitmap(pixels),
          control(drawnControl),
          style(control.GetStyle()),
          state(control.GetDrawState()) {
        reliefAlpha = control.textShadow ? style.GetTextShadowAlpha(control) : 0;
    }

    ZBitmap* GetIcon(ZStdIcon icon) override { return style.GetIcon(icon); }
    ZBitmap* GetBitmap(ZStdBitmap picture) override { return style.GetBitmap(picture); }
    ZFont* GetFont(int font) override {
        return style.GetFont(font < 0 ? control.font : static_cast<ZStdFont>(font));
    }
    ZColor GetStateColor(ZStdColor color) override { return style.GetStateColor(color, &control, state); }
    int GetMetric(ZStdMetric metric) override { return style.GetMetric(metric); }
    int GetOpacity() override {
        return GetMetric(state & ZDrawState::Enabled ? ZStdMetric::AlphaEnabled : ZStdMetric::AlphaDisabled);
    }
    int ScaleX(int size) override { return style.ScaleX(size); }
    int ScaleY(int size) override { return style.ScaleY(size); }
    uint8_t GetState() override { return state; }
    void SetState(uint8_t newState) override { state = newState; }

private:
    const ZControl& control;
    ZStyle& style;
    uint8_t state;
};
