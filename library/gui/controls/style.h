#pragma once

#include <memory>

#include "core/content/color.h"
#include "core/content/rect.h"
#include "core/content/std_enums.h"
#include "core/text/string.h"
#include "core/threads/event.h"
#include "gui/controls/renderer.h"

class ZAlphaMask;
class ZBitmap;
class ZControl;
class ZCursor;
class ZDrawer;
class ZFont;
class ZScrollBar;
class ZStream;
class ZXMLItem;
struct ZSystemEvent;

enum class ZStdColor;
enum class ZStdCursor;
enum class ZStdMetric;

// The bits of the state in which a control is drawn.
struct ZDrawState {
    enum : uint8_t { Enabled = 1, Focused = 2, Hot = 4, Pressed = 8 };
};

struct ZStyleInfo {
    ZString name;
    ZString description;
    ZString authorText;
};

// The common look of all controls: sizes, colours, fonts and pictures, and the drawing of everything that is
// not their content. A window has a style of its own or uses the default one.
//
// Styles belong to the GUI thread. Fonts, pictures and cursors are owned by the style and replaced when its
// definition is loaded again, so don't keep pointers to them. Coordinates are those of the control.
class ZStyle : public ZEventTarget {
public:
    using Point = ZVector2DT<int>;

    virtual ZStyleInfo GetInfo() const = 0;

    // Loading. Resources and settings only take effect with the next LoadDefinition.
    virtual void LoadResources(ZStream& stream) = 0;
    virtual void SaveResources(ZStream& stream) = 0;
    // The folder of the style's files.
    virtual ZString GetDataPath() const = 0;
    // What the user has chosen: colours, size, the style's file.
    virtual void LoadSettings(const ZXMLItem& settings) = 0;
    virtual void StoreSettings(ZXMLItem& settings) = 0;
    virtual void LoadDefinition() = 0;
    // Opens the dialog for the settings; answers whether any were applied.
    virtual bool ShowConfiguration(ZControl* owner) = 0;

    // Fonts, pictures, colours and numbers
    virtual ZBitmap* GetIcon(ZStdIcon icon) = 0;
    virtual ZBitmap* GetBitmap(ZStdBitmap bitmap) = 0;
    virtual ZFont* GetFont(ZStdFont font) = 0;
    virtual ZCursor* GetCursor(ZStdCursor cursor) = 0;
    // Faded by the state and inverted as the control asks; without a control, the style's plain colour.
    virtual ZColor GetStateColor(ZStdColor color, const ZControl* control, uint8_t state) const = 0;
    virtual int GetMetric(ZStdMetric metric) const = 0;
    virtual uint8_t GetTextShadowAlpha(const ZControl& control) const = 0;
    // Scale a number of pixels by the size that the user has chosen for the style.
    virtual int ScaleX(int size) const = 0;
    virtual int ScaleY(int size) const = 0;

    // Frames and captions
    virtual Point GetDefaultSize(const ZControl& control) const = 0;
    virtual Point GetMinimalContentSize(const ZControl& control) const = 0;
    // The size of the control when it is collapsed; 0 = not changed by collapsing.
    virtual Point GetCaptionSize(const ZControl& control) const = 0;
    virtual Point ContentToControlSize(const ZControl& control, Point content) const = 0;
    virtual int AddFrameSize(const ZControl& control, bool vertical, int size) const = 0;
    virtual int RemoveFrameSize(const ZControl& control, bool vertical, int size) const = 0;
    virtual void GetFrameRects(const ZControl& control, ZRect& frame, ZRect& content) const = 0;
    // Lets the rectangle begin below the caption.
    virtual void AdjustRectForCaption(const ZControl& control, ZRect& rect) const = 0;
    // Moves the content of a pressed button.
    virtual void AdjustClientRect(const ZControl& control, ZRect& rect) const = 0;
    virtual bool HitTest(const ZControl& control, int x, int y) const = 0;
    virtual bool IsInCaption(const ZControl& control, int x, int y) const = 0;
    // A mask that stays empty leaves the window a rectangle.
    virtual void GetWindowShape(const ZControl&, ZAlphaMask&) const {}

    // Called in every placement before the children are arranged: decides whether the control's colours are
    // inverted, and builds its caption.
    virtual void UpdateInversion(ZControl& control) = 0;
    // Takes back what UpdateInversion has attached. The control's children and caption buttons still exist.
    virtual void ReleaseControl(ZControl&) {}
    // Sees an event before the control does; true uses it up.
    virtual bool HandleEvent(ZControl&, const ZSystemEvent&) { return false; }

    // The value at a mouse position, as a fraction of the range. A tracker's may be below 0 or above 1.
    virtual double GetTrackerValueAt(const ZControl& tracker, int x) const = 0;
    // Empty when there is none.
    virtual ZRect GetTrackerValueButtonRect(const ZControl& tracker) const = 0;
    virtual Point GetRotatorCenter(const ZControl& rotator) const = 0;
    virtual double GetRotatorValueAt(const ZControl& rotator, int x, int y) const = 0;
    // A vector of length 1, from the centre to where the value lies.
    virtual ZVector2DT<double> GetRotatorDirection(const ZControl& rotator, double value) const = 0;
    virtual void OnScrollBarEvent(ZScrollBar& bar, const ZSystemEvent& event) = 0;
    virtual ZStdCursor GetScrollBarCursor(const ZScrollBar& bar, int x, int y) const = 0;

    // Drawing. Parts of controls look as the drawer's GetState() says.
    ZRenderer& GetRenderer() const { return *renderer; }
    virtual void DrawBackground(ZControl& control, ZDrawer& drawer) = 0;
    // The check state is in the two lowest bits: 0 off, 2 grayed, else on.
    virtual void DrawCheckIcon(ZDrawer& drawer, int checkState, const ZRect& rect) = 0;
    // Item flags: 4 enabled, 8 selected. The selector marks the current row.
    virtual void DrawListItem(const ZControl& control, ZDrawer& drawer, const ZRect& rect, int itemFlags,
                              bool selector) = 0;
    virtual void DrawTreeExpander(ZDrawer& drawer, const ZRect& rect, Point cross, bool expanded) = 0;
    virtual void DrawTreeLine(ZDrawer& drawer, Point from, Point to) = 0;
    virtual void DrawTabItem(ZDrawer& drawer, const ZRect& rect, bool selected) = 0;
    virtual void DrawMenuBarItem(ZDrawer& drawer, const ZRect& rect, bool selected, bool enabled) = 0;
    // Orientation 2 is an upright separator.
    virtual void DrawSplitter(ZDrawer& drawer, const ZRect& rect, int orientation, bool pressed) = 0;

protected:
    explicit ZStyle(std::unique_ptr<ZRenderer> controlRenderer) : renderer(std::move(controlRenderer)) {}

private:
    std::unique_ptr<ZRenderer> renderer;
};
