#pragma once

// Names and keys are compared without regard to accents and, mostly, to A-Z case. No other character has a
// case here.

// The letter without its diacritics; any other character is answered unchanged.
char16_t ZFindBaseCharacter(char16_t character);

inline char16_t ZFoldAccent(char16_t character) {
    return character < 0xC0 ? character : ZFindBaseCharacter(character);
}

constexpr char16_t ZFoldCase(char16_t character) {
    return character >= 'A' && character <= 'Z' ? static_cast<char16_t>(character + 32) : character;
}
