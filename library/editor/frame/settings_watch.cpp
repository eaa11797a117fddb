#include "editor/frame/settings_watch.h"

#include "core/streams/memory_stream.h"
#include "editor/frame/editor_frame.h"
#include "values/store_context.h"

ZSettingsWatch::ZSettingsWatch(ZEditorFrame& editorFrame, Store storeSettings)
    : ZEditorListener(editorFrame), store(std::move(storeSettings)), before(Save()) {}

ZString ZSettingsWatch::Save() const {
    ZXMLItem settings("settings");
    store(ZStoreContext::Saving(settings));
    ZMemoryStream text;
    settings.Save(text, ZXMLFormat::Compact);
    text.Seek(0, ZSeekOrigin::Start);
    return text.ReadAllAsText(true);
}

void ZSettingsWatch::TellHost() const {
    if (!(Save() == before)) shell.SendAllParametersToHost();
}
