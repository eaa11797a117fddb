#include "gui/style/definition/elements.h"

#include "gui/style/definition/attributes.h"

namespace {

using Elements = ZStyleElements;

// Reads one element of the definition as any of the structs in ZStyleElements.
class ElementReader {
public:
    ElementReader(const ZXMLItem& item, const ZResourcePackage& pack, const ZStyleDefinition& baseDefinition)
        : element(item),
          attributes(item),
          source{pack, baseDefinition.mainColors, baseDefinition.IsEnlarged()},
          definition(baseDefinition) {}

    ElementReader operator[](const char* name) const {
        return {*element.GetRequiredSubItem(name), source.pack, definition};
    }
    bool Has(const char* name) const { return element.FindSubItem(name); }

    // Captions that the element lacks are taken from `other`.
    Elements::Frame AsFrame(const ElementReader& other) const {
        const auto caption = [&](const char* name) { return (Has(name) ? *this : other)[name].AsCaption(); };
        return {Texture("image"),
                {caption("smallcaption"), caption("normalcaption"), caption("largecaption")}};
    }

    Elements::Button AsButton() const {
        return {Texture("image"), {attributes.Get("contentmovex", 0), attributes.Get("contentmovey", 0)}};
    }

    Elements::Check AsCheck() const {
        return {Texture("image"), Texture("on"), Texture("off"), Texture("grayed")};
    }

    Elements::Bar AsBar() const {
        Elements::Bar bar{Texture("image"), Texture("selector"), {}};
        attributes.Read("selectoroverlay", bar.selectorOverlay);
        attributes.Read("bordersize", bar.borderSize);
        if (attributes.Get("enablevaluebutton", false)) {
            bar.valueButton = Texture("valuebutton");
            bar.valueButton->GetNormal().ScaleMinimalWidth(definition.resizeX);
        }
        return bar;
    }

    Elements::Rotator AsRotator() const {
        const auto optional = [this](const char* name) { return Has(name) ? Texture(name) : ZTexture(); };
        Elements::Rotator rotator{optional("image"), optional("selector"),
                                  optional("valuebutton").GetNormal().GetHeight()};
        attributes.Read("baseangle", rotator.baseAngle);
        attributes.Read("selectorratio", rotator.selectorRatio);
        return rotator;
    }

    Elements::ScrollBar AsScrollBar() const {
        return {Texture("image"), Texture("locator"), attributes.GetRequiredInteger("arrowsize")};
    }

    Elements::Items AsItems() const { return {Texture("image"), Texture("item"), Texture("selecteditem")}; }

    Elements::CheckIcons AsCheckIcons() const {
        const auto icon = [this](const char* name) {
            return source.LoadImage(element.GetRequiredAttribute(name));
        };
        return {icon("iconon"), icon("iconoff"), icon("icongrayed"), attributes.Get<uint8_t>("alpha", 255)};
    }

    Elements::Selection AsSelection() const { return {Texture("selector"), Texture("selecteditem")}; }

    Elements::Tree AsTree() const {
        Elements::Tree tree;
        attributes.Read("linecolor", tree.lineColor);
        attributes.Read("fillcolor", tree.fillColor);
        attributes.Read("parentcrossoffset", tree.crossOffset);
        return tree;
    }

    Elements::Splitter AsSplitter() const { return {Texture("vimage"), Texture("himage")}; }

private:
    ZTexture Texture(const char* name) const { return {*element.GetRequiredSubItem(name), source}; }

    Elements::Caption AsCaption() const {
        Elements::Caption caption{ZTexture(element, source)};
        caption.textColor = attributes.Get("captiontextcolor", caption.textColor);
        attributes.Read("captiontextop", caption.textOp);
        attributes.Read("captionfont", caption.font);
        const int height = attributes.GetRequiredInteger("captionheight");
        caption.height = ZScaleSize(height, definition.resizeY);
        caption.imageHeight = ZScaleSize(attributes.Get("captionimageheight", height), definition.resizeY);
        attributes.Read("topborder", caption.topBorder);
        attributes.Read("contentleftborder", caption.margins.left);
        attributes.Read("contenttopborder", caption.margins.top);
        attributes.Read("contentrightborder", caption.margins.right);
        attributes.Read("contentbottomborder", caption.margins.bottom);
        attributes.Read("captiontextoffset", caption.textOffset);
        attributes.Read("backgroundundercaption", caption.backgroundBelow);
        attributes.Read("centertext", caption.centerText);
        return caption;
    }

    const ZXMLItem& element;
    ZStyleAttributes attributes;
    ZTextureSource source;
    const ZStyleDefinition& definition;
};

}  // namespace

ZStyleElements::ZStyleElements(ZResourcePackage& pack, const ZStyleDefinition& definition) {
    const ElementReader root(pack.GetIndex(), pack, definition);
    const ElementReader panelElement = root["panel"];
    window = root["window"].AsFrame(panelElement);
    panel = panelElement.AsFrame(panelElement);
    control = root["control"].AsFrame(panelElement);
    edit = root["edit"].AsFrame(panelElement);
    menu = root["menu"].AsFrame(panelElement);
    button = root["button"].AsButton();
    captionButton = root["captionbutton"].AsButton();
    checkBox = root["checkbox"].AsCheck();
    radioButton = root.Has("radiobutton") ? root["radiobutton"].AsCheck() : checkBox;
    tracker = root["tracker"].AsBar();
    progressBar = root["progressbar"].AsBar();
    rotator = root["rotator"].AsRotator();
    hScrollBar = root["hscrollbar"].AsScrollBar();
    vScrollBar = root["vscrollbar"].AsScrollBar();
    tabSet = root["tabset"].AsItems();
    menuBar = root["menubar"].AsItems();
    checkIcons = root["controlcheckbox"].AsCheckIcons();
    listSelection = root["listcontrol"].AsSelection();
    menuSelection = root["menu"].AsSelection();
    tree = root["treecontrol"].AsTree();
    splitter = root["splitter"].AsSplitter();
}

void ZStyleElements::RegisterSizes(ZStyleDefinition& definition) const {
    using enum ZControlType;
    for (const ZControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker, ProgressBar,
                                    HScrollBar, VScrollBar, TabSet, MenuBar})
        definition.RaiseSizes(type, GetImage(type)->GetNormal().GetSize());
    definition.RaiseSizes(TabSet, tabSet.item.GetNormal().GetSize());
    definition.RaiseSizes(MenuBar, menuBar.item.GetNormal().GetSize());
}

const ZTexture* ZStyleElements::GetImage(ZControlType type) const {
    switch (type) {
        case ZControlType::Button:
            return &button.image;
        case ZControlType::CaptionButton:
            return &captionButton.image;
        case ZControlType::CheckBox:
            return &checkBox.image;
        case ZControlType::Tracker:
            return &tracker.image;
        case ZControlType::Rotator:
            return &rotator.image;
        case ZControlType::HScrollBar:
            return &hScrollBar.image;
        case ZControlType::VScrollBar:
            return &vScrollBar.image;
        case ZControlType::ProgressBar:
            return &progressBar.image;
        case ZControlType::TabSet:
            return &tabSet.image;
        case ZControlType::MenuBar:
            return &menuBar.image;
        default:
            const Frame* frame = GetFrame(type);
            return frame ? &frame->image : nullptr;
    }
}

const ZStyleElements::Frame* ZStyleElements::GetFrame(ZControlType type) const {
    switch (type) {
        case ZControlType::Window:
            return &window;
        case ZControlType::Panel:
            return &panel;
        case ZControlType::Control:
        case ZControlType::ListBox:
        case ZControlType::TreeControl:
            return &control;
        case ZControlType::Edit:
        case ZControlType::Switcher:
            return &edit;
        case ZControlType::Menu:
            return &menu;
        default:
            return nullptr;
    }
}

const ZStyleElements::Caption* ZStyleElements::GetCaption(ZControlType type, ZCaptionType captionType) const {
    const Frame* frame = GetFrame(type);
    if (!frame || captionType == ZCaptionType::None) return nullptr;
    return &frame->captions[static_cast<size_t>(captionType) - 1];
}
