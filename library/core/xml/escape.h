#pragma once

#include "core/text/string.h"

// A text as markup that reads back as that text: "&", "<", ">", quotes and line feeds become entities. A name
// that comes from a user, a preset or a file goes through here before it becomes part of a rich text.
ZString ZEscapeMarkup(const ZString& text);
void ZAppendEscaped(ZString& target, const ZString& text);
