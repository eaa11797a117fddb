#pragma once

// What a shell tells its editor, from the moment when one is built.
class ZShellListener {
public:
    // After every load and after random settings, on the thread that did it. No lock is held.
    virtual void OnSettingsReplaced() = 0;
    // After a program change: the editor shall call SwitchToRequestedPreset on its own thread. This function
    // is called on another thread, under the state lock, and must not wait.
    virtual void OnPresetRequested() = 0;
    // The effect's records and their adapters are about to be destroyed: drop all references to them. Called
    // on the editor's thread, perhaps under the locks of a load.
    virtual void OnParametersWillChange() = 0;

protected:
    ~ZShellListener() = default;
};
