#pragma once

#include <functional>

#include "core/content/content.h"
#include "core/text/char_filter.h"

class ZControl;

// Lets the user edit a text in a box. True when that was confirmed; otherwise the text stays as it was. As
// with the boxes of messages.h, anything may be gone afterwards, so the text is best a local variable.
// Without a title the box has no caption.
bool ZAskForText(const ZContent& info, ZString& text, bool withCancel, ZControl* owner,
                 const ZString& title = {}, const ZCharFilter::Interface& filter = ZCharFilter::AllFilter,
                 bool masked = false);
// For longer texts, which take more than a slip to lose: a click elsewhere leaves the box open, Esc asks
// first, and when the host closes the editor, what has been written counts as confirmed. Each edit can be
// heard.
bool ZAskForTextMultiLine(const ZContent& info, ZString& text, bool withCancel, ZControl* owner,
                          const ZString& title = {},
                          const ZCharFilter::Interface& filter = ZCharFilter::AllFilter, bool masked = false,
                          const std::function<void(const ZString& edited)>& onEdit = {});
// For other windows that treat a text so, in QueryClose.
bool ZAskToDiscardText(ZControl& window);
