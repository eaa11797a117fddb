#pragma once

#include "editor/panel/plugin_parameters.h"

class ZLayoutGrid;

// Walks an effect's records once and fills the panel's parameter area. Every group opens a panel with a grid,
// which takes the records that follow; groups that are joined share a row and collapse together.
class ZPluginParameters::Builder {
public:
    explicit Builder(ZPluginParameters& builtPanel);

    // Answers a control, or null, for each record.
    ZList<ZControl*> BuildParameterControls();

private:
    bool IsFirstGroupJoined() const;
    ZControl* Build(int index);
    ZControl& AddGroup(int index);
    void AddGroupSwitch(int index);
    ZControl& AddButton(int index);
    ZControl& AddValue(int index);
    void AddWide(ZControl& control);

    ZPluginParameters& panel;
    ZControl& area;
    ZControl* container;
    ZLayout* row = nullptr;
    ZLayoutGrid* grid = nullptr;
};
