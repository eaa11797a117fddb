#pragma once

#include "plugin/parameters/parameter_link.h"

class ZAutomationAdapter;
class ZParameterTable;
class ZSynchronizer;

// One control of the user's own, which moves several parameters at once. As a switch it moves them smoothly
// between two states; as a trigger it does so once there and back.
class ZMultiParameter : public ZParameterToEditContainer {
public:
    // Number 0 is "MultiParameter 1". Its mode is a variable of the owner's.
    ZMultiParameter(ZAudioPlugin& owner, ZSynchronizer& lock, int number,
                    ZRelaxed<ZMultiParameterMode>& ownersMode);

    // Shows the host the value, the first target's ranges and the switch time.
    void Register(ZParameterTable& table);

    // On the audio thread: starts the switch when the value has crossed the middle, and tells whether it
    // runs.
    bool FollowValue();
    void AdvanceSwitch(int samples);

    // It does not learn its own slider.
    void RecordParameterChange(int parameter, double newValue) override;

    // The user's actions in the editor; the host is told. OnValueEdited follows a change of `value`.
    void OnValueEdited();
    void ToggleSwitch();
    // Sends all of its host parameters.
    void SendAutomation() const;
    bool IsSwitchedOn() const;
    // The host parameter of `value`.
    const ZAutomationAdapter& GetAdapter() const { return *adapter; }

    // Edits from its window, apart from those of bound controls; the host is told of none.
    void SetTexts(const ZString& newName, const ZString& newGroup, const ZString& newInformation);
    void SetDefaultToCurrent();

    void Store(const ZStoreContext& context);

    ZString name;
    ZString group;
    ZString information;
    ZRelaxed<ZMultiParameterMode>& mode;
    ZRelaxed<ZMultiParameterValueMode> valueMode = ZMultiParameterValueMode::Percents;
    ZPluginParameterInfo value;
    ZPluginParameterInfo switchTime;
    ZRelaxed<double> sampleRate = 44100;

private:
    static const ZParameterText ValueText;
    ZString GetValueText(double position) const;
    std::optional<double> ReadValueText(const ZString& text) const;
    double MapToFirstTarget(double position) const;

    void StartSwitch();
    void Apply();
    // The host is told only once the parameter has come to rest.
    void MoveParameter(int parameter, double position) override;

    ZSynchronizer& processingLock;
    const ZString title;
    ZAutomationAdapter* adapter = nullptr;
    ZList<ZAutomationAdapter*> settingAdapters;
    bool enabled = false;  // stored for the editor
    double switchPosition = 0;
    double switchDirection = 1;
    bool switchRuns = false;
    bool applying = false;
};
