#include "gui/controls/widgets/button_bars.h"

ZOkCancelButtonBar::ZOkCancelButtonBar(ZControl& dialog, bool withCancel)
    : layout(&dialog.AddLayout<ZLayoutBottom>()),
      ok(&layout->Add<ZButton>("okbutton", ZButton::Standard::Ok)) {
    ok->minimalClientHeight = 20;
    ok->SetDefault();
    if (withCancel) cancel = &layout->Add<ZButton>("cancelbutton", ZButton::Standard::Cancel);
}

ZCloseButtonBar::ZCloseButtonBar(ZControl& window)
    : layout(&window.AddLayout<ZLayoutBottom>()),
      close(&layout->Add<ZButton>("closebutton", ZButton::Standard::Close)) {
    close->SetDefault();
}

void ZControl::AddButtonBar(bool noDefaultButton) {
    auto& bar = AddLayout<ZLayoutBottom>();
    bar.MoveToFront();
    const auto addButton = [&](const char* buttonId, ZStdIcon icon, ZModalValue result) {
        auto& button = bar.Add<ZButton>(buttonId, icon);
        button.modalValue = result;
        if (!noDefaultButton) button.SetDefault();
    };
    addButton("buttonok", ZStdIcon::Ok, ZModalValue::OK);
    addButton("buttoncancel", ZStdIcon::Cancel, ZModalValue::Cancel);
}
