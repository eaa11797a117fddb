#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>

#include "host/window/editor_window.h"
#include "tests/support/screen.h"

namespace {

constexpr uint32_t editorColor = 0x283C5A;
constexpr int gain = 0;

// The editor of the test effect, in a host with one thread for all its windows.
class Editor : public testing::TestWithParam<ZPluginFormat> {
protected:
    std::unique_ptr<ZHostedPlugin> Load(const std::string& path = TEST_MODULE) {
        return ZLoadPlugin(path, GetParam());
    }
    // Serves the host's windows until the condition holds.
    static bool ServeUntil(std::initializer_list<ZHostWindow*> windows,
                           const std::function<bool()>& condition) {
        return Becomes([&] {
            for (ZHostWindow* const window : windows) window->Serve();
            return condition();
        });
    }
    static bool ShowsEditor(ZHostWindow& window, int x, int y) {
        const ZConnection connection;
        return ServeUntil({&window}, [&] { return TestScreen::GetPixel(connection, x, y) == editorColor; });
    }
    static std::vector<uint32_t> GetSize(const ZConnection& connection, xcb_window_t window) {
        const auto geometry = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, window));
        return {geometry->width, geometry->height};
    }

    TestScreen screen;
};

INSTANTIATE_TEST_SUITE_P(, Editor, testing::Values(ZPluginFormat::VST2, ZPluginFormat::VST3),
                         [](const auto& info) {
                             return info.param == ZPluginFormat::VST2 ? "VST2" : "VST3";
                         });

TEST_P(Editor, ChangesParametersByMouse) {
    const auto plugin = Load();
    ZHostWindow window(*plugin);
    ASSERT_TRUE(ShowsEditor(window, 20, 20));
    screen.Do("mousemove 299 50 click 1");
    EXPECT_TRUE(ServeUntil({&window}, [&] { return plugin->GetParameter(gain) == 1; }));
    // The host's own values count again as soon as it has been told of the editor's.
    EXPECT_TRUE(ServeUntil({&window}, [&] {
        plugin->SetParameter(gain, 0.25);
        return plugin->GetParameter(gain) == 0.25;
    }));
}

TEST_P(Editor, GetsRoomInTheHost) {
    const auto plugin = Load();
    ZHostWindow window(*plugin);
    const ZConnection connection;
    EXPECT_EQ(GetSize(connection, window.GetId()), (std::vector<uint32_t>{300, 200}));
    EXPECT_TRUE(plugin->SendKey(0, 'g'));
    EXPECT_TRUE(ServeUntil({&window}, [&] {
        return GetSize(connection, window.GetId()) == std::vector<uint32_t>{350, 250};
    }));
    EXPECT_TRUE(ShowsEditor(window, 340, 240));

    // A size that the host gives to the editor's window is not sent back.
    const xcb_window_t editor = HostWindow::GetChildren(connection, window.GetId()).at(0);
    const uint32_t smaller[] = {200, 150};
    xcb_configure_window(connection, editor, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, smaller);
    connection.Synchronize();
    EXPECT_TRUE(ServeUntil({&window}, [&] { return plugin->GetEditorSize()->width == 200; }));
    for (int i = 0; i < 10; ++i) window.Serve();
    EXPECT_EQ(GetSize(connection, window.GetId()), (std::vector<uint32_t>{350, 250}));
}

TEST_P(Editor, OfAProductIsResizedFromEitherSide) {
    const auto plugin = Load(PRODUCT_MODULE);
    ZHostWindow window(*plugin);
    const ZConnection connection;
    const std::vector<uint32_t> minimal = GetSize(connection, window.GetId());
    const auto resizeHost = [&](std::vector<uint32_t> size, uint32_t expectedWidth) {
        xcb_configure_window(connection, window.GetId(), XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                             size.data());
        connection.Synchronize();
        return ServeUntil({&window}, [&] { return plugin->GetEditorSize()->width == int(expectedWidth); });
    };

    screen.Do("mousemove " + std::to_string(minimal[0] - 2) + " 150 mousedown 1 mousemove 600 150 mouseup 1");
    EXPECT_TRUE(ServeUntil({&window}, [&] { return GetSize(connection, window.GetId())[0] == 600; }));
    EXPECT_TRUE(resizeHost({700, minimal[1]}, 700));
    EXPECT_TRUE(resizeHost({100, 100}, minimal[0]));
}

TEST_P(Editor, DoesNotOpenWhereNoWindowIs) {
    const auto plugin = Load();
    HostWindow parent;
    EXPECT_TRUE(plugin->GetEditorSize());
    EXPECT_FALSE(plugin->OpenEditor(0));
    parent.Destroy();
    EXPECT_FALSE(plugin->OpenEditor(parent.id));
    // Nor does the editor appear as a window of its own.
    for (const xcb_window_t window : HostWindow::GetChildren(parent.connection, parent.connection.GetRoot()))
        EXPECT_FALSE(parent.connection.IsViewable(window));
}

TEST_P(Editor, DoesNotFreezeTheHostByADialog) {
    auto plugin = Load();
    {
        ZHostWindow window(*plugin);
        EXPECT_TRUE(plugin->SendKey(0, 'd'));
        EXPECT_FALSE(plugin->SendKey(0, 'd')) << "the dialog would open twice";
        EXPECT_FALSE(plugin->SaveState().empty());
    }
    // Some hosts destroy the plug-in while its editor and a dialog are open.
    const HostWindow parent;
    EXPECT_TRUE(plugin->GetEditorSize());
    EXPECT_TRUE(plugin->OpenEditor(parent.id));
    EXPECT_TRUE(parent.ShowsPixel(250, 150, editorColor));
    EXPECT_TRUE(plugin->SendKey(0, 'd'));
    plugin.reset();
    EXPECT_TRUE(parent.GetChildren().empty());
}

TEST_P(Editor, CopiesFromOneModuleToAnother) {
    const std::string copy =
        std::filesystem::temp_directory_path() / ("ZTestCopy" + std::to_string(getpid()) + ".so");
    std::filesystem::copy_file(TEST_MODULE, copy);
    const auto first = Load(), second = Load(copy);
    std::filesystem::remove(copy);
    ZHostWindow firstWindow(*first), secondWindow(*second);
    first->SetParameter(gain, 0.75);
    EXPECT_TRUE(first->SendKey(0, 'c'));
    EXPECT_TRUE(second->SendKey(0, 'v'));
    EXPECT_TRUE(ServeUntil({&firstWindow, &secondWindow},
                           [&] { return std::abs(second->GetParameter(gain) - 0.75) < 1e-3; }));
}

TEST_P(Editor, OpensAgainAndAgain) {
    const auto plugin = Load(), other = Load();
    ZHostWindow otherWindow(*other);
    for (int i = 0; i < 100; ++i) ZHostWindow(*plugin).Serve();
    ZHostWindow window(*plugin);
    EXPECT_TRUE(ShowsEditor(window, 20, 20));
}

TEST_P(Editor, StandsStatesFromOtherThreads) {
    const auto plugin = Load();
    ZHostWindow window(*plugin);
    const auto state = plugin->SaveState();
    std::atomic<bool> isOver = false;
    std::thread loader([&] {
        for (int i = 0; i < 50; ++i) {
            EXPECT_TRUE(plugin->LoadState(state));
            EXPECT_FALSE(plugin->SaveState().empty());
        }
        isOver = true;
    });
    for (int x = 20; !isOver; x = x % 250 + 20) {
        screen.Do("mousemove " + std::to_string(x) + " 50 click 1");
        window.Serve();
    }
    loader.join();
}

TEST_P(Editor, EndsWithTheProcess) {
    const auto endWithOpenEditor = [this] {
        static const HostWindow parent;
        static const auto plugin = Load();
        plugin->GetEditorSize();
        // The editor's dialog is open, and the plug-in is destroyed only at the end of the process.
        const bool isOpen = plugin->OpenEditor(parent.id) && plugin->SendKey(0, 'd');
        std::exit(isOpen ? 0 : 1);
    };
    EXPECT_EXIT(endWithOpenEditor(), testing::ExitedWithCode(0), "");
}

TEST_P(Editor, NeedsADisplay) {
    unsetenv("DISPLAY");
    const auto plugin = Load();
    EXPECT_FALSE(plugin->GetEditorSize());
    EXPECT_FALSE(plugin->SaveState().empty());
}

}  // namespace
