#include "tests/support/gui_fixture.h"

#include <filesystem>
#include <future>

#include "gui/controls/widgets/caption_button.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/captions/caption_panel.h"
#include "gui/style/textured_style.h"
#include "gui/window/windows.h"
#include "skin/packs.h"
#include "tests/support/screen.h"

namespace {

constexpr uint8_t buttonBits[] = {ZModifier::LeftButton, ZModifier::RightButton, ZModifier::MiddleButton};

ZWindowSystem& GetSystem() {
    return ZWindows::Get()->GetSystem();
}

// Returns when all events that follow from what was done so far have been dealt with.
void Settle() {
    for (int round = 0; round < 3; ++round) {
        TestScreen::AwaitManager(GetSystem().GetDisplay().connection);
        GetSystem().ProcessMessages();
    }
}

// A window manager takes its time to show a new window, and input would go to what lies under it.
void AwaitActiveWindow() {
    EXPECT_TRUE(WindowTest::Becomes([] {
        const ZDisplay& display = GetSystem().GetDisplay();
        const ZSystemWindow* const active = display.focus.Get();
        return !active || !active->IsVisible() || display.connection.IsViewable(active->GetId());
    }));
    Settle();
}

}  // namespace

ZButton& GetCaptionButton(ZControl& captioned, const ZString& id) {
    const auto& buttons = captioned.captionButtonList;
    const auto found = std::ranges::find(buttons, id, &ZCaptionButton::id);
    ZButton* const button = found == buttons.end() ? nullptr : ZCaptionPanel::FindButton(**found);
    if (!button) throw std::runtime_error("No caption button " + id.ToStdString());
    return *button;
}

ZBitmap Photograph(ZControl& control) {
    ZControl& window = *control.window;
    ZBitmap picture;
    if (window.hasSystemWindow && window.IsSystemWindowVisible()) {
        GetSystem().CopyWindowImage(window, picture);
        return picture;
    }
    picture.SetSize(window.GetWidth(), window.GetHeight());
    ZDrawerToZBitmap drawer(picture);
    window.MarkAllDirty();
    window.PreparePaint();
    window.PaintTree(drawer);
    picture.SetAlpha(255);
    return picture;
}

void KeepPicture(const ZBitmap& picture, const std::string& name) {
    const char* const folder = getenv("Z_PICTURES");
    if (!folder) return;
    std::filesystem::create_directories(folder);
    picture.SavePNGFile(ZString::FromUTF8(folder + ("/" + name) + ".png"));
}

bool Hand::Send(ZControl& control, ZSystemEvent event) {
    event.x = position.x;
    event.y = position.y;
    event.modifiers = modifiers | buttons;
    const bool isUsed = control.window->AcceptsInput() && control.window->DispatchEvent(event);
    ZControl::GetEventProcessor().ExecutePending();
    return isUsed;
}

bool Hand::SendMouse(Spot spot, int type, int wheelDelta) {
    position = {spot.control.originX + spot.local.x, spot.control.originY + spot.local.y};
    return Send(spot.control, {.type = static_cast<ZSystemEvent::Type>(type), .wheelDelta = wheelDelta});
}

bool Hand::Move(Spot spot) {
    return SendMouse(spot, ZSystemEvent::MouseMove);
}

bool Hand::Press(Spot spot, Button button) {
    buttons |= buttonBits[button];
    return SendMouse(spot, ZSystemEvent::LeftDown + int{button});
}

bool Hand::Release(Spot spot, Button button) {
    buttons &= ~buttonBits[button];
    return SendMouse(spot, ZSystemEvent::LeftUp + int{button});
}

bool Hand::Wheel(Spot spot, int notches) {
    return SendMouse(spot, ZSystemEvent::MouseWheel, 120 * notches);
}

void Hand::Click(Spot spot, Button button) {
    const ZControlPointer alive(&spot.control);
    Move(spot);
    Press(spot, button);
    if (alive) Release(spot, button);
    buttons &= ~buttonBits[button];
}

void Hand::DoubleClick(Spot spot, Button button) {
    const ZControlPointer alive(&spot.control);
    Click(spot, button);
    buttons |= buttonBits[button];
    if (alive && !SendMouse(spot, ZSystemEvent::LeftDoubleClick + int{button}) && alive) Press(spot, button);
    ++spot.local.x;
    if (alive) Move(spot);
    if (alive) Release(spot, button);
    buttons &= ~buttonBits[button];
}

void Hand::Drag(Spot from, Spot to, Button button) {
    Move(from);
    Press(from, button);
    Move(to);
    Release(to, button);
}

bool Hand::KeyDown(ZControl& control, uint32_t key) {
    return Send(control, {.type = ZSystemEvent::KeyDown, .keyCode = key});
}

bool Hand::KeyUp(ZControl& control, uint32_t key) {
    return Send(control, {.type = ZSystemEvent::KeyUp, .keyCode = key});
}

bool Hand::Key(ZControl& control, uint32_t key, uint8_t withModifiers) {
    const ZControlPointer window = control.window;
    const uint8_t before = std::exchange(modifiers, modifiers | withModifiers);
    const bool isUsed = KeyDown(*window, key);
    if (window) KeyUp(*window, key);
    modifiers = before;
    return isUsed;
}

void Hand::Type(ZControl& control, const ZString& text) {
    for (int i = 0; i < text.Length(); ++i)
        Send(control, {.type = ZSystemEvent::Character, .character = text[i]});
}

void ControlTest::SetUp() {
    class Context : public ZGUIContext {
    public:
        explicit Context(ControlTest& owner) : test(owner) {}
        void RunModalLoop(ZWindowControl& window) override {
            const ZControlPointer dialog = &static_cast<ZControl&>(window);
            ExecutePending();
            test.AnswerDialog(*dialog);
            ExecutePending();
            EXPECT_TRUE(!dialog || dialog->modalResult != 0 || !dialog->visible) << "A dialog is still open";
        }

    private:
        ControlTest& test;
    };
    Furnish(std::make_unique<Context>(*this));
}

void ControlTest::Furnish(std::unique_ptr<ZGUIContext> newContext) {
    context = std::move(newContext);
    const std::array<ZColor, 4> colors{ZColor{0x7A, 0x87, 0x50, 0x7C},
                                       {0x0A, 0x09, 0xE8, 0xFF},
                                       {0xED, 0xA5, 0x0B, 0xDC},
                                       {0x12, 0x77, 0xE3, 0xA6}};
    context->defaultStyle = ZCreateTexturedStyle(zstyle(), colors);
    std::string folder = std::filesystem::temp_directory_path() / "states-XXXXXX";
    context->stateFolder = ZString::FromUTF8(mkdtemp(folder.data()));
}

void ControlTest::TearDown() {
    EXPECT_TRUE(answers.empty()) << "A dialog did not open";
    answers.clear();
}

void ControlTest::AnswerDialog(ZControl& dialog) {
    if (answers.empty()) {
        ADD_FAILURE() << "Unexpected dialog \"" << dialog.GetId().ToStdString() << "\", "
                      << dialog.caption.ToStdString();
        return dialog.Close();
    }
    const Answer answer = std::move(answers.front());
    answers.pop_front();
    // The hand that has opened the dialog may still hold a button or a key.
    const Hand outside = std::exchange(hand, {});
    answer(dialog);
    hand = outside;
}

// Calls the answer inside the real modal loop, and ends a dialog that the answer has left open.
class WindowTest::Windows : public ZWindows {
public:
    Windows(ZHostCalls& calls, WindowTest& owner) : ZWindows(calls), test(owner) {}

    void RunModalLoop(ZWindowControl& window) override {
        struct Watch : ZWindow {
            using ZWindow::ZWindow;
            void OnTimer() override { std::exchange(step, GiveUp)(*this); }
            static void GiveUp(Watch& watch) {
                ADD_FAILURE() << "A dialog is still open";
                watch.dialog->Close();
            }
            void (*step)(Watch&) = nullptr;
            ZControlPointer<> dialog;
            WindowTest* test = nullptr;
        } watch(nullptr, "", "");
        watch.dialog = &static_cast<ZControl&>(window);
        watch.test = &test;
        watch.step = [](Watch& self) {
            self.KillTimer();
            Settle();
            // The loop would swallow the exception.
            EXPECT_NO_THROW(self.test->AnswerDialog(*self.dialog));
            self.SetTimer(std::chrono::milliseconds(Patience).count());
        };
        watch.SetTimer(1);
        ZWindows::RunModalLoop(window);
    }

private:
    WindowTest& test;
};

WindowTest::WindowTest() = default;

WindowTest::~WindowTest() {
    context.reset();
}

void WindowTest::SetUp() {
    screen = std::make_unique<TestScreen>(HasWindowManager());
    calls = std::make_unique<ZHostCalls>([] { GetSystem().GetDisplay().queue.Wake(); });
    Furnish(std::make_unique<Windows>(*calls, *this));
}

bool WindowTest::Becomes(const std::function<bool()>& condition) {
    return ::Becomes([&] {
        Settle();
        return condition();
    });
}

void WindowTest::Inject(const std::string& commands) {
    AwaitActiveWindow();
    EXPECT_TRUE(Becomes([] { return ZWindows::Get()->IsMouseInputAllowed(); }));
    const auto done = std::async(std::launch::async, TestScreen::Do, commands);
    Becomes([&] { return done.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    Settle();
}

void WindowTest::Inject(Spot spot, const std::string& commands) {
    AwaitActiveWindow();
    const ZControl::Point point = spot.control.ToScreen(spot.local);
    Inject("mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) + " " + commands);
}

ZBitmap WindowTest::PhotographScreen() {
    Settle();
    return TestScreen::Photograph(GetSystem().GetDisplay().connection);
}
