// The markup attributes that all controls have.

#include "gui/controls/control.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/markup/xml_loader.h"

namespace {

template <typename T>
using Key = std::pair<const char*, T ZControl::*>;

constexpr Key<int> numbers[] = {
    {"posx", &ZControl::x},
    {"posy", &ZControl::y},
    {"sizex", &ZControl::width},
    {"sizey", &ZControl::height},
    {"minclientsizex", &ZControl::minimalClientWidth},
    {"minclientsizey", &ZControl::minimalClientHeight},
    {"layoutratiox", &ZControl::layoutRatioX},
    {"layoutratioy", &ZControl::layoutRatioY},
    {"layoutborderx", &ZControl::layoutBorderX},
    {"layoutbordery", &ZControl::layoutBorderY},
};

constexpr Key<bool> switches[] = {
    {"tabstop", &ZControl::tabStop},
    {"autodetectminimalsize", &ZControl::autodetectMinimalSize},
    {"overlaycontrol", &ZControl::overlayControl},
    {"adaptsize", &ZControl::adaptSize},
    {"plastic", &ZControl::plastic},
    {"plasticadaptsize", &ZControl::plasticAdaptSize},
    {"collapsable", &ZControl::collapsable},
    {"layoutsaveratio", &ZControl::layoutSaveRatio},
    {"useparenthelp", &ZControl::useParentHelp},
    {"closeonescape", &ZControl::closeOnEscape},
    {"movetoscreencenter", &ZControl::moveToScreenCenter},
    {"autosavestate", &ZControl::autoSaveState},
    {"savewindowpossize", &ZControl::saveWindowPosSize},
    {"enablesavestate", &ZControl::enableSaveState},
    {"savesubcontrolstate", &ZControl::saveSubControlState},
};

}  // namespace

void ZControl::LoadFromXml(const ZXMLItem& item) {
    const auto set = [&]<typename T>(const char* key, void (ZControl::*setter)(T)) {
        if (const auto value = ZFindAttribute<std::decay_t<T>>(item, key)) (this->*setter)(*value);
    };
    set("id", &ZControl::SetId);
    set("visible", &ZControl::SetVisible);
    set("controltype", &ZControl::SetControlType);
    set("enabled", &ZControl::SetEnabled);
    set("font", &ZControl::SetFont);
    for (const auto& [key, field] : numbers) ZReadAttribute(item, key, this->*field);
    for (const auto& [key, field] : switches) ZReadAttribute(item, key, this->*field);
    set("collapsed", &ZControl::SetCollapsed);
    if (parent && ZFindAttribute<bool>(item, "clientlayout").value_or(false)) parent->SetClientControl(this);
    ZReadAttribute(item, "layoutplacement", layoutPlacement);

    if (const auto text = ZFindAttribute<ZString>(item, "caption")) SetCaption(*text);
    set("captiontype", &ZControl::SetCaptionType);
    if (ZFindAttribute<bool>(item, "showhelp").value_or(true)) SetCaptionButtons(captionButtons | HelpButton);
    set("help", &ZControl::SetHelp);

    ZXmlLoader::LoadChildren(*this, item);
}
