#pragma once

class ZEditorFrame;

// Opens the window in which the slots A to D are blended while the plug-in plays. "Ok" keeps the blend, and
// offers slot E for it; every other end brings back the settings that there were.
void OnPresetMorph(ZEditorFrame& frame);
