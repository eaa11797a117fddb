#pragma once

#include "gui/controls/window.h"

class ZEdit;
class ZStream;

// Asks who submits a preset to the maker. Every field may stay empty. Run it with ShowModal.
class ZNoteWindowWithAttachement : public ZWindow {
public:
    // An empty title gives the default title.
    explicit ZNoteWindowWithAttachement(const ZString& windowId, const ZString& title = {});

    // Writes the fields that are not empty: "Name", "Email", "WWW", and the notes as its text.
    void StoreSenderInfo(ZXMLItem& item) const;
    // Send the fields with an attachment, and answer and throw as ZPostNoteForm does.
    [[nodiscard]] bool SendItem(const ZXMLItem& document, const ZString& address, const ZString& subject,
                                const ZString& verification, const ZString& fileName);
    [[nodiscard]] bool Submit(ZStream& attachment, const ZString& address, const ZString& subject,
                              const ZString& verification, const ZString& fileName);

    ZEdit* nameEdit;
    ZEdit* emailEdit;
    ZEdit* websiteEdit;
    ZEdit* noteEdit;

private:
    ZEdit* AddField(const ZString& fieldId, const char* label);
    ZString DescribeSender() const;
};
