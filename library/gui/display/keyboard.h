#pragma once

#include <xkbcommon/xkbcommon-compose.h>

#include <memory>

#include "gui/display/connection.h"
#include "gui/display/message.h"

// Turns the server's keys into codes and characters, by the user's keyboard layout. Dead keys write nothing
// until the next key has completed them.
class ZKeyboard {
public:
    explicit ZKeyboard(const ZConnection& serverConnection);

    // Only a pressed key gets a text.
    ZMessage::Key Translate(uint8_t keycode, uint16_t state, bool pressed);
    // True when the event was about the keyboard's layout.
    bool HandleEvent(const xcb_generic_event_t& event);
    // Forgets a dead key that waits for its letter. Call it when the next letter goes to another field.
    void DropAccent();

private:
    template <auto Function>
    struct Release {
        void operator()(auto* object) const { Function(object); }
    };

    void LoadLayout();
    uint8_t GetCode(uint8_t keycode, uint32_t group);
    uint8_t GetAmericanLetter(uint8_t keycode);
    // Feeds the key into the compose sequence and answers its new state.
    xkb_compose_status Compose(xkb_keysym_t symbol);
    void Write(xkb_keysym_t symbol, uint8_t keycode, char16_t (&text)[2]);

    const ZConnection& connection;
    std::unique_ptr<xkb_context, Release<xkb_context_unref>> context;
    std::unique_ptr<xkb_keymap, Release<xkb_keymap_unref>> layout;
    std::unique_ptr<xkb_keymap, Release<xkb_keymap_unref>> american;  // null until a key needs it
    std::unique_ptr<xkb_state, Release<xkb_state_unref>> state;
    std::unique_ptr<xkb_compose_state, Release<xkb_compose_state_unref>> compose;
    uint8_t firstEvent = 0;
    bool isLayoutOld = true;
};
