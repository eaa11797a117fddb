#include "gui/inputs/boxes/box.h"

ZBox::ZBox(ZControl* ownerControl, const ZString& windowId, const ZString& title)
    : ZWindow(ownerControl, windowId, title) {
    SetSize({ScaleX(GetWorkArea(this).Width() / 4), 1});
    autodetectMinimalSize = false;
    adaptedSizesDone = false;
}
