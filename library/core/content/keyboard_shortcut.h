#pragma once

#include "core/threads/event.h"

// A key with modifiers that a handler is added for.
struct ZKeyboardShortcut {
    int key = 0;
    uint8_t modifiers = 0;
    // Other modifiers may be pressed too.
    bool atLeast = false;
    // Tried before the focused control sees the key, instead of after it.
    bool beforeChildren = false;
    // The two values are handed to the handler, which may serve several shortcuts.
    int value = 0;
    int secondValue = 0;
};

struct ZOnKeyboardShortcutParams {
    ZEventProcessor* processor = nullptr;
    ZObject* sender = nullptr;
    int key = 0;
    uint8_t modifiers = 0;
    int x = 0;
    int y = 0;
    bool beforeChildren = false;
    int value = 0;
    int secondValue = 0;
};

// The event of a pressed key: only the handlers whose shortcut fits are called.
class ZOnKeyboardShortcut : public ZEvent<ZOnKeyboardShortcutParams> {
public:
    template <typename Target, typename Class>
    void AddHandler(const ZKeyboardShortcut& shortcut, Target* target,
                    void (Class::*method)(ZOnKeyboardShortcutParams&)) {
        Handler handler = MakeHandler(target, method);
        static_assert(sizeof shortcut <= sizeof handler.condition);
        std::memcpy(handler.condition, &shortcut, sizeof shortcut);
        handler.accepts = Accepts;
        Register(handler);
    }

    // False, and nothing is queued, when no shortcut fits.
    bool Post(ZEventProcessor& target, ZOnKeyboardShortcutParams params);
    bool HasShortcutBeforeChildren(int key, uint8_t modifiers) const {
        return HasShortcut(key, modifiers, true);
    }
    bool HasShortcutAfterChildren(int key, uint8_t modifiers) const {
        return HasShortcut(key, modifiers, false);
    }

private:
    static bool Accepts(const Handler& handler, void* params);
    bool HasShortcut(int key, uint8_t modifiers, bool beforeChildren) const;
};
