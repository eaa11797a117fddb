#pragma once

#include "editor/frame/editor_listener.h"
#include "gui/controls/widgets/button.h"

class ZParameterToEditContainer;

// The button of a multiparameter or a modulator. A click opens its window; the pencil at its right, or the
// right mouse button, offers to learn its targets. While it learns, it reads "REC": until the next click,
// or until the editor is closed.
//
// A derived class docks its further controls in the button, and ends its constructor with ShowCaption.
class ZLearnButton : public ZButton, protected ZEditorListener {
public:
    // The title, or "REC".
    void ShowCaption();
    // Offers to learn the targets. While learning, ends that instead.
    void ShowLearnMenu();

protected:
    ZLearnButton(ZControl* parentControl, const ZString& controlId, ZEditorFrame& editorFrame,
                 ZParameterToEditContainer& learner);

    virtual ZString GetTitle() const = 0;
    // Waits until the window is closed. Anything may have been destroyed by then.
    virtual void OpenWindow() = 0;
    void OnSettingsReplaced() override { ShowCaption(); }
    // Closing the editor ends the learning: while it lasts, the modulator or multiparameter does nothing, and
    // an export would lack its effect.
    void OnOpenChanged(bool isOpen) override;
    void OnTick() override;

    ZButton& menuButton;  // the pencil, with its help

private:
    void OnClick();
    void StopLearning();

    ZParameterToEditContainer& targets;
};
