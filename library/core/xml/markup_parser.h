#pragma once

#include <string>
#include <string_view>

#include "core/list.h"
#include "core/object.h"
#include "core/text/string.h"
#include "core/xml/xml_item.h"

class ZTextReader;

// Cuts markup into names, special characters (one of <>"/!=) and texts. Blanks are all characters up to the
// space; the end of a line counts as one. What a read answers is valid until the next read.
class ZMarkupTokenizer {
public:
    explicit ZMarkupTokenizer(const ZString& text);
    explicit ZMarkupTokenizer(ZTextReader& source);
    ZMarkupTokenizer(const ZMarkupTokenizer&) = delete;
    ZMarkupTokenizer& operator=(const ZMarkupTokenizer&) = delete;

    // Whether a read has met the end.
    bool IsEnd() const { return ended; }
    // Sets the encoding of the lines after this one.
    void SetEncoding(const ZString& encoding);

    // A run of ordinary characters; a special character is answered alone, and not taken. Empty at the end.
    std::u16string_view ReadName();
    // Takes a special character; 0 when something else follows.
    char16_t ReadSpecial();
    char16_t ReadNonBlank();
    // Reads up to the delimiter, which is taken too, or up to the end. Blanks between words become one space.
    std::u16string_view ReadWords(char16_t delimiter);
    // Reads words up to a delimiter of several characters. Throws when it is missing.
    std::u16string_view ReadWords(std::u16string_view delimiter);
    // Reads characters unchanged, but without line ends, up to the delimiter. Throws when it is missing.
    std::u16string_view ReadRaw(char16_t delimiter);

private:
    bool NextLine();
    bool SkipBlanks();

    ZTextReader* reader = nullptr;
    ZString line;
    const char16_t* cursor = nullptr;
    const char16_t* lineEnd = nullptr;
    bool ended = false;
    std::u16string collected;
};

// Reads the library's tolerant markup dialect and hands elements and texts to a subclass: the XML tree and
// rich text are both built on it. An element without contents is reported as opened, then as closed.
class ZMLParser : public ZObject {
public:
    // Until a handler answers true or the markup ends. False when there was no markup at all.
    bool Parse(ZMarkupTokenizer& tokenizer);

protected:
    // The handler may take the attributes; they are sorted by name.
    virtual bool OnElement(const ZString& name, ZList<ZAttribute>& attributes, bool closing) = 0;
    virtual bool OnText(const ZString&) { return false; }

    [[noreturn]] static void ThrowInvalid(const char* reason);

private:
    class Names;
    bool ParseMarkup(ZMarkupTokenizer& tokenizer, Names& names);
    bool ParseClosingTag(ZMarkupTokenizer& tokenizer, Names& names);
    void ParseDeclaration(ZMarkupTokenizer& tokenizer);
    bool ParseTag(ZMarkupTokenizer& tokenizer, Names& names);
    void ParseAttribute(ZMarkupTokenizer& tokenizer, const ZString& name);
    void SortAttributes();

    ZList<ZAttribute> attributes;
};
