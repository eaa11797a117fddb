#pragma once

#include <optional>

#include "presets/preset_document.h"

class ZControl;
struct ZDateTime;

// Musicians share presets through the maker's server: an exchange files what others have sent, then sends the
// user's own. The server numbers its presets, and the document's root remembers the first number that is
// still to come, so a deleted preset does not return. Each preset that has come or gone is marked with an
// "ExchangeIndex" and never sent again.
//
// The two requests to the server are form posts with the fields "id" (the manager's name) and "cmd":
//
//     receive    is answered by a preset document, compressed or not, in hexadecimal digits
//     send       carries such a document in "data" and is answered by the line "OK"

// Once in seven days.
bool ZIsPresetExchangeDue(const ZXMLItem& root, const ZDateTime& now);

// Shows its progress over the owner, writes the document and answers how many presets were added. When the
// owner is closed meanwhile, it writes and answers nothing. Throws what the user is to be told.
std::optional<int> ZExchangePresets(ZPresetDocument& document, const ZString& managerName,
                                    const ZString& address, ZControl& owner);
