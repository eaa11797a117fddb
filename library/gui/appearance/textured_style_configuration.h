#pragma once

#include "gui/appearance/base_style_configuration.h"
#include "gui/lists/list_box/list_box.h"
#include "gui/style/textured_style.h"

// Makes the style's ShowConfiguration open the window below.
void ZInstallStyleConfiguration(ZTexturedStyle& style);

// Sets up the textured style: which of the style files it shows, at what size and in which colours.
class ZTexturedStyleConfiguration : public ZBaseStyleConfiguration {
public:
    ZTexturedStyleConfiguration(ZControl* ownerControl, ZTexturedStyle& configuredStyle);

private:
    void AddWarning(ZLayout& column);
    void AddStyleList(ZLayout& column);
    void AddSizes(ZControl& panel);

    void SelectPresentStyle();
    void StoreChoices(ZXMLItem& settings);
    void OnStyleChosen();
    void OnSizeChanged();

    ZTexturedStyle& textured;
    ZStringListBox* styleList = nullptr;
    double resizeX;
    double resizeY;
};
