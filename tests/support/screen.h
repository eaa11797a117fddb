#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/xtest.h>

#include <chrono>
#include <random>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "gui/display/keyboard.h"
#include "gui/raster/bitmap.h"
#include "tests/support/patience.h"

// Another program that a test needs: an X server, a window manager, xdotool. It ends with the object, or with
// the thread that made it when the test crashes or is killed. It leads a process group of its own, so that
// signals to or from it reach no other process.
class OtherProgram {
public:
    // The program may answer on a pipe: the argument % becomes its file descriptor.
    explicit OtherProgram(std::vector<std::string> arguments) {
        int pipeEnds[2];
        if (pipe2(pipeEnds, O_CLOEXEC)) throw std::runtime_error("no pipe");
        std::vector<char*> pointers;
        for (std::string& argument : arguments) {
            if (argument == "%") argument = std::to_string(pipeEnds[1]);
            pointers.push_back(argument.data());
        }
        pointers.push_back(nullptr);
        const pid_t test = getpid();
        process = fork();
        if (process == 0) Become(pointers.data(), pipeEnds[1], test);
        if (process < 0) throw std::runtime_error("Cannot start " + arguments[0]);
        close(pipeEnds[1]);
        answers = pipeEnds[0];
    }
    ~OtherProgram() {
        // Without a process, `kill` would get -1 and signal every process.
        const auto hasEnded = [this] { return process <= 0 || AskToEnd(); };
        EXPECT_TRUE(Becomes(hasEnded));
        close(answers);
    }
    OtherProgram(const OtherProgram&) = delete;
    OtherProgram& operator=(const OtherProgram&) = delete;

    std::string ReadLine() const {
        std::string line;
        for (char next; read(answers, &next, 1) == 1 && next != '\n';) line += next;
        return line;
    }
    int Wait() {
        int status = -1;
        if (process > 0) waitpid(process, &status, 0);
        process = -1;
        return status;
    }

private:
    // True when it has ended. Once is not enough: a program that is just going to sleep may miss the signal.
    bool AskToEnd() const {
        kill(process, SIGTERM);
        return waitpid(process, nullptr, WNOHANG) != 0;
    }
    [[noreturn]] static void Become(char* const* arguments, int answerPipe, pid_t test) {
        setpgid(0, 0);
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        fcntl(answerPipe, F_SETFD, 0);
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        for (const int output : {STDOUT_FILENO, STDERR_FILENO}) dup2(nowhere, output);
        // The test may have ended before the signal was asked for.
        if (getppid() == test) execvp(arguments[0], arguments);
        _exit(127);
    }

    pid_t process = -1;
    int answers;
};

// A screen of its own for each test, with mouse and keyboard input.
class TestScreen {
public:
    explicit TestScreen(bool hasManager = false, const std::string& format = "1000x700x24")
        // -r stops keys from repeating themselves when xdotool is held up. The number is random, since Xvfb
        // may choose that of the user's own display and replace its socket.
        : server({"Xvfb", ":" + std::to_string(std::random_device{}() >> 1), "-displayfd", "%", "-screen",
                  "0", format, "-nolisten", "tcp", "-terminate", "-r"}) {
        const std::string number = server.ReadLine();
        if (number.empty()) throw std::runtime_error("Cannot start Xvfb");
        setenv("DISPLAY", (":" + number).c_str(), 1);
        guard = std::make_unique<ZConnection>();
        if (hasManager) {
            manager = std::make_unique<OtherProgram>(std::vector<std::string>{"openbox", "--sm-disable"});
            const ZConnection connection;
            // Openbox sets this property last. Windows that come before that may be lost.
            const xcb_atom_t mark = connection.GetAtom("_NET_SHOWING_DESKTOP");
            while (connection.GetProperty(connection.GetRoot(), mark).type == XCB_NONE) Pause(10);
        }
    }
    ~TestScreen() {
        manager.reset();
        guard.reset();
        unsetenv("DISPLAY");
    }

    // Takes commands of `xdotool`, which does the typing: "mousemove 10 20 click 1 key a". A window manager
    // holds a click back until it has seen it; meanwhile keys would overtake it, and another click may get
    // lost. So each step of the mouse waits for the manager.
    static void Do(const std::string& commands) {
        const ZConnection connection;
        std::istringstream words(commands);
        std::vector<std::string> typing;
        for (std::string word; words >> word;) {
            if (word == "click" || word.starts_with("mouse")) {
                Type(std::exchange(typing, {}));
                UseMouse(connection, word, words);
                AwaitManager(connection);
            } else {
                typing.push_back(word);
            }
        }
        Type(typing);
    }
    // One event, as if from a device. The detail is a button or a key, or tells that a move is relative.
    static void Inject(const ZConnection& connection, uint8_t type, uint8_t detail,
                       ZVector2DT<int> point = {}) {
        xcb_test_fake_input(connection, type, detail, XCB_CURRENT_TIME, connection.GetRoot(),
                            static_cast<int16_t>(point.x), static_cast<int16_t>(point.y), 0);
    }
    // What the user sees there, as 0xRRGGBB.
    static uint32_t GetPixel(const ZConnection& connection, int x, int y) {
        const auto image =
            connection.Ask(xcb_get_image_reply,
                           xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, connection.GetRoot(),
                                         static_cast<int16_t>(x), static_cast<int16_t>(y), 1, 1, UINT32_MAX));
        const uint8_t* const bytes = xcb_get_image_data(image.get());
        return static_cast<uint32_t>(bytes[2] << 16 | bytes[1] << 8 | bytes[0]);
    }
    static ZBitmap Photograph(const ZConnection& connection) {
        const xcb_window_t root = connection.GetRoot();
        const auto size = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, root));
        const auto image =
            connection.Ask(xcb_get_image_reply, xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, root, 0,
                                                              0, size->width, size->height, UINT32_MAX));
        ZBitmap picture;
        picture.SetSize(size->width, size->height);
        memcpy(static_cast<void*>(picture.Row(0)), xcb_get_image_data(image.get()),
               sizeof(ZColor) * size->width * size->height);
        picture.SetAlpha(255);
        return picture;
    }
    // Waits until the window manager, if there is one, has dealt with all that has happened so far. It works
    // in order, and no window changes its size without it.
    static void AwaitManager(const ZConnection& connection) {
        const xcb_window_t probe = xcb_generate_id(connection);
        xcb_create_window(connection, 0, probe, connection.GetRoot(), 0, 0, 1, 1, 0,
                          XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0, nullptr);
        const uint32_t width = 2;
        xcb_configure_window(connection, probe, XCB_CONFIG_WINDOW_WIDTH, &width);
        EXPECT_TRUE(Becomes([&] {
            // Openbox may leave an event that it has read unhandled until the next one comes.
            connection.SetProperty(connection.GetRoot(), connection[ZAtom::Transfer], XCB_ATOM_CARDINAL, {0});
            const auto size = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, probe));
            return !size || size->width == width;
        }));
        xcb_destroy_window(connection, probe);
        connection.Synchronize();
    }
    static void Pause(int milliseconds) {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }

private:
    static void Type(std::vector<std::string> arguments) {
        if (arguments.empty()) return;
        arguments.insert(arguments.begin(), "xdotool");
        EXPECT_EQ(OtherProgram(arguments).Wait(), 0) << testing::PrintToString(arguments);
    }
    static void UseMouse(const ZConnection& connection, const std::string& verb, std::istream& numbers) {
        int16_t first = 0, second = 0;
        numbers >> first;
        if (verb.starts_with("mousemove")) {
            numbers >> second;
            const bool isRelative = verb == "mousemove_relative";
            Inject(connection, XCB_MOTION_NOTIFY, isRelative, {first, second});
        } else {
            if (verb != "mouseup") Inject(connection, XCB_BUTTON_PRESS, static_cast<uint8_t>(first));
            if (verb != "mousedown") Inject(connection, XCB_BUTTON_RELEASE, static_cast<uint8_t>(first));
        }
        EXPECT_TRUE(numbers) << verb << " lacks a number";
    }

    OtherProgram server;
    // The server ends with its last connection.
    std::unique_ptr<ZConnection> guard;
    std::unique_ptr<OtherProgram> manager;
};

// A window of a host, made by another connection than the library's.
class HostWindow {
public:
    explicit HostWindow(ZRect place = {100, 100, 499, 399})
        : id(xcb_generate_id(connection)), origin{place.left, place.top} {
        const uint32_t values[] = {0x808080, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY};
        xcb_create_window(connection, XCB_COPY_FROM_PARENT, id, connection.GetRoot(),
                          static_cast<int16_t>(place.left), static_cast<int16_t>(place.top),
                          static_cast<uint16_t>(place.Width()), static_cast<uint16_t>(place.Height()), 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                          XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
        // With this hint the window manager keeps the window's position.
        std::vector<uint32_t> hints(18);
        hints[0] = 1;
        connection.SetProperty(id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
        connection.SetProperty(id, connection[ZAtom::MotifWMHints], connection[ZAtom::MotifWMHints],
                               {2, 0, 0, 0, 0});
        xcb_map_window(connection, id);
        EXPECT_TRUE(Becomes([this] {
            TestScreen::AwaitManager(connection);
            return connection.IsViewable(id);
        }));
        xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, id, XCB_CURRENT_TIME);
        connection.Synchronize();
    }
    ~HostWindow() { Destroy(); }

    void Destroy() {
        xcb_destroy_window(connection, id);
        connection.Synchronize();
    }
    std::vector<xcb_window_t> GetChildren() const { return GetChildren(connection, id); }
    static std::vector<xcb_window_t> GetChildren(const ZConnection& connection, xcb_window_t window) {
        const auto tree = connection.Ask(xcb_query_tree_reply, xcb_query_tree(connection, window));
        if (!tree) return {};
        const xcb_window_t* const children = xcb_query_tree_children(tree.get());
        return {children, children + xcb_query_tree_children_length(tree.get())};
    }

    // Waits until the user sees the colour there.
    bool ShowsPixel(int x, int y, uint32_t color) const {
        return ShowsScreenPixel(origin.x + x, origin.y + y, color);
    }
    bool ShowsScreenPixel(int x, int y, uint32_t color) const {
        return Becomes([&] {
            TestScreen::AwaitManager(connection);
            return TestScreen::GetPixel(connection, x, y) == color;
        });
    }

    // The keys that have reached the host, as text.
    std::vector<std::string> TakeKeys() const {
        std::vector<std::string> keys;
        ZKeyboard keyboard(connection);
        while (const EventPointer event = TakeEvent(XCB_KEY_PRESS)) {
            const auto& key = reinterpret_cast<const xcb_key_press_event_t&>(*event);
            keys.push_back(
                ZString::FromChar(keyboard.Translate(key.detail, key.state, true).text[0]).ToStdString());
        }
        return keys;
    }

    // Drags files over a window of the library and lets them go there.
    void DropFiles(xcb_window_t target, const std::string& addresses) const {
        const xcb_atom_t selection = connection[ZAtom::DropSelection];
        xcb_set_selection_owner(connection, id, selection, XCB_CURRENT_TIME);
        const auto send = [&](ZAtom type, const std::array<uint32_t, 5>& data) {
            connection.SendMessage(target, XCB_EVENT_MASK_NO_EVENT, target, type, data);
        };
        send(ZAtom::DropEnter, {id, 5 << 24, connection[ZAtom::URIList], 0, 0});
        send(ZAtom::DropPosition, {id, 0, 0, XCB_CURRENT_TIME, connection[ZAtom::DropActionCopy]});
        EXPECT_TRUE(ReceivesMessage(ZAtom::DropStatus));
        send(ZAtom::Drop, {id, 0, XCB_CURRENT_TIME, 0, 0});
        HandOver(addresses);
    }

    // What another program does to copy, to hand its data to a program that pastes, and to paste. The last
    // two wait for the library, so they need a thread of their own.
    void Copy() const {
        xcb_set_selection_owner(connection, id, connection[ZAtom::Clipboard], XCB_CURRENT_TIME);
        connection.Synchronize();
    }
    void HandOver(const std::string& text) const {
        EventPointer event;
        ASSERT_TRUE(Becomes([&] { return !!(event = TakeEvent(XCB_SELECTION_REQUEST)); }));
        const auto& request = reinterpret_cast<const xcb_selection_request_event_t&>(*event);
        connection.SetText(request.requestor, request.property, request.target, text);
        Answer(request);
    }
    std::string Paste() const {
        const xcb_atom_t property = connection[ZAtom::Transfer];
        xcb_convert_selection(connection, id, connection[ZAtom::Clipboard], connection[ZAtom::UTF8String],
                              property, XCB_CURRENT_TIME);
        if (!Becomes([&] { return !!TakeEvent(XCB_SELECTION_NOTIFY); })) return "not answered";
        const auto data = connection.GetProperty(id, property).data;
        return {data.begin(), data.end()};
    }

    // Makes this the desktop's clipboard manager, which keeps what programs have copied when they end.
    void ManageClipboard() const {
        xcb_set_selection_owner(connection, id, connection[ZAtom::ClipboardManager], XCB_CURRENT_TIME);
        connection.Synchronize();
    }
    std::string SaveClipboard() const {
        EventPointer request;
        if (!Becomes([&] { return !!(request = TakeEvent(XCB_SELECTION_REQUEST)); })) return "not asked";
        const std::string text = Paste();
        Answer(reinterpret_cast<const xcb_selection_request_event_t&>(*request));
        return text;
    }

    bool ReceivesMessage(ZAtom type) const {
        EventPointer event;
        return Becomes([&] {
            event = TakeEvent(XCB_CLIENT_MESSAGE);
            return event && reinterpret_cast<xcb_client_message_event_t&>(*event).type == connection[type];
        });
    }

    const ZConnection connection;
    const xcb_window_t id;

private:
    using EventPointer = ZConnection::Pointer<xcb_generic_event_t>;
    void Answer(const xcb_selection_request_event_t& request) const {
        xcb_selection_notify_event_t answer{
            XCB_SELECTION_NOTIFY, 0, 0, request.time, request.requestor, request.selection, request.target,
            request.property};
        char bytes[32] = {};
        memcpy(bytes, &answer, sizeof answer);
        xcb_send_event(connection, false, request.requestor, XCB_EVENT_MASK_NO_EVENT, bytes);
        connection.Synchronize();
    }
    // The next one of that type; others are dropped.
    EventPointer TakeEvent(uint8_t type) const {
        connection.Synchronize();
        while (EventPointer event{xcb_poll_for_event(connection)})
            if ((event->response_type & 0x7F) == type) return event;
        return nullptr;
    }

    ZVector2DT<int> origin;
};
