#pragma once

#include <bit>
#include <cstdint>

#include "core/content/rect.h"
#include "gui/display/key.h"

class ZSystemWindow;

// What a window or the whole GUI thread has to do next: a number and two parameters whose meaning depends on
// it.
struct ZMessage {
    enum Number {
        // The mouse, numbered like the events that controls get. first = Point, second = Mouse.
        LeftDown,
        RightDown,
        MiddleDown,
        LeftUp,
        RightUp,
        MiddleUp,
        LeftDoubleClick,
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        // first = Key, second = KeyOrigin.
        KeyDown = 13,
        KeyUp,
        // first = the library's window that had the focus before, or gets it now; null for any other window.
        // FocusLost has second = whether the focus has only followed the mouse.
        FocusGained = 32,
        FocusLost,
        Resized,         // by the host or the window manager; first = Point with the new size
        CloseRequested,  // by the window manager
        CaptureLost,
        MouseLeft,
        FilesDropped,
        Paint,
        Timer,  // first = the owner of the timer
        // Without a window, so that they stay in the queue when windows are destroyed.
        ShowWindow,  // first = control
        Wake,
        Quit,
    };

    using Point = ZVector2DT<int>;
    struct Mouse {
        int modifiers = 0;  // of ZModifier, after the event
        int wheelDelta = 0;
    };
    struct Key {
        uint8_t code = 0;  // of ZKey, 0 = none of them
        uint8_t keycode = 0;
        uint16_t state = 0;     // keycode and state are the display server's
        char16_t text[2] = {};  // what the key writes, up to a zero
    };
    struct KeyOrigin {
        int modifiers = 0;
        int isSent = 0;  // by a program, not by the user
    };

    template <typename T>
    static intptr_t Pack(const T& value) {
        return std::bit_cast<intptr_t>(value);
    }
    template <typename T>
    T First() const {
        return std::bit_cast<T>(first);
    }
    template <typename T>
    T Second() const {
        return std::bit_cast<T>(second);
    }

    bool IsPress() const {
        return number <= MiddleDown || (LeftDoubleClick <= number && number <= MiddleDoubleClick);
    }

    ZSystemWindow* window = nullptr;
    Number number = Wake;
    intptr_t first = 0;
    intptr_t second = 0;
};
