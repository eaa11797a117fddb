#pragma once

#include <array>
#include <climits>
#include <memory>
#include <optional>

#include "core/content/content.h"
#include "core/content/keyboard_shortcut.h"
#include "core/tag_table.h"
#include "gui/controls/control_pointer.h"
#include "gui/controls/style.h"
#include "gui/display/key.h"
#include "gui/window/window_control.h"
#include "values/enums.h"

class ZBitmap;
class ZCaptionButton;
class ZCursor;
class ZLayout;
class ZStatic;
class ZWindowSystem;
class ZXMLItem;

struct ZOnClickParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
    int x = 0;  // in the window
    int y = 0;
};

// The base of every control and every window. Controls form a tree in which each owns its children; the root
// is the window. Sizes flow up the tree, positions down, and nothing is placed or painted before the window
// is shown. Only the GUI thread touches a control.
//
//     auto& rows = panel.AddLayout<ZLayoutTop>();
//     auto& reset = panel.Add<ZButton>("reset", "Reset");
//     reset.notifyEvent.AddHandler(this, &Editor::OnReset);
//
// Where a field has a setter, use that once the window is shown. Each section is implemented in the file of
// its name in the folder "control".
class ZControl : public ZWindowControl {
public:
    using Size = ZVector2DT<int>;

    enum Direction : uint8_t { Horizontal = 1, Vertical = 2, BothDirections = 3 };
    enum Border : uint8_t { LeftBorder = 1, RightBorder = 2, TopBorder = 4, BottomBorder = 8 };
    enum StandardButton : uint8_t { CloseButton = 1, MaximizeButton = 2, MinimizeButton = 4, HelpButton = 8 };
    enum MouseEvent {
        LeftClick,
        RightClick,
        MiddleClick,
        LeftDoubleClick,
        RightDoubleClick,
        MiddleDoubleClick,
    };

    // ---- Tree

    // The parent deletes the control, unless the control is destroyed before, for example as a member
    // variable. An empty id is replaced by a generated number.
    explicit ZControl(ZControl* parentControl, const ZString& controlId = {});
    ~ZControl() override;
    ZControl(const ZControl&) = delete;
    ZControl& operator=(const ZControl&) = delete;

    // Makes a child; the arguments are those that follow the parent in its constructor.
    template <typename Control, typename... Arguments>
    Control& Add(Arguments&&... arguments) {
        return *new Control(this, std::forward<Arguments>(arguments)...);
    }
    // Adds a layout after the others; the arguments are those that follow the control in its constructor.
    template <typename Layout, typename... Arguments>
    Layout& AddLayout(Arguments&&... arguments) {
        return *new Layout(this, std::forward<Arguments>(arguments)...);
    }

    const ZString& GetId() const { return id; }
    void SetId(const ZString& newId);
    bool HasGeneratedId() const { return isIdGenerated; }
    bool IsWindow() const { return !parent; }
    ZControl& GetWindow() override { return *window; }
    // Answers whether the focused control was among them.
    bool DestroyChildren(int from = 0);
    void RemoveLayouts();
    // Points are in the window's coordinates.
    ZControl* ChildAt(int windowX, int windowY) const;
    ZControl* DeepestChildAt(int windowX, int windowY);

    // The window's own style, or else the default one. Throws when there is neither.
    ZStyle& GetStyle() const;
    void SetStyle(ZStyle* newStyle);
    void InheritStyle(const ZControl& other);
    void ReleaseStyle();
    int ScaleX(int size) const;
    int ScaleY(int size) const;

    ZControl* const parent;
    ZControl* const window;
    ZList<ZControl*> children;  // owned; their constructors add them, their destructors remove them
    ZList<ZLayout*> layouts;    // the same
    ZTagTable attachments;
    bool keepOnDestroyChildren = false;

    // ---- Properties

    // Reads the attributes that all controls have, then makes the children.
    virtual void LoadFromXml(const ZXMLItem& item);
    void SetVisible(bool isVisible);
    void SetEnabled(bool isEnabled);
    void SetCollapsed(bool isCollapsed);
    void ToggleCollapsed() { SetCollapsed(!collapsed); }
    virtual void OnCollapsedChanged() {}
    void SetCaption(const ZString& text, ZCaptionType type = ZCaptionType::Normal);
    void SetCaptionType(ZCaptionType type);
    void SetCaptionButtons(uint8_t buttons);
    void SetCaptionContent(const ZContent& content) { captionContent = content; }
    // The content that was set, or else the caption's text.
    ZContent GetCaptionContent() const { return captionContent.value_or(ZContent(caption)); }
    ZCaptionButton& AddCaptionButton(std::unique_ptr<ZCaptionButton> button);
    ZCaptionButton& InsertCaptionButton(int index, std::unique_ptr<ZCaptionButton> button);
    void SetHelp(const ZString& text) { help = text; }
    // The client control fills what the layouts leave.
    void SetClientControl(ZControl* control);
    void SetControlType(ZControlType type);
    void SetFont(ZStdFont newFont);
    // Removes the caption's help button when there is no help to show.
    void UpdateHelpButton();
    // The control and all above it are visible, and it has a size.
    bool IsShown() const;
    // The control and all above it are enabled.
    bool IsEnabled() const;

    ZControlType controlType = ZControlType::Control;
    ZStdFont font = ZStdFont::Normal;
    ZString caption;
    std::optional<ZContent> captionContent;
    ZCaptionType captionType = ZCaptionType::None;
    uint8_t captionButtons = CloseButton | MaximizeButton | MinimizeButton | HelpButton;
    ZList<std::unique_ptr<ZCaptionButton>> captionButtonList;
    ZControlPointer<> linkedLabel;        // shown and enabled together with this control
    ZControlPointer<> collapseGroupNext;  // the next one in a ring of controls that collapse together
    bool visible = true;
    bool enabled = true;
    bool childrenFollowEnabled = true;  // when off, all children count as disabled, except independent ones
    bool independent = false;           // for captions: stays enabled, and passes unused presses on
    bool collapsable = false;
    bool collapsed = false;

    // ---- Sizes

    // While the control is collapsed, its collapsed size.
    int GetWidth() const { return collapsed && collapsedWidth ? collapsedWidth : width; }
    int GetHeight() const { return collapsed && collapsedHeight ? collapsedHeight : height; }
    Size GetSize() const { return {GetWidth(), GetHeight()}; }
    void SetSize(Size size);

    // The minimal and the preferred size of the control's own content.
    virtual Size ComputeContentSize() { return {}; }
    virtual Size GetPreferredContentSize() { return ComputeContentSize(); }
    // The Directions in which the control can use more space.
    virtual uint8_t GetAdaptDirections();
    // For plastic controls (see `plastic`): the content's height for a width, or its width for a height.
    virtual int ComputePlasticSize(bool widthFromHeight, int size);
    // Sets the minimal size to what the children need at their present sizes, and enlarges the control to it.
    virtual void ComputeRequiredSize();
    void ApplyDefaultSize();
    void ApplyDefaultSizes();
    void ComputeMinimalSizes();
    void ComputeAdaptedSizes();
    // Raises a content size to one with about the aspect ratio of the screen.
    Size PlasticAdapt(Size size);
    // Makes the window's next layout find all minimal sizes anew, and then lays the control out.
    void ResetDetectedMinimalSize();

    int width = 0;
    int height = 0;
    int minimalWidth = 0;
    int minimalHeight = 0;
    int maximalWidth = INT_MAX;
    int maximalHeight = INT_MAX;
    int minimalClientWidth = 0;  // before the style scales it
    int minimalClientHeight = 0;
    int collapsedWidth = 0;  // 0 = not changed by collapsing
    int collapsedHeight = 0;
    float aspect = 1;
    bool autodetectMinimalSize = true;
    bool autoSize = true;          // grows to its minimal size
    bool shrinkToMinimal = false;  // and shrinks to it
    bool ratioFromMinimalSize = false;
    bool layoutsInMinimalSize = true;
    bool fitAbsoluteChildren = true;  // makes room also for children that no layout places
    bool adaptSize = true;
    bool plastic = false;  // its width and height depend on each other, as with wrapped text
    bool plasticAdaptSize = false;

    // ---- Placement

    // Relative to the parent.
    Point ComputePosition() const;
    int ComputeLeft() const { return ComputePosition().x; }
    int ComputeTop() const { return ComputePosition().y; }
    ZRect GetRectInParent() const;
    // Where the control's own content goes.
    ZRect GetClientRect();
    bool HitTest(int windowX, int windowY);
    // The mouse position of an event, relative to this control.
    Point ToLocal(const ZSystemEvent& event) const { return {event.x - originX, event.y - originY}; }
    Point ToScreen(Point local) const;

    // Places this control and all below it again, and repaints them.
    void UpdateLayout();
    void PlaceRecursive();
    // PlaceRecursive calls this for each control.
    virtual void UpdatePlacement();
    void ArrangeChildren();
    void ComputeRects();
    virtual void AdjustContentRects(ZRect& /*ownBounds*/, ZRect& /*client*/) {}
    void ComputeOrigin();
    // Places this control in an area of its parent, by its ratios, borders and placement.
    void PlaceClientControl(const ZRect& area);

    int x = 0;  // a window's position is that on the screen
    int y = 0;
    int offsetX = 0;  // by which it is scrolled
    int offsetY = 0;
    int originX = 0;  // its upper left corner in the window
    int originY = 0;
    ZRect bounds;          // inside its frame; these four are in its own coordinates
    ZRect fullClientRect;  // for its children
    ZRect clientRect;      // what the layouts leave of that
    ZRect visibleRect;     // what its ancestors don't cut off
    ZControl* clientControl = nullptr;
    ZLayout* ownerLayout = nullptr;  // the layout that places it
    int layoutRatioX = 100;          // its share of spare space
    int layoutRatioY = 100;
    int layoutBorderX = 0;
    int layoutBorderY = 0;
    int layoutSpace = 0;  // an additional gap behind it
    int gridColumnSpan = 0;
    int gridRowSpan = 0;
    ZAlignment layoutPlacement = ZAlignment::Left;  // in a direction whose ratio is 0
    bool layoutPlaced = false;
    bool absoluteInLayout = false;  // ignores offsetX and offsetY
    bool overlayControl = false;    // lies at its own position, also over the parent's frame
    bool placed = false;            // at least once

    // ---- Painting

    virtual uint8_t GetDrawState() const;
    virtual ZColor GetStateColor(ZStdColor color);
    virtual void DrawBackground(ZDrawer& drawer);
    // Draws the control's content, in its own coordinates, over its background and under its children.
    virtual void Draw(ZDrawer& /*drawer*/) {}
    // Shows the present values of the variables behind the control. Never notifies.
    virtual void Refresh() { Invalidate(); }
    void Invalidate() override;
    void InvalidateRect(const ZRect& rect);
    // Paints the dirty parts of the window at once.
    void UpdateWindow();
    void RepaintNow();
    // Marks the area as dirty without asking for a repaint. False when it was dirty already.
    bool MarkDirty(const ZRect& rect);
    void MarkAllDirty() override;
    void PreparePaint() override { PreparePaint({}); }
    void PaintTree(ZDrawer& windowDrawer) override;

    ZEvent<ZOnNotifyParams> paintCallback;  // fired after it and its children were painted
    ZRect pendingRect;                      // the dirty area, which the renderer collects
    bool passive = false;         // does not repaint for mouse and focus, and has its parent's cursor
    bool hoverHighlight = false;  // drawn in the Hot state under the mouse
    bool showPressed = true;
    bool invertColors = false;     // set by the style
    bool selectedDrawing = false;  // reverses invertColors while something selected is drawn
    bool textShadow = true;
    bool windowBorder = false;  // framed as a window is, whatever its type

    // ---- Input

    // Routes the event through this control and those below it. Any of them may be gone afterwards.
    bool DispatchEvent(const ZSystemEvent& event) override;
    // Passes an event of this control's window to a control of another window.
    bool ForwardEvent(ZControl& target, ZSystemEvent event);
    // Gets an event before the child (null for none) and OnEvent do; true keeps it from both.
    virtual bool PreviewEvent(ZControl* child, const ZSystemEvent& event);
    // Mouse events come here only if no child has used them, and keys only while no child has the focus. The
    // base moves the focus by keys and closes the window by Esc.
    virtual bool OnEvent(const ZSystemEvent& event);
    // After AddWindowEventHandler, gets the events that no control of the window has used.
    virtual bool OnWindowEvent(const ZSystemEvent& event);
    // Answers whether one of its own shortcuts takes the key.
    bool OfferShortcut(const ZSystemEvent& event, bool beforeChildren);
    void AddWindowEventHandler();
    void RemoveWindowEventHandler();

    // Call the handlers of notifyEvent: at once, or after the present input event.
    virtual bool Notify();
    virtual void PostNotify();
    // Posts any event in this control's name; `rest` are the parameters after processor and sender.
    template <typename Params, typename... Rest>
    bool Post(ZEvent<Params>& event, Rest... rest) {
        ZEventProcessor& processor = GetEventProcessor();
        if (!event.Post(processor, {&processor, this, rest...})) return false;
        processor.SignalPending();
        return true;
    }
    static ZEventProcessor& GetEventProcessor();

    // Each control has one timer.
    void SetTimer(int milliseconds);
    void KillTimer();
    void OnTimer() override { RepaintNow(); }

    virtual bool OnDropFiles(const ZStringList& paths);
    bool DispatchDroppedFiles(const ZStringList& paths) override;

    ZEvent<ZOnNotifyParams> notifyEvent;     // the user has changed it
    ZEvent<ZOnNotifyParams> notifyCallback;  // fired by values and edits that have loaded their state
    std::array<ZEvent<ZOnClickParams>, 6> mouseEvents;  // indexed by MouseEvent
    ZOnKeyboardShortcut shortcutEvent;
    bool acceptsInput = true;
    bool acceptsDroppedFiles = false;
    bool inputWhileInactive = false;  // takes the mouse without activating its window

    // ---- Mouse

    // A press captures the mouse until the last button is released. Calling ReleaseMouse earlier cancels the
    // press, as a lost capture does.
    void CaptureMouse();
    void ReleaseMouse();
    bool HasCapture() const { return parent && parent->captureChild == this && !captureChild; }
    // OnMouseEnter also sends MouseEnter to OnEvent, the other two send MouseLeave.
    virtual void OnMouseEnter();
    void OnMouseLeave() override;
    void OnCaptureLost() override;
    // For a point inside the control. A cursor that is put into `own` replaces the returned one.
    virtual ZStdCursor GetCursor(int localX, int localY, ZCursor*& own);
    void UpdateMouseCursor() override;
    void UpdateCursorAt(int localX, int localY);
    Point GetCursorPosition() const;  // in the window
    Point GetScreenCursorPosition() const;
    // False when the display does not let programs move the mouse.
    bool SetCursorPosition(int localX, int localY);
    static uint8_t GetKeyModifiers();

    uint8_t pressed = 0;  // the ZModifier bits of the buttons that went down on it
    bool mouseInside = false;

    // ---- Focus

    void SetFocus();
    void FocusNext() { NextFocusable()->SetFocus(); }
    void FocusPrevious() { PreviousFocusable()->SetFocus(); }
    // In the order of the tree, wrapping around. This control when there is no other.
    ZControl* NextFocusable() { return FindFocusable(1); }
    ZControl* PreviousFocusable() { return FindFocusable(-1); }
    bool CanTakeFocus() const;
    bool HasFocus() const { return window->focusedControl == this; }
    // The control or one below it has the focus.
    bool IsOnFocusPath() const;

    ZControl* focusedControl = nullptr;  // only set in a window
    bool tabStop = true;

    // ---- Help

    // Adds "info", and in derived classes "controlname", "control" and "controlitem" elements.
    virtual void DescribeUsage(ZXMLItem& item);
    virtual bool HasOwnUsageHelp() const { return false; }
    // The mode is that of ZGUIContext::showHelp.
    virtual void ShowHelp(int mode, ZControl& control);
    void OnHelpButton();

    ZString help;  // marked-up text
    bool useParentHelp = false;
    bool includeInHelp = true;      // the parent's help includes it
    bool collectChildHelp = false;  // its help is that of its children
    bool helpCollection = true;     // if off, the manual skips it, and its help page skips its children
    bool contextHelpKey = true;     // of a window: F1 shows help

    // ---- State

    // False when there was nothing to save.
    virtual bool SaveState(ZXMLItem& item);
    virtual void LoadState(const ZXMLItem& item);
    // Empty when the window has no file.
    ZString StateFilePath() const;
    void SaveStateToFile();
    void LoadStateFromFile();

    bool autoSaveState = true;  // a window reads its file at its first layout and writes it when hidden
    bool saveOnlyOnAccept = false;
    bool saveWindowPosSize = true;
    // All plug-in instances share a window's state file: clear this where controls show the settings of one.
    bool saveSubControlState = true;
    bool enableSaveState = true;  // the parent's state includes it
    bool layoutSaveRatio = false;
    bool stateLoaded = false;
    bool positionRestored = false;

    // ---- Windows: what only a control without a parent does

    // Ordinary windows are managed by the window manager; menus, tool windows and editors are not.
    void InitWindow(ZControl* ownerControl, const ZString& title, bool ordinary = true, Point position = {},
                    Size size = {1, 1});
    void SetOwner(ZControl* control);
    // Embeds it in a window of the host; 0 makes it top-level again. False when the host's window is gone.
    bool SetSystemParent(uintptr_t hostWindow);
    // Finds the minimal sizes if necessary and places all controls, also in a hidden window.
    void LayoutWindow();
    void ShowWindow();
    void HideWindow();
    // Runs a modal loop until EndModal and answers its result, a ZModalValue or a number of the dialog's own,
    // or 0 when the desktop or the host closed the window. Any control may have been destroyed meanwhile.
    virtual int ShowModal(ZControl* ownerControl);
    int ShowModal() { return ShowModal(owner); }
    virtual void Show(ZControl* ownerControl);
    void Show() { Show(owner); }
    // Shows and paints the window before it returns.
    void ShowImmediately();
    // EndModal and the functions that close a window may be called on any control in it.
    void EndModal(int result);
    void EndModal(ZModalValue result) { EndModal(static_cast<int>(result)); }
    void EndModalOk() { EndModal(ZModalValue::OK); }
    void Close();
    void CloseOwned();
    void CloseNonModal();
    virtual bool QueryClose();
    void RequestClose();
    void ActivateWindow() override;
    bool AcceptsInput() const override;
    bool IsSystemWindowVisible() const;
    // Neither the window nor an owner of it lies in a host's window.
    bool IsNotEmbedded() const;
    // Delivers the waiting messages and answers their number.
    static int ProcessMessages();

    // Adds a label and the control to the last layout, or to a new grid of two columns.
    ZStatic& AddLabeledControl(const ZContent& label, ZControl& control);
    // "buttonok" and "buttoncancel" along the bottom.
    void AddButtonBar(bool noDefaultButton = false);

    ZEvent<ZOnNotifyParams> closeEvent;  // fired when a window that is not modal closes
    ZControl* owner = nullptr;
    ZList<ZControl*> ownedWindows;  // shown over it; not deleted with it
    const ZBitmap* backgroundBitmap = nullptr;
    bool hasSystemWindow = false;
    bool shown = false;  // has been laid out
    bool active = false;
    bool embedded = false;
    bool ownedWindow = false;  // runs as a dialog
    bool modeless = false;
    bool showWithOwner = false;
    bool minimalSizeDetected = false;
    bool adaptedSizesDone = true;  // clear it for one pass of ComputeAdaptedSizes
    bool moveToScreenCenter = true;
    bool closeOnEscape = true;
    bool closeOnDeactivate = true;
    bool confirmClose = false;
    bool activateOnMouseMove = false;

    // ---- Moving and resizing a window

    // The work area of the monitor nearest to the control's centre; of the primary one for null.
    static ZRect GetWorkArea(const ZControl* control);
    static ZRect GetWorkAreaAt(const Point* position);
    ZRect GetWindowWorkArea() const { return GetWorkArea(window); }
    // Moves the window to the position, or as near as the work area allows.
    void MoveWindowTo(Point position);
    void MoveToScreenCenter();
    void MoveSystemWindow(Point position);
    void SetSystemWindowRect(const ZRect& rect);
    void SyncFromSystemWindow(bool sizeChanged);
    void ResizeTo(int newWidth, int newHeight) override;
    // The window has a new size, from the program, the user or the host.
    virtual void OnWindowSizeChanged(Size /*size*/) {}
    void Maximize();
    void Restore();
    void Minimize();
    bool IsMaximized() const;

    // The Borders that can be dragged at a point.
    virtual uint8_t HitTestBorders(int localX, int localY);
    bool HitTestCaption(int localX, int localY);
    bool CanDragWindow() const { return dragMovable && !embedded; }
    virtual void BeginResize(int localX, int localY, uint8_t borders);
    virtual void BeginMove(int localX, int localY);

    int resizeBorder = 6;
    bool resizableX = true;
    bool resizableY = true;
    bool dragMovable = true;
    bool moveByCaptionOnly = true;

private:
    friend class ZControlLink;

    WindowState GetWindowState() const override;
    void SetScreenPosition(Point position) override;
    bool TakesInputWhileInactive(Point position) override;
    void PlaceCaret(Point position) override;

    ZStyle* FindStyle() const;
    // Null without a display, and before InitWindow.
    ZWindowSystem* FindSystem() const;
    void ReleaseOwnStyle();
    void LeaveLinks();
    ZList<ZControl*> GetCollapseGroup() const;
    void NotifyHidden();
    void PreparePaint(const ZRect& fromParent);
    void UpdateCollapsedSize();

    bool Route(const ZSystemEvent& event);
    bool RouteMouse(const ZSystemEvent& event);
    bool RouteKey(const ZSystemEvent& event);
    bool OfferUnused(const ZSystemEvent& event);
    bool RunHandlers(const ZSystemEvent& event);
    void BeforeEvent(const ZSystemEvent& event);
    void AfterEvent(const ZSystemEvent& event);
    bool OnKey(const ZSystemEvent& event);
    void RepaintForMouse();

    bool TakesMouse() const { return acceptsInput && IsEnabled() && IsShown(); }
    void UpdateHover(ZControl* child);
    void UpdateHoverPath();
    void SetHoverChild(ZControl* child);
    void ReadPointer();
    void DispatchAtPointer(ZSystemEvent::Type type);
    bool IsOnCapturePath() const;
    void DropCapture();
    ZControl* GetFocusedChild() const;
    ZControl* FindFocusable(int step);

    void SavePlace(ZXMLItem& item);
    void LoadPlace(const ZXMLItem& item);
    void BeginDialog(ZControl* ownerControl, bool isModeless);
    ZControl* FindShownDialog() const;
    ZControl* FindBlockingDialog() const;
    void ResizeSystemWindow();

    struct WindowDrag {
        uint8_t borders;  // none while it is moved
        Point grip;       // where the mouse took it, in the window
        ZRect start;      // on the screen
    };
    void BeginDrag(uint8_t borders, Point grip);
    void ContinueDrag(const ZSystemEvent& event);

    ZString id;
    bool isIdGenerated = false;
    bool stylePrepared = false;
    bool timerRunning = false;
    ZRect paintRect;
    ZControl* hoverChild = nullptr;
    ZControl* captureChild = nullptr;
    std::shared_ptr<ZControl*> self = std::make_shared<ZControl*>(this);  // for its ZControlPointers

    // Used only when this control is a window.
    ZStyle* style = nullptr;
    ZList<ZControl*> windowHandlers;
    std::optional<WindowDrag> windowDrag;
    Point pointer;  // the latest known mouse position
    uint8_t pointerModifiers = 0;
    bool holdsCapture = false;
    bool runsModalLoop = false;
};

// The ids from the window down to the control, joined by "_"; each is cut to the length unless that is
// negative.
ZString GetIdPath(const ZControl& control, int length = -1);

using ZControlList = ZList<ZControl*>;
void RefreshAll(const ZControlList& controls);
void SetEnabledAll(const ZControlList& controls, bool enabled);

// While the guard lives, the control's window counts as not shown, so changes cause no layouts.
class ZShownFlagGuard {
public:
    explicit ZShownFlagGuard(ZControl& control)
        : window(*control.window), wasShown(std::exchange(window.shown, false)) {}
    ~ZShownFlagGuard() { window.shown = wasShown; }
    ZShownFlagGuard(const ZShownFlagGuard&) = delete;
    ZShownFlagGuard& operator=(const ZShownFlagGuard&) = delete;

private:
    ZControl& window;
    bool wasShown;
};
