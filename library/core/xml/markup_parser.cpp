#include "core/xml/markup_parser.h"

#include <algorithm>
#include <array>

#include "core/exception.h"
#include "core/streams/text_stream.h"
#include "core/text/char_filter.h"

using ZCharFilter::IsBlank;

namespace {

constexpr std::u16string_view Specials = u"<>\"/!=";

bool IsSpecial(char16_t character) {
    // All special characters have codes below that of '?'.
    return character < u'?' && Specials.find(character) != Specials.npos;
}

[[noreturn]] void ThrowInvalidContents(const char* reason) {
    throw ZException(ZTranslate("Invalid file contents. ") + ZTranslate(reason), ZError::BadData);
}

[[noreturn]] void ThrowNoDelimiter() {
    ThrowInvalidContents("No ending delimiter found.");
}

struct Entity {
    char16_t character;
    const char* name;
    int length;
};

constexpr Entity Entities[] = {{u'&', "amp", 3},   {u'<', "lt", 2},   {u'>', "gt", 2},
                               {u'\'', "apos", 4}, {u'"', "quot", 4}, {u'\n', "#10", 3}};

const Entity* FindEntity(const ZString& text, int position) {
    for (const Entity& entity : Entities)
        if (text.CompareNoCase(position, entity.name, 0, entity.length) == 0) return &entity;
    return nullptr;
}

// Many programs write the XML declaration with single quotes, which the parser takes as a part of the value.
ZString WithoutSingleQuotes(const ZString& value) {
    return value.FindChar('\'') == 0 ? value.SubString(1, value.FindLastChar('\'') - 1) : value;
}

// The character behind an entity's name is dropped unseen; it is meant to be the semicolon.
ZString DecodeEntities(std::u16string_view text) {
    if (text == u" ") return " ";
    ZString result(text);
    const size_t first = text.find(u'&');
    if (first == text.npos) return result;

    const ZString source(result);
    const int length = source.Length();
    result.Reserve(length + 1);
    char16_t* target = result.Units();
    int kept = static_cast<int>(first);
    for (int i = kept; i < length;) {
        const Entity* entity = text[i] == u'&' ? FindEntity(source, i + 1) : nullptr;
        target[kept++] = entity ? entity->character : text[i];
        i += entity ? entity->length + 2 : 1;
    }
    result.Truncate(kept);
    return result;
}

}  // namespace

ZMarkupTokenizer::ZMarkupTokenizer(const ZString& text) : line(text) {
    line.Reserve(line.Length() + 1);
    cursor = line.Units();
    lineEnd = cursor + line.Length();
}

ZMarkupTokenizer::ZMarkupTokenizer(ZTextReader& source) : reader(&source) {
    NextLine();
}

void ZMarkupTokenizer::SetEncoding(const ZString& encoding) {
    if (reader) reader->SetEncoding(encoding);
}

bool ZMarkupTokenizer::NextLine() {
    if (ended || !reader || !reader->ReadLine(line)) {
        ended = true;
        return false;
    }
    line.Reserve(line.Length() + 1);
    cursor = line.Units();
    lineEnd = cursor + line.Length();
    return true;
}

bool ZMarkupTokenizer::SkipBlanks() {
    for (;;) {
        while (cursor != lineEnd && IsBlank(*cursor)) ++cursor;
        if (cursor != lineEnd) return true;
        if (!NextLine()) return false;
    }
}

std::u16string_view ZMarkupTokenizer::ReadName() {
    if (!SkipBlanks()) return {};
    const char16_t* start = cursor;
    if (IsSpecial(*cursor)) return {start, 1};
    while (cursor != lineEnd && !IsBlank(*cursor) && !IsSpecial(*cursor)) ++cursor;
    return {start, cursor};
}

char16_t ZMarkupTokenizer::ReadSpecial() {
    return SkipBlanks() && IsSpecial(*cursor) ? *cursor++ : u'\0';
}

char16_t ZMarkupTokenizer::ReadNonBlank() {
    return SkipBlanks() ? *cursor++ : u'\0';
}

std::u16string_view ZMarkupTokenizer::ReadWords(char16_t delimiter) {
    collected.clear();
    bool blank = false;
    for (;;) {
        if (cursor == lineEnd) {
            if (!NextLine()) return collected;
            blank = true;
        } else if (IsBlank(*cursor)) {
            ++cursor;
            blank = true;
        } else {
            if (blank) collected += u' ';
            blank = false;
            if (*cursor == delimiter) {
                ++cursor;
                return collected;
            }
            const char16_t* start = cursor;
            while (cursor != lineEnd && !IsBlank(*cursor) && *cursor != delimiter) ++cursor;
            collected.append(start, cursor);
        }
    }
}

std::u16string_view ZMarkupTokenizer::ReadWords(std::u16string_view delimiter) {
    collected.clear();
    while (SkipBlanks()) {
        const std::u16string_view word(cursor, std::find_if(cursor, lineEnd, IsBlank));
        if (!collected.empty()) collected += u' ';
        const size_t end = word.find(delimiter);
        collected += word.substr(0, end);
        if (end != word.npos) {
            cursor += end + delimiter.size();
            return collected;
        }
        cursor += word.size();
    }
    ThrowNoDelimiter();
}

std::u16string_view ZMarkupTokenizer::ReadRaw(char16_t delimiter) {
    collected.clear();
    for (;;) {
        const std::u16string_view piece(cursor, std::find(cursor, lineEnd, delimiter));
        cursor += piece.size();
        if (cursor != lineEnd) {
            ++cursor;
            if (collected.empty()) return piece;
            return collected += piece;
        }
        collected += piece;
        if (!NextLine()) ThrowNoDelimiter();
    }
}

// Documents repeat a few names over and over: here they share one text each.
class ZMLParser::Names {
public:
    const ZString& Get(std::u16string_view name) {
        uint32_t hash = 0;
        for (const char16_t character : name) hash = hash * 31 + character;
        ZString& known = slots[(hash ^ hash >> 7) % slots.size()];
        const bool same =
            known.Length() == static_cast<int>(name.size()) &&
            known.Visit([&](const auto* units) { return std::equal(name.begin(), name.end(), units); });
        if (!same) known = ZString(name);
        return known;
    }

private:
    std::array<ZString, 128> slots;
};

void ZMLParser::ThrowInvalid(const char* reason) {
    ThrowInvalidContents(reason);
}

bool ZMLParser::Parse(ZMarkupTokenizer& tokenizer) {
    Names names;
    for (bool anyMarkup = false;; anyMarkup = true) {
        const ZString text = DecodeEntities(tokenizer.ReadWords(u'<'));
        if (!text.IsEmpty() && OnText(text)) return anyMarkup;
        if (tokenizer.IsEnd()) return anyMarkup;
        if (ParseMarkup(tokenizer, names)) return true;
    }
}

bool ZMLParser::ParseMarkup(ZMarkupTokenizer& tokenizer, Names& names) {
    switch (tokenizer.ReadSpecial()) {
        case u'\0':
            return ParseTag(tokenizer, names);
        case u'/':
            return ParseClosingTag(tokenizer, names);
        case u'!':
            ParseDeclaration(tokenizer);
            return false;
        default:
            return false;
    }
}

bool ZMLParser::ParseClosingTag(ZMarkupTokenizer& tokenizer, Names& names) {
    const ZString name = names.Get(tokenizer.ReadName());
    if (tokenizer.ReadSpecial() != u'>') ThrowInvalid("Invalid closing element syntax.");
    attributes.Truncate(0);
    return OnElement(name, attributes, true);
}

void ZMLParser::ParseDeclaration(ZMarkupTokenizer& tokenizer) {
    switch (tokenizer.ReadNonBlank()) {
        case u'-':
            tokenizer.ReadWords(u"-->");
            break;
        case u'[': {
            const bool isText = ZString(tokenizer.ReadWords(u'[')).EqualsNoCase("CDATA");
            const ZString body = ZString(tokenizer.ReadWords(u"]]>")).Trim();
            if (isText && !body.IsEmpty()) OnText(body);
            break;
        }
        default:
            tokenizer.ReadWords(u'>');
            if (tokenizer.IsEnd()) ThrowNoDelimiter();
    }
}

bool ZMLParser::ParseTag(ZMarkupTokenizer& tokenizer, Names& names) {
    const ZString name = names.Get(tokenizer.ReadName());
    if (name.IsEmpty()) ThrowInvalid("No element name found.");

    attributes.Truncate(0);
    bool isEmpty = false, isClosing = false;
    for (char16_t special; (special = tokenizer.ReadSpecial()) != u'>';) {
        if (special == u'/') {
            if (tokenizer.ReadSpecial() != u'>') ThrowInvalid("Invalid element finishing sequence.");
            isEmpty = true;
            break;
        }
        if (special) ThrowInvalid("Special character found where attribute expected.");
        const std::u16string_view attribute = tokenizer.ReadName();
        if (attribute == u"?") {
            if (tokenizer.ReadSpecial() != u'>') ThrowInvalid("Invalid special element sequence.");
            isClosing = true;
            break;
        }
        ParseAttribute(tokenizer, names.Get(attribute));
    }
    SortAttributes();

    // Instructions such as the XML declaration are no elements.
    if (name[0] == u'?') {
        for (const ZAttribute& attribute : attributes)
            if (attribute.name.EqualsNoCase("encoding"))
                tokenizer.SetEncoding(WithoutSingleQuotes(attribute.value));
        return false;
    }
    if (isEmpty && OnElement(name, attributes, false)) return true;
    return OnElement(name, attributes, isEmpty || isClosing);
}

void ZMLParser::ParseAttribute(ZMarkupTokenizer& tokenizer, const ZString& name) {
    if (tokenizer.ReadSpecial() != u'=') ThrowInvalid("Invalid character found where attribute expected.");
    attributes.Add({name, DecodeEntities(tokenizer.ReadSpecial() == u'"' ? tokenizer.ReadRaw(u'"')
                                                                         : tokenizer.ReadName())});
}

// Sorts by name. Of attributes with equal names the last one comes first.
void ZMLParser::SortAttributes() {
    const auto compare = [](const ZAttribute& a, const ZAttribute& b) {
        return a.name.CompareNoCase(b.name);
    };
    const auto isWrong = [&](const ZAttribute& a, const ZAttribute& b) { return compare(a, b) >= 0; };
    // In documents that the library has written, the attributes are sorted already.
    if (std::ranges::adjacent_find(attributes, isWrong) == attributes.end()) return;
    std::ranges::reverse(attributes);
    attributes.Sort(compare);
}
