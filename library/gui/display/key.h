#pragma once

#include <cstdint>

// The codes by which keys are known in the whole library, in shortcuts and in what hosts send. Letters and
// digits have the codes of their capital characters.
namespace ZKey {
inline constexpr uint8_t Backspace = 0x08;
inline constexpr uint8_t Tab = 0x09;
inline constexpr uint8_t Enter = 0x0D;
inline constexpr uint8_t Shift = 0x10;
inline constexpr uint8_t Control = 0x11;
inline constexpr uint8_t Alt = 0x12;
inline constexpr uint8_t Pause = 0x13;
inline constexpr uint8_t CapsLock = 0x14;
inline constexpr uint8_t Escape = 0x1B;
inline constexpr uint8_t Space = 0x20;
inline constexpr uint8_t PageUp = 0x21;
inline constexpr uint8_t PageDown = 0x22;
inline constexpr uint8_t End = 0x23;
inline constexpr uint8_t Home = 0x24;
inline constexpr uint8_t Left = 0x25;
inline constexpr uint8_t Up = 0x26;
inline constexpr uint8_t Right = 0x27;
inline constexpr uint8_t Down = 0x28;
inline constexpr uint8_t Print = 0x2A;
inline constexpr uint8_t PrintScreen = 0x2C;
inline constexpr uint8_t Insert = 0x2D;
inline constexpr uint8_t Delete = 0x2E;
inline constexpr uint8_t Help = 0x2F;
inline constexpr uint8_t LeftWindows = 0x5B;
inline constexpr uint8_t RightWindows = 0x5C;
inline constexpr uint8_t Menu = 0x5D;
inline constexpr uint8_t NumPad0 = 0x60;  // to 9 at 0x69
inline constexpr uint8_t Multiply = 0x6A;
inline constexpr uint8_t Add = 0x6B;
inline constexpr uint8_t Separator = 0x6C;
inline constexpr uint8_t Subtract = 0x6D;
inline constexpr uint8_t Decimal = 0x6E;
inline constexpr uint8_t Divide = 0x6F;
inline constexpr uint8_t F1 = 0x70;  // to F24 at 0x87
inline constexpr uint8_t NumLock = 0x90;
inline constexpr uint8_t ScrollLock = 0x91;
// Punctuation, by where it lies on an American keyboard.
inline constexpr uint8_t Semicolon = 0xBA;
inline constexpr uint8_t Equals = 0xBB;
inline constexpr uint8_t Comma = 0xBC;
inline constexpr uint8_t Minus = 0xBD;
inline constexpr uint8_t Period = 0xBE;
inline constexpr uint8_t Slash = 0xBF;
inline constexpr uint8_t Grave = 0xC0;
inline constexpr uint8_t LeftBracket = 0xDB;
inline constexpr uint8_t Backslash = 0xDC;
inline constexpr uint8_t RightBracket = 0xDD;
inline constexpr uint8_t Apostrophe = 0xDE;
}  // namespace ZKey

// Mouse buttons and keys that are held down.
namespace ZModifier {
inline constexpr uint8_t LeftButton = 0x01;
inline constexpr uint8_t MiddleButton = 0x02;
inline constexpr uint8_t RightButton = 0x04;
inline constexpr uint8_t Control = 0x10;
inline constexpr uint8_t Alt = 0x20;
inline constexpr uint8_t Shift = 0x40;
inline constexpr uint8_t Buttons = LeftButton | MiddleButton | RightButton;
}  // namespace ZModifier
