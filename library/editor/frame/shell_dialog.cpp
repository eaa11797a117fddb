#include "editor/frame/shell_dialog.h"

#include "editor/frame/editor_frame.h"
#include "gui/controls/widgets/button_bars.h"

namespace {

// Esc ends a dialog with ZModalValue::Cancel, so the "Cancel" button needs another value.
constexpr ZModalValue CancelButton = ZModalValue::No;

}  // namespace

ZShellDialog::ZShellDialog(ZEditorFrame& editorFrame, const ZString& windowId, const ZString& title)
    : ZWindow(&editorFrame, windowId, title), ZEditorListener(editorFrame) {
    saveSubControlState = false;
    ZOkCancelButtonBar(*this).cancel->modalValue = CancelButton;
}

ZShellDialog::End ZShellDialog::RunDialog() {
    const auto result = static_cast<ZModalValue>(ShowModal(&frame));
    if (wereSettingsReplaced) return End::Replaced;
    if (result == ZModalValue::OK) return End::Ok;
    return result == CancelButton ? End::Cancel : End::Left;
}

void ZShellDialog::OnSettingsReplaced() {
    wereSettingsReplaced = true;
    Close();
}
