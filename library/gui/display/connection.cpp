#include "gui/display/connection.h"

#include <xcb/randr.h>
#include <xcb/shape.h>

#include <algorithm>
#include <climits>
#include <cstring>

#include "core/exception.h"

namespace {

constexpr const char* AtomNames[] = {
    "UTF8_STRING",
    "text/plain;charset=utf-8",
    "text/uri-list",
    "CLIPBOARD",
    "CLIPBOARD_MANAGER",
    "SAVE_TARGETS",
    "TARGETS",
    "TIMESTAMP",
    "MULTIPLE",
    "ATOM_PAIR",
    "INCR",
    "ZLIBRARY_TRANSFER",
    "WM_PROTOCOLS",
    "WM_DELETE_WINDOW",
    "WM_TAKE_FOCUS",
    "WM_STATE",
    "WM_CHANGE_STATE",
    "_NET_WM_NAME",
    "_MOTIF_WM_HINTS",
    "_NET_ACTIVE_WINDOW",
    "_NET_CURRENT_DESKTOP",
    "_NET_WM_DESKTOP",
    "_NET_WORKAREA",
    "_NET_WM_WINDOW_TYPE",
    "_NET_WM_WINDOW_TYPE_DIALOG",
    "_XEMBED_INFO",
    "XdndAware",
    "XdndEnter",
    "XdndPosition",
    "XdndStatus",
    "XdndLeave",
    "XdndDrop",
    "XdndFinished",
    "XdndSelection",
    "XdndTypeList",
    "XdndActionCopy",
};
static_assert(std::size(AtomNames) == static_cast<size_t>(ZAtom::Count));

// Whether a visual has the pixel format of a ZBitmap: blue first.
bool HasOurColors(const xcb_visualtype_t& type) {
    return type._class == XCB_VISUAL_CLASS_TRUE_COLOR && type.red_mask == 0xFF0000 &&
           type.green_mask == 0xFF00 && type.blue_mask == 0xFF;
}

int64_t GetDistance(const ZRect& rect, ZVector2DT<int> point) {
    const int64_t x = std::max({rect.left - point.x, 0, point.x - rect.right});
    const int64_t y = std::max({rect.top - point.y, 0, point.y - rect.bottom});
    return x * x + y * y;
}

}  // namespace

ZConnection::ZConnection() {
    int screenNumber = 0;
    connection = xcb_connect(nullptr, &screenNumber);
    const auto fail = [this](const char* reason) {
        xcb_disconnect(connection);
        throw ZException(reason);
    };
    if (xcb_connection_has_error(connection)) fail("There is no display.");
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    while (screenNumber-- > 0 && screens.rem > 1) xcb_screen_next(&screens);
    screen = screens.data;
    ChooseVisual(24);
    // Servers whose screen has ten or five bits for each colour offer eight bits only with an alpha channel.
    if (!visual) ChooseVisual(32);
    if (!visual) fail("The display has no 24-bit colours.");
    InternAtoms();
}

void ZConnection::InternAtoms() {
    std::array<xcb_intern_atom_cookie_t, std::size(AtomNames)> cookies;
    for (size_t i = 0; i < cookies.size(); ++i)
        cookies[i] =
            xcb_intern_atom(connection, false, static_cast<uint16_t>(strlen(AtomNames[i])), AtomNames[i]);
    for (size_t i = 0; i < cookies.size(); ++i)
        if (const auto reply = Ask(xcb_intern_atom_reply, cookies[i])) atoms[i] = reply->atom;
}

xcb_atom_t ZConnection::GetAtom(std::string_view name) const {
    const auto reply =
        Ask(xcb_intern_atom_reply,
            xcb_intern_atom(connection, false, static_cast<uint16_t>(name.size()), name.data()));
    return reply ? reply->atom : XCB_NONE;
}

bool ZConnection::HasExtension(xcb_extension_t& extension) const {
    const auto* const data = xcb_get_extension_data(connection, &extension);
    return data && data->present;
}

void ZConnection::ChooseVisual(uint8_t wantedDepth) {
    depth = wantedDepth;
    for (auto depths = xcb_screen_allowed_depths_iterator(screen); depths.rem; xcb_depth_next(&depths)) {
        if (depths.data->depth != depth) continue;
        for (auto visuals = xcb_depth_visuals_iterator(depths.data); visuals.rem;
             xcb_visualtype_next(&visuals)) {
            const bool isRoots = visuals.data->visual_id == screen->root_visual;
            if (HasOurColors(*visuals.data) && (isRoots || !visual)) visual = visuals.data->visual_id;
        }
    }
    if (visual == screen->root_visual) {
        colormap = screen->default_colormap;
    } else if (visual) {
        colormap = xcb_generate_id(connection);
        xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colormap, screen->root, visual);
    }
}

std::vector<uint32_t> ZConnection::Property::Words() const {
    std::vector<uint32_t> words(data.size() / sizeof(uint32_t));
    if (!words.empty()) memcpy(words.data(), data.data(), words.size() * sizeof(uint32_t));
    return words;
}

ZConnection::Property ZConnection::GetProperty(xcb_window_t window, xcb_atom_t name, bool remove) const {
    Property property;
    const auto reply =
        Ask(xcb_get_property_reply,
            xcb_get_property(connection, remove, window, name, XCB_GET_PROPERTY_TYPE_ANY, 0, UINT32_MAX / 4));
    if (!reply) return property;
    property.type = reply->type;
    const auto* bytes = static_cast<const uint8_t*>(xcb_get_property_value(reply.get()));
    property.data.assign(bytes, bytes + xcb_get_property_value_length(reply.get()));
    return property;
}

void ZConnection::SetProperty(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                              const std::vector<uint32_t>& words) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, name, type, 32,
                        static_cast<uint32_t>(words.size()), words.data());
}

void ZConnection::SetText(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                          std::string_view text) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, name, type, 8,
                        static_cast<uint32_t>(text.size()), text.data());
}

void ZConnection::SendMessage(xcb_window_t target, uint32_t mask, xcb_window_t window, ZAtom type,
                              const std::array<uint32_t, 5>& data) const {
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = (*this)[type];
    std::ranges::copy(data, event.data.data32);
    xcb_send_event(connection, false, target, mask, reinterpret_cast<const char*>(&event));
}

xcb_window_t ZConnection::GetParent(xcb_window_t window) const {
    const auto tree = Ask(xcb_query_tree_reply, xcb_query_tree(connection, window));
    return tree && tree->parent != tree->root ? tree->parent : XCB_NONE;
}

xcb_window_t ZConnection::GetTopLevel(xcb_window_t window) const {
    while (GetProperty(window, (*this)[ZAtom::WMState]).type == XCB_NONE) {
        const xcb_window_t parent = GetParent(window);
        if (!parent) break;
        window = parent;
    }
    return window;
}

xcb_window_t ZConnection::GetFrame(xcb_window_t window) const {
    while (const xcb_window_t parent = GetParent(window)) window = parent;
    return window;
}

bool ZConnection::Exists(xcb_window_t window) const {
    return !!Ask(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, window));
}

bool ZConnection::IsViewable(xcb_window_t window) const {
    const auto reply = Ask(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, window));
    return reply && reply->map_state == XCB_MAP_STATE_VIEWABLE;
}

bool ZConnection::IsInReach(xcb_window_t window) const {
    if (!IsViewable(window)) return false;
    if (!HasExtension(xcb_shape_id)) return true;
    const auto area = Ask(xcb_shape_get_rectangles_reply,
                          xcb_shape_get_rectangles(connection, GetFrame(window), XCB_SHAPE_SK_INPUT));
    return !area || area->rectangles_len > 0;
}

bool ZConnection::IsOnOtherWorkspace(xcb_window_t window) const {
    constexpr uint32_t all = 0xFFFFFFFF;
    const auto own = GetProperty(window, (*this)[ZAtom::WindowDesktop]).Words();
    const auto current = GetProperty(screen->root, (*this)[ZAtom::CurrentDesktop]).Words();
    return !own.empty() && !current.empty() && own[0] != all && own[0] != current[0];
}

bool ZConnection::IsMapped(xcb_window_t window) const {
    const auto reply = Ask(xcb_get_window_attributes_reply, xcb_get_window_attributes(connection, window));
    return reply && reply->map_state != XCB_MAP_STATE_UNMAPPED;
}

xcb_window_t ZConnection::GetFocus() const {
    const auto reply = Ask(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
    return reply ? reply->focus : XCB_NONE;
}

ZList<ZRect> ZConnection::GetMonitors() const {
    ZList<ZRect> monitors;
    if (HasExtension(xcb_randr_id)) {
        const auto reply =
            Ask(xcb_randr_get_monitors_reply, xcb_randr_get_monitors(connection, screen->root, true));
        if (reply)
            for (auto item = xcb_randr_get_monitors_monitors_iterator(reply.get()); item.rem;
                 xcb_randr_monitor_info_next(&item)) {
                const auto& monitor = *item.data;
                const ZRect rect{monitor.x, monitor.y, monitor.x + monitor.width - 1,
                                 monitor.y + monitor.height - 1};
                monitors.InsertAt(monitor.primary ? 0 : monitors.Count(), rect);
            }
    }
    if (monitors.IsEmpty()) monitors.Add({0, 0, screen->width_in_pixels - 1, screen->height_in_pixels - 1});
    return monitors;
}

ZRect ZConnection::GetWorkArea(const ZVector2DT<int>* point) const {
    const ZList<ZRect> monitors = GetMonitors();
    const ZRect monitor =
        point ? *std::ranges::min_element(monitors, {},
                                          [&](const ZRect& rect) { return GetDistance(rect, *point); })
              : monitors[0];

    // The property has one rectangle for each desktop: the area of all monitors together, without the panels.
    const auto desktop = GetProperty(screen->root, (*this)[ZAtom::CurrentDesktop]).Words();
    const auto areas = GetProperty(screen->root, (*this)[ZAtom::WorkArea]).Words();
    const size_t first = desktop.empty() ? 0 : size_t{desktop[0]} * 4;
    if (first + 4 > areas.size()) return monitor;
    const int left = static_cast<int>(areas[first]);
    const int top = static_cast<int>(areas[first + 1]);
    const ZRect area{left, top, left + static_cast<int>(areas[first + 2]) - 1,
                     top + static_cast<int>(areas[first + 3]) - 1};
    const ZRect free = ZRect().Intersect(monitor, area);
    return free.IsEmpty() ? monitor : free;
}
