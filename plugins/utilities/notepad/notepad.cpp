#include "plugins/utilities/notepad/notepad.h"

#include "values/store_context.h"

namespace {

// In the order of the style's fonts.
constexpr const char* Fonts[] = {"Normal",  "Bold",    "Italic",  "Small",
                                 "Large 1", "Large 2", "Large 3", "Large 4"};

}  // namespace

ZNotepadAudioEffectPlugin::ZNotepadAudioEffectPlugin() {
    using enum ZPluginParameterInfo::Flags;
    Add(font)
        .SetEnum("Font", "Font", "<name>Font</name> controls the type of the font used in the edit field.",
                 Fonts, 0)
        .Without(HostParameter | Randomizable);
    info.flags.SetBits(ZPluginInfo::NoScrolling);
}

void ZNotepadAudioEffectPlugin::SerializeSettings(ZStoreContext& context) {
    context.Value("Text", note);
}

ZString ZNotepadAudioEffectPlugin::GetNote() {
    ZLockGuard guard(lock);
    return note;
}

void ZNotepadAudioEffectPlugin::SetNote(const ZString& text) {
    ZLockGuard guard(lock);
    note = text;
}
