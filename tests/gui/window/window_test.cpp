#include <gtest/gtest.h>

#include <filesystem>
#include <future>

#include "core/library_end.h"
#include "gui/display/key.h"
#include "gui/window/control_invalidator.h"
#include "gui/window/cursor.h"
#include "gui/window/gui_thread.h"
#include "tests/support/print.h"
#include "tests/support/screen.h"
#include "tests/support/test_control.h"

namespace {

using Notes = std::vector<std::string>;

constexpr uint32_t editorColor = 0x283C5A;
constexpr uint32_t hostColor = 0x808080;

// An editor in a window of the host, as a host's adapter places it.
class Editor {
public:
    Editor() {
        EXPECT_TRUE(ZGUIThread::Start());
        Run([this] { control = std::make_unique<TestControl>(ZVector2DT<int>{300, 200}); });
    }
    ~Editor() {
        ZGUIThread::RunClose(this, [this] { control.reset(); });
    }

    bool Run(std::function<void()> body) { return ZGUIThread::Run(this, std::move(body)); }
    void Open(const HostWindow& host) {
        Run([this, parent = host.id] {
            TestControl::GetSystem().SetHostParent(*control, parent);
            control->ShowWindow();
        });
    }
    void Close() {
        ZGUIThread::RunClose(this, [this] {
            TestControl::GetSystem().Hide(*control);
            TestControl::GetSystem().SetHostParent(*control, XCB_NONE);
        });
    }
    void SetHandler(std::function<bool(const ZSystemEvent&)> handler) {
        Run([this, handler] { control->onEvent = handler; });
    }
    Notes TakeNotes(const std::string& last) { return control->TakeNotes(last); }
    // Checks the condition on the GUI thread.
    bool Becomes(const std::function<bool()>& condition) {
        return ::Becomes([&] { return ZGUIThread::Call(this, false, condition); });
    }
    // Clicks are ignored for a moment after a window has gone.
    void AwaitMouseInput() {
        EXPECT_TRUE(Becomes([] { return ZWindows::Get()->IsMouseInputAllowed(); }));
    }

    std::unique_ptr<TestControl> control;
};

// A right click opens a modal window, and the editor notes its result.
void OpenOnRightClick(Editor& editor, std::function<void(TestControl&)> prepare = {}) {
    editor.SetHandler([&editor, prepare](const ZSystemEvent& event) {
        if (event.type != ZSystemEvent::RightDown) return false;
        TestControl window({100, 80}, {200, 30, 30}, !prepare);
        TestControl::GetSystem().SetWindowPosition(window, {600, 300});
        window.onEvent = [&](const ZSystemEvent& inner) {
            if (inner.type == ZSystemEvent::LeftUp) TestControl::GetSystem().EndModal(window, 1);
            return true;
        };
        if (prepare) prepare(window);
        editor.control->Note("opens");
        const int result = window.ShowModal(editor.control.get());
        editor.control->Note("result " + std::to_string(result));
        return true;
    });
}

size_t CountEntries(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
}

class Window : public testing::TestWithParam<bool> {
protected:
    void TearDown() override { ZRunLibraryEnd(); }

    TestScreen screen{GetParam()};
    HostWindow host;  // with its upper left corner at 100, 100
};

INSTANTIATE_TEST_SUITE_P(, Window, testing::Bool(),
                         [](const auto& info) { return info.param ? "WithManager" : "WithoutManager"; });

TEST_P(Window, AppearsInTheHostAndLeavesIt) {
    Editor editor;
    editor.Open(host);
    // Hosts look for the editor's window as soon as the call that opens it returns.
    EXPECT_EQ(host.GetChildren().size(), 1u);
    EXPECT_TRUE(host.ShowsPixel(20, 20, editorColor));
    editor.Close();
    EXPECT_TRUE(host.GetChildren().empty());
    EXPECT_TRUE(host.ShowsPixel(20, 20, hostColor));
}

TEST_P(Window, TellsItsSystemAndItsHandle) {
    Editor editor;
    editor.Open(host);
    editor.Run([&] {
        EXPECT_EQ(host.GetChildren(), std::vector{TestControl::GetSystem().GetNativeHandle(*editor.control)});
    });
    EXPECT_EQ(ZWindowSystem::GetInfo().name.FindNoCase("X11"), 0);
    EXPECT_EQ(ZWindowSystem::GetCapabilities(), 3);
}

TEST_P(Window, AFocusFrameGoesWhenItIsDrawnAgain) {
    Editor editor;
    editor.Open(host);
    ASSERT_TRUE(host.ShowsPixel(20, 20, editorColor));
    ZRect frame;
    const auto draw = [&] { TestControl::GetSystem().DrawFocusFrame(frame); };
    editor.Run([&] { frame = TestControl::GetSystem().GetWindowBounds(*editor.control); });
    editor.Run(draw);
    for (const int x : {0, 3, 296, 299}) EXPECT_TRUE(host.ShowsPixel(x, 20, editorColor ^ 0xFFFFFF)) << x;
    for (const int x : {4, 295}) EXPECT_TRUE(host.ShowsPixel(x, 20, editorColor)) << x;
    editor.Run(draw);
    EXPECT_TRUE(host.ShowsPixel(3, 20, editorColor));
}

TEST_P(Window, GetsMouseAndKeysInOrder) {
    Editor editor;
    editor.Open(host);
    screen.Do("mousemove 120 130 click 1 mousemove 150 160 click 1 click 1 click 1");
    screen.Do(
        "click 4 click 5 keydown shift click 3 key a keyup shift key Left key ctrl+c keydown alt key x keyup "
        "alt");
    Notes notes = editor.TakeNotes("key up 18");
    // The manager gives the focus to the host at every click. When it is slow, the editor takes that for a
    // loss.
    const Notes lapse{"inactive", "active"};
    while (const auto found = std::ranges::search(notes, lapse)) notes.erase(found.begin(), found.end());
    EXPECT_EQ(notes,
              (Notes{"active", "left down 20,30 +1", "left up 20,30", "left down 50,60 +1", "left up 50,60",
                     // The editor did not use the double click, so it gets a press as well.
                     "left double 50,60 +1", "left down 50,60 +1", "left up 50,60", "left down 50,60 +1",
                     "left up 50,60", "wheel 120", "wheel -120", "key down 16 +40", "right down 50,60 +44",
                     "right up 50,60 +40", "key down 65 +40", "character A +40", "key up 65 +40", "key up 16",
                     "key down 37", "key up 37", "key down 17 +10", "key down 67 +10", "character \x03 +10",
                     "key up 17", "key up 67", "key down 18 +20", "key down 88 +20", "key up 88 +20",
                     "key up 18"}));
}

TEST_P(Window, TheWheelNeedsNoClickAndTakesNoFocus) {
    Editor editor;
    editor.Open(host);
    screen.Do("mousemove 120 130 click 4");
    EXPECT_EQ(editor.TakeNotes("wheel 120"), Notes{"wheel 120"});
    EXPECT_EQ(host.connection.GetFocus(), host.id);
}

// Some hosts pass the focus on to the editor in the window that the user turns to.
TEST_P(Window, TakesTheKeysBackWithAPress) {
    Editor first, second;
    first.Open(host);
    HostWindow otherHost({600, 100, 999, 299});
    second.Open(otherHost);
    screen.Do("mousemove 120 130 click 1");
    first.TakeNotes("left up 20,30");
    second.AwaitMouseInput();
    EXPECT_TRUE(second.Becomes([&] {
        xcb_set_input_focus(otherHost.connection, XCB_INPUT_FOCUS_PARENT, otherHost.GetChildren().at(0),
                            XCB_CURRENT_TIME);
        otherHost.connection.Synchronize();
        return TestControl::GetSystem().GetForegroundLibraryWindow() == second.control.get();
    }));
    screen.Do("mousemove 130 140 click 1");
    first.TakeNotes("left up 30,40");
    screen.Do("key a");
    first.TakeNotes("key up 65");
}

TEST_P(Window, GivesTheHostWhatItDoesNotNeed) {
    Editor editor;
    editor.Open(host);
    editor.SetHandler([](const ZSystemEvent& event) { return event.keyCode == 'A'; });
    // Newer toolkits read the keyboard by XInput 2, and select no core key events.
    constexpr uint32_t none = 0;
    xcb_change_window_attributes(host.connection, host.id, XCB_CW_EVENT_MASK, &none);
    host.connection.Synchronize();
    screen.Do("mousemove 120 130 click 1");
    EXPECT_TRUE(Becomes([&] { return host.connection.GetFocus() != host.id; }));
    // The host gets the space bar to play and Ctrl+S to save, but no letters, Delete or Backspace, which
    // would edit the song.
    screen.Do("key a key b key Delete key BackSpace key space key ctrl+s");
    editor.TakeNotes("key up 83");
    EXPECT_EQ(host.TakeKeys(), (Notes{" ", std::string(1, '\0'), "\x13"}));

    editor.Close();
    EXPECT_TRUE(Becomes([&] { return host.connection.GetFocus() == host.id; }));
}

TEST_P(Window, ADialogLeavesTheHostOnlyTheSpaceBar) {
    Editor editor;
    editor.Open(host);
    TestControl* dialog = nullptr;
    OpenOnRightClick(editor, [&](TestControl& window) {
        window.onEvent = {};
        dialog = &window;
    });
    screen.Do("mousemove 120 130 click 3");
    editor.TakeNotes("opens");
    dialog->TakeNotes("active");
    screen.Do("key b key space");
    dialog->TakeNotes("key up 32");
    EXPECT_EQ(host.TakeKeys(), Notes{" "});
    editor.Close();
    editor.TakeNotes("result 0");
}

// The server sends the keys to the editor when the mouse is over it, and Enter could open a second dialog.
TEST_P(Window, ABlockedEditorLeavesTheKeysToTheHost) {
    Editor editor;
    editor.Open(host);
    OpenOnRightClick(editor);
    screen.Do("mousemove 120 130 click 3");
    editor.TakeNotes("opens");
    const auto hasFocus = [] { return TestControl::GetSystem().GetForegroundLibraryWindow() != nullptr; };
    EXPECT_TRUE(editor.Becomes(hasFocus));
    // Long after it has asked for the focus, the dialog no longer insists on it.
    screen.Do("mousemove 900 600");
    screen.Pause(300);
    xcb_set_input_focus(host.connection, XCB_INPUT_FOCUS_PARENT, host.id, XCB_CURRENT_TIME);
    host.connection.Synchronize();
    EXPECT_TRUE(editor.Becomes([&] { return !hasFocus(); }));
    screen.Do("mousemove 120 130 key Return key space");
    Notes keys;
    EXPECT_TRUE(Becomes([&] {
        std::ranges::copy(host.TakeKeys(), std::back_inserter(keys));
        return keys == Notes{"\r", " "};
    }));
    editor.Close();
    EXPECT_EQ(editor.TakeNotes("result 0"), (Notes{"inactive", "active", "result 0"}));
}

TEST_P(Window, ServesTheHostWhileADialogIsOpen) {
    Editor editor;
    editor.Open(host);
    OpenOnRightClick(editor);
    screen.Do("mousemove 120 130 click 3");
    editor.TakeNotes("opens");
    EXPECT_TRUE(host.ShowsScreenPixel(650, 340, 0xC81E1E));
    EXPECT_EQ(ZGUIThread::Call(&editor, 0, [] { return 7; }), 7);

    // The dialog blocks its owner.
    screen.Do("mousemove 120 130 click 1 mousemove 650 340 click 1");
    EXPECT_EQ(editor.TakeNotes("result 1"), (Notes{"inactive", "active", "result 1"}));
}

TEST_P(Window, APressFetchesTheDialogThatBlocksIt) {
    Editor editor;
    editor.Open(host);
    TestControl* dialog = nullptr;
    OpenOnRightClick(editor, [&](TestControl& window) { dialog = &window; });
    screen.Do("mousemove 120 130 click 3");
    editor.TakeNotes("opens");
    dialog->TakeNotes("active");
    // Long after it has asked for the focus, the dialog no longer insists on it.
    screen.Pause(300);
    const HostWindow other({500, 500, 599, 599});  // takes the focus
    dialog->TakeNotes("inactive");
    screen.Do("mousemove 120 130 click 1");
    EXPECT_EQ(dialog->TakeNotes("active"), Notes{"active"});
    screen.Do("mousemove 650 340 click 1");
    editor.TakeNotes("result 1");
}

TEST_P(Window, HoldsNothingAnyMoreWhenTheHostHasHiddenIt) {
    Editor editor;
    editor.Open(host);
    editor.SetHandler([&](const ZSystemEvent& event) {
        if (event.type == ZSystemEvent::LeftDown)
            TestControl::GetSystem().SetMouseCapture(*editor.control, true);
        return true;
    });
    screen.Do("mousemove 120 130 mousedown 1");
    editor.TakeNotes("left down 20,30 +1");
    // The press asks for the keyboard focus. Only by losing that does the editor notice that it is hidden.
    EXPECT_TRUE(Becomes([&] { return host.connection.GetFocus() == host.GetChildren().at(0); }));
    xcb_unmap_window(host.connection, host.id);
    host.connection.Synchronize();
    editor.TakeNotes("capture lost");
}

TEST_P(Window, LetsTheHostGoBeforeItOpensADialog) {
    Editor editor;
    editor.Open(host);
    OpenOnRightClick(editor);
    // As if the host had sent a key for which a dialog opens.
    const bool isUsed = ZGUIThread::Call(
        &editor, true, [&] { return !editor.control->DispatchEvent({.type = ZSystemEvent::RightDown}); });
    EXPECT_TRUE(isUsed);
    editor.Close();
    editor.TakeNotes("result 0");
}

TEST_P(Window, ClosesWithItsDialogsAndNoOthers) {
    Editor first, second;
    first.Open(host);
    HostWindow otherHost({100, 450, 499, 649});
    second.Open(otherHost);
    OpenOnRightClick(first);
    OpenOnRightClick(second);
    screen.Do("mousemove 120 130 click 3");
    first.TakeNotes("opens");
    screen.Do("mousemove 120 480 click 3");
    second.TakeNotes("opens");

    second.Close();
    second.TakeNotes("result 0");
    EXPECT_FALSE(first.control->HasNote("result 0"));

    // A dialog that was opened later runs inside the first one's modal loop, so it has to end too.
    second.Open(otherHost);
    second.AwaitMouseInput();
    screen.Do("mousemove 120 480 click 3");
    second.TakeNotes("opens");
    first.Close();
    first.TakeNotes("result 0");
    second.TakeNotes("result 0");
}

TEST_P(Window, SurvivesTheEndOfItsHost) {
    Editor editor;
    {
        HostWindow shortLived({100, 450, 499, 649});
        editor.Open(shortLived);
        EXPECT_TRUE(shortLived.ShowsPixel(20, 20, editorColor));
    }
    editor.Close();
    editor.Open(host);
    EXPECT_TRUE(host.ShowsPixel(20, 20, editorColor));
}

TEST_P(Window, LeavesNothingBehind) {
    const size_t threads = CountEntries("/proc/self/task");
    const size_t descriptors = CountEntries("/proc/self/fd");
    const auto countWindows = [this] {
        return host.connection
            .Ask(xcb_query_tree_reply, xcb_query_tree(host.connection, host.connection.GetRoot()))
            ->children_len;
    };
    const int windows = countWindows();
    for (int round = 0; round < 3; ++round) {
        {
            Editor editor;
            for (int i = 0; i < 30; ++i) {
                editor.Open(host);
                editor.Close();
            }
        }
        ZRunLibraryEnd();
        EXPECT_EQ(CountEntries("/proc/self/fd"), descriptors);
        EXPECT_FALSE(ZWindows::Get());
    }
    EXPECT_TRUE(Becomes([&] { return CountEntries("/proc/self/task") <= threads; }));
    EXPECT_TRUE(Becomes([&] { return countWindows() == windows; }));
}

TEST_P(Window, MenuEndsWithAPressOutside) {
    Editor editor;
    editor.Open(host);
    OpenOnRightClick(editor, [](TestControl& menu) { menu.isMenu = menu.isPopup = true; });
    for (const char* place : {"mousemove 120 130", "mousemove 450 350", "mousemove 900 600"}) {
        screen.Do("mousemove 120 130 click 3");
        editor.TakeNotes("opens");
        EXPECT_TRUE(host.ShowsScreenPixel(650, 340, 0xC81E1E));
        screen.Do(place + std::string(" click 1"));
        const Notes notes = editor.TakeNotes("result 2");
        EXPECT_EQ(std::ranges::count(notes, "result 2"), 1) << place;
        // The press that ends the menu does nothing else.
        EXPECT_EQ(std::ranges::count(notes, "left down 20,30 +1"), 0) << place;
        editor.AwaitMouseInput();
    }
}

TEST_P(Window, TakesTheHostsSizeButNoLateNews) {
    Editor editor;
    editor.Open(host);
    const xcb_window_t window = host.GetChildren().at(0);
    const auto resize = [&](uint32_t width, uint32_t height) {
        const uint32_t values[] = {width, height};
        xcb_configure_window(host.connection, window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                             values);
        host.connection.Synchronize();
    };
    resize(350, 250);
    EXPECT_EQ(editor.TakeNotes("size 350x250"), Notes{"size 350x250"});
    // The events of both of the host's sizes are still unread when the editor chooses its own.
    editor.Run([&] {
        resize(360, 260);
        resize(370, 270);
        TestControl::GetSystem().SetWindowSize(*editor.control, {200, 100});
        TestControl::GetSystem().GetWindowBounds(*editor.control);  // waits until the server has set the size
    });
    resize(210, 110);
    EXPECT_EQ(editor.TakeNotes("size 210x110"), (Notes{"size 200x100", "size 210x110"}));
}

TEST_P(Window, FillsTheScreenAndReturns) {
    Editor editor;
    std::unique_ptr<TestControl> window;
    const auto expectToReach = [&](const ZRect& bounds) {
        ZRect now;
        editor.Becomes([&] {
            TestScreen::AwaitManager(TestControl::GetSystem().GetDisplay().connection);
            now = TestControl::GetSystem().GetWindowBounds(*window);
            return now == bounds;
        });
        EXPECT_EQ(now, bounds);
    };
    const ZRect place{50, 60, 249, 159};
    editor.Run([&] {
        window = std::make_unique<TestControl>(ZVector2DT<int>{200, 100}, ZColor(), true);
        TestControl::GetSystem().SetWindowRect(*window, place);
        window->ShowWindow();
    });
    expectToReach(place);
    editor.Run([&] { TestControl::GetSystem().Maximize(*window); });
    expectToReach({0, 0, 999, 699});
    editor.Run([&] { TestControl::GetSystem().Restore(*window); });
    expectToReach(place);
    editor.Run([&] { window.reset(); });
}

TEST_P(Window, ReceivesFiles) {
    Editor editor;
    editor.Open(host);
    EXPECT_TRUE(host.ShowsPixel(20, 20, editorColor));
    screen.Do("mousemove 120 130");
    host.DropFiles(host.GetChildren().at(0),
                   "# two files\r\nfile:///tmp/a%20b.wav\r\nfile://localhost/tmp/%C3%A9/\r\nhttp://x/y\r\n");
    EXPECT_EQ(editor.TakeNotes("files /tmp/a b.wav|/tmp/é"), Notes{"files /tmp/a b.wav|/tmp/é"});
    EXPECT_TRUE(host.ReceivesMessage(ZAtom::DropFinished));
}

// Runs the body to its end on the GUI thread, even if it runs modal loops.
void RunToEnd(const std::function<void(ZWindowSystem&)>& body) {
    const TestScreen screen;
    ASSERT_TRUE(ZGUIThread::Start());
    std::promise<void> done;
    ZGUIThread::Run(nullptr, [&] {
        body(TestControl::GetSystem());
        done.set_value();
    });
    done.get_future().wait();
    ZRunLibraryEnd();
}

TEST(MessageLoop, IsBounded) {
    RunToEnd([](ZWindowSystem& system) {
        system.ProcessMessages();
        for (int i = 0; i < 20; ++i) system.Wake();
        EXPECT_EQ(system.ProcessMessages(), 11);
        EXPECT_EQ(system.ProcessMessages(), 9);
        for (int i = 0; i < 2000; ++i) system.GetDisplay().queue.Post({nullptr, ZMessage::ShowWindow});
        EXPECT_EQ(system.ProcessMessages(), 1024);
        EXPECT_EQ(system.ProcessMessages(), 976);
    });
}

TEST(MessageLoop, DeliversEventsOfOtherThreadsInOrder) {
    struct Target : ZEventTarget {
        void OnEvent(ZOnItemParams<int>& params) {
            EXPECT_TRUE(ZGUIThread::IsCurrent());
            items.push_back(params.item);
            if (params.item == 3) done.set_value();
        }
        std::vector<int> items;
        std::promise<void> done;
    } target;
    const TestScreen screen;
    ASSERT_TRUE(ZGUIThread::Start());
    ZEvent<ZOnItemParams<int>> event;
    event.AddHandler(&target, &Target::OnEvent);
    for (int item = 1; item <= 3; ++item) {
        event.Post(*ZWindows::Get(), {nullptr, nullptr, item});
        ZWindows::Get()->SignalPending();
    }
    EXPECT_EQ(target.done.get_future().wait_for(Patience), std::future_status::ready);
    ZRunLibraryEnd();
    EXPECT_EQ(target.items, (std::vector{1, 2, 3}));
}

TEST(MessageLoop, EndsOnlyTheDialogThatWasMeant) {
    RunToEnd([](ZWindowSystem& system) {
        TestControl dialog({100, 80});
        struct Answer : ZEventTarget {
            void OnEvent(ZOnItemParams<int>& params) {
                TestControl::GetSystem().EndModal(*dialog, params.item);
            }
            TestControl* dialog = nullptr;
        } answer;
        answer.dialog = &dialog;
        ZEvent<ZOnItemParams<int>> event;
        event.AddHandler(&answer, &Answer::OnEvent);
        for (int result = 1; result <= 4; ++result) {
            event.Post(*ZWindows::Get(), {nullptr, nullptr, result});
            ZWindows::Get()->SignalPending();
            dialog.modalResult = 0;
            system.RunModalLoop(dialog);
            EXPECT_EQ(dialog.modalResult, result);
        }
    });
}

TEST(MessageLoop, GoesOnAfterAHandlerHasThrown) {
    struct Target : ZEventTarget {
        void OnEvent(ZOnItemParams<int>& params) {
            if (params.item < 5) throw ZException("failed");
            done.set_value();
        }
        std::promise<void> done;
    } target;
    const TestScreen screen;
    ASSERT_TRUE(ZGUIThread::Start());
    ZEvent<ZOnItemParams<int>> event;
    event.AddHandler(&target, &Target::OnEvent);
    for (int item = 1; item <= 5; ++item) event.Post(*ZWindows::Get(), {nullptr, nullptr, item});
    ZWindows::Get()->SignalPending();
    EXPECT_EQ(target.done.get_future().wait_for(Patience), std::future_status::ready);
    ZRunLibraryEnd();
}

TEST(WindowSystem, SetsTheCursorOfAControlInAWindow) {
    struct Child : TestControl {
        explicit Child(TestControl& parent) : TestControl({10, 10}), window(parent) {
            GetSystem().DestroyNativeWindow(*this);
        }
        ZWindowControl& GetWindow() override {
            ++questions;
            return window;
        }
        TestControl& window;
        int questions = 0;
    };
    RunToEnd([](ZWindowSystem& system) {
        TestControl window({100, 80});
        Child child(window);
        ZCursor cursor(ZBitmap(8, 8), {0, 0}, 128);
        system.SetMouseCursor(child, cursor);
        EXPECT_GT(child.questions, 0);
    });
}

// So large that reading it as 32-bit pixels would reach beyond the memory of the process.
TEST(WindowSystem, MakesACursorOfAnIndexedPicture) {
    RunToEnd([](ZWindowSystem& system) {
        ZBitmap picture;
        picture.SetSizeIndexed(1024, 1024, {});
        ZDisplay& display = system.GetDisplay();
        ZCursor cursor(picture, {0, 0}, 128);
        cursor.GetNative(display);
        EXPECT_TRUE(display.connection.Exists(display.connection.GetRoot()));
    });
}

TEST(WindowSystem, ForgetsAResizeThatHasThrown) {
    struct Failing : TestControl {
        using TestControl::TestControl;
        void ResizeTo(int, int) override {
            Note(GetSystem().IsResizedFromOutside(*this) ? "from outside" : "from inside");
            throw ZException("failed");
        }
    };
    const TestScreen screen;
    const HostWindow host;
    ASSERT_TRUE(ZGUIThread::Start());
    std::unique_ptr<Failing> window;
    ZGUIThread::Run(nullptr, [&] {
        window = std::make_unique<Failing>(ZVector2DT<int>{100, 80});
        TestControl::GetSystem().SetHostParent(*window, host.id);
        window->ShowWindow();
    });
    const uint32_t width = 150;
    xcb_configure_window(host.connection, host.GetChildren().at(0), XCB_CONFIG_WINDOW_WIDTH, &width);
    host.connection.Synchronize();
    EXPECT_EQ(window->TakeNotes("from outside"), Notes{"from outside"});
    ZGUIThread::Run(nullptr, [&] {
        EXPECT_FALSE(TestControl::GetSystem().IsResizedFromOutside(*window));
        window.reset();
    });
    ZRunLibraryEnd();
}

TEST(ControlInvalidator, InvalidatesOnceForManyRequestsOfAnotherThread) {
    struct Counting : TestControl {
        using TestControl::TestControl;
        void Invalidate() override { ++count; }
        int count = 0;
    };
    RunToEnd([](ZWindowSystem& system) {
        Counting control({100, 80});
        ZControlInvalidator invalidator(&control);
        for (const int round : {1, 2}) {
            std::jthread([&] {
                for (int i = 0; i < 1000; ++i) invalidator.InvalidateAll();
            }).join();
            EXPECT_TRUE(Becomes([&] {
                system.ProcessMessages();
                return control.count >= round;
            }));
            EXPECT_EQ(control.count, round);
        }
    });
}

TEST(GUIThread, ThrowsWhereTheCallerWaits) {
    const TestScreen screen;
    ASSERT_TRUE(ZGUIThread::Start());
    EXPECT_THROW(ZGUIThread::Run(nullptr, [] { throw ZException("failed"); }), ZException);
    EXPECT_EQ(ZGUIThread::Call(nullptr, 1, [] { return 2; }), 2);
    ZRunLibraryEnd();
}

TEST(GUIThread, StartsOnlyAfterWhatRunsWithoutIt) {
    const TestScreen screen;
    std::future<bool> start;
    ZGUIThread::Run(nullptr, [&] {
        start = std::async(std::launch::async, ZGUIThread::Start);
        EXPECT_EQ(start.wait_for(std::chrono::milliseconds(300)), std::future_status::timeout);
    });
    EXPECT_TRUE(start.get());
    ZRunLibraryEnd();
}

TEST(GUIThread, NeedsADisplay) {
    unsetenv("DISPLAY");
    EXPECT_FALSE(ZGUIThread::Start());
    EXPECT_FALSE(ZWindows::Get());
    EXPECT_EQ(ZGUIThread::Call(nullptr, 1, [] { return 2; }), 2);
}

}  // namespace
