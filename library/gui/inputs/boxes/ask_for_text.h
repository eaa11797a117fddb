#pragma once

#include <functional>

#include "core/content/content.h"
#include "core/text/char_filter.h"

class ZControl;

// Lets the user edit a text in a box. True when that was confirmed; otherwise the text stays as it was. As
// with the boxes of messages.h, any control may have been destroyed afterwards, so use a local variable for
// the text. Without a title the box has no caption.
bool ZAskForText(const ZContent& info, ZString& text, bool withCancel, ZControl* owner,
                 const ZString& title = {}, const ZCharFilter::Interface& filter = ZCharFilter::AllFilter,
                 bool masked = false);
// For longer texts, which must not be lost by mistake: a click elsewhere leaves the box open, Esc asks first,
// and when the host closes the editor, the text counts as confirmed. `onEdit` is called after each change.
bool ZAskForTextMultiLine(const ZContent& info, ZString& text, bool withCancel, ZControl* owner,
                          const ZString& title = {},
                          const ZCharFilter::Interface& filter = ZCharFilter::AllFilter, bool masked = false,
                          const std::function<void(const ZString& edited)>& onEdit = {});
// For QueryClose of other windows in which the user writes a text.
bool ZAskToDiscardText(ZControl& window);
