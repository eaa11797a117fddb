#pragma once

#include "editor/modulators/rows_panel.h"
#include "gui/controls/layouts/layout_strips.h"
#include "plugin/modulators/lfo.h"

// The settings of one of a modulator's modes: some rows, and panels below them.
class ZModulatorPage : public ZPanel {
public:
    void Refresh() override { RefreshAll(children); }

protected:
    ZModulatorPage(ZControl* parentControl, const char* name, ZLFO& modulator, const char* helpText);

    void AddGap();
    // Below a gap.
    ZRowsPanel& AddPanel(const char* panelId, const char* title, const ZString& helpText);

    // What the sources have in common. The help calls the source by that name: "follower".
    void AddModulation(ZLFOSource& source, const char* sourceName);
    void AddProjection(ZLFOSource& source, const char* sourceName);

    ZLFO& lfo;
    ZRowsPanel& rows;
};

// Each makes the page of one mode in that layout.
ZModulatorPage& ZAddNormalPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddFollowerPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddEnvelopePage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddRandomPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddPitchPage(ZLayout& pages, ZLFO& lfo);
