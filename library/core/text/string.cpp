#include "core/text/string.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/exception.h"
#include "core/memory.h"
#include "core/text/char_filter.h"
#include "core/text/encoding.h"
#include "core/text/folding.h"
#include "core/text/string_list.h"

using ZCharFilter::IsBlank;

namespace {

// Even three bytes for each character can be counted by an int.
constexpr int MaxLength = INT_MAX / 4;

void CopyCharacters(const char* source, int count, char16_t* target) {
    for (int i = 0; i < count; ++i) target[i] = ZString::Widen(source[i]);
}

void CopyCharacters(const char16_t* source, int count, char16_t* target) {
    std::char_traits<char16_t>::copy(target, source, static_cast<size_t>(count));
}

void AppendPart(ZString& target, const ZString& source, int index, int count) {
    if (count <= 0) return;
    char16_t* end = target.Extend(count);
    source.Visit([&](const auto* characters) { CopyCharacters(characters + index, count, end); });
}

template <typename Keep>
void KeepCharacters(ZString& text, Keep keep) {
    int kept = 0;
    while (kept < text.Length() && keep(text[kept])) ++kept;
    if (kept == text.Length()) return;
    text.Reserve(text.Length() + 1);
    char16_t* units = text.Units();
    for (int i = kept; i < text.Length(); ++i)
        if (keep(units[i])) units[kept++] = units[i];
    text.Truncate(kept);
}

template <typename Change>
void ChangeCharacters(ZString& text, Change change) {
    int index = 0;
    while (index < text.Length() && change(text[index]) == text[index]) ++index;
    if (index == text.Length()) return;
    text.Reserve(text.Length() + 1);
    std::transform(text.Units() + index, text.Units() + text.Length(), text.Units() + index, change);
}

// find(start) answers where the next occurrence is, or -1.
template <typename Find>
int ReplaceFound(ZString& text, int foundLength, const ZString& replacement, Find find) {
    ZString result;
    int count = 0;
    int start = 0;
    for (int found; (found = find(start)) >= 0; start = found + foundLength) {
        AppendPart(result, text, start, found - start);
        result.Append(replacement);
        ++count;
    }
    if (!count) return 0;
    AppendPart(result, text, start, text.Length() - start);
    text = std::move(result);
    return count;
}

// find(start) answers where the next separator is, or -1.
template <typename Find>
void Split(const ZString& text, int start, int separatorLength, ZStringList& pieces, Find find) {
    while (start < text.Length()) {
        const int found = find(start);
        const int end = found < 0 ? text.Length() : found;
        pieces.Add(text.SubString(start, end - start));
        start = end + separatorLength;
    }
}

constexpr auto FoldAccentAndCase = [](char16_t character) { return ZFoldCase(ZFoldAccent(character)); };

// Compares at most so many characters. Either text ends with a zero, where every comparison stops.
template <typename Left, typename Right, typename Fold>
int CompareFolded(const Left* left, const Right* right, int count, Fold fold) {
    for (; count > 0; --count, ++left, ++right) {
        const char16_t a = ZString::Widen(*left);
        const char16_t b = ZString::Widen(*right);
        if (a != b) {
            const int difference = fold(a) - fold(b);
            if (difference) return difference;
        }
        if (a == 0) return 0;
    }
    return 0;
}

template <typename Fold>
int CompareTexts(const ZString& left, int leftPosition, const ZString& right, int rightPosition, int count,
                 Fold fold) {
    leftPosition = std::clamp(leftPosition, 0, left.Length());
    rightPosition = std::clamp(rightPosition, 0, right.Length());
    return left.Visit([&](const auto* a) {
        return right.Visit(
            [&](const auto* b) { return CompareFolded(a + leftPosition, b + rightPosition, count, fold); });
    });
}

}  // namespace

ZString::ZString(const char16_t* text) : ZString(std::u16string_view(text ? text : u"")) {}

ZString::ZString(std::u16string_view text) : ZString() {
    AppendWide(text.data(), static_cast<int>(std::min<size_t>(text.size(), INT_MAX)));
}

ZString ZString::Copy8Bit(std::string_view text) {
    ZString result;
    if (text.empty()) return result;
    const int count = static_cast<int>(std::min<size_t>(text.size(), INT_MAX));
    CopyCharacters(text.data(), count, result.Extend(count));
    return result;
}

ZString ZString::FromUTF8(std::string_view text) {
    return ZEncoding::UTF8().Decode(text.data(), static_cast<int>(std::min<size_t>(text.size(), INT_MAX)));
}

ZString ZString::FromChar(char16_t character) {
    ZString result;
    result.AppendChar(character);
    return result;
}

void ZString::Release() noexcept {
    Block* block = GetBlock();
    if (IsOwn() || block->references.fetch_sub(1, std::memory_order_acq_rel) == 1) ZFree(block);
}

void ZString::Reserve(int count) {
    const int characters = std::max(count, 1) - 1;
    const bool own = IsOwn();
    if (own && characters <= GetBlock()->capacity) return;
    if (characters > MaxLength) throw ZException(ZTranslate("Out of memory."));

    const size_t size =
        std::bit_ceil(sizeof(Block) + sizeof(char16_t) * (static_cast<size_t>(characters) + 1));
    const int capacity = static_cast<int>((size - sizeof(Block)) / sizeof(char16_t)) - 1;
    if (own) {
        Block* block = static_cast<Block*>(ZReallocate(GetBlock(), size));
        block->capacity = capacity;
        units = reinterpret_cast<char16_t*>(block + 1);
        return;
    }
    ZString copy;
    copy.units = reinterpret_cast<char16_t*>(new (ZAllocate(size)) Block{1, capacity} + 1);
    copy.isLiteral = false;
    copy.length = std::min(length, characters);
    Visit([&](const auto* source) { CopyCharacters(source, copy.length, copy.units); });
    copy.units[copy.length] = 0;
    Swap(copy);
}

char16_t* ZString::Extend(int count) {
    if (count > MaxLength - length) throw ZException(ZTranslate("Out of memory."));
    Reserve(length + count + 1);
    char16_t* added = units + length;
    length += count;
    units[length] = 0;
    return added;
}

void ZString::Truncate(int count) {
    count = std::max(count, 0);
    if (count >= length) return;
    if (!IsOwn()) {
        *this = SubString(0, count);
        return;
    }
    length = count;
    units[length] = 0;
}

ZString& ZString::Append(const ZString& text) {
    if (isLiteral && length == 0) return *this = text;
    // The temporary copy keeps the characters alive while this string grows.
    if (&text == this) return Append(ZString(text));
    AppendPart(*this, text, 0, text.length);
    return *this;
}

ZString& ZString::AppendText(const char* text) {
    return Append(ZString(text));
}

ZString& ZString::AppendWide(const char16_t* text, int count) {
    if (count <= 0) return *this;
    // The text may be a part of this string: a second handle then keeps it alive while the string grows.
    const bool isOwnText = !isLiteral && text >= units && text <= units + length;
    const ZString keeper = isOwnText ? *this : ZString();
    CopyCharacters(text, count, Extend(count));
    return *this;
}

ZString& ZString::AppendChar(char16_t character) {
    *Extend(1) = character;
    return *this;
}

ZString& ZString::AppendRepeated(char16_t character, int count) {
    if (count > 0) std::fill_n(Extend(count), count, character);
    return *this;
}

ZString& ZString::AppendNewLine() {
    return AppendChar('\n');
}

void ZString::Insert(int index, const ZString& text) {
    const ZString inserted(text);
    const int count = inserted.length;
    if (!count) return;
    index = std::clamp(index, 0, length);
    const int moved = length - index;
    Extend(count);
    std::copy_backward(units + index, units + index + moved, units + length);
    inserted.Visit([&](const auto* characters) { CopyCharacters(characters, count, units + index); });
}

void ZString::InsertChar(int index, char16_t character) {
    Insert(index, FromChar(character));
}

void ZString::Erase(int index, int count) {
    if (index < 0 || index >= length || count <= 0) return;
    count = std::min(count, length - index);
    if (index + count < length) {
        Reserve(length + 1);
        std::copy(units + index + count, units + length, units + index);
    }
    Truncate(length - count);
}

int ZString::ReplaceChar(char16_t character, const ZString& replacement) {
    return ReplaceFound(*this, 1, replacement, [&](int start) { return FindChar(character, start); });
}

int ZString::ReplaceNoCase(const ZString& find, const ZString& replacement) {
    return ReplaceFound(*this, find.length, replacement, [&](int start) { return FindNoCase(find, start); });
}

void ZString::TrimLeft() {
    int count = 0;
    while (count < length && IsBlank((*this)[count])) ++count;
    Erase(0, count);
}

void ZString::TrimRight() {
    int end = length;
    while (end > 0 && IsBlank((*this)[end - 1])) --end;
    Truncate(end);
}

ZString ZString::Trim() const {
    int first = 0;
    int end = length;
    while (first < end && IsBlank((*this)[first])) ++first;
    while (end > first && IsBlank((*this)[end - 1])) --end;
    return SubString(first, end - first);
}

void ZString::RemoveControlChars() {
    KeepCharacters(*this, [](char16_t c) { return c == 0 || c == '\t' || c == '\n' || c >= 32; });
}

void ZString::RemoveWhiteSpace() {
    KeepCharacters(*this, [](char16_t c) { return !IsBlank(c); });
}

void ZString::ControlCharsToBlanks() {
    ChangeCharacters(*this, [](char16_t c) { return IsBlank(c) ? u' ' : c; });
}

void ZString::Filter(const ZCharFilter::Interface& filter) {
    KeepCharacters(*this, [&](char16_t c) { return filter.Accept(c); });
}

ZString ZString::ToUpper() const {
    ZString result(*this);
    ChangeCharacters(result,
                     [](char16_t c) { return c >= 'a' && c <= 'z' ? static_cast<char16_t>(c - 32) : c; });
    return result;
}

ZString ZString::ToLower() const {
    ZString result(*this);
    ChangeCharacters(result, ZFoldCase);
    return result;
}

ZString ZString::SubString(int index, int count) const {
    if (index < 0 || index >= length || count <= 0) return {};
    count = std::min(count, length - index);
    if (count == length) return *this;
    ZString result;
    AppendPart(result, *this, index, count);
    return result;
}

int ZString::FindChar(char16_t character, int start) const {
    if (start < 0) return -1;
    return Visit([&](const auto* characters) {
        for (int i = start; i < length; ++i)
            if (Widen(characters[i]) == character) return i;
        return -1;
    });
}

int ZString::FindLastChar(char16_t character, int start) const {
    int index = std::min(start, length - 1);
    while (index >= 0 && (*this)[index] != character) --index;
    return std::max(index, -1);
}

int ZString::FindNoCase(const ZString& text, int start) const {
    if (start < 0 || text.IsEmpty()) return -1;
    for (int i = start; i <= length - text.length; ++i) {
        int matched = 0;
        while (matched < text.length && ZFoldCase((*this)[i + matched]) == ZFoldCase(text[matched]))
            ++matched;
        if (matched == text.length) return i;
    }
    return -1;
}

int ZString::CompareNoCase(int position, const ZString& other, int otherPosition, int count) const {
    return CompareTexts(*this, position, other, otherPosition, count, FoldAccentAndCase);
}

int ZString::CompareNoAccent(int position, const ZString& other, int otherPosition, int count) const {
    return CompareTexts(*this, position, other, otherPosition, count, ZFoldAccent);
}

bool ZString::operator==(const ZString& other) const {
    if (length != other.length) return false;
    return Visit([&](const auto* left) {
        return other.Visit([&](const auto* right) {
            return std::equal(left, left + length, right,
                              [](auto a, auto b) { return Widen(a) == Widen(b); });
        });
    });
}

uint32_t ZString::HashNoCase() const {
    const auto part = [this](int index) {
        const auto low = static_cast<signed char>(FoldAccentAndCase((*this)[index]));
        return static_cast<uint32_t>(low) << index;
    };
    if (length == 0) return 0;
    if (length >= 16) return length >= 20 ? part(0) ^ part(4) : part(0);
    uint32_t hash = 0;
    for (int i = 0; i < length; ++i) hash ^= part(i);
    return hash;
}

int ZString::WordMatchScore(const ZString& other) const {
    int score = 0;
    for (int word = 0, end; word < length; word = end + 1) {
        end = word;
        while (end < length && ZCharFilter::IsLetter((*this)[end])) ++end;
        int best = 0;
        for (int start = 0; start < other.length; ++start) {
            int matched = 0;
            while (word + matched < end && start + matched < other.length &&
                   ZFoldCase((*this)[word + matched]) == ZFoldCase(other[start + matched]))
                ++matched;
            best = std::max(best, matched);
        }
        score += best;
    }
    return score;
}

void ZString::SplitByChar(char16_t separator, ZStringList& pieces) const {
    int start = 0;
    while (start < length && (*this)[start] == separator) ++start;
    Split(*this, start, 1, pieces, [&](int from) { return FindChar(separator, from); });
}

void ZString::SplitByText(const ZString& separator, ZStringList& pieces) const {
    Split(*this, 0, separator.length, pieces, [&](int from) { return FindNoCase(separator, from); });
}

ZByteArrayRef ZString::To8Bit(bool terminated) const {
    const int size = length + terminated;
    if (isLiteral) return ZByteArrayRef::Borrow(literal, size);
    ZByteArrayRef bytes(size);
    std::transform(units, units + size, bytes.WritableData(),
                   [](char16_t c) { return static_cast<uint8_t>(ZFoldAccent(c)); });
    return bytes;
}

ZByteArrayRef ZString::ToUTF16(bool terminated) const {
    if (isLiteral) return CopyToUTF16(terminated);
    return ZByteArrayRef::Borrow(units, 2 * (length + terminated));
}

ZByteArrayRef ZString::CopyToUTF16(bool terminated) const {
    const int count = length + terminated;
    ZByteArrayRef bytes(2 * count);
    char16_t* target = reinterpret_cast<char16_t*>(bytes.WritableData());
    Visit([&](const auto* characters) { CopyCharacters(characters, count, target); });
    return bytes;
}

ZByteArrayRef ZString::ToUTF8(bool terminated) const {
    return ZEncoding::UTF8().Encode(*this, terminated);
}

std::string ZString::ToStdString() const {
    const ZByteArrayRef bytes = ToUTF8();
    return {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.Size())};
}

ZString operator+(const ZString& left, const ZString& right) {
    ZString result(left);
    result.Append(right);
    return result;
}
