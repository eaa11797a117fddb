#include "gui/display/display.h"

#include <poll.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "gui/display/key.h"

namespace {

template <typename Event>
const Event& As(const xcb_generic_event_t& event) {
    return reinterpret_cast<const Event&>(event);
}

// Set in the type of events that come from xcb_send_event.
constexpr uint8_t SentBit = 0x80;

// The server's format for the pixels of a ZBitmap, alpha included, or XCB_NONE.
xcb_render_pictformat_t FindAlphaFormat(const ZConnection& connection) {
    const auto formats =
        connection.Ask(xcb_render_query_pict_formats_reply, xcb_render_query_pict_formats(connection));
    if (!formats) return XCB_NONE;
    for (auto item = xcb_render_query_pict_formats_formats_iterator(formats.get()); item.rem;
         xcb_render_pictforminfo_next(&item)) {
        const auto& direct = item.data->direct;
        if (item.data->depth == 32 && direct.alpha_mask == 0xFF && direct.alpha_shift == 24 &&
            direct.red_shift == 16 && direct.green_shift == 8 && direct.blue_shift == 0)
            return item.data->id;
    }
    return XCB_NONE;
}

}  // namespace

ZDisplay::ZDisplay(ZMessageReceiver& messageReceiver) : receiver(messageReceiver) {}

bool ZDisplay::Take(ZMessage& message) {
    ReadEvents();
    if (queue.Take(message)) {
        // The keys before this one may have moved the focus since it was read.
        const bool isKey = message.number == ZMessage::KeyDown || message.number == ZMessage::KeyUp;
        if (isKey && focus.Get()) message.window = focus.Get();
        return true;
    }
    if (TakePaint(message)) return true;
    while (queue.TakeTimer(message)) {
        if (message.window) return true;
        // Only the timer of ZFocus has no window.
        focus.OnDoubtEnd();
    }
    return false;
}

bool ZDisplay::TakePaint(ZMessage& message) {
    const auto window = std::ranges::find_if(windows, &ZSystemWindow::NeedsPaint);
    if (window == windows.end()) return false;
    message = {*window, ZMessage::Paint};
    return true;
}

void ZDisplay::Wait(int timeout) {
    // Events that arrived together with the reply to a request wait inside XCB, where poll does not see them.
    if (ReadEvents()) return;
    const int untilTimer = queue.GetTimeout();
    if (timeout < 0 || (0 <= untilTimer && untilTimer < timeout)) timeout = untilTimer;
    pollfd sources[] = {{queue.GetDescriptor(), POLLIN, 0}, {xcb_get_file_descriptor(connection), POLLIN, 0}};
    // A broken connection is always ready to be read, so the thread would never wait.
    poll(sources, xcb_connection_has_error(connection) ? 1 : 2, timeout);
    queue.ClearWake();
}

bool ZDisplay::WaitUntil(const std::function<bool()>& condition, int timeout) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(timeout);
    while (true) {
        const bool mayGoOn = receiver.ServeWhileWaiting();
        ReadEvents();
        if (condition()) return true;
        if (!mayGoOn) return false;
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        if (left <= 0) return false;
        Wait(static_cast<int>(left));
    }
}

bool ZDisplay::ReadEvents() {
    bool hasRead = false;
    while (true) {
        xcb_flush(connection);
        const ZConnection::Pointer<xcb_generic_event_t> event(xcb_poll_for_event(connection));
        if (!event) return hasRead;
        HandleEvent(*event);
        hasRead = true;
    }
}

void ZDisplay::HandleEvent(const xcb_generic_event_t& event) {
    if (selections.HandleEvent(event) || keyboard.HandleEvent(event)) return;
    const uint32_t sequence = event.full_sequence;
    const int type = event.response_type & ~SentBit;
    switch (type) {
        case XCB_KEY_PRESS:
        case XCB_KEY_RELEASE:
            return OnKey(As<xcb_key_press_event_t>(event), type == XCB_KEY_PRESS);
        case XCB_BUTTON_PRESS:
            return pointer.OnButton(As<xcb_button_press_event_t>(event), true);
        case XCB_BUTTON_RELEASE:
            return pointer.OnButton(As<xcb_button_press_event_t>(event), false);
        case XCB_MOTION_NOTIFY:
            return pointer.OnMove(As<xcb_motion_notify_event_t>(event), sequence);
        case XCB_LEAVE_NOTIFY:
            return pointer.OnLeave(As<xcb_leave_notify_event_t>(event));
        case XCB_FOCUS_IN:
        case XCB_FOCUS_OUT: {
            const auto& change = As<xcb_focus_in_event_t>(event);
            if (ZSystemWindow* const window = FindWindow(change.event))
                focus.OnServerChange(*window, change, type == XCB_FOCUS_IN, sequence);
            return;
        }
        case XCB_EXPOSE: {
            const auto& part = As<xcb_expose_event_t>(event);
            ZSystemWindow* const window = FindWindow(part.window);
            if (!window) return;
            window->Invalidate({part.x, part.y, part.x + part.width - 1, part.y + part.height - 1});
            if (part.count == 0) focus.OnVisible(*window);
            return;
        }
        case XCB_PROPERTY_NOTIFY: {
            const auto& change = As<xcb_property_notify_event_t>(event);
            ZSystemWindow* const window = FindWindow(change.window);
            if (window && change.atom == connection[ZAtom::WMState]) focus.OnStateChange(*window);
            return;
        }
        case XCB_CONFIGURE_NOTIFY: {
            const auto& change = As<xcb_configure_notify_event_t>(event);
            if (ZSystemWindow* const window = FindWindow(change.window))
                window->OnResized({change.width, change.height}, sequence);
            return;
        }
        case XCB_DESTROY_NOTIFY:
            if (ZSystemWindow* const window = FindWindow(As<xcb_destroy_notify_event_t>(event).window))
                window->OnDestroyed();
            return;
        case XCB_CLIENT_MESSAGE:
            return OnClientMessage(As<xcb_client_message_event_t>(event));
        default:
            // Errors end here too, for example that of a request for a window that is gone.
            return;
    }
}

void ZDisplay::OnKey(const xcb_key_press_event_t& event, bool pressed) {
    // Whichever of our windows the server has sent it to, the key is for the one that has the focus.
    ZSystemWindow* const window = focus.Get() ? focus.Get() : FindWindow(event.event);
    if (!window) return;
    const ZMessage::Key key = keyboard.Translate(event.detail, event.state, pressed);
    ZMessage::KeyOrigin origin{ZPointer::GetModifiers(event.state), (event.response_type & SentBit) != 0};
    static constexpr std::pair<uint8_t, uint8_t> modifierKeys[] = {
        {ZKey::Shift, ZModifier::Shift}, {ZKey::Control, ZModifier::Control}, {ZKey::Alt, ZModifier::Alt}};
    for (const auto& [code, modifier] : modifierKeys)
        if (key.code == code)
            origin.modifiers = pressed ? origin.modifiers | modifier : origin.modifiers & ~modifier;
    queue.Post(
        {window, pressed ? ZMessage::KeyDown : ZMessage::KeyUp, ZMessage::Pack(key), ZMessage::Pack(origin)});
}

void ZDisplay::OnClientMessage(const xcb_client_message_event_t& event) {
    if (dropTarget.HandleMessage(event)) return;
    ZSystemWindow* const window = FindWindow(event.window);
    if (!window || event.type != connection[ZAtom::WMProtocols]) return;
    const uint32_t* const data = event.data.data32;
    if (data[0] == connection[ZAtom::WMDeleteWindow]) queue.Post({window, ZMessage::CloseRequested});
    if (data[0] == connection[ZAtom::WMTakeFocus]) focus.OnOffer(*window, data[1]);
}

void ZDisplay::BringToFront(ZSystemWindow& window) {
    const xcb_window_t client = window.GetHost() ? connection.GetTopLevel(window.GetHost()) : window.GetId();
    const auto active = connection.GetProperty(connection.GetRoot(), connection[ZAtom::ActiveWindow]).Words();
    if (!window.GetHost()) window.Raise();
    constexpr uint32_t isProgram = 1;
    if (!active.empty() && active[0] != client && window.IsManaged())
        connection.SendMessage(connection.GetRoot(), ZConnection::ToManager, client, ZAtom::ActiveWindow,
                               {isProgram, XCB_CURRENT_TIME, active[0]});
}

void ZDisplay::ReturnKey(const ZSystemWindow& window, const ZMessage& message) {
    const auto key = message.First<ZMessage::Key>();
    const bool isPress = message.number == ZMessage::KeyDown;
    // Hosts edit the song with single keys, so text that is typed beside its field, and Delete, must not
    // reach them. From a dialog the host gets nothing but the space bar, which starts and stops it.
    const bool isEditing = key.text[0] > ' ' || key.code == ZKey::Delete || key.code == ZKey::Backspace;
    if (isPress && key.code != ZKey::Space && (isEditing || !window.GetHost())) return;
    const ZSystemWindow* embedded = &window;
    while (embedded && !embedded->GetHost()) embedded = embedded->GetOwner();
    if (!embedded) return;

    xcb_key_press_event_t event{};
    event.response_type = isPress ? XCB_KEY_PRESS : XCB_KEY_RELEASE;
    event.detail = key.keycode;
    event.state = key.state;
    event.root = connection.GetRoot();
    event.event = connection.GetTopLevel(embedded->GetHost());
    event.same_screen = true;
    // Without a mask, the window's creator gets the event: newer toolkits select no key events, but use them.
    xcb_send_event(connection, false, event.event, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&event));
}

ZSystemWindow* ZDisplay::FindWindow(xcb_window_t id) const {
    const auto window = std::ranges::find(windows, id, &ZSystemWindow::GetId);
    return id && window != windows.end() ? *window : nullptr;
}

void ZDisplay::RemoveWindow(ZSystemWindow& window) {
    std::erase(windows, &window);
    queue.Forget(&window);
    for (ZSystemWindow* other : windows)
        if (other->GetOwner() == &window) other->SetOwner(window.GetOwner());
}

void ZDisplay::OnHidden(ZSystemWindow& window) {
    pointer.OnHidden(window);
    focus.OnHidden(window);
}

ZString ZDisplay::GetTitleUnderPointer() const {
    ZString innermost;
    for (xcb_window_t window = connection.GetRoot(); window;) {
        const auto reply = connection.Ask(xcb_query_pointer_reply, xcb_query_pointer(connection, window));
        window = reply ? reply->child : XCB_NONE;
        if (const ZString title = GetTitle(window); !title.IsEmpty()) innermost = title;
    }
    return innermost;
}

ZString ZDisplay::GetTitle(xcb_window_t window) const {
    for (const xcb_atom_t name : {connection[ZAtom::WMName], xcb_atom_t{XCB_ATOM_WM_NAME}}) {
        const auto title = connection.GetProperty(window, name).data;
        if (!title.empty())
            return ZString::FromUTF8({reinterpret_cast<const char*>(title.data()), title.size()});
    }
    return {};
}

xcb_gcontext_t ZDisplay::GetGraphicsContext() {
    if (!graphicsContext) {
        // The context must have the depth of our windows, which may differ from the root's.
        const xcb_pixmap_t sample = xcb_generate_id(connection);
        xcb_create_pixmap(connection, connection.GetDepth(), sample, connection.GetRoot(), 1, 1);
        graphicsContext = xcb_generate_id(connection);
        xcb_create_gc(connection, graphicsContext, sample, 0, nullptr);
        xcb_free_pixmap(connection, sample);
    }
    return graphicsContext;
}

xcb_cursor_t ZDisplay::CreateCursor(const ZBitmap& picture, ZVector2DT<int> hotSpot) {
    const xcb_render_pictformat_t format = FindAlphaFormat(connection);
    if (!format || picture.IsEmpty()) return XCB_NONE;

    const auto width = static_cast<uint16_t>(picture.Width());
    const auto height = static_cast<uint16_t>(picture.Height());
    const xcb_pixmap_t pixels = xcb_generate_id(connection);
    xcb_create_pixmap(connection, 32, pixels, connection.GetRoot(), width, height);
    const xcb_gcontext_t context = xcb_generate_id(connection);
    xcb_create_gc(connection, context, pixels, 0, nullptr);
    xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixels, context, width, height, 0, 0, 0, 32,
                  uint32_t{width} * height * sizeof(ZColor),
                  reinterpret_cast<const uint8_t*>(picture.Row(0)));
    const xcb_render_picture_t source = xcb_generate_id(connection);
    xcb_render_create_picture(connection, source, pixels, format, 0, nullptr);
    const xcb_cursor_t cursor = xcb_generate_id(connection);
    xcb_render_create_cursor(connection, cursor, source, static_cast<uint16_t>(hotSpot.x),
                             static_cast<uint16_t>(hotSpot.y));
    xcb_render_free_picture(connection, source);
    xcb_free_gc(connection, context);
    xcb_free_pixmap(connection, pixels);
    return cursor;
}
