#pragma once

#include "gui/controls/widgets/panel.h"

// A panel that is divided into a grid of cells by separators, which the user drags. Columns and rows keep
// their proportions when it is resized, and are saved with the window.
//
//     auto& splitter = window.Add<ZSplitter>("splitter");
//     splitter.SetGridSize(2, 1);
//     splitter.SetCellControl(0, 0, &splitter.Add<ZTreeControl>("folders"));
class ZSplitter : public ZPanel {
public:
    explicit ZSplitter(ZControl* parentControl, const ZString& controlId = {}, bool framed = false);

    void SetGridSize(int columnCount, int rowCount);
    // A child of the splitter, or null. Its layout ratios become the weights of the column and the row.
    void SetCellControl(int column, int row, ZControl* control);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    uint8_t GetAdaptDirections() override;
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    bool PreviewEvent(ZControl* child, const ZSystemEvent& event) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int localX, int localY, ZCursor*& own) override;
    void DescribeUsage(ZXMLItem& item) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

private:
    // The columns or the rows. Positions count from the edge of the client area; separator i lies behind
    // strip i.
    struct Strips {
        struct Strip {
            int GetPixels() const;

            double size = 100;  // a weight until the first placement
            int minimum = 0;
        };

        int Count() const { return strips.Count(); }
        int GetStart(int index) const;
        int GetEnd(int index) const { return GetStart(index) + strips[index].GetPixels() - 1; }
        int GetMinimalLength() const;
        void Distribute(int length);
        void EnforceMinimums(double available);
        // -1 where there is none.
        int FindSeparator(int position) const;
        void Grab(int position);
        void DragTo(int position);
        void Save(ZXMLItem& item, const char* key) const;
        void Load(const ZXMLItem& item, const char* key);

        ZList<Strip> strips;
        int separatorSize = 0;
        int dragged = -1;
        int grabOffset = 0;
    };

    void MeasureStrips();
    bool IsDragging() const { return columns.dragged >= 0 || rows.dragged >= 0; }
    void EndDrag();
    Point ToClient(Point local) const { return {local.x - clientRect.left, local.y - clientRect.top}; }

    Strips columns;
    Strips rows;
    bool isPointedAt = false;               // rather than one of its cells
    ZList<ZList<ZControlPointer<>>> cells;  // by row, then by column
};
