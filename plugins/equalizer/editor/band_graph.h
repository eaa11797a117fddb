#pragma once

#include "gui/graphs/curves/pull_point_graph.h"
#include "plugins/equalizer/editor/band_pictures.h"
#include "plugins/equalizer/editor/edited_bands.h"

// The bands as numbered points to drag. Auto-listen plays only the band whose point is held.
class ZBandGraph : public ZPullPointGraph {
public:
    ZBandGraph(ZEditedBands& editedBands, const ZBandPictures& bandPictures);

    void DescribeUsage(ZXMLItem& usage) override;

private:
    int GetPointCount() const override { return ZEditedBands::Count; }
    PullPoint GetPoint(int index) const override;
    void SetPoint(int index, const PullPoint& point) override;
    void ResetPoint(int index) override;

    const ZBitmap* GetPointImage(int index) const override { return &pictures.GetPoint(index); }
    ZColor GetPointColor(int index) const override { return ZBandPictures::GetColor(index); }
    ZString GetWidthText(double width) const override;

    void OnPointChanged();

    ZEditedBands& bands;
    const ZBandPictures& pictures;
};
