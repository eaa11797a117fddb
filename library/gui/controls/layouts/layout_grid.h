#pragma once

#include <array>
#include <optional>

#include "gui/controls/layouts/layout.h"

// Controls in rows and columns. Each new one goes to the cell at a cursor, which then moves to the next cell.
// Columns whose controls have a layout ratio share the spare width. The grid takes its rows from the top and
// leaves what is below them.
class ZLayoutGrid : public ZLayout {
public:
    static constexpr int MaxColumns = 32;

    ZLayoutGrid(ZControl* owner, int columnCount, int rowCount = 0);

    // Missing rows are added. A control that was in the cell leaves the layout.
    void SetCell(int column, int row, ZControl* control);
    // With `skip`, the cursor moves past all cells of the control, which must be the one added last.
    void SetColumnSpan(ZControl* control, int span, bool skip);

    int GetColumnCount() const { return columns; }
    int GetRowCount() const { return rows.Count(); }
    // The controls of removed columns and rows leave the layout.
    void SetColumnCount(int count);
    void SetRowCount(int count);
    // The cursor goes to its first cell.
    void AppendRow();
    void AdvanceCell();
    void SkipCells(int count);

    void LoadFromXml(const ZXMLItem& element) override;
    void LoadControlAttributes(ZControl* control, const ZXMLItem& element) override;
    ZRect Arrange(ZControl& owner, const ZRect& rect) override;
    int GetAdaptDirections() const override;

    bool verticalFill = false;  // rows share the spare height too

private:
    // A row's height or a column's width, and its share of what is spare.
    struct Track {
        int size = 0;
        int ratio = 0;
    };
    struct Row : Track {
        std::array<ZControl*, MaxColumns> cells{};
        bool allPlastic = false;  // then its height follows from the columns' widths
    };
    using Columns = std::array<Track, MaxColumns>;

    void TakeControl(ZControl* control) override;
    void DetachControl(ZControl* control) override;
    void ComputeSize(ZLayoutTotals& totals, SizeComputer computer) override;
    void EmptyCell(ZControl*& cell);
    void RemoveRow(int index);

    // Calls visit(control, row, column) for every control, row by row.
    template <typename Visit>
    void ForEachCell(Visit visit);
    int GetColumnSpan(const ZControl& control, int column) const;
    template <typename GetHeight>
    void MeasureRows(GetHeight getHeight);
    void ShareHeight(int height);
    Columns MeasureColumnsToArrange();
    // None when there is no visible control to take a width from.
    std::optional<Columns> MeasureColumnsForSize(SizeComputer computer);
    void WidenForSpan(Columns& widths, int first, int span, int needed) const;
    void ShareWidth(Columns& widths, int width) const;
    void KeepProportions(Columns& widths) const;
    void FitPlasticRows(const Columns& widths);
    // Answers the top of the area that is left below the rows.
    int PlaceRows(const Columns& widths, int left, int top);

    int columns;
    ZList<Row> rows;
    int cursorRow = 0;
    int cursorColumn = 0;
};
