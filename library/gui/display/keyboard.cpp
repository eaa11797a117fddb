#include "gui/display/keyboard.h"

#include <xkbcommon/xkbcommon-x11.h>
#define explicit explicitComponents  // a field in xcb/xkb.h, a keyword in C++
#include <xcb/xkb.h>
#undef explicit

#include <algorithm>
#include <iterator>

#include "core/text/string.h"
#include "gui/display/key.h"

namespace {

struct SymbolCode {
    xkb_keysym_t symbol;
    uint8_t code;
};

constexpr SymbolCode SymbolCodes[] = {
    {XKB_KEY_BackSpace, ZKey::Backspace},
    {XKB_KEY_Tab, ZKey::Tab},
    {XKB_KEY_ISO_Left_Tab, ZKey::Tab},
    {XKB_KEY_Return, ZKey::Enter},
    {XKB_KEY_KP_Enter, ZKey::Enter},
    {XKB_KEY_Shift_L, ZKey::Shift},
    {XKB_KEY_Shift_R, ZKey::Shift},
    {XKB_KEY_Control_L, ZKey::Control},
    {XKB_KEY_Control_R, ZKey::Control},
    {XKB_KEY_Alt_L, ZKey::Alt},
    {XKB_KEY_Alt_R, ZKey::Alt},
    {XKB_KEY_Pause, ZKey::Pause},
    {XKB_KEY_Caps_Lock, ZKey::CapsLock},
    {XKB_KEY_Escape, ZKey::Escape},
    {XKB_KEY_space, ZKey::Space},
    {XKB_KEY_Page_Up, ZKey::PageUp},
    {XKB_KEY_KP_Page_Up, ZKey::PageUp},
    {XKB_KEY_Page_Down, ZKey::PageDown},
    {XKB_KEY_KP_Page_Down, ZKey::PageDown},
    {XKB_KEY_End, ZKey::End},
    {XKB_KEY_KP_End, ZKey::End},
    {XKB_KEY_Home, ZKey::Home},
    {XKB_KEY_KP_Home, ZKey::Home},
    {XKB_KEY_Left, ZKey::Left},
    {XKB_KEY_KP_Left, ZKey::Left},
    {XKB_KEY_Up, ZKey::Up},
    {XKB_KEY_KP_Up, ZKey::Up},
    {XKB_KEY_Right, ZKey::Right},
    {XKB_KEY_KP_Right, ZKey::Right},
    {XKB_KEY_Down, ZKey::Down},
    {XKB_KEY_KP_Down, ZKey::Down},
    {XKB_KEY_Print, ZKey::PrintScreen},
    {XKB_KEY_Insert, ZKey::Insert},
    {XKB_KEY_KP_Insert, ZKey::Insert},
    {XKB_KEY_Delete, ZKey::Delete},
    {XKB_KEY_KP_Delete, ZKey::Delete},
    {XKB_KEY_Help, ZKey::Help},
    {XKB_KEY_Super_L, ZKey::LeftWindows},
    {XKB_KEY_Super_R, ZKey::RightWindows},
    {XKB_KEY_Menu, ZKey::Menu},
    {XKB_KEY_KP_Multiply, ZKey::Multiply},
    {XKB_KEY_KP_Add, ZKey::Add},
    {XKB_KEY_KP_Separator, ZKey::Separator},
    {XKB_KEY_KP_Subtract, ZKey::Subtract},
    {XKB_KEY_KP_Decimal, ZKey::Decimal},
    {XKB_KEY_KP_Divide, ZKey::Divide},
    {XKB_KEY_Num_Lock, ZKey::NumLock},
    {XKB_KEY_Scroll_Lock, ZKey::ScrollLock},
    {XKB_KEY_semicolon, ZKey::Semicolon},
    {XKB_KEY_equal, ZKey::Equals},
    {XKB_KEY_plus, ZKey::Equals},
    {XKB_KEY_comma, ZKey::Comma},
    {XKB_KEY_minus, ZKey::Minus},
    {XKB_KEY_period, ZKey::Period},
    {XKB_KEY_slash, ZKey::Slash},
    {XKB_KEY_grave, ZKey::Grave},
    {XKB_KEY_bracketleft, ZKey::LeftBracket},
    {XKB_KEY_backslash, ZKey::Backslash},
    {XKB_KEY_bracketright, ZKey::RightBracket},
    {XKB_KEY_apostrophe, ZKey::Apostrophe},
};

uint8_t FindCode(xkb_keysym_t symbol) {
    const auto from = [&](xkb_keysym_t first, uint8_t code) {
        return static_cast<uint8_t>(symbol - first + code);
    };
    if (XKB_KEY_a <= symbol && symbol <= XKB_KEY_z) return from(XKB_KEY_a, 'A');
    if (XKB_KEY_A <= symbol && symbol <= XKB_KEY_Z) return from(XKB_KEY_A, 'A');
    if (XKB_KEY_0 <= symbol && symbol <= XKB_KEY_9) return from(XKB_KEY_0, '0');
    if (XKB_KEY_KP_0 <= symbol && symbol <= XKB_KEY_KP_9) return from(XKB_KEY_KP_0, ZKey::NumPad0);
    if (XKB_KEY_F1 <= symbol && symbol <= XKB_KEY_F24) return from(XKB_KEY_F1, ZKey::F1);
    const auto* found = std::ranges::find(SymbolCodes, symbol, &SymbolCode::symbol);
    return found == std::end(SymbolCodes) ? 0 : found->code;
}

uint8_t FindCode(xkb_keymap& layout, uint8_t keycode, uint32_t group, uint32_t level) {
    const xkb_keysym_t* symbols = nullptr;
    const int count = xkb_keymap_key_get_syms_by_level(&layout, keycode, group, level, &symbols);
    return count > 0 ? FindCode(symbols[0]) : uint8_t{0};
}

// The text of a dead key that waits for its letter. Text fields use the key, but insert nothing: an unused
// key goes to the host, which may send it back, and a dead key that arrives twice writes its bare accent.
constexpr char16_t Nothing = 1;

const char* GetLocaleName() {
    for (const char* variable : {"LC_ALL", "LC_CTYPE", "LANG"})
        if (const char* name = getenv(variable); name && *name) return name;
    return "C";
}

}  // namespace

ZKeyboard::ZKeyboard(const ZConnection& serverConnection)
    : connection(serverConnection), context(xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES)) {
    if (!context) return;
    // By default, libxkbcommon writes to the error stream, which belongs to the host.
    xkb_context_set_log_fn(context.get(), [](xkb_context*, xkb_log_level, const char*, va_list) {});
    // May fail, since some sandboxes lack the folder of layouts. The server's own layout does not need it.
    xkb_context_include_path_append_default(context.get());
    if (!xkb_x11_setup_xkb_extension(connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                     XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &firstEvent,
                                     nullptr))
        return;

    constexpr uint16_t layoutEvents = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t allParts = 0xFF;
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, layoutEvents, 0, layoutEvents, allParts,
                          allParts, nullptr);
    // Otherwise the server would report a release before each repetition of a held key.
    constexpr uint32_t repeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    connection.Ask(xcb_xkb_per_client_flags_reply,
                   xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD, repeat, repeat, 0, 0, 0));
}

void ZKeyboard::LoadLayout() {
    isLayoutOld = false;
    if (!firstEvent) return;
    const int device = xkb_x11_get_core_keyboard_device_id(connection);
    if (device < 0) return;
    layout.reset(
        xkb_x11_keymap_new_from_device(context.get(), connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS));
    state.reset(layout ? xkb_state_new(layout.get()) : nullptr);

    // The compose table is not read before the first key is pressed, since reading it takes milliseconds.
    if (compose) return;
    if (auto* table =
            xkb_compose_table_new_from_locale(context.get(), GetLocaleName(), XKB_COMPOSE_COMPILE_NO_FLAGS)) {
        compose.reset(xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS));
        xkb_compose_table_unref(table);
    }
}

bool ZKeyboard::HandleEvent(const xcb_generic_event_t& event) {
    if (!firstEvent || (event.response_type & 0x7F) != firstEvent) return false;
    isLayoutOld = true;
    return true;
}

void ZKeyboard::DropAccent() {
    if (compose) xkb_compose_state_reset(compose.get());
}

ZMessage::Key ZKeyboard::Translate(uint8_t keycode, uint16_t modifiers, bool pressed) {
    ZMessage::Key key{.keycode = keycode, .state = modifiers};
    if (isLayoutOld) LoadLayout();
    if (!state) return key;

    const uint32_t group = (modifiers >> 13) & 3;
    xkb_state_update_mask(state.get(), modifiers & 0xFF, 0, 0, 0, 0, group);
    key.code = GetCode(keycode, group);
    const bool isAlt = modifiers & XCB_MOD_MASK_1;
    if (pressed && !isAlt) Write(xkb_state_key_get_one_sym(state.get(), keycode), keycode, key.text);
    // Backspace cancels a dead key that waits, and deletes no letter.
    if (key.code == ZKey::Backspace && key.text[0] == Nothing) key.code = 0;
    return key;
}

// What the key means does not depend on Shift, but on the numeric pad it depends on Num Lock. A layout
// without Latin letters borrows them from the user's other ones, or from an American keyboard.
uint8_t ZKeyboard::GetCode(uint8_t keycode, uint32_t group) {
    const xkb_keysym_t present = xkb_state_key_get_one_sym(state.get(), keycode);
    if (XKB_KEY_KP_Space <= present && present <= XKB_KEY_KP_9) return FindCode(present);

    const uint32_t layoutCount = std::max(xkb_keymap_num_layouts_for_key(layout.get(), keycode), 1u);
    for (uint32_t i = 0; i < layoutCount; ++i)
        if (const uint8_t code = FindCode(*layout, keycode, (group + i) % layoutCount, 0)) return code;
    // Digits that need Shift, as in France.
    const uint8_t code = FindCode(*layout, keycode, group, 1);
    return code ? code : GetAmericanLetter(keycode);
}

uint8_t ZKeyboard::GetAmericanLetter(uint8_t keycode) {
    if (!american) {
        const xkb_rule_names names{.rules = "evdev", .model = "pc105", .layout = "us"};
        american.reset(xkb_keymap_new_from_names(context.get(), &names, XKB_KEYMAP_COMPILE_NO_FLAGS));
    }
    const uint8_t code = american ? FindCode(*american, keycode, 0, 0) : uint8_t{0};
    return 'A' <= code && code <= 'Z' ? code : uint8_t{0};
}

xkb_compose_status ZKeyboard::Compose(xkb_keysym_t symbol) {
    const bool isFed = compose && xkb_compose_state_feed(compose.get(), symbol) == XKB_COMPOSE_FEED_ACCEPTED;
    return isFed ? xkb_compose_state_get_status(compose.get()) : XKB_COMPOSE_NOTHING;
}

void ZKeyboard::Write(xkb_keysym_t symbol, uint8_t keycode, char16_t (&text)[2]) {
    const bool isControl =
        xkb_state_mod_name_is_active(state.get(), XKB_MOD_NAME_CTRL, XKB_STATE_MODS_EFFECTIVE) > 0;
    if (isControl) DropAccent();
    auto status = isControl ? XKB_COMPOSE_NOTHING : Compose(symbol);
    // A second dead key replaces the one that waits.
    if (status == XKB_COMPOSE_CANCELLED && Compose(symbol) == XKB_COMPOSE_COMPOSING)
        status = XKB_COMPOSE_COMPOSING;

    char bytes[32] = {};
    if (status == XKB_COMPOSE_COMPOSED)
        xkb_compose_state_get_utf8(compose.get(), bytes, sizeof bytes);
    else
        xkb_state_key_get_utf8(state.get(), keycode, bytes, sizeof bytes);

    ZString written = ZString::FromUTF8(bytes);
    // A letter that does not fit the dead key is lost with it.
    const bool isBrokenOff = status == XKB_COMPOSE_CANCELLED && !written.IsEmpty();
    if (status == XKB_COMPOSE_COMPOSING || isBrokenOff) written = ZString::FromChar(Nothing);
    if (written.IsEmpty() || written.Length() > 2 || written[0] == 0x7F) return;
    if (isControl && written[0] >= ' ') return;
    for (int i = 0; i < written.Length(); ++i) text[i] = written[i];
}
