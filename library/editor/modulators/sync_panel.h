#pragma once

#include "editor/modulators/rows_panel.h"

class ZAudioPluginHostSync;

// The panel "Synchronization", for an owner whose tempo settings are no parameters. Edits take effect at
// once, and notifyEvent reports them.
class ZSyncPanel final : public ZRowsPanel {
public:
    ZSyncPanel(ZControl* parentControl, const ZString& controlId, ZAudioPluginHostSync& edited);

private:
    void OnSettingChanged();

    ZAudioPluginHostSync& sync;
};
