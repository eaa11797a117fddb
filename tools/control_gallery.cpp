// Lays out pages of markup in the built-in skin and writes a picture of each, to be looked at:
//
//     control_gallery FOLDER PAGE.xml...
//
// The pages are in the folder "pages". A control is shown in a state that markup cannot declare when its id
// is "hot", "pressed", "focused" or, for a check box, "grayed". Check boxes in a "radiogroup" are its
// members.

#include <cstdio>
#include <filesystem>

#include "core/xml/xml_item.h"
#include "gui/controls/markup/xml_loader.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/color_box.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/panel_gradient.h"
#include "gui/controls/window.h"
#include "gui/inputs/elements.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/textured_style.h"
#include "gui/window/gui_context.h"
#include "skin/packs.h"

namespace {

class RadioGroup : public ZContainer {
public:
    using ZContainer::ZContainer;

    void LoadFromXml(const ZXMLItem& item) override {
        ZContainer::LoadFromXml(item);
        for (ZControl* child : children)
            if (auto* box = dynamic_cast<ZCheckBox*>(child)) group.Add(*box);
    }

private:
    ZCheckBoxGroup group;
};

class SampleSelector : public ZSelector {
public:
    SampleSelector(ZControl* parentControl, const ZString& controlId, bool withBar)
        : ZSelector(parentControl, controlId) {
        AddItems({"Chromatic", "Major", "Minor"});
        gradientBar = withBar;
    }
};

// The controls that have no element of their own.
void RegisterSamples() {
    ZXmlLoader::Register<RadioGroup>("radiogroup");
    ZXmlLoader::Register<SampleSelector>("selector", false);
    ZXmlLoader::Register<SampleSelector>("gradientselector", true);
    ZXmlLoader::Register<ZColorBox>("colorbox");
    ZXmlLoader::Register<ZPanelGradient>("gradient");
    ZXmlLoader::Register<ZButtonWithInfo>("infobutton", "A title", "And what the button does.",
                                          ZStdIcon::Save);
    ZXmlLoader::Register<ZCheckBoxWithInfo>("infocheckbox", "A title", "And what the option means.");
}

void Paint(ZControl& window, ZDrawer& drawer) {
    window.PreparePaint();
    window.PaintTree(drawer);
}

// One after the other, each painted at once: only one control at a time can have the focus.
void PaintStates(ZControl& control, ZDrawer& drawer) {
    const ZString& state = control.GetId();
    auto* const box = dynamic_cast<ZCheckBox*>(&control);
    if (state == "grayed" && box) box->SetState(ZCheckBoxState::Grayed);
    if (state == "pressed") {
        control.pressed = ZModifier::LeftButton;
        if (dynamic_cast<ZButton*>(&control)) control.OnEvent({.type = ZSystemEvent::LeftDown});
    }
    control.mouseInside = state == "hot" || state == "pressed";
    control.window->focusedControl = state == "focused" ? &control : nullptr;
    control.Invalidate();
    Paint(*control.window, drawer);
    for (ZControl* child : control.children) PaintStates(*child, drawer);
}

void WritePicture(const std::filesystem::path& page, const std::filesystem::path& folder) {
    ZXMLItem markup;
    markup.LoadFromFile(ZString::FromUTF8(page.native()));
    ZWindow window(nullptr, {}, {});
    window.LoadFromXml(markup);
    window.ShowWindow();

    ZBitmap picture(window.GetWidth(), window.GetHeight());
    ZDrawerToZBitmap drawer(picture);
    PaintStates(window, drawer);
    picture.SetAlpha(255);
    picture.SavePNGFile(ZString::FromUTF8((folder / page.stem()).native() + ".png"));
}

}  // namespace

int main(int count, char** arguments) try {
    if (count < 3) {
        std::fputs("Usage: control_gallery FOLDER PAGE.xml...\n", stderr);
        return 2;
    }
    ZGUIContext context;
    const std::array<ZColor, 4> colors{ZColor{0x7A, 0x87, 0x50, 0x7C},
                                       {0x0A, 0x09, 0xE8, 0xFF},
                                       {0xED, 0xA5, 0x0B, 0xDC},
                                       {0x12, 0x77, 0xE3, 0xA6}};
    context.defaultStyle = ZCreateTexturedStyle(zstyle(), colors);
    ZRegisterInputElements();
    RegisterSamples();

    std::filesystem::create_directories(arguments[1]);
    for (int i = 2; i < count; ++i) WritePicture(arguments[i], arguments[1]);
} catch (const ZException& error) {
    std::fprintf(stderr, "%s\n", error.message.ToStdString().c_str());
    return 1;
}
