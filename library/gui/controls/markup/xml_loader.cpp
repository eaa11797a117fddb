#include "gui/controls/markup/xml_loader.h"

#include "core/xml/xml_item.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/scrolling/zoomer.h"
#include "gui/controls/values/progress_bar.h"
#include "gui/controls/values/vector_editor.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/splitter.h"
#include "gui/controls/widgets/static.h"

namespace {

template <typename Created>
struct Element {
    ZString name;
    std::function<Created*(ZControl*)> create;
};

template <typename Layout, auto... Arguments>
ZLayout* CreateLayout(ZControl* owner) {
    return &owner->AddLayout<Layout>(Arguments...);
}

template <typename Control, auto... Arguments>
ZControl* CreateControl(ZControl* parent) {
    return &parent->Add<Control>(ZString(), Arguments...);
}

const ZList<Element<ZLayout>>& GetLayoutElements() {
    static const ZList<Element<ZLayout>> elements{
        {"grid", CreateLayout<ZLayoutGrid, 1>},      {"top", CreateLayout<ZLayoutTop>},
        {"left", CreateLayout<ZLayoutLeft>},         {"right", CreateLayout<ZLayoutRight>},
        {"bottom", CreateLayout<ZLayoutBottom>},     {"corner", CreateLayout<ZLayoutCorner>},
        {"vertical", CreateLayout<ZLayoutVertical>}, {"horizontal", CreateLayout<ZLayoutHorizontal>},
        {"overlay", CreateLayout<ZLayoutSwitch>},    {"occupyborder", CreateLayout<ZLayoutOccupyBorder>},
    };
    return elements;
}

ZList<Element<ZControl>>& GetControlElements() {
    static ZList<Element<ZControl>> elements{
        {"control", CreateControl<ZControl>},
        {"panel", CreateControl<ZPanel>},
        {"container", CreateControl<ZContainer>},
        {"static", CreateControl<ZStatic>},
        {"multilinestatic", CreateControl<ZStaticMultiLine>},
        {"button", CreateControl<ZButton>},
        {"repeaterbutton", CreateControl<ZRepeaterButton>},
        {"checkbox", CreateControl<ZCheckBox>},
        {"progressbar", CreateControl<ZProgressBar>},
        {"scrollbar", CreateControl<ZScrollBar>},
        {"zoomer", CreateControl<ZZoomer>},
        {"splitter", CreateControl<ZSplitter>},
        {"vector2deditor", CreateControl<ZVector2DEditor>},
    };
    return elements;
}

// Null for a name that is not among the elements.
template <typename Created>
Created* Create(const ZList<Element<Created>>& elements, const ZString& name, ZControl& control) {
    const int index = elements.FindByName(name, &Element<Created>::name);
    return index < 0 ? nullptr : elements[index].create(&control);
}

// Adds to the newest layout. After a nested layout element, that is no longer the enclosing one.
void AddToLastLayout(ZControl& control, const ZXMLItem& element) {
    ZControl& parent = *control.parent;
    if (parent.clientControl == &control || parent.layouts.IsEmpty()) return;
    parent.layouts.back()->AddControl(control);
    parent.layouts.back()->LoadControlAttributes(&control, element);
}

}  // namespace

void ZXmlLoader::Register(const ZString& elementName, ControlCreator create) {
    auto& elements = GetControlElements();
    std::erase_if(elements, [&](const auto& element) { return element.name.EqualsNoCase(elementName); });
    elements.Add({elementName, std::move(create)});
}

void ZXmlLoader::LoadChildren(ZControl& control, const ZXMLItem& element, bool addToLayout) {
    for (int i = 0; i < element.GetSubItemCount(); ++i) {
        const ZXMLItem& item = *element.GetSubItem(i);
        if (ZLayout* layout = Create(GetLayoutElements(), item.GetName(), control)) {
            layout->LoadFromXml(item);
            LoadChildren(control, item, true);
        } else if (ZControl* child = Create(GetControlElements(), item.GetName(), control)) {
            child->LoadFromXml(item);
            if (addToLayout) AddToLastLayout(*child, item);
        }
    }
}
