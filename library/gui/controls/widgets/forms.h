#pragma once

#include "gui/controls/widgets/caption_button.h"
#include "gui/controls/widgets/panel.h"

// What windows of settings are made of: panels with a title, labelled controls, and buttons in captions. All
// of these translate the titles, labels and help texts that they are given.
//
//     ZPanel& panel = ZAddPanel(column, "filter", "Filter", "<name>Filter panel</name> contains ...");
//     ZLabel(panel.Add<ZTracker>("Q", &q), "Q", "<name>Q</name> defines ...");
//     ZAddCaptionButton(panel, "reset", ZStdIcon::Delete).onClick.AddHandler(this, &Editor::OnReset);

ZPanel& ZAddPanel(ZLayout& layout, const ZString& id, const ZString& title, const ZString& help = {},
                  ZCaptionType captionType = ZCaptionType::Small);

// Puts a control that is in no layout yet into the last one of its parent, behind a label.
template <typename Control>
Control& ZLabel(Control& control, const ZString& label, const ZString& help) {
    control.SetHelp(ZTranslate(help));
    control.parent->AddLabeledControl(ZTranslate(label), control);
    return control;
}

ZCaptionButton& ZAddCaptionButton(ZControl& captioned, const ZString& id, const ZContent& face,
                                  const ZString& help = {});
ZCaptionButton& ZAddCaptionSwitch(ZControl& captioned, const ZString& id, const ZContent& face,
                                  const ZValueRef<bool>& state, const ZString& help = {});
