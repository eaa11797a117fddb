#pragma once

class ZControl;
class ZEditorFrame;

// Fills the container with a button for each modulator, which switches it, opens its window and learns its
// targets. Only products with modulators name this function in plugins/products.cmake, so that the others
// carry none of this folder's code.
void ZCreateModulatorButtons(ZEditorFrame& frame, ZControl& container);
