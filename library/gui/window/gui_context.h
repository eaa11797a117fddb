#pragma once

#include <functional>
#include <memory>

#include "core/text/string.h"
#include "core/threads/event.h"

class ZControl;
class ZStyle;
class ZWindowControl;

// What all controls of a module share, with or without a display: the place where their events are posted,
// and what higher layers hand down to them. Plug-ins use the derived ZWindows; a program that only draws
// pictures makes a plain ZGUIContext.
class ZGUIContext : public ZEventProcessor {
public:
    ZGUIContext();
    ~ZGUIContext() override;
    // Null when there is none.
    static ZGUIContext* Get();

    // Waits for the end of a dialog. Without a display there is no input, so it only delivers posted events.
    virtual void RunModalLoop(ZWindowControl& /*dialog*/) { ExecutePending(); }

    // For windows without a style of their own.
    std::shared_ptr<ZStyle> defaultStyle;
    // Where windows keep their states; empty for no files.
    ZString stateFolder;
    // Mode 0 is the F1 key, any other a help button.
    std::function<void(int mode, ZControl& control)> showHelp;
    // For developers: a help button that is clicked with Ctrl, Alt and Shift writes the control's manual.
    std::function<void(ZControl& control)> generateDocumentation;
    // True for "Yes".
    std::function<bool(const ZString& question, ZControl& owner)> askQuestion;

    // The windows of all editors, shown or not.
    ZList<ZControl*> controlWindows;
};
