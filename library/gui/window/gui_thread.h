#pragma once

#include "gui/window/host_calls.h"

// The thread on which all windows of the module live, with a connection to the display of its own. So an open
// menu does not freeze the host, and timers tick while no editor is open. It begins with the first editor and
// ends with the module's last plug-in.
//
// A host's call that concerns an editor is made there:
//
//     if (!ZGUIThread::Start()) return false;
//     return ZGUIThread::Call(this, false, [=] { return Open(parent); });
//
// The caller must hold no lock. The body must not use the caller's stack: when it opens a dialog, the caller
// goes on with the answer given here, which is false. The body never calls the host.
namespace ZGUIThread {

using Editor = ZHostCalls::Editor;

// False without a display.
bool Start();
bool IsCurrent();

// Runs the body on the GUI thread, or here when there is none, and throws what it throws. False when the
// caller was let go before the body had ended.
bool Run(Editor editor, std::function<void()> body);
// Runs the body as Run does, but only after the editor's dialogs have ended.
bool RunClose(Editor editor, std::function<void()> body);
// Lets the GUI thread run the body, and returns at once.
void Post(Editor editor, std::function<void()> body);
void PostClose(Editor editor, std::function<void()> body);

template <typename Result, typename Body>
Result Call(Editor editor, Result answerBeforeDialogs, Body body) {
    const auto result = std::make_shared<Result>(answerBeforeDialogs);
    return Run(editor, [=] { *result = body(); }) ? *result : answerBeforeDialogs;
}

}  // namespace ZGUIThread
