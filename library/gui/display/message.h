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
        // first = the library's window that loses or gets the focus, null for somebody else's. A loss has
        // second = whether only the mouse has moved, which is no decision of the user.
        FocusGained = 32,
        FocusLost,
        Resized,         // by somebody else; first = Point with the new size
        CloseRequested,  // by the window manager
        CaptureLost,
        MouseLeft,
        FilesDropped,
        Paint,
        Timer,  // first = who has set it
        // To the thread; they outlive every window.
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
        uint16_t state = 0;     // the last two as the display server has sent them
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
