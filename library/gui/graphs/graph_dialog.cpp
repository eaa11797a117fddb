#include "gui/graphs/graph_dialog.h"

#include "gui/controls/widgets/button_bars.h"

ZGraphDialog::ZGraphDialog(const ZString& windowId, const ZString& title)
    : ZWindow(nullptr, windowId, title) {
    SetCaptionType(ZCaptionType::Normal);
    SetCaptionButtons(HelpButton);
    saveSubControlState = false;

    // Without a modal value, because that would end the window before the posted clickEvent is handled.
    ZButton& cancel = *ZOkCancelButtonBar(*this).cancel;
    cancel.modalValue = ZModalValue::None;
    cancel.clickEvent.AddHandler(this, [this] { RequestClose(); });
}
