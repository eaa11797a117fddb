#pragma once

#include <xcb/render.h>
#include <xcb/xcb.h>

#include <array>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/content/rect.h"
#include "core/list.h"

// Names that the display server and other programs know. The order is that of the texts in connection.cpp.
enum class ZAtom {
    UTF8String,
    PlainTextUTF8,
    URIList,
    Clipboard,
    ClipboardManager,
    SaveTargets,
    Targets,
    Timestamp,
    Multiple,
    AtomPair,
    Incr,
    Transfer,
    WMProtocols,
    WMDeleteWindow,
    WMTakeFocus,
    WMState,
    WMChangeState,
    WMName,
    MotifWMHints,
    ActiveWindow,
    CurrentDesktop,
    WindowDesktop,
    WorkArea,
    WindowType,
    WindowTypeDialog,
    EmbedInfo,
    DropAware,
    DropEnter,
    DropPosition,
    DropStatus,
    DropLeave,
    Drop,
    DropFinished,
    DropSelection,
    DropTypeList,
    DropActionCopy,
    Count
};

// The module's own connection to the X server, with the data that every window needs. Only the GUI thread
// uses it. Requests that fail are ignored, since hosts may destroy windows at any moment.
class ZConnection {
public:
    // Throws without a display.
    ZConnection();
    ~ZConnection() { xcb_disconnect(connection); }
    ZConnection(const ZConnection&) = delete;
    ZConnection& operator=(const ZConnection&) = delete;

    operator xcb_connection_t*() const { return connection; }
    xcb_atom_t operator[](ZAtom atom) const { return atoms[static_cast<size_t>(atom)]; }
    xcb_atom_t GetAtom(std::string_view name) const;
    bool HasExtension(xcb_extension_t& extension) const;

    xcb_window_t GetRoot() const { return screen->root; }
    xcb_visualid_t GetVisual() const { return visual; }
    uint8_t GetDepth() const { return depth; }
    xcb_colormap_t GetColormap() const { return colormap; }

    // XCB allocates events and replies; the receiver has to free them.
    struct Free {
        void operator()(void* data) const { free(data); }
    };
    template <typename T>
    using Pointer = std::unique_ptr<T, Free>;

    // Waits for the answer to a request, which is null when there is none:
    //     auto geometry = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, window));
    template <typename Reply, typename Cookie>
    auto Ask(Reply* (*wait)(xcb_connection_t*, Cookie, xcb_generic_error_t**), Cookie cookie) const {
        return Pointer<Reply>(wait(connection, cookie, nullptr));
    }

    // Returns when the server has done all that was asked before.
    void Synchronize() const { GetFocus(); }

    // Whether an event was sent before a request was processed. Events carry the sequence number of the last
    // request before them, and these numbers wrap around.
    static bool IsBefore(uint32_t sequence, uint32_t request) {
        return static_cast<int32_t>(sequence - request) < 0;
    }

    struct Property {
        xcb_atom_t type = XCB_NONE;
        std::vector<uint8_t> data;
        // The values of a property made of 32-bit words.
        std::vector<uint32_t> Words() const;
    };
    Property GetProperty(xcb_window_t window, xcb_atom_t name, bool remove = false) const;
    void SetProperty(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                     const std::vector<uint32_t>& words) const;
    void SetText(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, std::string_view text) const;
    static constexpr uint32_t ToManager =
        XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
    void SendMessage(xcb_window_t target, uint32_t mask, xcb_window_t window, ZAtom type,
                     const std::array<uint32_t, 5>& data) const;

    // The window that the window manager knows, or the outermost one when there is no manager.
    xcb_window_t GetTopLevel(xcb_window_t window) const;
    // The outermost window around this one: the window manager's frame, or else the window itself.
    xcb_window_t GetFrame(xcb_window_t window) const;
    bool Exists(xcb_window_t window) const;
    bool IsViewable(xcb_window_t window) const;
    // Whether the window is viewable and gets the mouse. Some desktops keep the windows of other workspaces
    // mapped, to show small pictures of them, but let the mouse pass through.
    bool IsInReach(xcb_window_t window) const;
    // Compares the numbers of the workspaces, which change before the window is hidden. Also true for a
    // window that another monitor still shows.
    bool IsOnOtherWorkspace(xcb_window_t window) const;
    // Also true when only an ancestor of the window is unmapped.
    bool IsMapped(xcb_window_t window) const;
    xcb_window_t GetFocus() const;
    // The monitor nearest to the point, or the primary one, without the panels of the desktop.
    ZRect GetWorkArea(const ZVector2DT<int>* point) const;

private:
    // XCB_NONE for a child of the root window.
    xcb_window_t GetParent(xcb_window_t window) const;
    void InternAtoms();
    void ChooseVisual(uint8_t wantedDepth);
    ZList<ZRect> GetMonitors() const;

    xcb_connection_t* connection;
    xcb_screen_t* screen = nullptr;
    xcb_visualid_t visual = XCB_NONE;
    uint8_t depth = 24;
    xcb_colormap_t colormap = XCB_NONE;
    std::array<xcb_atom_t, static_cast<size_t>(ZAtom::Count)> atoms{};
};
