#pragma once

class ZControl;
class ZEditorFrame;

// Fills the container with a button for each multiparameter, which holds its slider or its switch, opens its
// window and learns its targets.
void CreateMultiParameterButtons(ZEditorFrame& frame, ZControl& container);
