#include "gui/controls/layouts/layout_grid.h"

#include <span>

#include "gui/controls/layouts/layout_measures.h"
#include "gui/controls/markup/attributes.h"

using namespace ZLayoutMeasures;

namespace {

// Controls that span several rows do not count for the height of a row.
bool IsVisibleInOneRow(const ZControl& control) {
    return control.visible && control.gridRowSpan <= 1;
}

int GetPlacedSize(const ZControl& control, ZAxis axis) {
    return GetCurrentSize(control, axis) + GetBorders(control, axis);
}

void Raise(int& value, int least) {
    value = std::max(value, least);
}

template <typename Tracks>
int SumSizes(const Tracks& tracks, int first, int count) {
    int sum = 0;
    for (int i = first; i < first + count; ++i) sum += tracks[i].size;
    return sum;
}

template <typename Tracks>
int SumRatios(const Tracks& tracks, int first, int count) {
    int sum = 0;
    for (int i = first; i < first + count; ++i) sum += tracks[i].ratio;
    return sum;
}

}  // namespace

ZLayoutGrid::ZLayoutGrid(ZControl* owner, int columnCount, int rowCount)
    : ZLayout(owner), columns(std::clamp(columnCount, 1, MaxColumns)) {
    rows.SetCount(rowCount);
}

void ZLayoutGrid::SetCell(int column, int row, ZControl* control) {
    if (column < 0 || column >= columns || row < 0) throw ZException("Index out of range.");
    if (row >= rows.Count()) rows.SetCount(row + 1);
    EmptyCell(rows[row].cells[column]);
    if (!control) return;
    rows[row].cells[column] = control;
    AttachControl(control);
    control->gridColumnSpan = control->gridRowSpan = 1;
}

void ZLayoutGrid::SetColumnSpan(ZControl* control, int span, bool skip) {
    control->gridColumnSpan = span;
    if (skip) SkipCells(span - 1);
}

void ZLayoutGrid::SetColumnCount(int count) {
    columns = std::clamp(count, 1, MaxColumns);
    for (Row& row : rows)
        for (ZControl*& cell : std::span(row.cells).subspan(columns)) EmptyCell(cell);
    if (cursorColumn >= columns) AdvanceCell();
}

void ZLayoutGrid::SetRowCount(int count) {
    while (rows.Count() > std::max(count, 0)) RemoveRow(rows.Count() - 1);
    rows.SetCount(count);
}

void ZLayoutGrid::AppendRow() {
    cursorRow = rows.Add({}) - 1;
    cursorColumn = 0;
}

void ZLayoutGrid::AdvanceCell() {
    if (cursorRow == rows.Count()) AppendRow();
    if (++cursorColumn < columns) return;
    ++cursorRow;
    cursorColumn = 0;
}

void ZLayoutGrid::SkipCells(int count) {
    for (int i = 0; i < count; ++i) AdvanceCell();
}

void ZLayoutGrid::LoadFromXml(const ZXMLItem& element) {
    ZLayout::LoadFromXml(element);
    if (const auto count = ZFindAttribute<int>(element, "columns")) SetColumnCount(*count);
    if (const auto count = ZFindAttribute<int>(element, "rows")) SetRowCount(*count);
    ZReadAttribute(element, "verticalfill", verticalFill);
}

void ZLayoutGrid::LoadControlAttributes(ZControl* control, const ZXMLItem& element) {
    if (const auto span = ZFindAttribute<int16_t>(element, "hspan")) SetColumnSpan(control, *span, true);
    ZReadAttribute(element, "vspan", control->gridRowSpan);
}

int ZLayoutGrid::GetAdaptDirections() const {
    int directions = 0;
    for (ZControl* control : controls) directions |= GetGrowingDirections(*control);
    return directions & (verticalFill ? ZControl::BothDirections : ZControl::Horizontal);
}

void ZLayoutGrid::TakeControl(ZControl* control) {
    SetCell(cursorColumn, cursorRow, control);
    AdvanceCell();
}

void ZLayoutGrid::DetachControl(ZControl* control) {
    ZLayout::DetachControl(control);
    for (int index = 0; index < rows.Count(); ++index) {
        auto& cells = rows[index].cells;
        const auto cell = std::ranges::find(cells, control);
        if (cell == cells.end()) continue;
        *cell = nullptr;
        if (std::ranges::count(cells, nullptr) == MaxColumns) RemoveRow(index);
        return;
    }
}

// Keeps the cell's row, even if no control is left in it.
void ZLayoutGrid::EmptyCell(ZControl*& cell) {
    if (cell) ZLayout::DetachControl(std::exchange(cell, nullptr));
}

void ZLayoutGrid::RemoveRow(int index) {
    for (ZControl*& cell : rows[index].cells) EmptyCell(cell);
    rows.RemoveAt(index);
    if (index == cursorRow) cursorColumn = 0;
    if (index < cursorRow) --cursorRow;
}

template <typename Visit>
void ZLayoutGrid::ForEachCell(Visit visit) {
    for (Row& row : rows)
        for (int column = 0; column < columns; ++column)
            if (row.cells[column]) visit(*row.cells[column], row, column);
}

int ZLayoutGrid::GetColumnSpan(const ZControl& control, int column) const {
    return std::clamp(control.gridColumnSpan, 1, columns - column);
}

template <typename GetHeight>
void ZLayoutGrid::MeasureRows(GetHeight getHeight) {
    for (Row& row : rows) {
        row.size = row.ratio = 0;
        row.allPlastic = true;
    }
    ForEachCell([&](const ZControl& control, Row& row, int) {
        if (!IsVisibleInOneRow(control)) return;
        if (!control.plastic) row.allPlastic = false;
        Raise(row.size, getHeight(control));
        Raise(row.ratio, control.layoutRatioY);
    });
}

ZRect ZLayoutGrid::Arrange(ZControl&, const ZRect& rect) {
    MeasureRows([](const ZControl& control) { return GetPlacedSize(control, ZAxis::Y); });
    if (verticalFill) ShareHeight(rect.Height());
    Columns widths = MeasureColumnsToArrange();
    ShareWidth(widths, rect.Width());
    FitPlasticRows(widths);
    return {rect.left, PlaceRows(widths, rect.left, rect.top), rect.right, rect.bottom};
}

void ZLayoutGrid::ShareHeight(int height) {
    const int spacing = GetSpacing();
    int spare = height + spacing;
    for (const Row& row : rows) {
        if (row.ratio)
            spare -= spacing;
        else if (row.size > 0)
            spare -= row.size + spacing;
    }
    int ratios = SumRatios(rows, 0, rows.Count());
    for (Row& row : rows) {
        if (!row.ratio) continue;
        row.size = Share(spare, row.ratio, ratios);
        spare -= row.size;
        ratios -= row.ratio;
    }
}

// Hidden controls count too, so that columns keep their widths when controls are shown or hidden.
ZLayoutGrid::Columns ZLayoutGrid::MeasureColumnsToArrange() {
    const auto getWidth = [](ZControl& control, const Row& row) {
        return control.plastic ? GetPlasticSize(control, ZAxis::X, row.size)
                               : GetPlacedSize(control, ZAxis::X);
    };
    Columns widths;
    ForEachCell([&](ZControl& control, const Row& row, int column) {
        if (row.allPlastic || GetColumnSpan(control, column) > 1) return;
        if (control.plastic || control.layoutRatioX == 0)
            Raise(widths[column].size, getWidth(control, row));
        else
            Raise(widths[column].ratio, control.layoutRatioX);
    });
    for (Track& column : std::span(widths).first(columns))
        if (column.size == 0 && column.ratio == 0) column.ratio = 100;

    ForEachCell([&](ZControl& control, const Row& row, int column) {
        const int span = GetColumnSpan(control, column);
        if (span > 1 && control.layoutRatioX == 0) WidenForSpan(widths, column, span, getWidth(control, row));
    });
    return widths;
}

void ZLayoutGrid::WidenForSpan(Columns& widths, int first, int span, int needed) const {
    const std::span<Track> spanned = std::span(widths).subspan(first, span);
    int missing = needed;
    for (const Track& column : spanned) {
        missing -= column.size;
        if (column.ratio) break;
    }
    if (missing <= 0) return;

    const int ratios = SumRatios(widths, first, span);
    if (ratios == 0) {
        for (Track& column : spanned) column.size += missing / span;
        spanned.front().size += missing % span;
        return;
    }
    int shared = needed;
    for (const Track& column : spanned)
        if (!column.ratio) shared -= column.size;
    for (Track& column : spanned)
        if (column.ratio) Raise(column.size, Share(shared, column.ratio, ratios));
}

void ZLayoutGrid::ShareWidth(Columns& widths, int width) const {
    const std::span<Track> used = std::span(widths).first(columns);
    int spare = width - (columns - 1) * GetSpacing();
    for (const Track& column : used)
        if (!column.ratio) spare -= column.size;
    int ratios = SumRatios(widths, 0, columns);
    for (Track& column : used) {
        if (!column.ratio) continue;
        Raise(column.size, Share(spare, column.ratio, ratios));
        spare -= column.size;
        ratios -= column.ratio;
    }
}

void ZLayoutGrid::FitPlasticRows(const Columns& widths) {
    for (Row& row : rows)
        if (row.allPlastic) row.size = 0;
    ForEachCell([&](ZControl& control, Row& row, int column) {
        if (row.allPlastic && IsVisibleInOneRow(control))
            Raise(row.size, GetPlasticSize(control, ZAxis::Y, widths[column].size));
    });
}

int ZLayoutGrid::PlaceRows(const Columns& widths, int left, int top) {
    const int spacing = GetSpacing();
    for (int row = 0; row < rows.Count(); ++row) {
        if (rows[row].size <= 0) continue;
        for (int column = 0, x = left; column < columns; x += widths[column++].size + spacing) {
            ZControl* control = rows[row].cells[column];
            if (!control) continue;
            const int across = GetColumnSpan(*control, column);
            const int down = std::clamp(control->gridRowSpan, 1, rows.Count() - row);
            const int width = SumSizes(widths, column, across) + (across - 1) * spacing;
            const int height = SumSizes(rows, row, down) + (down - 1) * spacing;
            control->PlaceClientControl({x, top, x + width - 1, top + height - 1});
        }
        top += rows[row].size + spacing;
    }
    return top;
}

void ZLayoutGrid::ComputeSize(ZLayoutTotals& totals, SizeComputer computer) {
    MeasureRows([&](const ZControl& control) { return GetOuterSize(control, ZAxis::Y, computer); });
    std::optional<Columns> widths = MeasureColumnsForSize(computer);
    if (!widths) return;
    KeepProportions(*widths);
    FitPlasticRows(*widths);

    const int spacing = GetSpacing();
    int height = 0;
    for (const Row& row : rows)
        if (row.size > 0) height += row.size + spacing;
    const int width = SumSizes(*widths, 0, columns) + (columns - 1) * spacing;
    AddStrip(totals, ZAxis::Y, false, std::max(height, spacing), spacing, width);
}

std::optional<ZLayoutGrid::Columns> ZLayoutGrid::MeasureColumnsForSize(SizeComputer computer) {
    Columns widths;
    bool isUsed = false;
    ForEachCell([&](ZControl& control, const Row& row, int column) {
        if (row.allPlastic || !control.visible) return;
        isUsed = true;
        if (GetColumnSpan(control, column) > 1) return;
        if (control.plastic) return Raise(widths[column].size, GetPlasticSize(control, ZAxis::X, row.size));
        Raise(widths[column].size, GetOuterSize(control, ZAxis::X, computer));
        Raise(widths[column].ratio, control.layoutRatioX);
    });
    if (!isUsed) return std::nullopt;

    ForEachCell([&](const ZControl& control, const Row& row, int column) {
        const int span = GetColumnSpan(control, column);
        if (row.allPlastic || !control.visible || span == 1 || control.layoutRatioX != 0) return;
        WidenForSpan(widths, column, span, GetOuterSize(control, ZAxis::X, computer));
    });
    return widths;
}

// Widens the columns that have a ratio until their widths are in proportion to the ratios.
void ZLayoutGrid::KeepProportions(Columns& widths) const {
    const int ratios = SumRatios(widths, 0, columns);
    int shared = 0;
    for (const Track& column : widths) Raise(shared, Share(column.size, ratios, column.ratio));
    for (Track& column : widths)
        if (column.ratio) column.size = Share(shared, column.ratio, ratios);
}
