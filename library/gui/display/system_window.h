#pragma once

#include "core/text/string.h"
#include "gui/display/connection.h"
#include "gui/raster/alpha_mask.h"

class ZDisplay;

// A window of the display server. It stands on the screen by itself, or inside a window of the host. Hosts
// destroy their window with ours in it whenever they like: this object stays, and the next Embed or Show
// makes the server's part anew.
class ZSystemWindow {
public:
    using Point = ZVector2DT<int>;

    enum Kind {
        Managed,  // a dialog that the window manager places, without decorations
        Free      // menus, tool windows and editors: nobody but us moves them
    };

    // Hidden at first.
    ZSystemWindow(ZDisplay& ownDisplay, Kind windowKind, const ZString& windowTitle, Point position,
                  Point windowSize);
    ~ZSystemWindow();
    ZSystemWindow(const ZSystemWindow&) = delete;
    ZSystemWindow& operator=(const ZSystemWindow&) = delete;

    // None after the server has destroyed it.
    xcb_window_t GetId() const { return id; }
    // Puts it into the host's window, or with XCB_NONE back on the screen, and hides it. False when the
    // host's window has gone.
    bool Embed(xcb_window_t newHost);
    xcb_window_t GetHost() const { return host; }
    void ResizeHost(Point newSize);
    // The host has taken it from the screen and still keeps it; a mere minimizing does not count.
    bool IsClosedByHost() const;
    // The window manager knows it, or the host's window around it.
    bool IsManaged() const { return host || !isFree; }
    // Or a dialog over one.
    bool IsMenu() const { return owner && !IsManaged(); }
    // Above which window it stays. The owner outlives its windows, or they get another one.
    void SetOwner(ZSystemWindow* newOwner);
    ZSystemWindow* GetOwner() const { return owner; }

    void Show();
    void Hide();
    bool IsVisible() const { return isShown && id; }
    void Minimize();
    bool IsMinimized() const;
    // In front of others, where that is not the host's affair.
    void Raise();

    void Move(Point position);
    void Resize(Point newSize);
    // On the screen. The server is asked each time, for hosts and window managers move without telling.
    ZRect GetBounds() const;
    Point GetSize() const { return size; }
    void SetTitle(const ZString& newTitle);
    // For those who resize it from outside.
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

    // What the server reports.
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
    uint32_t sizeRequest = 0;  // the latest of ours
    Point minimalSize;
    Point maximalSize;
    xcb_window_t id = XCB_NONE;
    xcb_window_t host = XCB_NONE;
    ZSystemWindow* owner = nullptr;
    bool isFree;  // as the server's part was made
    bool isShown = false;
    bool acceptsFiles = false;
    ZRect updateRect;
};
