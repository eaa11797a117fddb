// The textured style's captions: their sizes, their panel of buttons and their text.

#include "gui/controls/content/content_drawing.h"
#include "gui/style/captions/caption_panel.h"
#include "gui/style/textured_style.h"

namespace {

// Centred in the whole row if no button is in the way, otherwise in the space that the buttons leave.
ZRect Centre(int width, const ZRect& row, const ZRect& free) {
    const auto centredIn = [width](const ZRect& rect) {
        const int margin = std::max(rect.Width() - width, 0) / 2;
        return ZRect{rect.left + margin, rect.top, rect.right - margin, rect.bottom};
    };
    const ZRect box = centredIn(row);
    return ZRect().Intersect(box, free) == box ? box : centredIn(free);
}

}  // namespace

const ZStyleElements::Caption* ZTexturedStyle::GetCaption(const ZControl& control) const {
    return elements.GetCaption(control.controlType, control.captionType);
}

int ZTexturedStyle::GetCaptionHeight(ZControlType type, ZCaptionType captionType,
                                     bool withoutTopBorder) const {
    const ZStyleElements::Caption* caption = elements.GetCaption(type, captionType);
    if (!caption || type == ZControlType::Switcher) return 0;
    return caption->height + (withoutTopBorder ? 0 : caption->topBorder);
}

ZStyle::Point ZTexturedStyle::GetCaptionSize(const ZControl& control) const {
    const int border = GetBorderSize(control.controlType).y;
    const ZStyleElements::Caption* caption = GetCaption(control);
    return {0, (caption ? caption->height : border) + border};
}

// Types without captions keep their border, even if the control has a caption text.
void ZTexturedStyle::AdjustRectForCaption(const ZControl& control, ZRect& rect) const {
    if (GetCaption(control)) ZBaseStyle::AdjustRectForCaption(control, rect);
}

void ZTexturedStyle::UpdateInversion(ZControl& control) {
    ZBaseStyle::UpdateInversion(control);
    ZCaptionPanel* panel = ZCaptionPanel::Find(control);
    const ZStyleElements::Caption* caption = GetCaption(control);
    if (!caption) {
        if (panel) panel->Hide();
        return;
    }
    if (!panel) panel = &control.Add<ZCaptionPanel>();
    const ZRect& margins = caption->margins;
    panel->Update({margins.left, margins.top, control.GetWidth() - 1 - margins.right,
                   caption->imageHeight - 1 - margins.bottom});
}

void ZTexturedStyle::ReleaseControl(ZControl& control) {
    delete ZCaptionPanel::Find(control);
}

void ZTexturedStyle::DrawCaption(const ZControl& control, const ZStyleElements::Caption& caption,
                                 ZDrawer& drawer) {
    const ZCaptionPanel* panel = ZCaptionPanel::Find(control);
    if (!panel) return;
    const auto findPlace = [&](int width) {
        const ZRect box =
            caption.centerText ? Centre(width, panel->fullClientRect, panel->clientRect) : panel->clientRect;
        return box.Moved(panel->x, panel->y + caption.textOffset);
    };
    const ZColor color = definition.FadeByState(caption.textColor, control.GetDrawState());

    if (control.captionContent) {
        ZContent content = *control.captionContent;
        ZContentData& data = content.Edit();
        data.font = static_cast<int>(caption.font);
        data.textColorIndex = -1;
        data.textColor = color;
        return ZDrawContent(content, drawer, findPlace(ZComputeContentSize(content, drawer).x));
    }
    ZFont& font = *GetFont(caption.font);
    drawer.AlignedTextOut(font, findPlace(font.GetTextWidth(control.caption)), control.caption,
                          ZTextLayoutBits::SingleLine | ZTextLayoutBits::VerticalCentre, color,
                          caption.textOp);
}
