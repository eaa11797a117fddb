#pragma once

#include "core/text/string.h"

// What it takes to put help texts on a web page.

// The tags of help become spans of the same class, paragraphs become breaks, and large fonts headings. All
// other markup passes through.
void ZHelpTextToHtml(ZString& text);
// Characters beyond ASCII as numeric references, which mean the same in every encoding.
ZString ZToAsciiHtml(const ZString& html);
// The name of a file as a step of a link.
ZString ZEncodeFileLink(const ZString& fileName);
