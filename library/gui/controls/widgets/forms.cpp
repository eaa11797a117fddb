#include "gui/controls/widgets/forms.h"

#include "gui/controls/layouts/layout.h"

namespace {

ZCaptionButton& Add(ZControl& captioned, std::unique_ptr<ZCaptionButton> button, const ZString& help) {
    button->help = ZTranslate(help);
    return captioned.AddCaptionButton(std::move(button));
}

}  // namespace

ZPanel& ZAddPanel(ZLayout& layout, const ZString& id, const ZString& title, const ZString& help,
                  ZCaptionType captionType) {
    auto& panel = layout.Add<ZPanel>(id);
    panel.SetCaption(ZTranslate(title), captionType);
    panel.SetHelp(ZTranslate(help));
    return panel;
}

ZCaptionButton& ZAddCaptionButton(ZControl& captioned, const ZString& id, const ZContent& face,
                                  const ZString& help) {
    return Add(captioned, std::make_unique<ZCaptionButton>(id, face), help);
}

ZCaptionButton& ZAddCaptionSwitch(ZControl& captioned, const ZString& id, const ZContent& face,
                                  const ZValueRef<bool>& state, const ZString& help) {
    return Add(captioned, std::make_unique<ZCaptionButton>(id, face, state), help);
}
