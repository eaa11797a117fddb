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
// table opens. The remaining area belongs to the effect's own editor.
//
// An edit changes the record, then the effect is told, then OnParameterChanged is called. The effect is told
// of a text only when the user stops typing. After a change from elsewhere, RefreshParameterControl only
// shows the new value.
class ZPluginParameters : public ZPanel {
public:
    // With a scroller the panel scrolls up and down, unless the effect asks for NoScrolling.
    ZPluginParameters(ZControl* parentControl, const ZString& controlId, bool framed, bool withScroller);
    ~ZPluginParameters() override;

    // Replaces all controls; null leaves the panel empty. The host outlives the panel or is replaced before.
    void SetPlugin(ZPluginHost* newHost);
    // The control of the record with this index; null when the record has none.
    ZControl* GetParameterControl(int index) const;

    void RefreshParameterControl(int index);
    // Refreshes all controls: their values, and whether they are enabled.
    void OnRefreshAll();
    // Shows the changes that the effect has reported since the last call. For the timer of the panel's owner.
    void TakeNotifications();
    // Call it after an edit of the record: tells the effect, then OnParameterChanged and onParameterChange.
    void ReportEdit(int index);

    void UpdatePlacement() override;
    void OnTimer() override { SendTypedText(); }

    ZEvent<ZOnPluginParameterChangeParams> onParameterChange;  // posted after every edit

protected:
    // Called after an edit, and after a change that the effect has made itself.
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
    void AnnounceEdit(int index);
    void SendTypedText();

    ZLayoutSwitch& pages;
    ZScroller* const scroller;
    ZContainer& fillContainer;
    ZPluginHost* host = nullptr;
    Areas areas{};
    ZList<ZControl*> controls;  // one place for each record
    int typedIndex = -1;        // the text of which the effect has not been told yet
};
