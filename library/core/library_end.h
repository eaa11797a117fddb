#pragma once

// For what a module makes on first use and must give back when its last plug-in closes: fonts, a connection
// to the display. The functions run once each, the latest first; who is used again after that registers
// again.
void ZAtLibraryEnd(void (*release)());
// Called by the end of the module.
void ZRunLibraryEnd();
