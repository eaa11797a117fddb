#pragma once

// All layouts, for code that builds windows.

#include "gui/controls/layouts/layout_corner.h"
#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/layouts/layout_switch.h"
