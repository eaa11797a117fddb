#pragma once

#include <span>

#include "core/text/string_list.h"
#include "gui/controls/control.h"
#include "values/value_ref.h"

class ZScrollBar;

// A keyboard of whole octaves; key 0 is the lowest C. A click selects one key or, when the piano has marks,
// switches the mark of a key, and notifyEvent is posted. Another thread may change the marks and a bound
// selection; call Refresh afterwards to show it.
//
//     auto& piano = panel.Add<ZPiano>("piano");
//     piano.SetValue(&effect.noteIndex);
class ZPiano : public ZControl {
public:
    static constexpr int KeysPerOctave = 12;

    // Scrolls by a bar below the keys or, if `withBorderButtons` is set, by a button on each side.
    ZPiano(ZControl* parentControl, const ZString& controlId, bool withBorderButtons = false);

    int GetValue() const { return value.Get(); }
    // Selects a key, or binds the selection to a variable; {} ends the binding. A new selection is scrolled
    // into view.
    void SetValue(const ZValueRef<int>& source);
    // -1 where there is no key.
    int GetKeyAt(Point point) const;

    // A piano that does not scroll asks for the width of all its octaves.
    void SetScrollable(bool isScrollable);
    // In pixels.
    int GetScrollOffset() const;
    void ScrollTo(int offset);
    // Scrolls the key to the middle, unless it is visible already.
    void ScrollToKey(int key);

    Size ComputeContentSize() override;
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    void DescribeUsage(ZXMLItem& item) override;

    int octaveCount = 10;
    int firstOctaveNumber = -2;
    ZStringList octaveLabels;  // in place of the numbers
    // Marked and highlighted keys. The caller owns the lists, which are empty or have an entry for each key.
    std::span<ZRelaxed<bool>> marks;
    std::span<const ZRelaxed<bool>> highlights;
    ZEvent<ZOnNotifyParams> clickEvent;  // posted after every press, also beside the keys

private:
    // The keys have an upper part, where the black ones lie between the white ones, and a lower part.
    struct Rows {
        int lastUpper;
        int lastLower;
    };

    void AddBorderButton(ZLayout& side, const ZString& buttonId, ZStdIcon icon, int step);
    Rows GetRows() const;
    int GetKeyboardWidth() const;
    // Where a column of an octave lies in the control.
    int GetColumn(int octave, int column) const;

    void SetScrollOffset(int offset);
    void OnScrolled();
    void Click(Point point);
    void SetHoverKey(int key);
    void DrawKey(ZDrawer& drawer, int key, uint8_t opacity) const;
    void DrawLabel(ZDrawer& drawer, int octave, uint8_t opacity) const;

    ZValueRef<int> value;
    ZScrollBar* scrollBar = nullptr;
    ZControlList scrollControls;
    int scrollOffset = 0;  // used only without a scroll bar
    double leftEdge = 0;   // in octaves, so that the same keys stay in view at any size of the style
    int hoverKey = -1;
    bool scrollable = true;
};
