#include "plugin/host_state.h"

#include "plugin/audio_plugin.h"
#include "values/store_context.h"

ZMemoryStream ZSaveHostState(ZAudioPlugin& plugin) {
    ZXMLItem settings("settings");
    plugin.Store(ZStoreContext::Saving(settings));
    ZMemoryStream state;
    settings.SaveCompressed(state);
    return state;
}

bool ZLoadHostState(ZAudioPlugin& plugin, ZMemoryStream& state) {
    ZXMLItem settings;
    settings.LoadCompressed(state);
    if (settings.GetName().IsEmpty()) return false;
    // Edits that are still queued for the host would undo the load if they were told after it.
    plugin.ForgetAutomation();
    return plugin.Store(ZStoreContext::Loading(settings));
}
