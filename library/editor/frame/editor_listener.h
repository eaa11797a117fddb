#pragma once

class ZAutomationAdapter;
class ZEditorFrame;
class ZTarvickAudioEffectPlugin;

// A part of an editor that follows the plug-in: a control, a window, or an object that manages several. The
// frame calls these functions on the GUI thread, as long as the listener exists. They must only show changes:
// if they sent notifications, the host would get its own changes back.
class ZEditorListener {
public:
    explicit ZEditorListener(ZEditorFrame& editorFrame);
    virtual ~ZEditorListener();
    ZEditorListener(const ZEditorListener&) = delete;
    ZEditorListener& operator=(const ZEditorListener&) = delete;

    // The host has opened or closed the editor; the controls exist in either case.
    virtual void OnOpenChanged(bool /*isOpen*/) {}
    // Called twenty times a second while the editor is open, after the effect's ProcessUpdate.
    virtual void OnTick() {}
    // Called before a tick if the host, MIDI, a multiparameter or a modulator has moved the adapter's values.
    virtual void OnParametersMoved(const ZAutomationAdapter& /*adapter*/) {}
    // All settings may be different: a state, preset or slot was loaded, or they were set at random.
    // Also called while the editor is closed, and while a dialog is open.
    virtual void OnSettingsReplaced() {}

protected:
    ZEditorFrame& frame;
    ZTarvickAudioEffectPlugin& shell;
};
