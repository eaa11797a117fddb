#pragma once

#include "gui/window/windows.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

// A window in which controls have exactly the size that a test gives them.
class Stage : public ZWindow {
public:
    Stage() : ZWindow(nullptr, "stage", "Stage") {
        autoSaveState = false;
        autodetectMinimalSize = false;
        SetSize({440, 340});
        ShowWindow();
    }

    // Adds a control below the previous one.
    template <typename Control, typename... Arguments>
    Control& Place(Size size, Arguments&&... arguments) {
        auto& control = Add<Control>("", std::forward<Arguments>(arguments)...);
        control.x = 10;
        control.y = std::exchange(nextTop, nextTop + size.y + 5);
        control.ComputeMinimalSizes();
        Resize(control, size);
        return control;
    }
    void Resize(ZControl& control, Size size) {
        control.SetSize(size);
        UpdateLayout();
    }

private:
    int nextTop = 5;
};

// Waits until the display has given the window the keyboard. A window manager takes its time to show it.
inline bool TakesKeyboard(ZControl& window) {
    window.ActivateWindow();
    ZDisplay& display = ZWindows::Get()->GetSystem().GetDisplay();
    return WindowTest::Becomes([&] {
        const auto* focused =
            static_cast<ZWindowDescriptor*>(display.FindWindow(display.connection.GetFocus()));
        return focused && focused->control == &window;
    });
}
