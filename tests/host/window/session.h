#pragma once

#include <xkbcommon/xkbcommon-keysyms.h>

#include "host/play.h"
#include "host/window/editor_window.h"
#include "tests/host/installed_modules.h"
#include "tests/support/empty_home.h"
#include "tests/support/screen.h"

// A user who has stored nothing yet, at a screen with room for every editor.
class AtTheScreen : public testing::Test {
protected:
    // All tests of a suite share the screen: a server takes longer to start than most of them to run.
    static void SetUpTestSuite() { screen.emplace(false, "1200x1000x24"); }
    static void TearDownTestSuite() { screen.reset(); }

    const EmptyHome home;

private:
    static inline std::optional<TestScreen> screen;
};

// An installed product in a host, and a user at its editor. The test's thread is the host's. Nothing here
// knows the inside of the module: it sees windows and pixels, and sends what a mouse and a keyboard send.
//
//     Session session("ZTremolo", ZPluginFormat::VST3);
//     session.Open();
//     session.Click({200, 45});
class Session {
public:
    using Point = ZVector2DT<int>;
    using KeySymbol = uint32_t;
    enum Button : uint8_t { Left = 1, Middle, Right, WheelUp, WheelDown };

    Session(const std::string& product, ZPluginFormat format);

    // Plays until Stop. Samples that are not finite fail the test. The function runs on the audio thread.
    void Play(const std::string& signal, const std::function<void()>& betweenBlocks = {});
    void Stop() { play.reset(); }

    // In the corner of the screen, in front of all other windows.
    void Open();
    void Close() { window.reset(); }
    void BringToFront();
    // As the user does at the frame of the host's window.
    void Resize(Point size);

    // Serves the host's window meanwhile. Throws when the condition does not come true.
    void WaitUntil(const std::string& what, const std::function<bool()>& condition);
    // Waits until the editor has dealt with all input, and shows the windows that come of it.
    void Settle();

    void SetModifier(KeySymbol key, bool isDown);
    // Each of these ends with Settle. Points are in the editor.
    void MoveTo(Point point);
    void SetButton(Button button, bool isDown);
    void Type(KeySymbol key);
    void Click(Point point);

    Point GetSize() const;
    // The editor's pixels, row by row.
    std::vector<uint32_t> Photograph() const;
    // The frontmost menu or dialog, or none.
    xcb_window_t FindOtherWindow() const;
    std::string GetTitle(xcb_window_t other) const;

    const std::unique_ptr<ZHostedPlugin> plugin;

private:
    xcb_window_t GetFrontWindow() const;
    std::vector<uint32_t> GetPixels(xcb_window_t target, const xcb_rectangle_t& area) const;
    xcb_window_t Repaint(xcb_window_t target);
    void Inject(uint8_t type, uint8_t detail, Point point = {}) const;
    uint8_t FindKeycode(KeySymbol key) const;

    const ZConnection connection;
    std::optional<ZEndlessPlay> play;
    std::optional<ZHostWindow> window;
    xcb_window_t editor = XCB_NONE;
};
