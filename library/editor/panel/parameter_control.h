#pragma once

class ZControl;
class ZPluginParameterInfo;

struct ZParameterControl {
    ZControl& control;
    bool wantsLabel;  // it does not show the record's name itself
};

// Makes the control for a record with a value, with its help: a slider, a switcher, a check box or a text
// field. All but the text field edit the record in place.
ZParameterControl ZCreateParameterControl(ZPluginParameterInfo& record, ZControl& parent);
