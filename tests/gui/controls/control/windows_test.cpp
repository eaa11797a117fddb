#include "gui/window/windows.h"

#include <xcb/randr.h>
#include <xcb/xcbext.h>

#include "gui/controls/layouts/layouts.h"
#include "tests/gui/controls/control/probe.h"
#include "tests/support/empty_home.h"
#include "tests/support/screen.h"

namespace {

struct Box : ZWindow {
    explicit Box(ZControl* ownerControl = nullptr, const ZString& windowId = "")
        : ZWindow(ownerControl, windowId, "Box"),
          probe(AddLayout<ZLayoutVertical>().Add<Probe>("probe", ZRect{})) {
        probe.minimalClientWidth = 200;
        probe.minimalClientHeight = 100;
    }
    ZRect GetPlace() const { return ZRect::At(ToScreen({}), GetSize()); }

    Probe& probe;
};

class WindowsTest : public DesktopTest {
protected:
    static void Open(Box& box) {
        box.ShowWindow();
        ASSERT_TRUE(Becomes([&] { return IsSeen(box.probe); }));
    }
    static bool IsSeen(Probe& probe) {
        const ZControl::Point point = probe.ToScreen({probe.width - 1, probe.height - 1});
        return PhotographScreen().Row(point.y)[point.x] == probe.color;
    }
    static void DragBy(Spot spot, int x, int y) {
        Inject(spot, "mousedown 1");
        ASSERT_TRUE(Becomes([&] { return spot.control.pressed; }));
        Inject("mousemove_relative " + std::to_string(x) + " " + std::to_string(y));
        Inject("mouseup 1");
    }
};
INSTANTIATE_TEST_SUITE_P(, WindowsTest, testing::Bool());

TEST_P(WindowsTest, AWindowIsMovedByItsCaptionAndResizedByItsBorders) {
    Box box;
    Open(box);
    const ZRect start = box.GetPlace();
    const auto reaches = [&](const ZRect& place) { return Becomes([&] { return box.GetPlace() == place; }); };
    DragBy({box, 40, 14}, -100, -50);
    const ZRect moved = start.Moved(-100, -50);
    ASSERT_TRUE(reaches(moved));

    DragBy({box, box.width - 1, box.height - 1}, 61, 31);
    ASSERT_TRUE(reaches({moved.left, moved.top, moved.right + 60, moved.bottom + 30}));
    EXPECT_TRUE(Becomes([&] { return IsSeen(box.probe); }));

    // Dragging the left edge past the minimal width leaves the right edge in its place.
    DragBy({box, 1, 80}, 150, 0);
    EXPECT_TRUE(reaches({moved.left + 60, moved.top, moved.right + 60, moved.bottom + 30}));
}

TEST_P(WindowsTest, ALostCaptureEndsAMove) {
    Box box;
    Open(box);
    const ZRect start = box.GetPlace();
    Inject({box, 40, 14}, "mousedown 1");
    ASSERT_TRUE(Becomes([&] { return box.pressed; }));
    box.ActivateWindow();
    Inject("mousemove_relative 30 5 mouseup 1");
    EXPECT_EQ(box.GetPlace(), start);
}

TEST_P(WindowsTest, MaximizedAndCollapsedWindowsComeBack) {
    Box box;
    Open(box);
    const ZRect start = box.GetPlace();
    const auto becomes = [&](const ZRect& place) {
        return Becomes([&] { return ZWindows::Get()->GetSystem().GetWindowBounds(box) == place; });
    };
    box.Maximize();
    EXPECT_TRUE(becomes(box.GetWindowWorkArea()));
    EXPECT_EQ(box.HitTestBorders(0, 100), 0);
    box.Restore();
    EXPECT_TRUE(becomes(start));
    box.SetCollapsed(true);
    EXPECT_LT(box.GetHeight(), 50);
    EXPECT_TRUE(becomes(ZRect::At({start.left, start.top}, box.GetSize())));
    box.SetCollapsed(false);
    EXPECT_TRUE(becomes(start));
    EXPECT_TRUE(Becomes([&] { return IsSeen(box.probe); }));
}

TEST_P(WindowsTest, OneThatWasClosedMaximizedIsRestoredToTheMiddle) {
    {
        Box box(nullptr, "box");
        Open(box);
        box.Maximize();
        box.HideWindow();
    }
    Box box(nullptr, "box");
    Open(box);
    ASSERT_TRUE(box.IsMaximized());
    box.Restore();
    const ZRect area = box.GetWindowWorkArea();
    EXPECT_TRUE(Becomes([&] {
        const ZRect place = ZWindows::Get()->GetSystem().GetWindowBounds(box);
        return place.Width() < area.Width() / 2 &&
               std::abs(place.left + place.right - area.left - area.right) <= 2 &&
               std::abs(place.top + place.bottom - area.top - area.bottom) <= 2;
    }));
}

TEST_P(WindowsTest, ADialogBlocksItsOwnerAndAnswersItsFirstResult) {
    Box box;
    Open(box);
    box.MoveWindowTo({0, 0});
    Box dialog(&box);
    dialog.closeOnDeactivate = false;
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return dialog.active; }));
        Inject(box.probe, "click 1");
        EXPECT_EQ(box.probe.Count(ZSystemEvent::LeftDown), 0);
        dialog.EndModal(7);
        dialog.EndModal(8);
    });
    EXPECT_EQ(dialog.ShowModal(), 7);

    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return dialog.active; }));
        Inject("key Escape");
    });
    EXPECT_EQ(dialog.ShowModal(), 2);
    Inject(box.probe, "click 1");
    EXPECT_EQ(box.probe.Count(ZSystemEvent::LeftDown), 1);
}

TEST_P(WindowsTest, ADialogEndsWhenAnotherProgramIsActivatedAndLeavesItTheKeyboard) {
    Box box;
    Open(box);
    Box dialog(&box);
    const HostWindow other({0, 0, 99, 99});
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return dialog.active; }));
        // A window that has just appeared takes the focus back a few times.
        EXPECT_TRUE(Becomes([&] {
            if (ZWindows::Get()->GetSystem().GetDisplay().connection.GetFocus() != other.id)
                xcb_set_input_focus(other.connection, XCB_INPUT_FOCUS_PARENT, other.id, XCB_CURRENT_TIME);
            other.connection.Synchronize();
            return !dialog.active;
        }));
    });
    EXPECT_EQ(dialog.ShowModal(), 2);
    EXPECT_FALSE(box.active);
}

TEST_P(WindowsTest, ItsDialogsLeaveTogetherWhenTheUserTurnsToAnotherEditor) {
    const HostWindow hosts[] = {HostWindow({0, 0, 299, 199}), HostWindow({0, 400, 299, 599})};
    Box first, second;
    for (const auto& [box, host] : {std::pair(&first, &hosts[0]), std::pair(&second, &hosts[1])}) {
        box->moveToScreenCenter = false;
        ASSERT_TRUE(box->SetSystemParent(host->id));
        box->ShowWindow();
    }
    Box outer(&first), inner(&outer);
    WhenDialogOpens([&](ZControl&) { EXPECT_EQ(inner.ShowModal(), 2); });
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return inner.active; }));
        Inject(second.probe, "click 1");
        EXPECT_TRUE(Becomes([&] { return inner.modalResult != 0; }));
    });
    outer.ShowModal();
    EXPECT_TRUE(second.active);
    EXPECT_FALSE(first.active);
}

// Dialogs of two editors may cover each other.
TEST_P(WindowsTest, ADialogThatHasToWaitForAnotherFetchesIt) {
    Box first, second;
    first.closeOnDeactivate = second.closeOnDeactivate = false;
    WhenDialogOpens([&](ZControl&) { EXPECT_EQ(second.ShowModal(), 8); });
    WhenDialogOpens([&](ZControl&) {
        first.ActivateWindow();
        EXPECT_TRUE(Becomes([&] { return first.active; }));
        first.EndModal(7);
        EXPECT_TRUE(Becomes([&] { return second.active; }));
        first.ActivateWindow();
        EXPECT_TRUE(Becomes([&] { return first.active; }));
        first.EndModal(7);
        EXPECT_TRUE(Becomes([&] { return second.active; }));
        second.EndModal(8);
    });
    EXPECT_EQ(first.ShowModal(), 7);
}

// The user could not end a dialog that is out of sight.
TEST_P(WindowsTest, ADialogThatHasToWaitForOneOutOfSightCancelsIt) {
    Box first, second;
    first.closeOnDeactivate = second.closeOnDeactivate = false;
    WhenDialogOpens([&](ZControl&) { EXPECT_EQ(second.ShowModal(), 2); });
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return second.active; }));
        const ZConnection manager;
        xcb_unmap_window(manager, ZWindows::Get()->GetSystem().GetNativeHandle(second));
        manager.Synchronize();
        first.EndModal(7);
    });
    EXPECT_EQ(first.ShowModal(), 7);
}

// A dialog ends by itself when, for instance, the host loads a state.
TEST_P(WindowsTest, ADialogThatEndsByItselfTakesTheKeyboardFromNobody) {
    Box first, second;
    first.closeOnDeactivate = second.closeOnDeactivate = false;
    const HostWindow other({0, 0, 99, 99});
    const auto getFocus = [] { return ZWindows::Get()->GetSystem().GetDisplay().connection.GetFocus(); };
    WhenDialogOpens([&](ZControl&) { second.ShowModal(); });
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return second.active; }));
        EXPECT_TRUE(Becomes([&] {
            if (getFocus() != other.id)
                xcb_set_input_focus(other.connection, XCB_INPUT_FOCUS_PARENT, other.id, XCB_CURRENT_TIME);
            other.connection.Synchronize();
            return !second.active;
        }));
        first.Close();
        ZControl::ProcessMessages();
        EXPECT_EQ(getFocus(), other.id);
        second.EndModal(8);
    });
    first.ShowModal();
}

// Tests run with both focus policies of the window manager: focus follows mouse, and click to focus.
class FocusPolicyTest : public DesktopTest {
protected:
    void SetUp() override {
        if (FollowsMouse())
            home.Write("openbox/rc.xml", R"(<openbox_config xmlns="http://openbox.org/3.4/rc">
                <focus><followMouse>yes</followMouse></focus></openbox_config>)");
        DesktopTest::SetUp();
    }
    bool HasWindowManager() const override { return true; }
    static bool FollowsMouse() { return GetParam(); }
    static bool HasFocus(xcb_window_t window) {
        return Becomes(
            [=] { return ZWindows::Get()->GetSystem().GetDisplay().connection.GetFocus() == window; });
    }
    // Waits: a loss of the focus counts only when it lasts, and a user needs time between two clicks.
    static void LetLossesCount() {
        struct Clock : ZWindow {
            Clock() : ZWindow(nullptr, "", "") { SetTimer(300); }
            void OnTimer() override { hasStruck = true; }
            bool hasStruck = false;
        } clock;
        EXPECT_TRUE(Becomes([&] { return clock.hasStruck; }));
    }

private:
    const EmptyHome home;
};
INSTANTIATE_TEST_SUITE_P(, FocusPolicyTest, testing::Bool());

TEST_P(FocusPolicyTest, OnlyAClickElsewhereEndsADialog) {
    const HostWindow other({0, 0, 199, 199});
    Box box;
    box.ShowWindow();
    Box dialog(&box);
    const auto getId = [](Box& window) { return ZWindows::Get()->GetSystem().GetNativeHandle(window); };
    WhenDialogOpens([&](ZControl&) {
        dialog.MoveWindowTo({700, 500});
        Inject(dialog.probe);
        EXPECT_TRUE(HasFocus(getId(dialog)));
        for (const char* place : {"100 100", "500 350"}) {
            Inject("mousemove " + std::string(place));
            if (FollowsMouse()) EXPECT_TRUE(HasFocus(place[0] == '1' ? other.id : getId(dialog)));
            LetLossesCount();
            EXPECT_EQ(dialog.modalResult, 0);
        }
        if (FollowsMouse()) {
            Inject("mousemove 100 100");
            EXPECT_TRUE(HasFocus(other.id));
            return dialog.EndModal(7);
        }
        Inject("mousemove 100 100 mousedown 1");
        EXPECT_TRUE(Becomes([&] { return dialog.modalResult != 0; }));
        Inject("mouseup 1");
    });
    EXPECT_EQ(dialog.ShowModal(), FollowsMouse() ? 7 : 2);
    // The user works in the other window now.
    EXPECT_FALSE(box.active);
    EXPECT_TRUE(HasFocus(other.id));
}

// The window manager knows only the host's window, and gives the focus back to that.
TEST_P(FocusPolicyTest, AnEditorTakesTheKeysBackWithAClick) {
    const HostWindow other({0, 0, 199, 199}), host({300, 100, 799, 499});
    Box box;
    box.moveToScreenCenter = false;
    ASSERT_TRUE(box.SetSystemParent(host.id));
    box.ShowWindow();
    for (const int round : {1, 2}) {
        Inject(box.probe, "click 1 key a");
        EXPECT_TRUE(Becomes([&] { return box.probe.Count(ZSystemEvent::KeyDown) == round; }));
        LetLossesCount();
        Inject("mousemove 100 100 click 1");
        EXPECT_TRUE(HasFocus(other.id));
        LetLossesCount();
    }
}

// Otherwise the keys would go to the host, where they may delete something.
TEST_P(FocusPolicyTest, AnEditorGetsTheKeysWithTheClickThatEndsItsDialog) {
    const HostWindow host({100, 100, 599, 399});
    Box box;
    box.moveToScreenCenter = false;
    ASSERT_TRUE(box.SetSystemParent(host.id));
    box.ShowWindow();
    Box dialog(&box);
    WhenDialogOpens([&](ZControl&) {
        dialog.MoveWindowTo({700, 500});
        EXPECT_TRUE(Becomes([&] { return dialog.active; }));
        LetLossesCount();
        Inject(box.probe);
        // The dialog's own loop receives the click, and ends with it.
        TestScreen::Do("click 1");
    });
    EXPECT_EQ(dialog.ShowModal(), 2);
    LetLossesCount();
    EXPECT_EQ(box.probe.caretsPlaced, 1);
    Inject("key a");
    EXPECT_EQ(box.probe.Count(ZSystemEvent::KeyDown), 1);
}

class ManagedWindowsTest : public WindowTest {
    bool HasWindowManager() const override { return true; }
};

TEST_F(ManagedWindowsTest, ADialogIsMinimizedWithItsOwnerAndGoesOn) {
    ZWindowSystem& system = ZWindows::Get()->GetSystem();
    Box box;
    box.ShowWindow();
    Box dialog(&box);
    WhenDialogOpens([&](ZControl&) {
        Inject(GetControl(dialog, "Minimize"), "click 1");
        EXPECT_TRUE(Becomes([&] { return !dialog.active; }));
        EXPECT_TRUE(Becomes([&] { return system.IsMinimized(dialog) && system.IsMinimized(box); }));
        dialog.Restore();
        EXPECT_TRUE(Becomes([&] { return dialog.active && !system.IsMinimized(dialog); }));
        dialog.EndModal(7);
    });
    EXPECT_EQ(dialog.ShowModal(), 7);
}

TEST_F(ManagedWindowsTest, ADialogGoesOnAfterALookAtTheDesktop) {
    Box box;
    box.ShowWindow();
    Box dialog(&box);
    WhenDialogOpens([&](ZControl&) {
        EXPECT_TRUE(Becomes([&] { return dialog.active; }));
        for (const bool isBack : {false, true}) {
            Inject("key super+d");
            EXPECT_TRUE(Becomes([&] { return dialog.active == isBack; }));
        }
        dialog.EndModal(7);
    });
    EXPECT_EQ(dialog.ShowModal(), 7);
}

// Makes two monitors of the screen's halves. The screen's only output belongs to the first.
void DivideScreen() {
    const ZConnection connection;
    const auto resources = connection.Ask(xcb_randr_get_screen_resources_reply,
                                          xcb_randr_get_screen_resources(connection, connection.GetRoot()));
    struct {
        xcb_randr_set_monitor_request_t head;
        xcb_randr_monitor_info_t monitor;
        xcb_randr_output_t output;
    } request{};
    request.head.window = connection.GetRoot();
    request.monitor.width = 500;
    request.monitor.height = 700;
    request.output = *xcb_randr_get_screen_resources_outputs(resources.get());
    for (const uint16_t outputCount : {1, 0}) {
        request.monitor.nOutput = outputCount;
        request.monitor.name = connection.GetAtom(outputCount ? "left" : "right");
        request.monitor.x = outputCount ? 0 : 500;
        // xcb_randr_set_monitor would also send a piece that it has not initialised.
        iovec pieces[3]{};
        pieces[2] = {&request, offsetof(decltype(request), output) + outputCount * sizeof request.output};
        const xcb_protocol_request_t kind{
            .count = 1, .ext = &xcb_randr_id, .opcode = XCB_RANDR_SET_MONITOR, .isvoid = true};
        xcb_send_request(connection, 0, &pieces[2], &kind);
    }
    connection.Synchronize();
}

TEST_F(WindowTest, ADialogOpensOnTheMonitorOfItsOwner) {
    DivideScreen();
    Box box;
    box.ShowWindow();
    // Answers the x at which a dialog has appeared, and moves it above its owner before it closes.
    const auto open = [&](int ownerX, bool maximizes = false) {
        box.MoveWindowTo({ownerX, 300});
        Box dialog(&box, "dialog");
        dialog.ShowWindow();
        const int x = dialog.GetPlace().left;
        dialog.MoveWindowTo({ownerX, 0});
        if (maximizes) dialog.Maximize();
        dialog.HideWindow();
        return x;
    };
    const int centred = open(600);
    EXPECT_EQ(open(600), 600);
    EXPECT_EQ(open(100), centred - 500);
    EXPECT_EQ(open(100, true), 100);
    EXPECT_EQ(open(600), 500);
}

TEST_F(WindowTest, DialogsEndWithTheirOwner) {
    auto box = std::make_unique<Box>();
    Box inner(box.get());
    WhenDialogOpens([&](ZControl&) { EXPECT_EQ(inner.ShowModal(), 2); });
    WhenDialogOpens([&](ZControl&) { box.reset(); });
    EXPECT_EQ(box->ShowModal(), 0);
    EXPECT_EQ(inner.owner, nullptr);
}

TEST_F(WindowTest, OnlyWhatChangedIsPainted) {
    Box box;
    auto& left = box.probe.Add<Probe>("left", ZRect{0, 0, 19, 19});
    auto& right = box.probe.Add<Probe>("right", ZRect{40, 0, 59, 19});
    box.ShowWindow();
    ASSERT_TRUE(Becomes([&] { return right.paints > 0; }));
    box.probe.paints = left.paints = right.paints = 0;
    left.SetTimer(1);
    EXPECT_TRUE(Becomes([&] { return left.paints >= 3; }));
    EXPECT_EQ(box.probe.paints + right.paints, 0);
}

TEST_F(WindowTest, InAHostsWindowOnlyTheFarBordersResize) {
    const HostWindow host({100, 100, 699, 499});
    Box box;
    box.moveToScreenCenter = false;
    ASSERT_TRUE(box.SetSystemParent(host.id));
    box.ShowWindow();
    EXPECT_EQ(box.HitTestBorders(1, 80), 0);
    const int before = box.width;
    Inject({box, box.width - 1, 80}, "mousedown 1 mousemove_relative 51 0 mouseup 1");
    EXPECT_EQ(box.GetPlace(), ZRect::At({100, 100}, {before + 50, box.height}));
}

}  // namespace
