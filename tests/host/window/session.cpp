#include "tests/host/window/session.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "host/test_signal.h"

Session::Session(const std::string& product, ZPluginFormat format)
    : plugin(ZLoadPlugin(GetInstalledPath(product, format), format)) {}

void Session::Play(const std::string& signal, const std::function<void()>& betweenBlocks) {
    const ZPlaySettings settings;
    play.emplace(*plugin, ZMakeTestSignal(signal, settings.sampleRate, 1), settings,
                 [betweenBlocks, isSound = true](std::span<const float> samples) mutable {
                     if (isSound) {
                         isSound = std::ranges::all_of(samples, [](float x) { return std::isfinite(x); });
                         EXPECT_TRUE(isSound) << "A sample is no number.";
                     }
                     if (betweenBlocks) betweenBlocks();
                 });
}

void Session::Open() {
    window.emplace(*plugin);
    editor = HostWindow::GetChildren(connection, window->GetId()).at(0);
    Settle();
}

void Session::BringToFront() {
    const uint32_t above = XCB_STACK_MODE_ABOVE;
    xcb_configure_window(connection, window->GetId(), XCB_CONFIG_WINDOW_STACK_MODE, &above);
    Settle();
}

void Session::Resize(Point size) {
    const uint32_t values[] = {static_cast<uint32_t>(size.x), static_cast<uint32_t>(size.y)};
    xcb_configure_window(connection, window->GetId(), XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    Settle();
}

void Session::WaitUntil(const std::string& what, const std::function<bool()>& condition) {
    const bool hasHappened = Becomes([&] {
        if (window) window->Serve();
        return condition();
    });
    if (hasHappened) return;
    // Reported before the exception: an editor that hangs may not close either.
    ADD_FAILURE() << "Waited in vain until " << what << ".";
    throw std::runtime_error("The test cannot go on.");
}

// The library paints only when no input waits. So when it has painted over a spot, it has dealt with all
// earlier input. The first picture may have been under way already.
void Session::Settle() {
    xcb_window_t front = GetFrontWindow();
    for (int pictures = 0; pictures < 2;) {
        const xcb_window_t next = Repaint(front);
        pictures = std::exchange(front, next) == next ? pictures + 1 : 0;
    }
}

// Waits until the window has painted, or another one is in front. Answers the front window.
xcb_window_t Session::Repaint(xcb_window_t target) {
    constexpr uint32_t stain = 0xFE01FD;
    constexpr xcb_rectangle_t spot{20, 2, 1, 1};
    const xcb_gcontext_t pen = xcb_generate_id(connection);
    xcb_create_gc(connection, pen, connection.GetRoot(), XCB_GC_FOREGROUND, &stain);
    xcb_poly_fill_rectangle(connection, target, pen, 1, &spot);
    xcb_free_gc(connection, pen);
    xcb_clear_area(connection, true, target, spot.x, spot.y, spot.width, spot.height);

    xcb_window_t front = target;
    WaitUntil("the window paints", [&] {
        const bool isPainted = GetPixels(target, spot) != std::vector{stain};
        front = GetFrontWindow();
        return isPainted || front != target;
    });
    return front;
}

void Session::Inject(uint8_t type, uint8_t detail, Point point) const {
    TestScreen::Inject(connection, type, detail, point);
}

void Session::MoveTo(Point point) {
    Inject(XCB_MOTION_NOTIFY, 0, point);
    Settle();
}

void Session::SetButton(Button button, bool isDown) {
    Inject(isDown ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, button);
    Settle();
}

void Session::SetModifier(KeySymbol key, bool isDown) {
    Inject(isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, FindKeycode(key));
}

// A key that stayed down while the editor works would repeat itself.
void Session::Type(KeySymbol key) {
    const uint8_t keycode = FindKeycode(key);
    Inject(XCB_KEY_PRESS, keycode);
    Inject(XCB_KEY_RELEASE, keycode);
    Settle();
}

void Session::Click(Point point) {
    MoveTo(point);
    SetButton(Left, true);
    SetButton(Left, false);
}

uint8_t Session::FindKeycode(KeySymbol key) const {
    const xcb_setup_t& setup = *xcb_get_setup(connection);
    const auto mapping = connection.Ask(
        xcb_get_keyboard_mapping_reply,
        xcb_get_keyboard_mapping(connection, setup.min_keycode, setup.max_keycode - setup.min_keycode + 1));
    const std::span symbols(xcb_get_keyboard_mapping_keysyms(mapping.get()), mapping->length);
    const auto found = std::ranges::find(symbols, key);
    if (found == symbols.end()) throw std::runtime_error("The keyboard has no key " + std::to_string(key));
    return static_cast<uint8_t>(setup.min_keycode + (found - symbols.begin()) / mapping->keysyms_per_keycode);
}

xcb_window_t Session::GetFrontWindow() const {
    const xcb_window_t other = FindOtherWindow();
    return other ? other : editor;
}

// The library's windows have a class, the hosts' have none.
xcb_window_t Session::FindOtherWindow() const {
    const auto windows = HostWindow::GetChildren(connection, connection.GetRoot());
    for (const xcb_window_t other : std::views::reverse(windows)) {
        if (window && other == window->GetId()) continue;
        if (connection.IsViewable(other) && connection.GetProperty(other, XCB_ATOM_WM_CLASS).type)
            return other;
    }
    return XCB_NONE;
}

std::string Session::GetTitle(xcb_window_t other) const {
    const auto title = connection.GetProperty(other, XCB_ATOM_WM_NAME).data;
    return {title.begin(), title.end()};
}

Session::Point Session::GetSize() const {
    const auto geometry = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, editor));
    return {geometry->width, geometry->height};
}

std::vector<uint32_t> Session::Photograph() const {
    const Point size = GetSize();
    return GetPixels(editor, {0, 0, static_cast<uint16_t>(size.x), static_cast<uint16_t>(size.y)});
}

// Empty when the window has gone.
std::vector<uint32_t> Session::GetPixels(xcb_window_t target, const xcb_rectangle_t& area) const {
    const auto image =
        connection.Ask(xcb_get_image_reply, xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, target,
                                                          area.x, area.y, area.width, area.height, 0xFFFFFF));
    if (!image) return {};
    const auto* const pixels = reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get()));
    return {pixels, pixels + area.width * area.height};
}
