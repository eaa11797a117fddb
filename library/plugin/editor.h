#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

class ZAudioPlugin;

// The window of a plug-in as host adapters use it, whatever the format. It has a thread of its own, which
// never waits for the host's threads. The host's threads do wait for it, and must hold no lock meanwhile.
//
// It exists as long as the plug-in, opened or not. Without a display there is nothing to open, and all else
// works.
class ZPluginEditor {
public:
    struct Size {
        int width = 0;
        int height = 0;
    };
    // A key as hosts send it: a virtual key of the VST formats, and the character if the key has one.
    struct Key {
        int virtualKey = 0;
        char16_t character = 0;
        bool isDown = false;
    };

    virtual ~ZPluginEditor() = default;

    // Nothing when there is no window.
    virtual std::optional<Size> GetSize() = 0;
    virtual std::optional<Size> GetMinimalSize() = 0;
    // Opens the editor inside the host's X11 window.
    virtual bool Open(uintptr_t hostWindow) = 0;
    // Ends all dialogs of the editor first.
    virtual void Close() = 0;
    // The host has given the editor another size.
    virtual void SetSize(Size size) = 0;
    // Resizes the host's window, for hosts that leave that to the plug-in. Returns before that is done.
    virtual void ResizeHostWindow(Size size) = 0;
    // Answers whether the editor has used the key.
    virtual bool SendKey(Key key) = 0;

    // Runs a body that reads or replaces all settings, on the editor's thread if there is one. Its exceptions
    // reach the caller. False when the body has opened a dialog: this call then returns before the body ends.
    virtual bool Run(std::function<void()> body) = 0;
    // Destroys the window, then runs the body, which ends the plug-in. False when the process ends and the
    // window's thread has ended already: the editor must then neither be used nor destroyed.
    virtual bool End(std::function<void()> body) = 0;
};

using ZEditorFactory = std::unique_ptr<ZPluginEditor> (*)(ZAudioPlugin& plugin);
