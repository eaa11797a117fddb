#pragma once

#include "core/content/rect.h"
#include "gui/raster/font.h"

// The sizes of a plain text as ZTextLineLayout breaks it. The layout is made of ZTextLayoutBits.

// Only line feeds end its lines.
ZVector2DT<int> ZGetTextExtent(ZFont& font, const ZString& text);
// How much of the width it uses, and how high it is then.
ZVector2DT<int> ZGetTextSizeForWidth(ZFont& font, const ZString& text, int width, int layout);
// The least width that breaks no word.
int ZGetMinimalTextWidth(ZFont& font, const ZString& text, int layout);
// The narrowest width in which it is no higher.
int ZGetTextWidthForHeight(ZFont& font, const ZString& text, int height, int layout);
