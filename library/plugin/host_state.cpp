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
    return !settings.GetName().IsEmpty() && plugin.Store(ZStoreContext::Loading(settings));
}
