#pragma once

#include "core/text/string.h"

class ZControl;

// What a user sends to the maker's server.
struct ZNoteForm {
    ZString address;
    ZString subject;
    ZString verification;  // by which the server knows the sender's program; only a digest of it is sent
    ZString text;
    ZString email;
    ZString attachmentName{};  // empty = there is none
    ZString attachment{};
    bool isAttachmentHex = false;
};

// Waits as ZSendWebRequest does, and answers false when the owner was closed meanwhile. The server accepts a
// form with a status of success and no body; every other reply is thrown, for the user to read.
[[nodiscard]] bool ZPostNoteForm(const ZNoteForm& form, ZControl& owner);
