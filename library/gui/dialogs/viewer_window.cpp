#include "gui/dialogs/viewer_window.h"

#include "gui/controls/scrolling/viewer.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/inputs/boxes/messages.h"

ZViewerWindow::ZViewerWindow(ZControl* ownerControl, const ZString& windowId, const ZContent& content,
                             const ZString& title, bool ordinary)
    : ZWindow(ownerControl, windowId, ZTitleOr(title, "Information"), ordinary) {
    auto& viewer = Add<ZViewer>("viewer", content, true);
    viewer.SetControlType(ZControlType::NoBackground);
    SetClientControl(&viewer);
    ZOkCancelButtonBar(*this, false);
}
