#include "gui/dialogs/files/file_commands.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/lists/item.h"

ZContent ZMakeEntryContent(const ZString& name, ZEntryKind kind) {
    ZContent content = ZMakeRowContent(name);
    if (kind == ZEntryKind::Directory) content.Edit().SetIcon(ZStdIcon::Directory);
    return content;
}

ZLayout& ZAddCommandRow(ZControl& control) {
    ZLayout& row = control.AddLayout<ZLayoutBottom>();
    row.MoveToFront();
    return row;
}

ZButton& ZAddCommandButton(ZLayout& layout, const ZString& id, const char* caption, bool flat) {
    auto& button = layout.Add<ZButton>(id, ZTranslate(caption));
    button.tabStop = false;
    button.SetButtonBackground(!flat);
    return button;
}

std::optional<ZString> ZAskForName(ZControl& owner, const ZString& prompt, ZString name) {
    const ZControlPointer alive(&owner);
    if (!ZAskForText(prompt, name, true, &owner) || !alive) return std::nullopt;
    name.TrimInPlace();
    return name.IsEmpty() ? std::nullopt : std::optional(name);
}

std::optional<ZString> ZAskForNewName(ZControl& owner, ZEntryKind kind, const ZString& name) {
    const char* const prompt =
        kind == ZEntryKind::Directory ? "Rename directory \"{0}\" to" : "Rename file \"{0}\" to";
    return ZAskForName(owner, ZFormat(ZTranslate(prompt), name), name);
}

bool ZConfirmDeletion(ZControl& owner, ZEntryKind kind, const ZString& name) {
    const char* const question =
        kind == ZEntryKind::Directory
            ? "Are you sure you want to delete directory \"{0}\" and all subdirectories?"
            : "Are you sure you want to delete file \"{0}\"?";
    const ZControlPointer alive(&owner);
    return ZAskYesNoQuestion(ZFormat(ZTranslate(question), name), &owner, false) && alive;
}
