#pragma once

#include <optional>

#include "gui/controls/widgets/button.h"

// What the file controls share: the look of an entry, and the steps of their commands.

enum class ZEntryKind { File, Directory };

// The least height of rows that show icons.
inline constexpr int ZIconRowHeight = 18;

// Folders have an icon, files have none.
ZContent ZMakeEntryContent(const ZString& name, ZEntryKind kind);

// Adds a row along the whole bottom, below a scroll bar and below rows that were added before.
ZLayout& ZAddCommandRow(ZControl& control);
ZButton& ZAddCommandButton(ZLayout& layout, const ZString& id, const char* caption, bool flat);

// These ask the user and wait. The answer is also empty or false if the owner is destroyed meanwhile.

// The name is trimmed; an empty one counts as no answer.
std::optional<ZString> ZAskForName(ZControl& owner, const ZString& prompt, ZString name = {});
std::optional<ZString> ZAskForNewName(ZControl& owner, ZEntryKind kind, const ZString& name);
bool ZConfirmDeletion(ZControl& owner, ZEntryKind kind, const ZString& name);
