#pragma once

class ZStyle;
struct ZProduct;

// Sets up all windows of the product: the style that the user has stored, or else one in the product's
// colours, the folder for the states of windows, and the help. Only the first call on a GUI thread counts, so
// later instances keep the style of the first.
void InitializeZWindows(const ZProduct& product);

// Stores the style for the next start. Throws when the file cannot be written.
void ZSaveStyleSettings(ZStyle& style);
