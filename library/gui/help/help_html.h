#pragma once

#include "core/text/string.h"

// Converts help texts for web pages.

// Tags of help texts become spans with the tag's name as their class, paragraphs become line breaks, and
// large fonts headings. All other markup passes through.
void ZHelpTextToHtml(ZString& text);
// Replaces characters beyond ASCII by numeric references, which mean the same in every encoding.
ZString ZToAsciiHtml(const ZString& html);
// Percent-encodes the name of a file for use in a link.
ZString ZEncodeFileLink(const ZString& fileName);
