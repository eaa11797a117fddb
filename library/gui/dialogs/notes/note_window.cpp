#include "gui/dialogs/notes/note_window.h"

#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/static.h"
#include "gui/dialogs/notes/note_form.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"

ZNoteWindow::ZNoteWindow(ZControl* ownerControl, const ZString& windowId, const ZString& title,
                         const ZContent* info)
    : ZWindow(ownerControl, windowId, ZTitleOr(title, "Enter your note")) {
    closeOnDeactivate = false;
    if (info) {
        auto& text = AddLayout<ZLayoutTop>().Add<ZStaticMultiLine>("info", *info);
        text.layoutRatioX = text.layoutRatioY = 100;
        text.plasticAdaptSize = true;
        text.aspect = 2;
    }

    AddLayout<ZLayoutGrid>(2);
    emailEdit = &Add<ZEdit>("email");
    AddLabeledControl(ZTranslate("E-mail"), *emailEdit);

    noteEdit = &Add<ZMultiLineEdit>("text");
    noteEdit->enableSaveState = false;
    noteEdit->minimalClientWidth = noteEdit->minimalClientHeight = 300;
    SetClientControl(noteEdit);
    ZOkCancelButtonBar(*this, true);
}

bool ZNoteWindow::QueryClose() {
    return GetNote().IsEmpty() || ZAskToDiscardText(*this);
}

ZString ZNoteWindow::GetEmail() const {
    return emailEdit->GetText();
}

ZString ZNoteWindow::GetNote() const {
    return noteEdit->GetText();
}

bool ZNoteWindow::Submit(const ZString& address, const ZString& subject, const ZString& verification) {
    if (GetNote().IsEmpty()) throw ZException(ZTranslate("You did not specify any note."));
    return ZPostNoteForm({.address = address,
                          .subject = subject,
                          .verification = verification,
                          .text = GetNote(),
                          .email = GetEmail()},
                         *this);
}
