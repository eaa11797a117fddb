#pragma once

// Registers a function that releases what the module has created on first use, such as fonts or the
// connection to the display. When the last plug-in closes, each function runs once, the latest first. What is
// created again after that must be registered again.
void ZAtLibraryEnd(void (*release)());
// Called when the module's last plug-in has closed.
void ZRunLibraryEnd();
