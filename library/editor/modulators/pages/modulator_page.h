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
    // Adds a gap, and a panel below it.
    ZRowsPanel& AddPanel(const char* panelId, const char* title, const ZString& helpText);

    // Adds controls that several sources have. The help texts name the source, such as "follower".
    void AddModulation(ZLFOSource& source, const char* sourceName);
    void AddProjection(ZLFOSource& source, const char* sourceName);

    ZLFO& lfo;
    ZRowsPanel& rows;
};

// Each function adds the page of one mode to the layout.
ZModulatorPage& ZAddNormalPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddFollowerPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddEnvelopePage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddRandomPage(ZLayout& pages, ZLFO& lfo);
ZModulatorPage& ZAddPitchPage(ZLayout& pages, ZLFO& lfo);
