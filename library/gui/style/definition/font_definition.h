#pragma once

#include "core/content/std_enums.h"
#include "core/files/resource_package.h"
#include "gui/raster/font.h"

// Opens a font as the element "fonts" of the pack's definition describes it: the first of its faces that is
// installed, or else a font file in the pack, whose bytes the font keeps alive.
ZFont ZLoadStyleFont(ZResourcePackage& pack, ZStdFont font, double resizeX, double resizeY);
