#pragma once

class ZControl;

// Call this after the size of the style has changed: it lays out the window again and repaints it. The window
// stays larger than its minimum by the same number of pixels, so it also shrinks with the style.
void ZRefitWindow(ZControl& window);
