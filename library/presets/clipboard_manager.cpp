#include "presets/clipboard_manager.h"

#include "core/streams/file_stream.h"
#include "core/text/formatter.h"
#include "gui/controls/widgets/forms.h"
#include "gui/dialogs/files/file_dialog.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/window/clipboard.h"

namespace {

ZFileTypes GetFileTypes(const ZClipboardManagerBase::Format& format) {
    ZFileFilter type{format.description, {}};
    format.extensions.SplitByChar(';', type.extensions);
    type.extensions.Sort();
    return {type};
}

}  // namespace

void ZClipboardManagerBase::AddCaptionButtons(ZControl& captioned, bool copyAndPaste, bool loadAndSave) {
    window = &captioned;
    ZCaptionButton* last = nullptr;
    const auto add = [&](const char* id, ZStdIcon icon, void (ZClipboardManagerBase::*handler)()) {
        last = &ZAddCaptionButton(captioned, id, icon);
        last->onClick.AddHandler(this, handler);
    };
    if (copyAndPaste) {
        add("copy", ZStdIcon::ClipboardCopy, &ZClipboardManagerBase::OnCopy);
        add("paste", ZStdIcon::ClipboardPaste, &ZClipboardManagerBase::OnPaste);
    }
    if (loadAndSave) {
        add("load", ZStdIcon::Load, &ZClipboardManagerBase::OnLoad);
        add("save", ZStdIcon::Save, &ZClipboardManagerBase::OnSave);
    }
    if (last) last->gap = true;
}

void ZClipboardManagerBase::OnCopy() {
    ZXMLItem element(format.name);
    StoreObject(element);
    ZClipboard::SetItem(format.name, element);
}

void ZClipboardManagerBase::OnPaste() {
    const ZControlPointer alive = window;
    ZXMLItem element;
    if (ZClipboard::FindItem(format.name, element) && alive) Apply(element);
}

void ZClipboardManagerBase::OnLoad() {
    const ZControlPointer alive = window;
    const auto path = ZAskForFileToOpen(window, format.name + "io", ZTitleOr(format.loadTitle, "Load"),
                                        GetFileTypes(format));
    if (!path || !alive) return;
    const bool isLoaded = ZBoundary("ZClipboardManagerBase::OnLoad", false, [&] {
        ZStdFileStream file(*path, ZFileMode::Read);
        ZXMLItem element;
        element.LoadCompressed(file);
        if (element.IsComplete()) Apply(element);
        return element.IsComplete();
    });
    if (!isLoaded) ZShowErrorMessage(ZFormat(ZTranslate("Error loading file \"{0}\"."), *path), window);
}

void ZClipboardManagerBase::OnSave() {
    const ZControlPointer alive = window;
    const auto path = ZAskForFileToSave(window, format.name + "io", ZTitleOr(format.saveTitle, "Save"),
                                        GetFileTypes(format));
    if (!path || !alive) return;
    try {
        ZXMLItem element(format.name);
        StoreObject(element);
        element.SaveCompressedToFile(*path);
    } catch (const ZException&) {
        ZShowErrorMessage(ZFormat(ZTranslate("Error saving file \"{0}\"."), *path), window);
    }
}

void ZClipboardManagerBase::Apply(ZXMLItem& element) {
    LoadObject(element);
    if (updateLayout) window->UpdateLayout();
    window->Post(changeEvent);
}
