#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <string>

#include "gui/controls/widgets/button.h"
#include "gui/controls/window.h"
#include "gui/raster/bitmap.h"
#include "gui/window/gui_context.h"
#include "tests/support/print.h"

// For tests of controls. Both fixtures have the built-in skin and a folder for the states of windows, and
// the test's own thread is the GUI thread.
//
//     TEST_F(ControlTest, AClickSwitches) {
//         ZWindow window(nullptr, "test", "Test");
//         auto& box = window.AddLayout<ZLayoutTop>().Add<ZCheckBox>("box", "Box");
//         window.ShowWindow();
//         hand.Click(box);
//     }

// The first control of that class below the root, with that id if one is given. Null when there is none.
template <typename Control = ZControl>
Control* FindControl(ZControl& root, const ZString& id = {}) {
    for (ZControl* const child : root.children) {
        auto* const found = dynamic_cast<Control*>(child);
        if (found && (id.IsEmpty() || found->GetId() == id)) return found;
        if (Control* const below = FindControl<Control>(*child, id)) return below;
    }
    return nullptr;
}

// The same for one that must be there.
template <typename Control = ZControl>
Control& GetControl(ZControl& root, const ZString& id = {}) {
    if (Control* const found = FindControl<Control>(root, id)) return *found;
    throw std::runtime_error("No control \"" + id.ToStdString() + "\"");
}

// What the style shows for a ZCaptionButton of the control. Throws when there is none with that id.
ZButton& GetCaptionButton(ZControl& captioned, const ZString& id);

// The whole window of the control as it paints itself.
ZBitmap Photograph(ZControl& control);
// For the eye: writes NAME.png into the folder that the variable Z_PICTURES names, if it is set.
void KeepPicture(const ZBitmap& picture, const std::string& name);
inline void KeepPicture(ZControl& control, const std::string& name) {
    KeepPicture(Photograph(control), name);
}

// A point of a control, or its centre.
struct Spot {
    Spot(ZControl& target) : Spot(target, target.GetWidth() / 2, target.GetHeight() / 2) {}
    Spot(ZControl& target, int x, int y) : control(target), local{x, y} {}

    ZControl& control;
    ZControl::Point local;
};

// Hands events to windows as the window system does, and delivers what they post.
class Hand {
public:
    enum Button { Left, Right, Middle };

    // Each answers whether the event was used.
    bool Move(Spot spot);
    bool Press(Spot spot, Button button = Left);
    bool Release(Spot spot, Button button = Left);
    bool Wheel(Spot spot, int notches);
    void Click(Spot spot, Button button = Left);
    // It trembles, as hands do: the last release comes a pixel further to the right.
    void DoubleClick(Spot spot, Button button = Left);
    void Drag(Spot from, Spot to, Button button = Left);

    // Keys go to the control's window, where the focus decides.
    bool KeyDown(ZControl& control, uint32_t key);
    bool KeyUp(ZControl& control, uint32_t key);
    // Presses and releases a key, with more modifiers for this once. Answers whether the press was used.
    bool Key(ZControl& control, uint32_t key, uint8_t withModifiers = 0);
    void Type(ZControl& control, const ZString& text);

    uint8_t modifiers = 0;  // the ZModifier keys that are held

private:
    bool Send(ZControl& control, ZSystemEvent event);
    bool SendMouse(Spot spot, int type, int wheelDelta = 0);

    ZControl::Point position;
    uint8_t buttons = 0;
};

// Without a display: for the rules of a control. Timers don't tick; call OnTimer.
class ControlTest : public testing::Test {
public:
    using Answer = std::function<void(ZControl& dialog)>;

    // What to do in the next modal dialog or menu, which must end by it. Several are used in turn; a dialog
    // without one fails the test, and so does one that is left over.
    void WhenDialogOpens(Answer answer) { answers.push_back(std::move(answer)); }
    static void DeliverPosted() { ZControl::ProcessMessages(); }
    // The newest window that shows and is of that class.
    template <typename Window = ZControl>
    static Window* FindShownWindow() {
        const auto& windows = ZGUIContext::Get()->controlWindows;
        for (auto next = windows.rbegin(); next != windows.rend(); ++next)
            if (auto* const found = dynamic_cast<Window*>(*next); found && found->IsSystemWindowVisible())
                return found;
        return nullptr;
    }

    Hand hand;

protected:
    void SetUp() override;
    void TearDown() override;
    void Furnish(std::unique_ptr<ZGUIContext> newContext);
    void AnswerDialog(ZControl& dialog);

    std::unique_ptr<ZGUIContext> context;

private:
    std::deque<Answer> answers;
};

class TestScreen;
class ZHostCalls;

// On a screen of its own: for what only real windows show, with timers, the clipboard, and input from another
// process. Messages are delivered while one of the calls below waits.
class WindowTest : public ControlTest {
public:
    WindowTest();
    ~WindowTest() override;

    // Polls the condition. False when it has not come true within `Patience`.
    static bool Becomes(const std::function<bool()>& condition);
    // As `xdotool` takes it: "key ctrl+a type abc". Returns when the windows have had it all.
    static void Inject(const std::string& commands);
    // Moves the pointer there first: Inject(button, "click 1").
    static void Inject(Spot spot, const std::string& commands = "");
    // All that the user sees.
    static ZBitmap PhotographScreen();

protected:
    void SetUp() override;
    virtual bool HasWindowManager() const { return false; }
    ZHostCalls& GetHostCalls() const { return *calls; }

private:
    class Windows;
    std::unique_ptr<TestScreen> screen;
    std::unique_ptr<ZHostCalls> calls;
};

// The same with and without a window manager: INSTANTIATE_TEST_SUITE_P(, MenuTest, testing::Bool()).
class DesktopTest : public WindowTest, public testing::WithParamInterface<bool> {
    bool HasWindowManager() const override { return GetParam(); }
};
