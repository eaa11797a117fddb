#pragma once

#include "plugin/effect.h"

// Lets the sound through and keeps a note with the song.
class ZNotepadAudioEffectPlugin : public ZAudioEffectPlugin {
public:
    ZNotepadAudioEffectPlugin();

    void Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                 int count) override {
        CopyInputToOutput(inputs, outputs, count);
    }
    void SerializeSettings(ZStoreContext& context) override;

    // The one copy of the note: an editor shows it and writes every change back at once, so that a song can
    // be saved at any time, from any thread.
    ZString GetNote();
    void SetNote(const ZString& text);

    ZPluginParameterInfo font;  // its entries are those of ZStdFont

private:
    ZString note;
};
