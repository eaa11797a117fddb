#pragma once

#include <optional>

#include "gui/controls/widgets/button.h"

// What the file controls share: the look of an entry, and the steps of their commands.

enum class ZEntryKind { File, Directory };

// The least height of rows that show icons.
inline constexpr int ZIconRowHeight = 18;

// A folder has its icon. The desktop offers none for files.
ZContent ZMakeEntryContent(const ZString& name, ZEntryKind kind);

// Along the whole bottom: under a scroll bar, and under the rows that were added before.
ZLayout& ZAddCommandRow(ZControl& control);
ZButton& ZAddCommandButton(ZLayout& layout, const ZString& id, const char* caption, bool flat);

// Questions to the user, who is waited for. They answer none or false when the owner is gone afterwards.

// Trimmed, and never empty.
std::optional<ZString> ZAskForName(ZControl& owner, const ZString& prompt, ZString name = {});
std::optional<ZString> ZAskForNewName(ZControl& owner, ZEntryKind kind, const ZString& name);
bool ZConfirmDeletion(ZControl& owner, ZEntryKind kind, const ZString& name);
