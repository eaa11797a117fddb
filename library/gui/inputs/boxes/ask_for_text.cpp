#include "gui/inputs/boxes/ask_for_text.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/boxes/box.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"

namespace {

// Has a value of its own, since a long text counts as confirmed when the host closes the editor.
constexpr ZModalValue CancelButton = ZModalValue::No;

// The common part of both dialogs, which add the information and the edit.
class ZEditTextDialog : public ZBox {
public:
    ZEditTextDialog(ZControl* ownerControl, const ZString& windowId, const ZString& title)
        : ZBox(ownerControl, windowId, title), buttons(AddLayout<ZLayoutBottom>()) {
        saveSubControlState = false;
        if (!title.IsEmpty()) return;
        SetCaptionType(ZCaptionType::None);
        moveByCaptionOnly = false;
    }

    ZStatic& AddInfo(const ZContent& info) {
        auto& label = Add<ZStatic>("Info", info);
        label.layoutBorderX = 5;
        label.layoutBorderY = 10;
        return label;
    }

    bool Ask(ZEdit& editor, ZString& text, bool withCancel, const ZCharFilter::Interface& filter,
             bool masked) {
        editor.SetFilter(filter);
        editor.layoutBorderX = editor.layoutBorderY = 5;
        if (masked) editor.maskCharacter = u'\u25CF';

        auto& ok = buttons.Add<ZButton>("Ok", ZStdIcon::Ok);
        ok.modalValue = ZModalValue::OK;
        ok.SetDefault();
        if (withCancel) buttons.Add<ZButton>("Cancel", ZStdIcon::Cancel).modalValue = CancelButton;

        if (!IsConfirmed(Run())) return false;
        text = editor.GetText();
        return true;
    }

private:
    virtual bool IsConfirmed(ZModalValue end) const { return end == ZModalValue::OK; }

    ZLayout& buttons;
};

class ZLongTextDialog final : public ZEditTextDialog {
public:
    ZLongTextDialog(ZControl* ownerControl, const ZString& title, const ZString& firstText)
        : ZEditTextDialog(ownerControl, "EditDialogMultiLine", title), text(firstText) {
        closeOnDeactivate = false;
    }

    ZEdit* editor = nullptr;

private:
    bool QueryClose() override {
        isDiscarded = editor->GetText() == text || ZAskToDiscardText(*this);
        return isDiscarded;
    }
    bool IsConfirmed(ZModalValue end) const override { return end != CancelButton && !isDiscarded; }

    const ZString text;
    bool isDiscarded = false;
};

}  // namespace

bool ZAskForText(const ZContent& info, ZString& text, bool withCancel, ZControl* owner, const ZString& title,
                 const ZCharFilter::Interface& filter, bool masked) {
    ZEditTextDialog dialog(owner, "EditDialog", title);
    if (!info.IsEmpty()) dialog.SetClientControl(&dialog.AddInfo(info));
    auto& editor = dialog.AddLayout<ZLayoutBottom>().Add<ZEdit>("Editor", text);
    editor.SetSelection(0, INT_MAX);
    return dialog.Ask(editor, text, withCancel, filter, masked);
}

bool ZAskForTextMultiLine(const ZContent& info, ZString& text, bool withCancel, ZControl* owner,
                          const ZString& title, const ZCharFilter::Interface& filter, bool masked,
                          const std::function<void(const ZString& edited)>& onEdit) {
    ZLongTextDialog dialog(owner, title, text);
    auto& column = dialog.AddLayout<ZLayoutVertical>();
    if (!info.IsEmpty()) {
        ZStatic& label = dialog.AddInfo(info);
        label.layoutRatioY = 0;
        column.AddControl(label);
    }
    auto& editor = column.Add<ZMultiLineEdit>("Editor", text);
    editor.minimalClientWidth = editor.minimalClientHeight = 200;
    if (onEdit) editor.notifyEvent.AddHandler(&dialog, [&] { onEdit(editor.GetText()); });
    dialog.editor = &editor;
    return dialog.Ask(editor, text, withCancel, filter, masked);
}

bool ZAskToDiscardText(ZControl& window) {
    return ZAskYesNoQuestion(ZTranslate("Do you want to throw away what you have written?"), &window, false);
}
