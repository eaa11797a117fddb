#pragma once

#include <atomic>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "core/byte_array.h"

class ZStringList;
namespace ZCharFilter {
class Interface;
}

// The text type of the whole library. A string either borrows a constant 7-bit literal without copying it, or
// shares a reference-counted UTF-16 buffer that is copied on the first write. Copies are cheap; every edit is
// private.
//
// A `const char*` always means a literal that lives for ever. Text from elsewhere enters through FromUTF8 or
// Copy8Bit. Characters of 8-bit texts are widened by sign extension, so literals hold ASCII only; write
// others as u"…".
class ZString {
public:
    constexpr ZString() noexcept : literal(""), length(0), isLiteral(true) {}
    constexpr ZString(const char* text) noexcept
        : literal(text ? text : ""), length(text ? LiteralLength(text) : 0), isLiteral(true) {}
    ZString(char*) = delete;
    ZString(const char16_t* text);
    explicit ZString(std::u16string_view text);
    ZString(const ZString& other) noexcept
        : literal(other.literal), length(other.length), isLiteral(other.isLiteral) {
        if (!isLiteral) GetBlock()->references.fetch_add(1, std::memory_order_relaxed);
    }
    ZString(ZString&& other) noexcept : ZString() { Swap(other); }
    ~ZString() {
        if (!isLiteral) Release();
    }
    ZString& operator=(const ZString& other) noexcept {
        ZString copy(other);
        Swap(copy);
        return *this;
    }
    ZString& operator=(ZString&& other) noexcept {
        ZString taken(std::move(other));
        Swap(taken);
        return *this;
    }

    static ZString Copy8Bit(std::string_view text);
    static ZString FromUTF8(std::string_view text);
    static ZString FromChar(char16_t character);
    static ZString Empty() { return {}; }

    // Numbers as text, independent of the locale. The digits are "0123456789ABCDEF"; a '-' stands before the
    // padding.
    static ZString FromInteger(int64_t value, int radix = 10, int minimumWidth = 0, char16_t pad = ' ');
    static ZString FromUnsigned(uint64_t value, int radix = 10, int minimumWidth = 0, char16_t pad = ' ');
    static ZString FromHex32(int32_t value) { return FromInteger(value, 16, 8, '0'); }
    static ZString FromUInt16(uint16_t value) { return FromUnsigned(value); }
    static ZString FromDouble(double value, int decimals = 4);
    // Reads from the start of the text as far as it fits; nothing readable gives 0. ToInt64 accepts no '+'
    // and no blanks.
    int64_t ToInt64(int radix = 10, int* used = nullptr) const;
    double ToDouble() const;

    int Length() const { return length; }
    bool IsEmpty() const { return length == 0; }
    bool IsLiteral() const { return isLiteral; }
    char16_t operator[](int index) const { return isLiteral ? Widen(literal[index]) : units[index]; }
    // The writable characters; only after Reserve.
    char16_t* Units() { return units; }

    void Clear() { *this = ZString(); }
    // Makes the string writable for count characters, the terminator included.
    void Reserve(int count);
    // Adds characters at the end, for the caller to write them there.
    char16_t* Extend(int count);
    // Keeps the first characters.
    void Truncate(int count);

    // Calls the function with the characters as they are stored, a `const char*` or a `const char16_t*` that
    // ends with a zero. Loops over long texts are written once for both, reading through Widen.
    template <typename Function>
    decltype(auto) Visit(Function&& function) const {
        return isLiteral ? function(literal) : function(static_cast<const char16_t*>(units));
    }
    static constexpr char16_t Widen(char character) {
        return static_cast<char16_t>(static_cast<signed char>(character));
    }
    static constexpr char16_t Widen(char16_t character) { return character; }

    ZString& Append(const ZString& text);
    ZString& AppendText(const char* text);
    ZString& AppendWide(const char16_t* text, int count);
    ZString& AppendChar(char16_t character);
    ZString& AppendRepeated(char16_t character, int count);
    ZString& AppendNewLine();
    ZString& operator+=(const ZString& text) { return Append(text); }
    void Insert(int index, const ZString& text);
    void InsertChar(int index, char16_t character);
    void Erase(int index, int count);
    int ReplaceChar(char16_t character, const ZString& replacement);
    int ReplaceNoCase(const ZString& find, const ZString& replacement);

    void TrimLeft();
    void TrimRight();
    void TrimInPlace() { *this = Trim(); }
    ZString Trim() const;
    void RemoveControlChars();
    void RemoveWhiteSpace();
    void ControlCharsToBlanks();
    void Filter(const ZCharFilter::Interface& filter);
    ZString ToUpper() const;
    ZString ToLower() const;

    ZString SubString(int index, int count = INT_MAX) const;
    int FindChar(char16_t character, int start = 0) const;
    int FindLastChar(char16_t character, int start = INT_MAX) const;
    int FindNoCase(const ZString& text, int start = 0) const;

    // Compare without regard to accents; the NoCase functions also ignore A-Z case. Negative, 0 or positive.
    int CompareNoCase(int position, const ZString& other, int otherPosition, int count) const;
    int CompareNoCase(const ZString& other) const { return CompareNoCase(0, other, 0, INT_MAX); }
    int CompareNoAccent(int position, const ZString& other, int otherPosition, int count) const;
    int CompareNoAccent(const ZString& other) const { return CompareNoAccent(0, other, 0, INT_MAX); }
    bool EqualsNoCase(const ZString& other) const { return CompareNoCase(other) == 0; }
    // Exact, with case and accents.
    bool operator==(const ZString& other) const;
    uint32_t HashNoCase() const;
    int WordMatchScore(const ZString& other) const;

    // Add the pieces to the list. A separator at the start is skipped by SplitByChar and gives an empty piece
    // in SplitByText, which finds separators without regard to A-Z case.
    void SplitByChar(char16_t separator, ZStringList& pieces) const;
    void SplitByText(const ZString& separator, ZStringList& pieces) const;

    // To8Bit of a literal and ToUTF16 of any other text do not copy the characters: use the result only while
    // the string exists unchanged.
    ZByteArrayRef To8Bit(bool terminated = false) const;
    ZByteArrayRef ToUTF16(bool terminated = false) const;
    ZByteArrayRef CopyToUTF16(bool terminated = false) const;
    ZByteArrayRef ToUTF8(bool terminated = false) const;
    // UTF-8 for interfaces that take bytes: paths, the environment, hosts.
    std::string ToStdString() const;

private:
    // The header in front of the shared characters.
    struct Block {
        std::atomic<int> references;
        int capacity;  // in characters, without the terminator
    };

    static constexpr int LiteralLength(const char* text) {
        return static_cast<int>(std::char_traits<char>::length(text));
    }
    Block* GetBlock() const { return reinterpret_cast<Block*>(units) - 1; }
    bool IsOwn() const { return !isLiteral && GetBlock()->references.load(std::memory_order_acquire) == 1; }
    void Release() noexcept;
    void Swap(ZString& other) noexcept {
        std::swap(literal, other.literal);
        std::swap(length, other.length);
        std::swap(isLiteral, other.isLiteral);
    }

    union {
        const char* literal;
        char16_t* units;
    };
    int length;
    bool isLiteral;
};

ZString operator+(const ZString& left, const ZString& right);
