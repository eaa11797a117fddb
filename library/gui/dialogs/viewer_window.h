#pragma once

#include "gui/controls/window.h"

// A text or document to be read, with an "Ok" button under it. Run it with ShowModal. An empty title gives
// the default title.
class ZViewerWindow : public ZWindow {
public:
    ZViewerWindow(ZControl* ownerControl, const ZString& windowId, const ZContent& content,
                  const ZString& title = {}, bool ordinary = true);
};
