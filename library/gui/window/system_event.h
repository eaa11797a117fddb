#pragma once

#include <cstdint>

class ZWindowControl;

// One thing that happened to a window, on its way through the tree of controls.
struct ZSystemEvent {
    enum Type : uint32_t {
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
        MouseEnter,
        MouseLeave,
        KeyDown,
        KeyUp,
        Character,
        FocusGained,
        FocusLost,
        Activation,
        Collapsed,
        Hidden,
        MenuClosed,
    };

    Type type = MouseMove;
    int x = 0;  // of the mouse, in the window
    int y = 0;
    uint8_t modifiers = 0;  // of ZModifier, after the event
    uint32_t keyCode = 0;   // of ZKey
    char16_t character = 0;
    int wheelDelta = 0;  // 120 for each notch, positive away from the user
    // Activation: whether the window is active now; if not, which window of the library is, or null.
    bool activated = false;
    ZWindowControl* otherWindow = nullptr;
    // MenuClosed: the menu and its ZModalValue.
    ZWindowControl* menu = nullptr;
    int menuResult = 0;

    int GetWheelNotches() const { return wheelDelta / 120; }
    bool IsMouse() const { return type <= MouseLeave; }
    bool IsKey() const { return KeyDown <= type && type <= Character; }
    bool IsPress() const { return type <= MiddleDown; }
    bool IsRelease() const { return LeftUp <= type && type <= MiddleUp; }
    bool IsDoubleClick() const { return LeftDoubleClick <= type && type <= MiddleDoubleClick; }
};
