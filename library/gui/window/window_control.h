#pragma once

#include <memory>

#include "core/content/rect.h"
#include "core/text/string_list.h"
#include "core/threads/event.h"
#include "core/threads/relaxed.h"
#include "gui/window/system_event.h"

class ZDrawer;
class ZWindowDescriptor;

// The functions of a control that the window system calls. A control for which
// ZWindowSystem::CreateNativeWindow has made a window of the screen gets input and is painted together with
// the controls in it. All calls come on the GUI thread, where controls are also destroyed.
class ZWindowControl : public ZEventTarget {
public:
    using Point = ZVector2DT<int>;

    struct WindowState {
        ZString title;
        Point size;  // the collapsed size while the window is collapsed
        Point minimalSize;
        Point maximalSize;  // the present size in a direction in which the window cannot be resized
        bool active = false;
        bool closeOnDeactivate = false;
        bool activateOnMouseMove = false;  // true for menus
        bool acceptsDroppedFiles = false;
    };

    ZWindowControl();
    ~ZWindowControl() override;

    // The root of the tree of controls, which is the window.
    virtual ZWindowControl& GetWindow() = 0;
    virtual void OnTimer() = 0;

    // The window system calls the rest for windows only.
    virtual WindowState GetWindowState() const = 0;
    // Takes over a new size of the system window.
    virtual void ResizeTo(int width, int height) = 0;
    virtual void SetScreenPosition(Point position) = 0;

    // Answers whether any control has used the event.
    virtual bool DispatchEvent(const ZSystemEvent& event) = 0;
    // No dialog blocks the window.
    virtual bool AcceptsInput() const = 0;
    // The control at the position takes the mouse although the window is not the active one.
    virtual bool TakesInputWhileInactive(Point position) = 0;
    // A press has ended a menu or a dialog and may do nothing else. But if there is text at the position, the
    // keys that follow are meant for that.
    virtual void PlaceCaret(Point position) = 0;
    // Brings the window, or the dialog that blocks it, to the front and gives it the keyboard.
    virtual void ActivateWindow() = 0;
    virtual void UpdateMouseCursor() = 0;
    virtual void OnCaptureLost() = 0;
    virtual void OnMouseLeave() = 0;
    virtual bool DispatchDroppedFiles(const ZStringList& paths) = 0;

    // Marks everything visible as dirty and asks for a repaint.
    virtual void Invalidate() = 0;
    // The steps of painting: mark everything as dirty, collect the dirty areas, draw them.
    virtual void MarkAllDirty() = 0;
    virtual void PreparePaint() = 0;
    virtual void PaintTree(ZDrawer& drawer) = 0;

    // How the dialog ended, 0 while it runs. Any thread may end it.
    ZRelaxed<int> modalResult = 0;

private:
    friend class ZWindowSystem;
    std::unique_ptr<ZWindowDescriptor> systemWindow;
};
