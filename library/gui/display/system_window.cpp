#include "gui/display/system_window.h"

#include <xcb/shape.h>
#include <xcb/xcbext.h>

#include <algorithm>

#include "gui/display/display.h"

namespace {

constexpr uint32_t EventMask = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                               XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                               XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_LEAVE_WINDOW |
                               XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE |
                               XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_PROPERTY_CHANGE;

constexpr int LargestSide = 32767;

// What a window's hints tell the manager.
enum ManagerHint : uint32_t {
    UserPosition = 1,
    ProgramPosition = 4,
    ProgramSize = 8,
    MinimalSize = 16,
    MaximalSize = 32
};

// What the window manager says of a window.
enum ManagerState : uint32_t { Withdrawn = 0, Iconic = 3 };

uint32_t GetManagerState(const ZConnection& connection, xcb_window_t window) {
    const auto state = connection.GetProperty(window, connection[ZAtom::WMState]).Words();
    return state.empty() ? Withdrawn : state[0];
}

uint32_t Side(int length) {
    return static_cast<uint32_t>(std::clamp(length, 1, LargestSide));
}

// Like xcb_put_image, but without copying the rows into one block first.
void PutImage(const ZConnection& connection, xcb_window_t window, xcb_gcontext_t context,
              const ZBitmap& picture, const ZRect& part) {
    xcb_put_image_request_t request{.format = XCB_IMAGE_FORMAT_Z_PIXMAP,
                                    .drawable = window,
                                    .gc = context,
                                    .width = static_cast<uint16_t>(part.Width()),
                                    .height = static_cast<uint16_t>(part.Height()),
                                    .dst_x = static_cast<int16_t>(part.left),
                                    .dst_y = static_cast<int16_t>(part.top),
                                    .depth = connection.GetDepth()};
    constexpr size_t spare = 2;  // XCB writes to the two entries before the first piece
    std::vector<iovec> pieces(spare);
    pieces.push_back({&request, sizeof request});
    for (int y = part.top; y <= part.bottom; ++y)
        pieces.push_back({const_cast<ZColor*>(picture.Row(y) + part.left), part.Width() * sizeof(ZColor)});
    const xcb_protocol_request_t kind{
        .count = pieces.size() - spare, .opcode = XCB_PUT_IMAGE, .isvoid = true};
    xcb_send_request(connection, 0, &pieces[spare], &kind);
}

}  // namespace

ZSystemWindow::ZSystemWindow(ZDisplay& ownDisplay, Kind windowKind, const ZString& windowTitle,
                             Point position, Point windowSize)
    : display(ownDisplay),
      kind(windowKind),
      title(windowTitle),
      lastPosition(position),
      size(windowSize),
      isFree(kind == Free) {
    display.AddWindow(*this);
    Create();
}

ZSystemWindow::~ZSystemWindow() {
    Hide();
    Destroy();
    display.RemoveWindow(*this);
}

void ZSystemWindow::Create() {
    const ZConnection& connection = display.connection;
    id = xcb_generate_id(connection);
    const Point position = host ? Point() : lastPosition;
    // An embedded window is override-redirect too, or the host's toolkit could intercept our requests for it.
    const uint32_t values[] = {0, host || isFree, EventMask, connection.GetColormap()};
    const auto cookie = xcb_create_window(
        connection, connection.GetDepth(), id, host ? host : connection.GetRoot(),
        static_cast<int16_t>(position.x), static_cast<int16_t>(position.y),
        static_cast<uint16_t>(Side(size.x)), static_cast<uint16_t>(Side(size.y)), 0,
        XCB_WINDOW_CLASS_INPUT_OUTPUT, connection.GetVisual(),
        XCB_CW_BORDER_PIXEL | XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP, values);
    sizeRequest = cookie.sequence;

    connection.SetText(id, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, std::string_view("ZWindow\0ZWindow\0", 16));
    connection.SetProperty(id, connection[ZAtom::WMProtocols], XCB_ATOM_ATOM,
                           {connection[ZAtom::WMDeleteWindow], connection[ZAtom::WMTakeFocus]});
    constexpr uint32_t setsDecorations = 2, noDecorations = 0;
    connection.SetProperty(id, connection[ZAtom::MotifWMHints], connection[ZAtom::MotifWMHints],
                           {setsDecorations, 0, noDecorations, 0, 0});
    connection.SetProperty(id, connection[ZAtom::WindowType], XCB_ATOM_ATOM,
                           {connection[ZAtom::WindowTypeDialog]});
    if (host) {
        constexpr uint32_t version = 0, isMapped = 1;
        connection.SetProperty(id, connection[ZAtom::EmbedInfo], connection[ZAtom::EmbedInfo],
                               {version, isMapped});
    }
    SetTitle(title);
    if (acceptsFiles) {
        acceptsFiles = false;
        SetAcceptsFiles(true);
    }
}

void ZSystemWindow::Destroy() {
    if (id) xcb_destroy_window(display.connection, id);
    id = XCB_NONE;
}

void ZSystemWindow::OnDestroyed() {
    // The X window is gone already, so it must get no further requests.
    id = XCB_NONE;
    host = XCB_NONE;
    isShown = false;
    updateRect = {};
    display.OnHidden(*this);
}

// Creates a new X window inside the host's. Some Wayland compositors take the keyboard away from a window
// that has ever stood on the screen by itself.
bool ZSystemWindow::Embed(xcb_window_t newHost) {
    Hide();
    Destroy();
    host = newHost;
    Create();
    // Waits until the server has done this: the host may destroy its window next, and ours must not be in it.
    const bool isThere = display.connection.Exists(id);
    if (!isThere) OnDestroyed();
    return isThere;
}

// Menus stay above all windows that the desktop manages, so a dialog over a menu must be override-redirect as
// well. Some window managers check that only once, so the X window is created anew.
void ZSystemWindow::SetOwner(ZSystemWindow* newOwner) {
    owner = newOwner;
    const bool shouldBeFree = kind == Free || (owner && owner->IsMenu());
    if (isShown || host || shouldBeFree == isFree) return;
    isFree = shouldBeFree;
    Destroy();
    Create();
}

// Window managers enforce the size limits that the host has set for its window, so these are widened too.
void ZSystemWindow::ResizeHost(Point newSize) {
    if (!host) return;
    const uint32_t values[] = {Side(newSize.x), Side(newSize.y)};
    auto hints = display.connection.GetProperty(host, XCB_ATOM_WM_NORMAL_HINTS).Words();
    if (hints.size() > 8 && hints[0] & MaximalSize) {
        for (int side = 0; side < 2; ++side) {
            uint32_t &smallest = hints[5 + side], &largest = hints[7 + side];
            // A window that the user cannot resize stays that way.
            if (smallest == largest) smallest = largest = values[side];
            smallest = std::min(smallest, values[side]);
            largest = std::max(largest, values[side]);
        }
        display.connection.SetProperty(host, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
    }
    xcb_configure_window(display.connection, host, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
}

void ZSystemWindow::SetManagerHints() {
    const ZConnection& connection = display.connection;
    const bool hasLimits = maximalSize.x > 0 && maximalSize.y > 0;
    const uint32_t flags =
        UserPosition | ProgramPosition | ProgramSize | (hasLimits ? MinimalSize | MaximalSize : 0);
    std::vector<uint32_t> hints(18);
    hints[0] = flags;
    hints[5] = Side(minimalSize.x);
    hints[6] = Side(minimalSize.y);
    hints[7] = Side(maximalSize.x);
    hints[8] = Side(maximalSize.y);
    connection.SetProperty(id, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);

    constexpr uint32_t hasInputField = 1, takesInput = 1;
    connection.SetProperty(id, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS,
                           {hasInputField, takesInput, 0, 0, 0, 0, 0, 0, 0});
    if (owner && owner->GetId())
        connection.SetProperty(id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW,
                               {connection.GetTopLevel(owner->GetId())});
}

void ZSystemWindow::Show() {
    if (!id) Create();
    if (IsManaged() && !host) SetManagerHints();
    if (!host) Raise();
    isShown = true;
    xcb_map_window(display.connection, id);
    // Hosts look for the window as soon as we have answered them.
    if (host) display.connection.Synchronize();
}

void ZSystemWindow::Hide() {
    const bool wasShown = std::exchange(isShown, false);
    updateRect = {};
    // Also for a window that was not shown yet: it may have been given the focus already.
    display.OnHidden(*this);
    if (!wasShown || !id) return;
    const ZConnection& connection = display.connection;
    xcb_unmap_window(connection, id);
    if (host || isFree) return;
    // On another workspace the window is unmapped already, and without this event it would come back there.
    xcb_unmap_notify_event_t event{};
    event.response_type = XCB_UNMAP_NOTIFY;
    event.event = connection.GetRoot();
    event.window = id;
    xcb_send_event(connection, false, event.event, ZConnection::ToManager,
                   reinterpret_cast<const char*>(&event));
}

void ZSystemWindow::Raise() {
    const uint32_t above = XCB_STACK_MODE_ABOVE;
    if (id) xcb_configure_window(display.connection, id, XCB_CONFIG_WINDOW_STACK_MODE, &above);
}

void ZSystemWindow::Minimize() {
    const ZConnection& connection = display.connection;
    if (id && kind == Managed)
        connection.SendMessage(connection.GetRoot(), ZConnection::ToManager, id, ZAtom::WMChangeState,
                               {Iconic});
}

bool ZSystemWindow::IsMinimized() const {
    return id && kind == Managed && GetManagerState(display.connection, id) == Iconic;
}

bool ZSystemWindow::IsOutOfSight() const {
    const ZConnection& connection = display.connection;
    return IsVisible() && !host && !IsMinimized() && !connection.IsInReach(id) &&
           !connection.IsInReach(GetOutermost().id);
}

bool ZSystemWindow::IsClosedByHost() const {
    const ZConnection& connection = display.connection;
    if (!host || connection.IsViewable(id)) return false;
    const xcb_window_t topLevel = connection.GetTopLevel(host);
    // On another workspace, some window managers call a window withdrawn too, but hide only their frame
    // around it.
    const bool isClosed =
        connection.IsViewable(topLevel) ||
        (!connection.IsMapped(topLevel) && GetManagerState(connection, topLevel) == Withdrawn);
    // The user may have brought the window back between these questions.
    return isClosed && !connection.IsViewable(id);
}

void ZSystemWindow::Move(Point position) {
    lastPosition = position;
    const uint32_t values[] = {static_cast<uint32_t>(position.x), static_cast<uint32_t>(position.y)};
    if (id) xcb_configure_window(display.connection, id, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, values);
}

void ZSystemWindow::Resize(Point newSize) {
    if (newSize == size) return;
    size = newSize;
    const uint32_t values[] = {Side(size.x), Side(size.y)};
    if (id)
        sizeRequest = xcb_configure_window(display.connection, id,
                                           XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values)
                          .sequence;
}

void ZSystemWindow::OnResized(Point newSize, uint32_t sequence) {
    // The event may be older than our latest request for a size.
    const bool isLate = ZConnection::IsBefore(sequence, sizeRequest);
    const bool isKnown = Side(newSize.x) == Side(size.x) && Side(newSize.y) == Side(size.y);
    if (isLate || isKnown) return;
    size = newSize;
    display.queue.Post({this, ZMessage::Resized, ZMessage::Pack(newSize)});
}

ZRect ZSystemWindow::GetBounds() const {
    const ZConnection& connection = display.connection;
    const auto place = connection.Ask(xcb_translate_coordinates_reply,
                                      xcb_translate_coordinates(connection, id, connection.GetRoot(), 0, 0));
    const Point origin = place ? Point{place->dst_x, place->dst_y} : lastPosition;
    return {origin.x, origin.y, origin.x + size.x - 1, origin.y + size.y - 1};
}

void ZSystemWindow::SetTitle(const ZString& newTitle) {
    title = newTitle;
    if (!id) return;
    const std::string text = title.ToStdString();
    const ZConnection& connection = display.connection;
    connection.SetText(id, connection[ZAtom::WMName], connection[ZAtom::UTF8String], text);
    connection.SetText(id, XCB_ATOM_WM_NAME, connection[ZAtom::UTF8String], text);
}

void ZSystemWindow::SetSizeLimits(Point minimum, Point maximum) {
    if (minimum == minimalSize && maximum == maximalSize) return;
    minimalSize = minimum;
    maximalSize = maximum;
    if (isShown && IsManaged() && !host) SetManagerHints();
}

void ZSystemWindow::SetShape(const ZAlphaMask& mask) {
    constexpr uint8_t leastCoverage = 100;
    std::vector<xcb_rectangle_t> parts;
    for (int y = 0; y < mask.Height(); ++y) {
        const uint8_t* const row = mask.Row(y);
        for (int x = 0; x < mask.Width();) {
            const int start = x;
            while (x < mask.Width() && row[x] >= leastCoverage) ++x;
            if (x > start)
                parts.push_back({static_cast<int16_t>(start), static_cast<int16_t>(y),
                                 static_cast<uint16_t>(x - start), 1});
            else
                ++x;
        }
    }
    if (id && display.connection.HasExtension(xcb_shape_id))
        xcb_shape_rectangles(display.connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING,
                             XCB_CLIP_ORDERING_YX_BANDED, id, 0, 0, static_cast<uint32_t>(parts.size()),
                             parts.data());
}

void ZSystemWindow::SetCursor(xcb_cursor_t cursor) {
    if (id) xcb_change_window_attributes(display.connection, id, XCB_CW_CURSOR, &cursor);
}

void ZSystemWindow::SetAcceptsFiles(bool accepts) {
    if (accepts == acceptsFiles || !id) return;
    acceptsFiles = accepts;
    const ZConnection& connection = display.connection;
    constexpr uint32_t protocolVersion = 5;
    if (accepts)
        connection.SetProperty(id, connection[ZAtom::DropAware], XCB_ATOM_ATOM, {protocolVersion});
    else
        xcb_delete_property(connection, id, connection[ZAtom::DropAware]);
}

void ZSystemWindow::Invalidate(const ZRect& rect) {
    updateRect = updateRect.United(ZRect().Intersect(rect, ZRect::At({}, size)));
}

void ZSystemWindow::Draw(const ZBitmap& picture, const ZRect& rect) {
    const ZRect part = ZRect().Intersect(rect, {0, 0, picture.Width() - 1, picture.Height() - 1});
    if (!id || part.IsEmpty()) return;
    const ZConnection& connection = display.connection;
    const size_t rowBytes = static_cast<size_t>(part.Width()) * sizeof(ZColor);
    constexpr size_t headerBytes = 32;
    const size_t longest = size_t{xcb_get_maximum_request_length(connection)} * 4 - headerBytes;
    const int rowsAtOnce = static_cast<int>(std::clamp<size_t>(longest / rowBytes, 1, LargestSide));

    for (int y = part.top; y <= part.bottom; y += rowsAtOnce)
        PutImage(connection, id, display.GetGraphicsContext(), picture,
                 {part.left, y, part.right, std::min(y + rowsAtOnce - 1, part.bottom)});
}
