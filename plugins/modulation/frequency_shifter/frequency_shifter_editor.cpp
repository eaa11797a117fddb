#include "plugins/modulation/shape_editor.h"

std::unique_ptr<ZEffectEditor> ZCreateFrequencyShifterEditor(ZEditorFrame& frame) {
    return std::make_unique<ZShapeEditor>(
        frame, "SignalEditor", "<name>Signal editor</name> defines low frequency oscillator shape.");
}
