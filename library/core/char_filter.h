#pragma once

#include <cstdint>

// Classes of characters that a text or an input field is limited to. Only A-Z and a-z are letters.
namespace ZCharFilter {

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
