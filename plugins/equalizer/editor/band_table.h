#pragma once

#include "gui/controls/widgets/panel.h"
#include "plugins/equalizer/editor/band_pictures.h"
#include "plugins/equalizer/editor/edited_bands.h"

class ZButton;
class ZLayoutGrid;

// The panel "Bands": a row for each band with its switch, its type and four sliders. Controls without any
// effect on the band, as it is set, are disabled.
class ZBandTable : public ZPanel {
public:
    ZBandTable(ZControl* parentControl, ZEditedBands& editedBands, const ZBandPictures& bandPictures);

    ZEvent<ZOnItemParams<int>> openEvent;  // the user asks for the window of a band

private:
    struct Row {
        ZButton* enable;
        ZButton* type;
        ZControlList sliders;  // by column
    };

    void AddHeaders(ZLayoutGrid& grid);
    void AddRow(ZLayoutGrid& grid, int index);
    void UpdateBandRow(int index);
    void OnResetClicked();

    ZEditedBands& bands;
    const ZBandPictures& pictures;
    std::array<Row, ZEditedBands::Count> rows{};
};
