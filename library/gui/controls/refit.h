#pragma once

class ZControl;

// After the size of the style has changed: the window finds its sizes anew and repaints. It stays as much
// larger than its minimum as it was, so it shrinks with the style as well as it grows.
void ZRefitWindow(ZControl& window);
