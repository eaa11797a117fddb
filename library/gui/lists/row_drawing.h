#pragma once

#include "gui/controls/control.h"
#include "gui/controls/style.h"
#include "gui/lists/item.h"

// Shared by the rows of lists, menus and trees.

// The distance from the left and right edges of a row to its content.
inline constexpr int ZRowInset = 2;

constexpr ZRect ZInsetRow(const ZRect& row) {
    return {row.left + ZRowInset, row.top, row.right - ZRowInset, row.bottom};
}

// In the middle of the row's height.
constexpr ZRect ZPlaceCheckBox(const ZRect& row, int left, int size) {
    const int top = row.top + row.Height() / 2 - size / 2;
    return {left, top, left + size - 1, top + size - 1};
}

// Clamped, because markup may hold any number, and sums of row heights would overflow.
constexpr int ZLimitRowHeight(int height) {
    return std::clamp(height, 1, 10000);
}
constexpr int ZLimitRowCount(int count) {
    return std::clamp(count, 0, 1000);
}

// While it lives, the drawer draws in the state of one item of a control.
class ZRowPainter {
public:
    ZRowPainter(ZControl& rowControl, ZDrawer& rowDrawer, const ZItem& rowItem)
        : control(rowControl), drawer(rowDrawer), item(rowItem), savedState(drawer.GetState()) {
        const uint8_t state = control.GetDrawState();
        drawer.SetState(item.enabled ? state : state & ~ZDrawState::Enabled);
    }
    ~ZRowPainter() { drawer.SetState(savedState); }
    ZRowPainter(const ZRowPainter&) = delete;
    ZRowPainter& operator=(const ZRowPainter&) = delete;

    void DrawBackground(const ZRect& row, bool isSelected, bool isCurrent) const {
        constexpr int enabledFlag = 4, selectedFlag = 8;
        const int flags = (item.enabled ? enabledFlag : 0) | (isSelected ? selectedFlag : 0);
        control.GetStyle().DrawListItem(control, drawer, row, flags, isCurrent);
    }
    void DrawCheckBox(const ZRect& box) const { control.GetStyle().DrawCheckIcon(drawer, item.check, box); }

private:
    ZControl& control;
    ZDrawer& drawer;
    const ZItem& item;
    const uint8_t savedState;
};
