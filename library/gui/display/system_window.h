#pragma once

#include "core/text/string.h"
#include "gui/display/connection.h"
#include "gui/raster/alpha_mask.h"

class ZDisplay;

// A window of the display server. It stands on the screen by itself, or inside a window of the host. Hosts
// may destroy their window with ours in it at any moment: this object stays, and the next Embed or Show
// creates a new X window for it.
class ZSystemWindow {
public:
    using Point = ZVector2DT<int>;

    enum Kind {
        Managed,  // a dialog that the window manager places, without decorations
        Free      // menus, tool windows and editors: override-redirect, the window manager ignores them
    };

    // Hidden at first.
    ZSystemWindow(ZDisplay& ownDisplay, Kind windowKind, const ZString& windowTitle, Point position,
                  Point windowSize);
    ~ZSystemWindow();
    ZSystemWindow(const ZSystemWindow&) = delete;
    ZSystemWindow& operator=(const ZSystemWindow&) = delete;

    // XCB_NONE after the server has destroyed the window.
    xcb_window_t GetId() const { return id; }
    // Embeds it in the host's window, or with XCB_NONE makes it a top-level window again, and hides it. False
    // when the host's window has gone.
    bool Embed(xcb_window_t newHost);
    xcb_window_t GetHost() const { return host; }
    void ResizeHost(Point newSize);
    // The host has hidden the window without destroying it; minimising does not count.
    bool IsClosedByHost() const;
    // The window manager manages it, or the host's window around it.
    bool IsManaged() const { return host || !isFree; }
    // True also for a dialog over a menu.
    bool IsMenu() const { return owner && !IsManaged(); }
    // The window stays above its owner. When that is destroyed, the owner's own owner takes its place.
    void SetOwner(ZSystemWindow* newOwner);
    ZSystemWindow* GetOwner() const { return owner; }
    const ZSystemWindow& GetOutermost() const { return owner ? owner->GetOutermost() : *this; }

    void Show();
    void Hide();
    bool IsVisible() const { return isShown && id; }
    void Minimize();
    bool IsMinimized() const;
    // Hidden together with its owners, though not minimised: on another workspace, or while the desktop is
    // shown. Never true for an embedded window.
    bool IsOutOfSight() const;
    // In front of all others. Not for an embedded window, which moves with the host's.
    void Raise();

    void Move(Point position);
    void Resize(Point newSize);
    // On the screen. The server is asked each time, for hosts and window managers move without telling.
    ZRect GetBounds() const;
    Point GetSize() const { return size; }
    void SetTitle(const ZString& newTitle);
    // For the window manager, when the user resizes the window.
    void SetSizeLimits(Point minimum, Point maximum);
    // Pixels that the mask covers by less than 100 of 255 do not belong to the window.
    void SetShape(const ZAlphaMask& mask);
    void SetCursor(xcb_cursor_t cursor);
    void SetAcceptsFiles(bool accepts);

    // Notes what must be painted; the GUI thread gets a Paint message for it.
    void Invalidate(const ZRect& rect);
    bool NeedsPaint() const { return IsVisible() && !updateRect.IsEmpty(); }
    ZRect TakeUpdateRect() { return std::exchange(updateRect, ZRect()); }
    // Copies a part of the picture to the same place in the window.
    void Draw(const ZBitmap& picture, const ZRect& rect);

    // Called for the events of the server.
    void OnResized(Point newSize, uint32_t sequence);
    void OnDestroyed();

private:
    void Create();
    void Destroy();
    void SetManagerHints();

    ZDisplay& display;
    const Kind kind;
    ZString title;
    Point lastPosition;
    Point size;
    uint32_t sizeRequest = 0;  // the sequence number of the latest one
    Point minimalSize;
    Point maximalSize;
    xcb_window_t id = XCB_NONE;
    xcb_window_t host = XCB_NONE;
    ZSystemWindow* owner = nullptr;
    bool isFree;  // override-redirect also when it is not embedded
    bool isShown = false;
    bool acceptsFiles = false;
    ZRect updateRect;
};
