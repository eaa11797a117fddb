#include "gui/inputs/boxes/box.h"

#include "gui/window/windows.h"

ZBox::ZBox(ZControl* ownerControl, const ZString& windowId, const ZString& title)
    : ZWindow(ownerControl, windowId, title) {
    SetSize({ScaleX(GetWorkArea(this).Width() / 4), 1});
    autodetectMinimalSize = false;
    adaptedSizesDone = false;
    if (ZWindows* windows = ZWindows::Get()) {
        savedCursor = windows->GetForcedCursor();
        windows->RestoreForcedCursor(-1);
    }
}

ZBox::~ZBox() {
    if (ZWindows* windows = ZWindows::Get()) windows->RestoreForcedCursor(savedCursor);
}
