#include "gui/graphs/graph_dialog.h"

#include "gui/controls/widgets/button_bars.h"

ZGraphDialog::ZGraphDialog(const ZString& windowId, const ZString& title)
    : ZWindow(nullptr, windowId, title) {
    SetCaptionType(ZCaptionType::Normal);
    SetCaptionButtons(HelpButton);
    saveSubControlState = false;

    // The click is posted, and would come too late for a window that the button has ended already.
    ZButton& cancel = *ZOkCancelButtonBar(*this).cancel;
    cancel.modalValue = ZModalValue::None;
    cancel.clickEvent.AddHandler(this, [this] { RequestClose(); });
}
