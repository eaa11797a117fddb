#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

class ZAudioPlugin;

// The window of a plug-in as host adapters use it, whatever the format. It has a thread of its own, which
// waits for none of the host's. The host's threads wait for it, so they hold no lock.
//
// It exists as long as the plug-in, opened or not. Without a display there is nothing to open, and all else
// works.
class ZPluginEditor {
public:
    struct Size {
        int width = 0;
        int height = 0;
    };
    // What hosts send of a key: a virtual key of the VST formats, and the character if it has one.
    struct Key {
        int virtualKey = 0;
        char16_t character = 0;
        bool isDown = false;
    };

    virtual ~ZPluginEditor() = default;

    // Nothing when there is no window.
    virtual std::optional<Size> GetSize() = 0;
    virtual std::optional<Size> GetMinimalSize() = 0;
    // Into the host's window, which is known by its number.
    virtual bool Open(uintptr_t hostWindow) = 0;
    // Ends all dialogs of the editor first.
    virtual void Close() = 0;
    // The host has given it another size.
    virtual void SetSize(Size size) = 0;
    // Makes room in the host's window, for hosts that don't. Does not wait for it.
    virtual void ResizeHostWindow(Size size) = 0;
    // Answers whether the editor has used the key.
    virtual bool SendKey(Key key) = 0;

    // Whatever reads or replaces all of the plug-in's settings runs where the editor shows them.
    // What it throws reaches the caller. False when it opened a dialog, for whose end nobody waits.
    virtual bool Run(std::function<void()> body) = 0;
    // Runs the body at the end of the plug-in: the window is gone by then. False when the process ends
    // and the window's thread has ended already: then nobody may touch anything of the editor.
    virtual bool End(std::function<void()> body) = 0;
};

using ZEditorFactory = std::unique_ptr<ZPluginEditor> (*)(ZAudioPlugin& plugin);
