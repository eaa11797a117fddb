#pragma once

#include <optional>

#include "presets/preset_document.h"

class ZControl;
struct ZDateTime;

// Musicians share presets through the maker's server: an exchange adds what others have sent, then sends the
// user's own presets. The server numbers its presets, and the document's root remembers the first number that
// is still to come, so a deleted preset does not return. Received presets are marked with an "ExchangeIndex",
// and so are all others after sending. Marked presets are never sent.
//
// The two requests to the server are form posts with the fields "id" (the manager's name) and "cmd":
//
//     receive    is answered by a preset document, compressed or not, in hexadecimal digits
//     send       carries such a document in "data" and is answered by the line "OK"

// Whether there was no exchange in the last seven days.
bool ZIsPresetExchangeDue(const ZXMLItem& root, const ZDateTime& now);

// Shows its progress over the owner, writes the document and answers how many presets were added. When the
// owner is closed meanwhile, it writes and answers nothing. Throws errors that are meant for the user.
std::optional<int> ZExchangePresets(ZPresetDocument& document, const ZString& managerName,
                                    const ZString& address, ZControl& owner);
