#pragma once

#include "editor/effect_editor.h"

class ZSignalGeneratorEditor;

// The editor of an effect with one drawn shape beside its parameters. A signal editor for the shape fills the
// space that the parameters' controls leave.
class ZShapeEditor : public ZEffectEditor {
public:
    explicit ZShapeEditor(
        ZEditorFrame& editorFrame, const char* controlId = "signaleditor",
        const char* helpText = "<name>Signal graph</name> defines low frequency oscillator shape.")
        : ZEffectEditor(editorFrame), id(controlId), help(helpText) {}

protected:
    void CreateEditor(ZControl& userArea, ZControl* rightArea) override;

    ZSignalGeneratorEditor* signalEditor = nullptr;

private:
    const char* const id;
    const char* const help;
};
