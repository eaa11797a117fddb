#pragma once

class ZStyle;
struct ZProduct;

// Gives the window manager what the layers below it cannot know: the style, as the user has set it for the
// product or else in the product's colours, the folder for the states of windows, and the help. It holds
// until the GUI thread ends, so a second instance keeps the first one's style.
void InitializeZWindows(const ZProduct& product);

// For the next start. Throws when the file cannot be written.
void ZSaveStyleSettings(ZStyle& style);
