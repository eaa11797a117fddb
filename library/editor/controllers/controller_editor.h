#pragma once

#include "editor/controllers/controller_names.h"
#include "editor/frame/shell_dialog.h"
#include "plugin/midi/midi_controllers.h"
#include "presets/preset_manager.h"

class ZButton;
class ZParameterPosition;

// The window in which a musician assigns MIDI controllers and keys to parameters: a row for each slot, whose
// controls are bound to it. A row whose "Learn" is on takes whatever controller moves.
class ControllerEditor final : public ZShellDialog {
public:
    explicit ControllerEditor(ZEditorFrame& editorFrame);
    ~ControllerEditor() override { DestroyChildren(); }

    // Edits take effect at once. Only the "Cancel" button restores the previous settings.
    void Run();

    // A preset holds all slots and nothing else.
    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow, bool replacing);
    bool LoadPreset(ZXMLItem& preset, ZControl& presetWindow);

private:
    // The controls of a row that depend on its parameter. Notes have no positions.
    struct Assignment {
        ZControlledParameter& parameter;
        ZButton& button;
        ZList<ZParameterPosition*> positions{};
    };
    struct Learner {
        ZMIDIControllerSlot& slot;
        ZButton& button;
    };

    void AddControllers(ZLayout& layout);
    void AddNotes(ZLayout& layout);
    void AddControllerRow(ZLayout& grid, int row);
    void AddNoteRow(ZLayout& grid, int row);
    void AddParameterButton(ZLayout& grid, int row, ZControlledParameter& parameter);
    void AddLearnButton(ZLayout& grid, int row, ZMIDIControllerSlot& slot);
    void AddPosition(ZLayout& grid, const ZString& controlId, ZRelaxed<double>& variable);
    void ShowSlots();

    void OnChooseParameter(ZControlledParameter& parameter);
    void OnTick() override;

    ZMIDIControllers& controllers;
    const ZStringList controllerNames = ZGetControllerNames();
    const ZStringList channelNames = ZGetMIDIChannelNames();
    ZList<Assignment> assignments;
    ZList<Learner> learners;
    ZPresetManagerT<ControllerEditor> presets;
};
