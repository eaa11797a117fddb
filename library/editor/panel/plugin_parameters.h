#pragma once

#include "gui/controls/widgets/panel.h"

class ZLayoutSwitch;
class ZPluginHost;
class ZPluginParameterInfo;
class ZScroller;

struct ZOnPluginParameterChangeParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
    ZControl* control = nullptr;  // none for a record that is hidden
    int index = 0;
};

// Makes an editor of an effect's table of records: a control with a label for each, in the groups that the
// table opens. What is left is handed to the effect's own editor.
//
// An edit goes into the record, then the effect is told, then OnParameterChanged. A change from elsewhere is
// only shown: RefreshParameterControl.
class ZPluginParameters : public ZPanel {
public:
    // With the scroller it scrolls up and down, unless the effect asks for NoScrolling.
    ZPluginParameters(ZControl* parentControl, const ZString& controlId, bool framed, bool withScroller);
    ~ZPluginParameters() override;

    // Replaces all controls; null leaves the panel empty. The host outlives the panel or is replaced before.
    void SetPlugin(ZPluginHost* newHost);
    // By the index of its record; null when that has none.
    ZControl* GetParameterControl(int index) const;

    void RefreshParameterControl(int index);
    // Shows all values anew, and which of them are enabled.
    void OnRefreshAll();
    // Follows what the effect has sent since the last call. For the owner's timer.
    void TakeNotifications();
    // Does what follows an edit of the record.
    void ReportEdit(int index);

    void UpdatePlacement() override;

    ZEvent<ZOnPluginParameterChangeParams> onParameterChange;  // posted after every edit

protected:
    // After an edit, and after a change that the effect has made itself.
    virtual void OnParameterChanged(int /*index*/) {}

private:
    class Builder;
    struct Areas {
        ZControl* parameters;
        ZControl* user;
        ZControl* right;
    };

    bool IsScrolling() const;
    ZControl& GetRootContainer() const;
    ZPluginParameterInfo& GetRecord(int index) const;
    // Answers whether the focus was in the controls.
    bool DetachPlugin();
    void AttachPlugin();
    Areas CreateAreas() const;

    void OnControlChanged(int index);
    void OnGroupEnableClick(int index);
    void OnParameterNotify(int index);

    ZLayoutSwitch& pages;
    ZScroller* const scroller;
    ZContainer& fillContainer;
    ZPluginHost* host = nullptr;
    Areas areas{};
    ZList<ZControl*> controls;  // one place for each record
};
