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

    // The parent owns it from now on, unless it is destroyed before, as a member is. Without an id it gets
    // a number.
    explicit ZControl(ZControl* parentControl, const ZString& controlId = {});
    ~ZControl() override;
    ZControl(const ZControl&) = delete;
    ZControl& operator=(const ZControl&) = delete;

    // Makes a child; the arguments are those that follow the parent in its constructor.
    template <typename Control, typename... Arguments>
    Control& Add(Arguments&&... arguments) {
        return *new Control(this, std::forward<Arguments>(arguments)...);
    }
    // Makes the newest layout; the arguments are those that follow the control in its constructor.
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

    // The window's own, or else the default one. Throws without any.
    ZStyle& GetStyle() const;
    void SetStyle(ZStyle* newStyle);
    void InheritStyle(const ZControl& other);
    void ReleaseStyle();
    int ScaleX(int size) const;
    int ScaleY(int size) const;

    ZControl* const parent;
    ZControl* const window;
    ZList<ZControl*> children;  // owned; each enters and leaves the list by itself
    ZList<ZLayout*> layouts;    // the same
    ZTagTable attachments;
    bool keepOnDestroyChildren = false;

    // ---- Properties

    // Reads what all controls share, then makes the children.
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
    // What was set, or else the caption's text.
    ZContent GetCaptionContent() const { return captionContent.value_or(ZContent(caption)); }
    ZCaptionButton& AddCaptionButton(std::unique_ptr<ZCaptionButton> button);
    ZCaptionButton& InsertCaptionButton(int index, std::unique_ptr<ZCaptionButton> button);
    void SetHelp(const ZString& text) { help = text; }
    // The client control fills what the layouts leave.
    void SetClientControl(ZControl* control);
    void SetControlType(ZControlType type);
    void SetFont(ZStdFont newFont);
    // Takes the help button away when there is no help.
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
    ZControlPointer<> linkedLabel;        // is shown and enabled with it
    ZControlPointer<> collapseGroupNext;  // a ring that collapses together
    bool visible = true;
    bool enabled = true;
    bool childrenFollowEnabled = true;  // when off, all below it count as disabled
    bool independent = false;           // of the parent's childrenFollowEnabled
    bool collapsable = false;
    bool collapsed = false;

    // ---- Sizes

    // While it is collapsed, these are the collapsed ones.
    int GetWidth() const { return collapsed && collapsedWidth ? collapsedWidth : width; }
    int GetHeight() const { return collapsed && collapsedHeight ? collapsedHeight : height; }
    Size GetSize() const { return {GetWidth(), GetHeight()}; }
    void SetSize(Size size);

    // The least that its own content needs, and what it would like.
    virtual Size ComputeContentSize() { return {}; }
    virtual Size GetPreferredContentSize() { return ComputeContentSize(); }
    // The Directions in which it can use more space.
    virtual uint8_t GetAdaptDirections();
    // For plastic controls: the content's height for a width, or its width for a height.
    virtual int ComputePlasticSize(bool widthFromHeight, int size);
    // For what it holds now, without asking the children anew.
    virtual void ComputeRequiredSize();
    void ApplyDefaultSize();
    void ApplyDefaultSizes();
    void ComputeMinimalSizes();
    void ComputeAdaptedSizes();
    // Raises a content size to one that has about the shape of the screen.
    Size PlasticAdapt(Size size);
    // Lays it out, with minimal sizes that are found anew if it is a window.
    void ResetDetectedMinimalSize();

    int width = 0;
    int height = 0;
    int minimalWidth = 0;
    int minimalHeight = 0;
    int maximalWidth = INT_MAX;
    int maximalHeight = INT_MAX;
    int minimalClientWidth = 0;  // before the style scales it
    int minimalClientHeight = 0;
    int collapsedWidth = 0;  // 0 = as ever
    int collapsedHeight = 0;
    float aspect = 1;
    bool autodetectMinimalSize = true;
    bool autoSize = true;          // grows to its minimal size
    bool shrinkToMinimal = false;  // and shrinks to it
    bool ratioFromMinimalSize = false;
    bool layoutsInMinimalSize = true;
    bool fitAbsoluteChildren = true;  // children that no layout places count too
    bool adaptSize = true;
    bool plastic = false;  // trades width for height
    bool plasticAdaptSize = false;

    // ---- Placement

    // In the parent.
    Point ComputePosition() const;
    int ComputeLeft() const { return ComputePosition().x; }
    int ComputeTop() const { return ComputePosition().y; }
    ZRect GetRectInParent() const;
    // Where the control's own content goes.
    ZRect GetClientRect();
    bool HitTest(int windowX, int windowY);
    // Where the mouse of an event is in the control's own coordinates.
    Point ToLocal(const ZSystemEvent& event) const { return {event.x - originX, event.y - originY}; }
    Point ToScreen(Point local) const;

    // Places it and all below it anew and repaints it.
    void UpdateLayout();
    void PlaceRecursive();
    // The step of this one control in that.
    virtual void UpdatePlacement();
    void ArrangeChildren();
    void ComputeRects();
    virtual void AdjustContentRects(ZRect& /*ownBounds*/, ZRect& /*client*/) {}
    void ComputeOrigin();
    // Places this control in an area of its parent, by its ratios, borders and placement.
    void PlaceClientControl(const ZRect& area);

    int x = 0;  // a window's are on the screen
    int y = 0;
    int offsetX = 0;  // by which it is scrolled
    int offsetY = 0;
    int originX = 0;  // its corner in the window
    int originY = 0;
    ZRect bounds;          // inside its frame; these four are in its own coordinates
    ZRect fullClientRect;  // for its children
    ZRect clientRect;      // what the layouts leave of that
    ZRect visibleRect;     // what its ancestors don't cut off
    ZControl* clientControl = nullptr;
    ZLayout* ownerLayout = nullptr;  // which places it
    int layoutRatioX = 100;          // its share of spare space
    int layoutRatioY = 100;
    int layoutBorderX = 0;
    int layoutBorderY = 0;
    int layoutSpace = 0;  // behind it
    int gridColumnSpan = 0;
    int gridRowSpan = 0;
    ZAlignment layoutPlacement = ZAlignment::Left;  // where a ratio is 0
    bool layoutPlaced = false;
    bool absoluteInLayout = false;  // the offset does not move it
    bool overlayControl = false;    // lies at its own position, also over the parent's frame
    bool placed = false;            // once at least

    // ---- Painting

    virtual uint8_t GetDrawState() const;
    virtual ZColor GetStateColor(ZStdColor color);
    virtual void DrawBackground(ZDrawer& drawer);
    // Draws the control's content, in its own coordinates, over its background and under its children.
    virtual void Draw(ZDrawer& /*drawer*/) {}
    // Shows what its variables hold now. Never notifies.
    virtual void Refresh() { Invalidate(); }
    void Invalidate() override;
    void InvalidateRect(const ZRect& rect);
    // Paints at once what waits to be painted in its window.
    void UpdateWindow();
    void RepaintNow();
    // Only notes the area. False when it was waiting already.
    bool MarkDirty(const ZRect& rect);
    void MarkAllDirty() override;
    void PreparePaint() override { PreparePaint({}); }
    void PaintTree(ZDrawer& windowDrawer) override;

    ZEvent<ZOnNotifyParams> paintCallback;  // fired after it and its children were painted
    ZRect pendingRect;                      // kept by the renderer until the next painting
    bool passive = false;         // does not repaint for mouse and focus, and has its parent's cursor
    bool hoverHighlight = false;  // is hot under the mouse
    bool showPressed = true;
    bool invertColors = false;     // set by the style
    bool selectedDrawing = false;  // turns that around while something selected is drawn
    bool textShadow = true;
    bool windowBorder = false;  // framed as a window is, whatever its type

    // ---- Input

    // Routes the event through this control and those below it. Any of them may be gone afterwards.
    bool DispatchEvent(const ZSystemEvent& event) override;
    // Hands an event of this control's window to a control of another one.
    bool ForwardEvent(ZControl& target, ZSystemEvent event);
    // On the way down, before the child that it is meant for.
    virtual bool PreviewEvent(ZControl* child, const ZSystemEvent& event);
    // On the way up. The base moves the focus and closes by Esc.
    virtual bool OnEvent(const ZSystemEvent& event);
    // What nobody in the window has used, for controls that called AddWindowEventHandler.
    virtual bool OnWindowEvent(const ZSystemEvent& event);
    // Answers whether one of its own shortcuts takes the key.
    bool OfferShortcut(const ZSystemEvent& event, bool beforeChildren);
    void AddWindowEventHandler();
    void RemoveWindowEventHandler();

    // Tell the handlers of notifyEvent: now, or when the present input is done with.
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
    std::array<ZEvent<ZOnClickParams>, 6> mouseEvents;  // by MouseEvent
    ZOnKeyboardShortcut shortcutEvent;
    bool acceptsInput = true;
    bool acceptsDroppedFiles = false;
    bool inputWhileInactive = false;  // takes the mouse without activating its window

    // ---- Mouse

    // A press captures the mouse and the last release lets it go. Letting go earlier ends the press as a
    // lost capture does.
    void CaptureMouse();
    void ReleaseMouse();
    bool HasCapture() const { return parent && parent->captureChild == this && !captureChild; }
    // They reach OnEvent too: the first as MouseEnter, the other two as MouseLeave.
    virtual void OnMouseEnter();
    void OnMouseLeave() override;
    void OnCaptureLost() override;
    // For a point of its own. A cursor that is put into `own` is shown in place of the answer.
    virtual ZStdCursor GetCursor(int localX, int localY, ZCursor*& own);
    void UpdateMouseCursor() override;
    void UpdateCursorAt(int localX, int localY);
    Point GetCursorPosition() const;  // in the window
    Point GetScreenCursorPosition() const;
    // False when the display does not let it.
    bool SetCursorPosition(int localX, int localY);
    static uint8_t GetKeyModifiers();

    uint8_t pressed = 0;  // the ZModifier bits of the buttons that went down on it
    bool mouseInside = false;

    // ---- Focus

    void SetFocus();
    void FocusNext() { NextFocusable()->SetFocus(); }
    void FocusPrevious() { PreviousFocusable()->SetFocus(); }
    // In the order of the tree, round and round. This one itself when there is no other.
    ZControl* NextFocusable() { return FindFocusable(1); }
    ZControl* PreviousFocusable() { return FindFocusable(-1); }
    bool CanTakeFocus() const;
    bool HasFocus() const { return window->focusedControl == this; }
    // The control or one below it has the focus.
    bool IsOnFocusPath() const;

    ZControl* focusedControl = nullptr;  // of a window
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
    bool includeInHelp = true;      // of its parent
    bool collectChildHelp = false;  // its help is that of its children
    bool helpCollection = true;     // help and manual take it in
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
    // All instances share a window's file: clear this where controls show a plug-in's settings.
    bool saveSubControlState = true;
    bool enableSaveState = true;  // as a child of its parent
    bool layoutSaveRatio = false;
    bool stateLoaded = false;
    bool positionRestored = false;

    // ---- Windows: what only a control without a parent does

    // The window manager of the desktop knows only ordinary windows; the others are menus and tools.
    void InitWindow(ZControl* ownerControl, const ZString& title, bool ordinary = true, Point position = {},
                    Size size = {1, 1});
    void SetOwner(ZControl* control);
    // Into a window of the host, or with 0 back to the screen. False when the host's window is gone.
    bool SetSystemParent(uintptr_t hostWindow);
    // Finds minimal sizes where that is due and places everything, whether it can be seen or not.
    void LayoutWindow();
    void ShowWindow();
    void HideWindow();
    // Runs until it is ended and answers the result, a ZModalValue or a number of its own. It is 0 when the
    // desktop or the host closed the window. Anything may be gone afterwards.
    virtual int ShowModal(ZControl* ownerControl);
    int ShowModal() { return ShowModal(owner); }
    virtual void Show(ZControl* ownerControl);
    void Show() { Show(owner); }
    // Shown and painted before it returns.
    void ShowImmediately();
    // Ending and closing may be asked of any control of the window.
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
    // Delivers what waits, and answers how many messages that were.
    static int ProcessMessages();

    // Label and control go side by side into the newest layout, or into a new grid of two columns.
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
    // As near as it stays inside the work area.
    void MoveWindowTo(Point position);
    void MoveToScreenCenter();
    void MoveSystemWindow(Point position);
    void SetSystemWindowRect(const ZRect& rect);
    void SyncFromSystemWindow(bool sizeChanged);
    void ResizeTo(int newWidth, int newHeight) override;
    // The window has given itself another size.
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

    ZStyle* FindStyle() const;
    // Null while its window is not one of a display.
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

    // What only a window has.
    ZStyle* style = nullptr;
    ZList<ZControl*> windowHandlers;
    std::optional<WindowDrag> windowDrag;
    Point pointer;  // as the latest event has told it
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

// While it lives, the control's window counts as not shown: many changes cost no layout each.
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
