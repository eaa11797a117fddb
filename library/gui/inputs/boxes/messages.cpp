#include "gui/inputs/boxes/messages.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/boxes/box.h"
#include "gui/window/gui_context.h"

namespace {

// A picture at the left, the message beside it, and buttons along the bottom.
class ZMessageDialogWindow : public ZBox {
public:
    ZMessageDialogWindow(ZControl* ownerControl, const ZString& title, ZContent message, ZStdBitmap picture)
        : ZBox(ownerControl, {}, title), buttons(AddLayout<ZLayoutBottom>()) {
        resizableX = resizableY = false;
        autoSaveState = false;
        SetCaptionButtons(0);
        AddLayout<ZLayoutLeft>().Add<ZStatic>("Image", picture);

        message.Edit().alignment = static_cast<uint8_t>(ZAlignment::Center);
        auto& info = Add<ZStatic>("Info", message, true);
        info.plasticAdaptSize = true;
        info.layoutBorderX = info.layoutBorderY = 10;
        SetClientControl(&info);
    }

    void AddAnswer(const ZContent& face, ZModalValue answer, bool isDefault) {
        const ZString buttonId = "Button" + ZString::FromInteger(buttons.GetControls().Count());
        auto& button = buttons.Add<ZButton>(buttonId, face);
        button.modalValue = answer;
        if (!isDefault) return;
        button.SetDefault();
        button.SetFocus();
    }

private:
    ZLayout& buttons;
};

}  // namespace

ZString ZTitleOr(const ZString& title, const char* usual) {
    return title.IsEmpty() ? ZTranslate(usual) : title;
}

void ZShowInformationMessage(const ZContent& message, ZControl* owner, const ZString& title) {
    ZMessageDialogWindow box(owner, ZTitleOr(title, "Information"), message, ZStdBitmap::Notice);
    box.AddAnswer(ZStdIcon::Ok, ZModalValue::OK, true);
    box.Run();
}

void ZShowErrorMessage(const ZContent& message, ZControl* owner, const ZString& title) {
    ZMessageDialogWindow box(owner, ZTitleOr(title, "Error"), message, ZStdBitmap::Exclamation);
    box.AddAnswer({ZTranslate("Close"), ZStdIcon::Close}, ZModalValue::OK, true);
    box.Run();
}

bool ZAskYesNoQuestion(const ZContent& message, ZControl* owner, bool defaultIsYes, const ZString& title) {
    ZMessageDialogWindow box(owner, ZTitleOr(title, "Question"), message, ZStdBitmap::Question);
    box.AddAnswer({ZTranslate("Yes"), ZStdIcon::Ok}, ZModalValue::Yes, defaultIsYes);
    box.AddAnswer({ZTranslate("No"), ZStdIcon::Close}, ZModalValue::No, !defaultIsYes);
    box.closeOnEscape = false;
    return box.Run() == ZModalValue::Yes;
}

void ZInstallQuestionBox(ZGUIContext& context) {
    context.askQuestion = [](const ZString& question, ZControl& owner) {
        return ZAskYesNoQuestion(question, &owner);
    };
}
