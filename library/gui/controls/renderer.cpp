#include "gui/controls/renderer.h"

#include "gui/controls/control.h"
#include "gui/controls/style.h"

ZControlDrawerGuard::ZControlDrawerGuard(const ZControl& control)
    : drawer(control.GetStyle().GetRenderer().CreateDrawer(control)) {}
