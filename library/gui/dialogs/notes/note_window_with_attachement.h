#pragma once

#include "gui/controls/window.h"

class ZEdit;

// Asks who submits a preset to the maker. Every field may stay empty. Run it with ShowModal.
class ZNoteWindowWithAttachement : public ZWindow {
public:
    // An empty title gives the usual one.
    explicit ZNoteWindowWithAttachement(const ZString& windowId, const ZString& title = {});

    ZEdit* nameEdit;
    ZEdit* emailEdit;
    ZEdit* websiteEdit;
    ZEdit* noteEdit;

private:
    ZEdit* AddField(const ZString& fieldId, const char* label);
};
