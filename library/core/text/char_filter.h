#pragma once

#include <cstdint>

// Classes of characters, alone and as filters that a text or an input field is limited to. Only A-Z and a-z
// are letters; all control characters count as blanks.
namespace ZCharFilter {

constexpr bool IsBlank(char16_t character) {
    return character <= ' ';
}
constexpr bool IsDigit(char16_t character) {
    return character >= '0' && character <= '9';
}
constexpr bool IsLetter(char16_t character) {
    return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
}
constexpr bool IsLetterOrDigit(char16_t character) {
    return IsLetter(character) || IsDigit(character);
}

class Interface {
public:
    constexpr Interface(uint8_t kindCode, bool (*acceptCharacter)(char16_t))
        : kind(kindCode), accept(acceptCharacter) {}
    bool Accept(char16_t character) const { return accept(character); }
    // Bits: 1 letters, 2 digits, 4 point or blank, 8 hexadecimal letters, 16 everything else.
    uint8_t GetKind() const { return kind; }

private:
    uint8_t kind;
    bool (*accept)(char16_t);
};

extern const Interface LettersFilter;
extern const Interface IntegerFilter;
extern const Interface AlphaStrictFilter;
extern const Interface FloatFilter;
extern const Interface AlphaFilter;
extern const Interface IntegerHexaFilter;
extern const Interface AllFilter;

}  // namespace ZCharFilter
