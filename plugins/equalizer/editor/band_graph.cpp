#include "plugins/equalizer/editor/band_graph.h"

#include "gui/controls/usage.h"
#include "plugins/equalizer/editor/band_sliders.h"

using Band = ZEditedBands::Band;

ZBandGraph::ZBandGraph(ZEditedBands& editedBands, const ZBandPictures& bandPictures)
    : bands(editedBands), pictures(bandPictures) {
    ranges = ZEditedBands::Ranges;
    topLayer = true;
    lock = bands.effect.lock;
    selection = &bands.effect.equalizer.autoListen.band;
    changeEvent.AddHandler(this, &ZBandGraph::OnPointChanged);
}

ZPullPointGraph::PullPoint ZBandGraph::GetPoint(int index) const {
    const Band& band = bands.effect.equalizer.bands[index];
    PullPoint point = {band.frequency, band.gain, band.enabled};
    if (ZEqualizerBase::GetTypeInfo(band.type).hasQ) point.width = band.bandwidth;
    return point;
}

void ZBandGraph::SetPoint(int index, const PullPoint& point) {
    bands.ChangeLocked(index, [&](Band& band) {
        band.frequency = point.x;
        band.gain = point.y;
        band.enabled = point.enabled;
        if (point.width) band.bandwidth = *point.width;
    });
}

void ZBandGraph::ResetPoint(int index) {
    bands.ChangeLocked(index, &Band::ResetSettings);
}

// Also called when a point is released, which ends the solo.
void ZBandGraph::OnPointChanged() {
    bands.effect.Update();
    bands.Refresh();
}

ZString ZBandGraph::GetWidthText(double width) const {
    return "Q\n" + ZFormatQ(width);
}

void ZBandGraph::DescribeUsage(ZXMLItem& usage) {
    ZPullPointGraph::DescribeUsage(usage);
    ZAddUsageLines(usage,
                   {"<control>Right mouse button</control> can be used to change filter type of a band."});
}
