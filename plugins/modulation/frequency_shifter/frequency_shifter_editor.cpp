#include "plugins/modulation/shape_editor.h"

std::unique_ptr<ZEffectEditor> ZCreateFrequencyShifterEditor(ZEditorFrame& frame) {
    return std::make_unique<ZShapeEditor>(frame, "SignalEditor",
                                          "<name>Signal editor</name> defines the wave that shifts the "
                                          "sound. A sine only shifts it, other shapes add further tones.");
}
