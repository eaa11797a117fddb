#include "core/content/keyboard_shortcut.h"

namespace {
// The three lowest bits are mouse buttons.
constexpr uint8_t KeyModifiers = 0xF8;
}  // namespace

bool ZOnKeyboardShortcut::Accepts(const Handler& handler, void* params) {
    ZKeyboardShortcut shortcut;
    std::memcpy(&shortcut, handler.condition, sizeof shortcut);
    auto& pressed = *static_cast<ZOnKeyboardShortcutParams*>(params);
    const int modifiers = pressed.modifiers & (shortcut.atLeast ? shortcut.modifiers : KeyModifiers);
    if (shortcut.key != pressed.key || shortcut.beforeChildren != pressed.beforeChildren ||
        modifiers != shortcut.modifiers)
        return false;
    pressed.value = shortcut.value;
    pressed.secondValue = shortcut.secondValue;
    return true;
}

bool ZOnKeyboardShortcut::Post(ZEventProcessor& target, ZOnKeyboardShortcutParams params) {
    params.modifiers &= KeyModifiers;
    return HasHandlerFor(&params) && ZEvent::Post(target, params);
}

bool ZOnKeyboardShortcut::HasShortcut(int key, uint8_t modifiers, bool beforeChildren) const {
    ZOnKeyboardShortcutParams params;
    params.key = key;
    params.modifiers = modifiers & KeyModifiers;
    params.beforeChildren = beforeChildren;
    return HasHandlerFor(&params);
}
