#include "gui/controls/widgets/splitter.h"

#include <cassert>

#include "core/text/formatter.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/style.h"
#include "gui/controls/usage.h"

namespace {

constexpr const char* RowKey = "row{0}";
constexpr const char* ColumnKey = "columns{0}";
constexpr double RoundingError = 1e-6;

// Without a ratio a control keeps its size, whatever its cell's is.
ZControl::Size GetNeededSize(const ZControl* control) {
    if (!control) return {1, 1};
    return {control->layoutRatioX ? control->minimalWidth : control->width,
            control->layoutRatioY ? control->minimalHeight : control->height};
}

}  // namespace

// A size that scaling has left just below a whole number must not lose a pixel.
int ZSplitter::Strips::Strip::GetPixels() const {
    return static_cast<int>(size + RoundingError);
}

int ZSplitter::Strips::GetStart(int index) const {
    int start = 0;
    for (int i = 0; i < index; ++i) start += strips[i].GetPixels() + separatorSize;
    return start;
}

int ZSplitter::Strips::GetMinimalLength() const {
    int length = separatorSize * std::max(Count() - 1, 0);
    for (const Strip& strip : strips) length += strip.minimum;
    return length;
}

void ZSplitter::Strips::Distribute(int length) {
    const double available = std::max(length - separatorSize * (Count() - 1), 0);
    double sum = 0;
    for (const Strip& strip : strips) sum += std::max(strip.size, 1.0);
    for (Strip& strip : strips) strip.size = std::max(strip.size * available / sum, 1.0);
    if (length >= GetMinimalLength()) EnforceMinimums(available);
}

// Raises strips to their minimum, and takes the space for that from the first ones that are larger.
void ZSplitter::Strips::EnforceMinimums(double available) {
    double deficit = -available;
    for (Strip& strip : strips) {
        strip.size = std::max<double>(strip.size, strip.minimum);
        deficit += strip.size;
    }
    for (Strip& strip : strips) {
        if (deficit < RoundingError) return;
        const double payment = std::min(strip.size - strip.minimum, deficit);
        strip.size -= payment;
        deficit -= payment;
    }
}

int ZSplitter::Strips::FindSeparator(int position) const {
    for (int index = 0; index < Count() - 1; ++index)
        if (GetEnd(index) < position && position < GetStart(index + 1)) return index;
    return -1;
}

void ZSplitter::Strips::Grab(int position) {
    dragged = FindSeparator(position);
    if (dragged >= 0) grabOffset = position - (GetEnd(dragged) + 1);
}

void ZSplitter::Strips::DragTo(int position) {
    if (dragged < 0) return;
    Strip& before = strips[dragged];
    Strip& behind = strips[dragged + 1];
    const double both = before.size + behind.size;
    const int wanted = position - grabOffset - GetStart(dragged);
    before.size =
        std::max(before.minimum, std::min(static_cast<int>(both + RoundingError) - behind.minimum, wanted));
    behind.size = std::max(both - before.size, 1.0);
}

void ZSplitter::Strips::Save(ZXMLItem& item, const char* key) const {
    for (int index = 0; index < Count(); ++index)
        item.SetDoubleAttribute(ZFormat(key, index), strips[index].size);
}

void ZSplitter::Strips::Load(const ZXMLItem& item, const char* key) {
    constexpr double largest = 1e6;
    for (int index = 0; index < Count(); ++index) {
        const double size = item.GetAttribute(ZFormat(key, index)).ToDouble();
        if (size > 0 && size <= largest) strips[index].size = size;
    }
}

ZSplitter::ZSplitter(ZControl* parentControl, const ZString& controlId, bool framed)
    : ZPanel(parentControl, controlId, framed) {
    if (!framed) controlType = ZControlType::NoBackground;
    // The present sizes of the cells must not count for the splitter's minimal size.
    fitAbsoluteChildren = false;
    hoverHighlight = true;
    passive = false;
    ApplyDefaultSize();
}

void ZSplitter::SetGridSize(int columnCount, int rowCount) {
    EndDrag();
    columns.strips.SetCount(columnCount);
    rows.strips.SetCount(rowCount);
    cells.SetCount(rowCount);
    for (auto& row : cells) row.SetCount(columnCount);
    window->UpdateLayout();
}

void ZSplitter::SetCellControl(int column, int row, ZControl* control) {
    assert(0 <= column && column < columns.Count() && 0 <= row && row < rows.Count());
    cells[row][column] = control;
    if (!control) return;
    control->ComputeMinimalSizes();
    columns.strips[column].size = control->layoutRatioX;
    rows.strips[row].size = control->layoutRatioY;
}

void ZSplitter::LoadFromXml(const ZXMLItem& item) {
    ZPanel::LoadFromXml(item);
    if (const auto background = ZFindAttribute<bool>(item, "background"))
        SetControlType(*background ? ZControlType::Control : ZControlType::NoBackground);
    SetGridSize(ZFindAttribute<int>(item, "columns").value_or(1),
                ZFindAttribute<int>(item, "rows").value_or(1));
    for (int index = 0; index < std::min(children.Count(), columns.Count() * rows.Count()); ++index)
        SetCellControl(index % columns.Count(), index / columns.Count(), children[index]);
}

void ZSplitter::MeasureStrips() {
    columns.separatorSize = GetStyle().GetMetric(ZStdMetric::VSplitterSize);
    rows.separatorSize = GetStyle().GetMetric(ZStdMetric::HSplitterSize);
    for (Strips::Strip& strip : columns.strips) strip.minimum = 0;
    for (int row = 0; row < rows.Count(); ++row) {
        int& rowMinimum = rows.strips[row].minimum = 0;
        for (int column = 0; column < columns.Count(); ++column) {
            const Size needed = GetNeededSize(cells[row][column]);
            int& columnMinimum = columns.strips[column].minimum;
            columnMinimum = std::max(columnMinimum, needed.x + 1);
            rowMinimum = std::max(rowMinimum, needed.y + 1);
        }
    }
}

ZControl::Size ZSplitter::ComputeContentSize() {
    MeasureStrips();
    return {columns.GetMinimalLength(), rows.GetMinimalLength()};
}

uint8_t ZSplitter::GetAdaptDirections() {
    uint8_t directions = 0;
    for (const auto& row : cells) {
        for (const ZControl* control : row) {
            if (!control || !control->visible) continue;
            if (control->layoutRatioX > 0) directions |= Horizontal;
            if (control->layoutRatioY > 0) directions |= Vertical;
        }
    }
    return directions;
}

void ZSplitter::UpdatePlacement() {
    ZPanel::UpdatePlacement();
    // In an empty area, all columns and rows would become equal and lose their proportions.
    if (clientRect.IsEmpty()) return;
    MeasureStrips();
    columns.Distribute(clientRect.Width());
    rows.Distribute(clientRect.Height());
    for (int row = 0; row < rows.Count(); ++row)
        for (int column = 0; column < columns.Count(); ++column)
            if (ZControl* control = cells[row][column])
                control->PlaceClientControl(
                    {columns.GetStart(column), rows.GetStart(row), columns.GetEnd(column), rows.GetEnd(row)});
}

void ZSplitter::Draw(ZDrawer& drawer) {
    if (!isPointedAt) drawer.SetState(GetDrawState() & ~ZDrawState::Hot);
    for (int index = 0; index < columns.Count() - 1; ++index) {
        const int left = clientRect.left + columns.GetEnd(index) + 1;
        const ZRect separator{left, clientRect.top, left + columns.separatorSize - 1, clientRect.bottom};
        GetStyle().DrawSplitter(drawer, separator, Vertical, index == columns.dragged);
    }
    for (int index = 0; index < rows.Count() - 1; ++index) {
        const int top = clientRect.top + rows.GetEnd(index) + 1;
        const ZRect separator{clientRect.left, top, clientRect.right, top + rows.separatorSize - 1};
        GetStyle().DrawSplitter(drawer, separator, Horizontal, index == rows.dragged);
    }
}

// mouseInside is also true while the mouse is over a cell, so isPointedAt tells the two cases apart.
bool ZSplitter::PreviewEvent(ZControl* child, const ZSystemEvent& event) {
    if (event.IsMouse() && std::exchange(isPointedAt, !child) != !child) Invalidate();
    return ZPanel::PreviewEvent(child, event);
}

bool ZSplitter::OnEvent(const ZSystemEvent& event) {
    const Point point = ToClient(ToLocal(event));
    switch (event.type) {
        case ZSystemEvent::LeftDown:
            if (!clientRect.Contains(ToLocal(event))) return true;
            columns.Grab(point.x);
            rows.Grab(point.y);
            if (IsDragging()) Invalidate();
            return true;
        case ZSystemEvent::MouseMove:
            if (!IsDragging()) return true;
            columns.DragTo(point.x);
            rows.DragTo(point.y);
            UpdateLayout();
            return true;
        case ZSystemEvent::LeftUp:
            EndDrag();
            return true;
        case ZSystemEvent::MouseLeave:
            EndDrag();
            return ZPanel::OnEvent(event);
        default:
            return ZPanel::OnEvent(event);
    }
}

void ZSplitter::EndDrag() {
    if (!IsDragging()) return;
    columns.dragged = rows.dragged = -1;
    Invalidate();
}

ZStdCursor ZSplitter::GetCursor(int localX, int localY, ZCursor*& own) {
    bool movesColumn = columns.dragged >= 0;
    bool movesRow = rows.dragged >= 0;
    if (!IsDragging() && clientRect.Contains({localX, localY})) {
        const Point point = ToClient({localX, localY});
        movesColumn = columns.FindSeparator(point.x) >= 0;
        movesRow = rows.FindSeparator(point.y) >= 0;
    }
    if (movesColumn) return movesRow ? ZStdCursor::Size : ZStdCursor::ArrowLR;
    return movesRow ? ZStdCursor::ArrowUD : ZPanel::GetCursor(localX, localY, own);
}

void ZSplitter::DescribeUsage(ZXMLItem& item) {
    ZPanel::DescribeUsage(item);
    ZDescribeControl(item, "Splitter",
                     "Splitter is typically used to subdivide an area between multiple editors. ");
    ZAddUsageLines(
        item,
        {"<control>Drag a separator</control> to resize a row or column.",
         "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

bool ZSplitter::SaveState(ZXMLItem& item) {
    ZPanel::SaveState(item);
    rows.Save(item, RowKey);
    columns.Save(item, ColumnKey);
    return true;
}

void ZSplitter::LoadState(const ZXMLItem& item) {
    ZPanel::LoadState(item);
    rows.Load(item, RowKey);
    columns.Load(item, ColumnKey);
}
