#pragma once

#include "gui/window/windows.h"

// While it lives, a cursor that is forced over all windows, such as the busy one, is not shown, because the
// user has to read or answer something.
class ZForcedCursorPause {
public:
    ZForcedCursorPause() {
        if (windows) windows->RestoreForcedCursor(-1);
    }
    ~ZForcedCursorPause() {
        if (windows) windows->RestoreForcedCursor(saved);
    }
    ZForcedCursorPause(const ZForcedCursorPause&) = delete;
    ZForcedCursorPause& operator=(const ZForcedCursorPause&) = delete;

private:
    ZWindows* const windows = ZWindows::Get();
    const int saved = windows ? windows->GetForcedCursor() : -1;
};
