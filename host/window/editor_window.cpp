#include "host/window/editor_window.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "core/exception.h"

ZHostWindow::ZHostWindow(ZHostedPlugin& hostedPlugin)
    : plugin(hostedPlugin), window(xcb_generate_id(connection)) {
    const auto size = plugin.GetEditorSize();
    if (!size) throw std::runtime_error(plugin.GetName() + " has no editor.");
    editorSize = *size;
    const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_create_window(connection, XCB_COPY_FROM_PARENT, window, connection.GetRoot(), 0, 0,
                      static_cast<uint16_t>(std::max(size->width, 1)),
                      static_cast<uint16_t>(std::max(size->height, 1)), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    connection.SetText(window, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, plugin.GetName());
    connection.SetProperty(window, connection[ZAtom::WMProtocols], XCB_ATOM_ATOM,
                           {connection[ZAtom::WMDeleteWindow]});
    connection.Synchronize();
    plugin.onEditorSize = [this](int width, int height) { Resize(width, height); };
    if (!plugin.OpenEditor(window)) {
        plugin.onEditorSize = {};
        throw std::runtime_error(plugin.GetName() + " did not show its editor.");
    }
    xcb_map_window(connection, window);
    connection.Synchronize();
}

ZHostWindow::~ZHostWindow() {
    plugin.CloseEditor();
    plugin.onEditorSize = {};
    xcb_destroy_window(connection, window);
    connection.Synchronize();
}

void ZHostWindow::Configure(xcb_window_t target, ZHostedPlugin::EditorSize size) const {
    const uint32_t values[] = {static_cast<uint32_t>(size.width), static_cast<uint32_t>(size.height)};
    xcb_configure_window(connection, target, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
    connection.Synchronize();
}

void ZHostWindow::Resize(int width, int height) {
    editorSize = {width, height};
    Configure(window, editorSize);
}

// Asks for the present size, since an event may still report an earlier one that the editor has asked for.
void ZHostWindow::FollowOwnSize() {
    const auto geometry = connection.Ask(xcb_get_geometry_reply, xcb_get_geometry(connection, window));
    if (!geometry || (geometry->width == editorSize.width && geometry->height == editorSize.height)) return;
    editorSize = {geometry->width, geometry->height};
    if (const auto accepted = plugin.SetEditorSize(editorSize))
        return Resize(accepted->width, accepted->height);
    const auto tree = connection.Ask(xcb_query_tree_reply, xcb_query_tree(connection, window));
    if (tree && tree->children_len > 0) Configure(*xcb_query_tree_children(tree.get()), editorSize);
}

bool ZHostWindow::Serve() {
    plugin.ServeEditor();
    if (xcb_connection_has_error(connection)) return false;
    bool isConfigured = false;
    while (xcb_generic_event_t* const event = xcb_poll_for_event(connection)) {
        const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(*event);
        const bool isClose = (event->response_type & 0x7F) == XCB_CLIENT_MESSAGE &&
                             message.data.data32[0] == connection[ZAtom::WMDeleteWindow];
        isConfigured |= (event->response_type & 0x7F) == XCB_CONFIGURE_NOTIFY;
        free(event);
        if (isClose) return false;
    }
    if (isConfigured) FollowOwnSize();
    return true;
}

void ZShowEditor(ZHostedPlugin& plugin) try {
    ZHostWindow window(plugin);
    while (window.Serve()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
} catch (const ZException& failure) {
    throw std::runtime_error(failure.message.ToStdString());
}
