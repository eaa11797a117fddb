#pragma once

#include "core/content/rect.h"
#include "gui/raster/font.h"

// The sizes of a plain text as ZTextLineLayout breaks it. The layout is made of ZTextLayoutBits.

// The size when only line feeds end the lines.
ZVector2DT<int> ZGetTextExtent(ZFont& font, const ZString& text);
// The part of the width that the text uses, and its height at that width.
ZVector2DT<int> ZGetTextSizeForWidth(ZFont& font, const ZString& text, int width, int layout);
// The least width that breaks no word.
int ZGetMinimalTextWidth(ZFont& font, const ZString& text, int layout);
// The narrowest width at which the text is not higher than `height`.
int ZGetTextWidthForHeight(ZFont& font, const ZString& text, int height, int layout);
