#pragma once

#include "gui/controls/window.h"

class ZEdit;

// Asks for a note to the maker and for the sender's e-mail address. Run it with ShowModal and read it
// afterwards. A click elsewhere leaves it open, and Esc asks before a note is lost.
class ZNoteWindow : public ZWindow {
public:
    // The information, if any, stands above the fields. An empty title gives the default title.
    ZNoteWindow(ZControl* ownerControl, const ZString& windowId, const ZString& title = {},
                const ZContent* info = nullptr);

    ZString GetEmail() const;
    ZString GetNote() const;
    // Answers and throws as ZPostNoteForm does. Also throws when the note is empty.
    [[nodiscard]] bool Submit(const ZString& address, const ZString& subject, const ZString& verification);

private:
    bool QueryClose() override;

    ZEdit* emailEdit;
    ZEdit* noteEdit;
};
