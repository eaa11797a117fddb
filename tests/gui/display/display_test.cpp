#include "gui/display/display.h"

#include <gtest/gtest.h>
#include <xcb/shape.h>

#include <atomic>
#include <thread>

#include "gui/display/key.h"
#include "tests/support/print.h"
#include "tests/support/screen.h"

namespace {

// A program with one window and no controls.
class Program : public ZMessageReceiver {
public:
    void Receive(const ZMessage& message) override { sent.push_back(message.number); }
    bool ServeWhileWaiting() override { return true; }

    // Waits for a message `last`, and returns the wanted kinds of messages up to it.
    std::vector<ZMessage> TakeUntil(ZMessage::Number last, const std::vector<ZMessage::Number>& wanted) {
        std::vector<ZMessage> taken;
        const bool hasCome = Becomes([&] {
            for (ZMessage message; display.Take(message);) {
                if (message.number == ZMessage::Paint) window.TakeUpdateRect();
                if (std::ranges::count(wanted, message.number)) taken.push_back(message);
                if (message.number == last) return true;
            }
            return false;
        });
        EXPECT_TRUE(hasCome) << "The message did not come.";
        return taken;
    }

    std::vector<ZMessage::Number> sent;
    ZDisplay display{*this};
    ZSystemWindow window{display, ZSystemWindow::Free, "Test", {100, 100}, {200, 100}};
};

class Display : public testing::Test {
protected:
    Display() {
        program.window.Show();
        program.display.focus.Set(&program.window);
        program.display.connection.Synchronize();
    }
    bool LosesFocus() {
        for (ZMessage message; program.display.Take(message);)
            if (message.window) message.window->TakeUpdateRect();
        return std::ranges::count(program.sent, ZMessage::FocusLost) > 0;
    }
    // Gives the dialog the focus, and waits until it no longer insists on that.
    void OpenForLong(ZSystemWindow& dialog) {
        dialog.SetOwner(&program.window);
        dialog.Show();
        program.display.focus.Set(&dialog);
        screen.Pause(LongTime);
        LosesFocus();
        program.sent.clear();
    }
    // The server tells its time with every changed property.
    static xcb_timestamp_t GetServerTime(const ZConnection& connection, xcb_window_t window) {
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        xcb_change_window_attributes(connection, window, XCB_CW_EVENT_MASK, &events);
        connection.SetText(window, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, "Time");
        connection.Synchronize();
        const ZConnection::Pointer<xcb_generic_event_t> event{xcb_poll_for_event(connection)};
        return event ? reinterpret_cast<const xcb_property_notify_event_t&>(*event).time : XCB_CURRENT_TIME;
    }
    // So long after it has asked for the focus, the window no longer insists on it.
    static constexpr int LongTime = 300;

    const TestScreen screen;
    // The locale selects the table by which dead keys combine with letters.
    const int hasLanguage = setenv("LC_ALL", "en_US.UTF-8", 1);
    Program program;
};

TEST_F(Display, WritesWhatTheKeyboardSays) {
    OtherProgram({"setxkbmap", "de"}).Wait();
    screen.Do(
        "key z key 7 keydown ISO_Level3_Shift key q keyup ISO_Level3_Shift key dead_acute key e key "
        "odiaeresis");
    screen.Do("key KP_Left mousemove 110 110 click 1");
    ZString text;
    std::vector<int> codes;
    for (const ZMessage& message : program.TakeUntil(ZMessage::LeftUp, {ZMessage::KeyDown})) {
        const auto key = message.First<ZMessage::Key>();
        codes.push_back(key.code);
        if (key.text[0] >= ' ') text.AppendChar(key.text[0]);
        // AltGr is neither Ctrl nor Alt.
        EXPECT_EQ(message.Second<ZMessage::KeyOrigin>().modifiers, 0);
    }
    EXPECT_EQ(text, u"z7@éö");
    EXPECT_EQ(codes, (std::vector<int>{'Z', '7', 0, 'Q', 0, 'E', 0, ZKey::Left}));
}

// A dead key writes \1, so that the editor uses it: unused keys go to the host, which may send them back.
TEST_F(Display, KeepsAnAccentForItsLetter) {
    OtherProgram({"setxkbmap", "de"}).Wait();
    const std::pair<const char*, ZString> cases[] = {
        {"key dead_acute click 4 key e", u"\1é"},
        {"key dead_acute click 1 key e", u"\1e"},  // the click may lead to another field
        {"key dead_acute key BackSpace key e", u"\1\1e"},
        {"key dead_acute key F5", u"\1"},
        {"key dead_grave key dead_acute key e", u"\1\1é"},
        {"key ctrl+dead_acute key e", u"e"},
        {"key dead_acute key ctrl+Left key e", u"\1e"},
    };
    for (const auto& [typed, written] : cases) {
        screen.Do(std::string("mousemove 110 110 ") + typed + " click 3");
        ZString text;
        for (const ZMessage& press : program.TakeUntil(ZMessage::RightUp, {ZMessage::KeyDown})) {
            const auto key = press.First<ZMessage::Key>();
            if (key.text[0]) text.AppendChar(key.text[0]);
            EXPECT_NE(key.code, ZKey::Backspace) << "It would take a letter too.";
        }
        EXPECT_EQ(text, written) << typed;
    }
}

// With a keyboard that has no Latin letters.
TEST_F(Display, ReadsShortcutsInEveryScript) {
    constexpr uint8_t keyC = 54, keyBracket = 34;
    const struct {
        const char* layout;
        uint8_t key;
        uint8_t code;
        ZString text;
    } cases[] = {{"ru", keyC, 'C', u"\u0441"},
                 {"ru", keyBracket, 0, u"\u0445"},
                 {"gr", keyC, 'C', u"\u03C8"},
                 {"ara", keyC, 'C', u"\u0624"}};
    const ZConnection hand;
    for (const auto& [layout, key, code, text] : cases) {
        OtherProgram({"setxkbmap", layout}).Wait();
        for (const uint8_t type : {XCB_KEY_PRESS, XCB_KEY_RELEASE}) TestScreen::Inject(hand, type, key);
        hand.Synchronize();
        const auto presses = program.TakeUntil(ZMessage::KeyUp, {ZMessage::KeyDown});
        ASSERT_EQ(presses.size(), 1u);
        const auto press = presses[0].First<ZMessage::Key>();
        EXPECT_EQ(press.code, code) << layout;
        EXPECT_EQ(ZString::FromChar(press.text[0]), text) << layout;
    }
}

TEST(DisplayWithTenBitsForEachColor, ShowsWindows) {
    const TestScreen screen(false, "400x300x30");
    Program program;
    program.window.Show();
    ZBitmap picture(200, 100);
    picture.Fill({255, 255, 255});
    program.window.Draw(picture, {0, 0, 199, 99});
    EXPECT_TRUE(
        Becomes([&] { return TestScreen::GetPixel(program.display.connection, 150, 150) == 0xFFFFFF; }));
}

TEST_F(Display, CapturesTheMouse) {
    program.display.pointer.SetCapture(&program.window);
    screen.Do("mousemove 600 500 click 1");
    const auto clicks = program.TakeUntil(ZMessage::LeftUp, {ZMessage::LeftDown});
    ASSERT_EQ(clicks.size(), 1u);
    EXPECT_EQ(clicks[0].First<ZMessage::Point>(), (ZMessage::Point{500, 400}));
    program.sent.clear();
    program.window.Hide();
    EXPECT_EQ(program.sent, (std::vector{ZMessage::CaptureLost, ZMessage::FocusLost}));
}

TEST_F(Display, MovesThePointerAndForgetsWhereItWas) {
    screen.Do("mousemove 110 110 mousemove 120 120");
    EXPECT_TRUE(program.display.pointer.MoveTo(program.window, {50, 40}));
    EXPECT_FALSE(program.display.pointer.MoveTo(program.window, {5000, 40}));
    program.display.pointer.MoveTo(program.window, {60, 40});
    screen.Do("click 1");
    const auto moves = program.TakeUntil(ZMessage::LeftUp, {ZMessage::MouseMove});
    ASSERT_EQ(moves.size(), 1u);
    EXPECT_EQ(moves[0].First<ZMessage::Point>(), (ZMessage::Point{60, 40}));
}

TEST_F(Display, TicksUntilTheTimerEnds) {
    ZMessageQueue& queue = program.display.queue;
    constexpr int period = 20;
    queue.SetTimer(&program.window, 1, period);
    queue.SetTimer(&program.window, 2, 3600'000);
    program.TakeUntil(ZMessage::Timer, {});

    // A timer that is overdue by several periods ticks once, and then once for each further period.
    screen.Pause(5 * period);
    const auto start = std::chrono::steady_clock::now();
    int ticks = 0;
    ZMessage message;
    for (; queue.TakeTimer(message); ++ticks) EXPECT_EQ(message.first, 1);
    EXPECT_GE(ticks, 1);
    EXPECT_LE(ticks, 1 + (std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(period));

    queue.ForgetTimer(1);
    screen.Pause(2 * period);
    EXPECT_FALSE(queue.TakeTimer(message));
}

TEST_F(Display, TimersOfOnePaceTickTogether) {
    ZMessageQueue& queue = program.display.queue;
    constexpr int hour = 3600'000;
    queue.SetTimer(&program.window, 1, hour);
    screen.Pause(50);
    const int untilFirst = queue.GetTimeout();
    queue.SetTimer(&program.window, 2, hour);
    queue.ForgetTimer(1);
    EXPECT_LE(queue.GetTimeout(), untilFirst);
}

TEST_F(Display, LosesTheFocusOnlyWhenNoClickFollows) {
    EXPECT_FALSE(LosesFocus());
    screen.Pause(LongTime);
    const HostWindow first({400, 400, 499, 499});  // takes the focus
    screen.Do("mousemove 120 120 click 1");
    program.display.connection.Synchronize();
    program.TakeUntil(ZMessage::LeftUp, {});
    screen.Pause(LongTime);
    EXPECT_FALSE(LosesFocus());
    EXPECT_EQ(first.connection.GetFocus(), program.window.GetId());

    const HostWindow second({600, 400, 699, 499});
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
}

TEST_F(Display, DoesNotTakeTheFocusBackWhenItIsUncovered) {
    program.TakeUntil(ZMessage::Paint, {});
    screen.Pause(LongTime);
    HostWindow cover({100, 100, 299, 199});
    const HostWindow next({400, 400, 499, 499});
    cover.Destroy();
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    EXPECT_EQ(next.connection.GetFocus(), next.id);
}

// When the user comes back to a workspace by keys, the window manager offers the focus to the host's window
// and then to the dialog in which the user was typing, but the host may answer last. Without keys, the user
// has chosen the host in a task bar, and the host keeps the focus.
TEST_F(Display, ADialogKeepsTheFocusThatItWasOffered) {
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    ZSystemWindow dialog{program.display, ZSystemWindow::Managed, "Test", {100, 100}, {200, 100}};
    OpenForLong(dialog);

    const ZConnection manager;
    const auto focus = [&](xcb_window_t window, xcb_timestamp_t since) {
        xcb_set_input_focus(manager, XCB_INPUT_FOCUS_PARENT, window, since);
        manager.Synchronize();
    };
    const auto offer = [&](bool isByKeys) {
        const xcb_timestamp_t time = GetServerTime(manager, host.id);
        if (isByKeys)
            manager.Ask(xcb_grab_keyboard_reply,
                        xcb_grab_keyboard(manager, false, manager.GetRoot(), XCB_CURRENT_TIME,
                                          XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC));
        focus(host.id, time);
        focus(dialog.GetId(), time);
        manager.SendMessage(dialog.GetId(), XCB_EVENT_MASK_NO_EVENT, dialog.GetId(), ZAtom::WMProtocols,
                            {manager[ZAtom::WMTakeFocus], time});
        focus(host.id, time);
        xcb_ungrab_keyboard(manager, XCB_CURRENT_TIME);
        manager.Synchronize();
    };
    offer(true);
    EXPECT_TRUE(Becomes([&] { return !LosesFocus() && manager.GetFocus() == dialog.GetId(); }));
    // Then the user chooses the host's window.
    screen.Pause(LongTime);
    focus(host.id, XCB_CURRENT_TIME);
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    EXPECT_EQ(manager.GetFocus(), host.id);

    focus(dialog.GetId(), XCB_CURRENT_TIME);
    ASSERT_TRUE(Becomes([&] { return manager.GetFocus() == dialog.GetId(); }));
    program.sent.clear();
    offer(false);
    screen.Pause(LongTime);
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    EXPECT_EQ(manager.GetFocus(), host.id);
}

// Some desktops hide the windows of a workspace only some time after the user has left it.
TEST_F(Display, ADialogLosesTheFocusOnlyWhenItIsHiddenWithItsWorkspace) {
    ZSystemWindow dialog{program.display, ZSystemWindow::Managed, "Test", {100, 100}, {200, 100}};
    OpenForLong(dialog);

    const HostWindow elsewhere({400, 400, 799, 599});  // takes the focus
    const ZConnection& manager = elsewhere.connection;
    for (const auto& [window, name, number] : {std::tuple{manager.GetRoot(), ZAtom::CurrentDesktop, 1u},
                                               {dialog.GetId(), ZAtom::WindowDesktop, 0u}})
        manager.SetProperty(window, manager[name], XCB_ATOM_CARDINAL, {number});
    manager.Synchronize();
    for (int i = 0; i < 5; ++i) {
        screen.Pause(60);
        EXPECT_FALSE(LosesFocus());
    }
    for (const ZSystemWindow* window : {&program.window, &dialog}) xcb_unmap_window(manager, window->GetId());
    manager.Synchronize();
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    EXPECT_TRUE(dialog.IsOutOfSight());
}

// The window manager gives the focus to the host's window, which it knows best.
TEST_F(Display, ARestoredDialogGetsTheFocusBack) {
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    ZSystemWindow dialog{program.display, ZSystemWindow::Managed, "Test", {100, 100}, {200, 100}};
    OpenForLong(dialog);

    const ZConnection& manager = host.connection;
    const auto setState = [&](uint32_t state, xcb_window_t focused) {
        manager.SetProperty(dialog.GetId(), manager[ZAtom::WMState], manager[ZAtom::WMState], {state, 0});
        xcb_set_input_focus(manager, XCB_INPUT_FOCUS_PARENT, focused, XCB_CURRENT_TIME);
        manager.Synchronize();
    };
    constexpr uint32_t normal = 1, iconic = 3;
    const HostWindow other({800, 400, 899, 499});
    setState(iconic, other.id);
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    setState(normal, host.id);
    EXPECT_TRUE(Becomes([&] {
        LosesFocus();
        return manager.GetFocus() == dialog.GetId();
    }));

    // Now the window manager itself gives the dialog the focus back. The user then goes on in the host.
    setState(iconic, dialog.GetId());
    LosesFocus();
    setState(normal, host.id);
    xcb_set_input_focus(manager, XCB_INPUT_FOCUS_PARENT, dialog.GetId(), XCB_CURRENT_TIME);
    manager.Synchronize();
    LosesFocus();
    screen.Pause(LongTime);
    LosesFocus();
    program.sent.clear();
    xcb_set_input_focus(manager, XCB_INPUT_FOCUS_PARENT, host.id, XCB_CURRENT_TIME);
    manager.Synchronize();
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
    EXPECT_EQ(manager.GetFocus(), host.id);
}

// Two editors stand on two workspaces, and the user is back at the second one soon after a click into the
// first.
TEST_F(Display, AHiddenEditorLeavesTheKeysToTheOneInSight) {
    const HostWindow first({400, 400, 599, 599}), second({600, 400, 799, 599});
    ZSystemWindow editor{program.display, ZSystemWindow::Free, "Test", {}, {200, 100}};
    ASSERT_TRUE(program.window.Embed(first.id) && editor.Embed(second.id));
    for (ZSystemWindow* const window : {&program.window, &editor}) window->Show();
    program.TakeUntil(ZMessage::Paint, {});
    program.display.focus.Set(&program.window);
    program.display.connection.Synchronize();

    xcb_unmap_window(first.connection, first.id);
    xcb_set_input_focus(first.connection, XCB_INPUT_FOCUS_PARENT, editor.GetId(), XCB_CURRENT_TIME);
    first.connection.Synchronize();
    EXPECT_TRUE(Becomes([&] {
        LosesFocus();
        return program.display.focus.Get() == &editor;
    }));
}

TEST_F(Display, LosesTheFocusToItsHostWhereverTheMouseIs) {
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    program.display.focus.Set(&program.window);
    program.TakeUntil(ZMessage::Paint, {});
    screen.Do("mousemove 700 550");
    program.sent.clear();
    screen.Pause(LongTime);
    xcb_set_input_focus(host.connection, XCB_INPUT_FOCUS_PARENT, host.id, XCB_CURRENT_TIME);
    host.connection.Synchronize();
    EXPECT_TRUE(Becomes([this] { return LosesFocus(); }));
}

// A busy host's toolkit may take the focus long after the user's click.
TEST_F(Display, TakesTheFocusBackFromASlowHostDuringADrag) {
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    program.display.focus.Set(&program.window);
    program.display.pointer.SetCapture(&program.window);
    program.TakeUntil(ZMessage::Paint, {});
    screen.Pause(LongTime);
    program.sent.clear();
    xcb_set_input_focus(host.connection, XCB_INPUT_FOCUS_PARENT, host.id, XCB_CURRENT_TIME);
    host.connection.Synchronize();
    EXPECT_TRUE(Becomes([&] {
        for (ZMessage message; program.display.Take(message);) program.window.TakeUpdateRect();
        return host.connection.GetFocus() == program.window.GetId();
    }));
    EXPECT_EQ(program.sent, std::vector<ZMessage::Number>());
}

// Some Wayland compositors take the keyboard from every window that they know.
TEST_F(Display, NobodyButTheHostHearsOfAnEmbeddedWindow) {
    const HostWindow host;
    const ZConnection manager;
    const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    xcb_change_window_attributes(manager, manager.GetRoot(), XCB_CW_EVENT_MASK, &events);
    manager.Synchronize();
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    manager.Synchronize();
    while (const ZConnection::Pointer<xcb_generic_event_t> event{xcb_poll_for_event(manager)})
        EXPECT_NE(reinterpret_cast<const xcb_create_notify_event_t&>(*event).window, program.window.GetId());
}

// Otherwise a dialog that is closed while another workspace is shown would reappear with its own workspace.
TEST_F(Display, TheWindowManagerHearsThatAWindowIsHiddenForGood) {
    ZSystemWindow window{program.display, ZSystemWindow::Managed, "Dialog", {300, 300}, {200, 100}};
    window.Show();
    program.display.connection.Synchronize();
    const ZConnection manager;
    xcb_unmap_window(manager, window.GetId());
    const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    xcb_change_window_attributes(manager, manager.GetRoot(), XCB_CW_EVENT_MASK, &events);
    manager.Synchronize();
    window.Hide();
    program.display.connection.Synchronize();
    manager.Synchronize();
    const ZConnection::Pointer<xcb_generic_event_t> event{xcb_poll_for_event(manager)};
    ASSERT_TRUE(event);
    EXPECT_EQ(event->response_type & 0x7F, XCB_UNMAP_NOTIFY);
    EXPECT_EQ(reinterpret_cast<const xcb_unmap_notify_event_t&>(*event).window, window.GetId());
}

TEST_F(Display, AHostThatAllowsOnlyItsSizeAllowsTheNewOneToo) {
    const HostWindow host({400, 400, 799, 599});
    constexpr uint32_t hasLimits = 16 | 32;
    host.connection.SetProperty(host.id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS,
                                {hasLimits, 0, 0, 0, 0, 400, 100, 400, 200});
    host.connection.Synchronize();
    ASSERT_TRUE(program.window.Embed(host.id));
    // The width was fixed by equal limits, and is fixed again at the new size.
    program.window.ResizeHost({500, 250});
    program.display.connection.Synchronize();
    EXPECT_EQ(host.connection.GetProperty(host.id, XCB_ATOM_WM_NORMAL_HINTS).Words(),
              (std::vector<uint32_t>{hasLimits, 0, 0, 0, 0, 500, 100, 500, 250}));
}

TEST_F(Display, ADialogIsOutOfSightOnlyWithItsOwner) {
    for (const bool staysMapped : {false, true}) {
        Program owner;
        ZSystemWindow dialog{owner.display, ZSystemWindow::Managed, "Test", {100, 100}, {200, 100}};
        dialog.SetOwner(&owner.window);
        owner.window.Show();
        dialog.Show();
        owner.display.connection.Synchronize();
        const HostWindow frame;
        const ZConnection& manager = frame.connection;
        xcb_unmap_window(manager, frame.id);
        // When the user changes the workspace, some window managers hide the frame around a window. Others
        // leave the window mapped, and only let the mouse through.
        const auto hide = [&](const ZSystemWindow& window) {
            if (staysMapped)
                xcb_shape_rectangles(manager, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT,
                                     XCB_CLIP_ORDERING_UNSORTED, window.GetId(), 0, 0, 0, nullptr);
            else
                xcb_reparent_window(manager, window.GetId(), frame.id, 0, 0);
            manager.Synchronize();
        };
        EXPECT_FALSE(dialog.IsOutOfSight());
        hide(dialog);
        EXPECT_FALSE(dialog.IsOutOfSight()) << "its owner would wait for it";
        hide(owner.window);
        EXPECT_TRUE(dialog.IsOutOfSight());
    }
}

// Some window managers call the host's window withdrawn there, as if it were closed.
TEST_F(Display, AWindowOnAnotherWorkspaceWasNotClosed) {
    const HostWindow frame({400, 400, 799, 599});
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    const ZConnection& manager = host.connection;
    const auto setState = [&](uint32_t state) {
        manager.SetProperty(host.id, manager[ZAtom::WMState], manager[ZAtom::WMState], {state, 0});
    };
    constexpr uint32_t withdrawn = 0, normal = 1;
    setState(normal);
    xcb_reparent_window(manager, host.id, frame.id, 0, 0);
    manager.Synchronize();
    setState(withdrawn);
    xcb_unmap_window(frame.connection, frame.id);
    frame.connection.Synchronize();
    manager.Synchronize();
    EXPECT_FALSE(program.display.connection.IsViewable(program.window.GetId()));
    EXPECT_FALSE(program.window.IsClosedByHost());

    xcb_unmap_window(manager, host.id);
    manager.Synchronize();
    EXPECT_TRUE(program.window.IsClosedByHost());
}

// IsClosedByHost asks the server several questions, and the user may bring the window back between them.
TEST_F(Display, AWindowThatComesBackWasNotClosed) {
    const HostWindow host({400, 400, 799, 599});
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    constexpr uint32_t iconic = 3;
    const ZConnection& user = host.connection;
    user.SetProperty(host.id, user[ZAtom::WMState], user[ZAtom::WMState], {iconic, 0});
    for (int round = 0; round < 300; ++round) {
        xcb_unmap_window(user, host.id);
        user.Synchronize();
        const std::jthread restoring([&] {
            std::this_thread::sleep_for(std::chrono::microseconds(round));
            xcb_map_window(user, host.id);
            user.Synchronize();
        });
        while (!program.display.connection.IsViewable(program.window.GetId()))
            ASSERT_FALSE(program.window.IsClosedByHost()) << round;
    }
}

TEST_F(Display, KnowsTheInnermostTitleUnderTheMouse) {
    const HostWindow host({400, 400, 799, 599});
    host.connection.SetText(host.id, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, "Mixer");
    host.connection.Synchronize();
    ASSERT_TRUE(program.window.Embed(host.id));
    program.window.Show();
    screen.Do("mousemove 410 410");
    EXPECT_EQ(program.display.GetTitleUnderPointer(), "Test");
    screen.Do("mousemove 790 590");
    EXPECT_EQ(program.display.GetTitleUnderPointer(), "Mixer");
}

TEST_F(Display, ForgetsAWindowThatWasNeverShown) {
    {
        ZSystemWindow window(program.display, ZSystemWindow::Free, "Hidden", {0, 0}, {10, 10});
        program.display.focus.Set(&window);
        program.display.pointer.SetCapture(&window);
    }
    EXPECT_EQ(program.display.focus.Get(), nullptr);
    EXPECT_EQ(program.display.pointer.GetCapture(), nullptr);
}

// Another program, which answers on a thread of its own.
class OtherUser {
public:
    template <typename Body>
    explicit OtherUser(Body prepare)
        : thread([this, prepare] {
              Program program;
              prepare(program.display);
              isReady = true;
              while (!isOver) program.display.Wait(10);
              program.display.selections.HandOver();
          }) {
        while (!isReady) TestScreen::Pause(1);
    }
    ~OtherUser() {
        isOver = true;
        thread.join();
    }

private:
    std::atomic<bool> isReady = false;
    std::atomic<bool> isOver = false;
    std::thread thread;
};

ZByteArrayRef MakeBytes(int size) {
    ZByteArrayRef bytes(size);
    for (int i = 0; i < size; ++i) bytes.WritableData()[i] = static_cast<uint8_t>(i * 7 + i / 251);
    return bytes;
}

TEST_F(Display, ExchangesDataWithOtherPrograms) {
    ZSelections& selections = program.display.selections;
    const xcb_atom_t text = program.display.connection[ZAtom::UTF8String];
    for (const int size : {1, 1000, 3 << 20}) {
        const ZByteArrayRef bytes = MakeBytes(size);
        const OtherUser other([&](ZDisplay& display) { display.selections.SetClipboard(text, bytes); });
        const auto read = selections.GetClipboard(text);
        ASSERT_TRUE(read) << size;
        ASSERT_EQ(read->Size(), size);
        EXPECT_EQ(memcmp(read->Data(), bytes.Data(), static_cast<size_t>(size)), 0);
        EXPECT_FALSE(selections.GetClipboard(XCB_ATOM_BITMAP));
    }
    // The program that had the data has ended.
    EXPECT_FALSE(selections.GetClipboard(text));
}

// A program that knows only the format STRING gets Latin-1.
TEST_F(Display, OffersItsTextToOldPrograms) {
    const OtherUser other([](ZDisplay& display) {
        display.selections.SetClipboard(display.connection[ZAtom::UTF8String],
                                        ZString(u"caf\u00E9 \u0416 \U0001F3B5!").ToUTF8());
    });
    const auto read = [&](xcb_atom_t format) {
        const auto bytes = program.display.selections.GetClipboard(format);
        return bytes ? std::string(reinterpret_cast<const char*>(bytes->Data()), bytes->Size()) : "";
    };
    const ZConnection& connection = program.display.connection;
    EXPECT_EQ(read(XCB_ATOM_STRING), "caf\xE9 ? ?!");
    EXPECT_EQ(read(connection[ZAtom::UTF8String]).size(), 14u);
    EXPECT_GT(*reinterpret_cast<const uint32_t*>(read(connection[ZAtom::Timestamp]).data()), 0u);
    const std::string targets = read(connection[ZAtom::Targets]);
    EXPECT_NE(targets.find(std::string("\x1F\0\0\0", 4)), std::string::npos) << "STRING is atom 31";
}

TEST_F(Display, KnowsWhoCopiedLast) {
    ZSelections& selections = program.display.selections;
    const xcb_atom_t text = program.display.connection[ZAtom::UTF8String];
    selections.SetClipboard(text, MakeBytes(1));
    const OtherUser other([&](ZDisplay& display) { display.selections.SetClipboard(text, MakeBytes(2)); });
    // The event that tells of the other program's data has not been read yet.
    EXPECT_EQ(selections.GetClipboard(text)->Size(), 2);

    selections.SetClipboard(text, MakeBytes(1));
    const OtherUser third([&](ZDisplay& display) { display.selections.SetClipboard(text, MakeBytes(3)); });
    selections.SetClipboard(text, MakeBytes(4));
    // The event of the third program's data, read late, must not discard the data that came after it.
    program.display.WaitUntil([] { return true; }, 0);
    EXPECT_EQ(selections.GetClipboard(text)->Size(), 4);
}

TEST_F(Display, LeavesItsDataToTheDesktop) {
    const HostWindow desktop;
    const xcb_atom_t text = desktop.connection[ZAtom::UTF8String];
    desktop.ManageClipboard();
    std::string saved;
    std::thread manager([&] { saved = desktop.SaveClipboard(); });
    OtherUser([&](ZDisplay& display) { display.selections.SetClipboard(text, ZString("kept").ToUTF8()); });
    manager.join();
    EXPECT_EQ(saved, "kept");
}

TEST_F(Display, OffersAgainWhatTheLastPlugInHadCopied) {
    const xcb_atom_t text = program.display.connection[ZAtom::UTF8String];
    OtherUser([&](ZDisplay& display) { display.selections.SetClipboard(text, MakeBytes(5)); });
    const OtherUser next([](ZDisplay&) {});
    const auto offered = program.display.selections.GetClipboard(text);
    ASSERT_TRUE(offered);
    EXPECT_EQ(offered->Size(), 5);
}

}  // namespace
