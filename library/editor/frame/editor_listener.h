#pragma once

class ZAutomationAdapter;
class ZEditorFrame;
class ZTarvickAudioEffectPlugin;

// A part of an editor that follows the plug-in: a control, a window, or whoever looks after several. It hears
// the frame from its construction to its end, on the GUI thread, and it only shows: nothing that it does here
// may notify, or the host would get its own changes back.
class ZEditorListener {
public:
    explicit ZEditorListener(ZEditorFrame& editorFrame);
    virtual ~ZEditorListener();
    ZEditorListener(const ZEditorListener&) = delete;
    ZEditorListener& operator=(const ZEditorListener&) = delete;

    // The host has opened or closed the editor; the controls last.
    virtual void OnOpenChanged(bool /*isOpen*/) {}
    // Twenty times a second while it is open, after the effect's ProcessUpdate.
    virtual void OnTick() {}
    // Before a tick: the host, a controller, a multiparameter or a modulator has moved a parameter of these.
    virtual void OnParametersMoved(const ZAutomationAdapter& /*adapter*/) {}
    // Anything may be different: a state, preset or slot was loaded, or settings were drawn at random. Also
    // while the editor is closed, and while a dialog waits.
    virtual void OnSettingsReplaced() {}

protected:
    ZEditorFrame& frame;
    ZTarvickAudioEffectPlugin& shell;
};
