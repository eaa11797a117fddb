#pragma once

class ZControl;
class ZEditorFrame;

// Fills an empty area with a knob or a large switch for each multiparameter whose name is not empty and does
// not begin with '*'. They stand in rows, and those of a group in a panel with its name.
void ZAddMultiParameterPanels(ZEditorFrame& frame, ZControl& area);
