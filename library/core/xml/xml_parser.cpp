#include "core/exception.h"
#include "core/streams/file_stream.h"
#include "core/streams/hexa_stream.h"
#include "core/streams/memory_stream.h"
#include "core/streams/text_stream.h"
#include "core/streams/zlib_stream.h"
#include "core/xml/markup_parser.h"
#include "core/xml/xml_item.h"

// Builds the tree below an item while the markup is read.
class ZXMLParser : public ZMLParser {
public:
    explicit ZXMLParser(ZXMLItem& rootItem) : root(rootItem) {}

    bool Load(ZStream& stream) {
        ZTextReader reader(stream, "utf-8", 1024);
        // UTF-16 is recognised by its byte order mark, since its declaration cannot be read as UTF-8.
        const std::span<const uint8_t> start = reader.GetBytes();
        if (start.size() >= 2 && start[0] == 0xFF && start[1] == 0xFE) {
            reader.SkipBytes(2);
            reader.SetEncoding("utf-16");
        }
        ZMarkupTokenizer tokenizer(reader);
        if (!Parse(tokenizer)) return false;
        if (!opened) throw ZException(ZTranslate("The XML does not contain any elements."));
        root.complete = depth == 0;
        return true;
    }

protected:
    bool OnElement(const ZString& name, ZList<ZAttribute>& attributes, bool closing) override {
        if (closing) return CloseElement(name);
        if (++depth > MaxDepth) ThrowInvalid("The elements are nested too deeply.");
        if (current) {
            current = current->AddSubItem(name);
        } else {
            current = &root;
            root.name = name;
            opened = true;
        }
        current->attributes.assign(std::make_move_iterator(attributes.begin()),
                                   std::make_move_iterator(attributes.end()));
        return false;
    }

    bool OnText(const ZString& text) override {
        const ZString trimmed = text.Trim();
        if (trimmed.IsEmpty()) return false;
        if (!current) throw ZException(ZTranslate("Text outside of any element."));
        if (!current->text.IsEmpty()) current->text.AppendChar(' ');
        current->text.Append(trimmed);
        return false;
    }

private:
    // Trees are walked by recursion, also on threads with small stacks.
    static constexpr int MaxDepth = 1000;

    bool CloseElement(const ZString& name) {
        if (!current || !current->name.EqualsNoCase(name)) ThrowInvalid("Invalid closing element name.");
        current = current->parent;
        --depth;
        return depth == 0;
    }

    ZXMLItem& root;
    ZXMLItem* current = nullptr;
    int depth = 0;
    bool opened = false;
};

bool ZXMLItem::Load(ZStream& stream) {
    attributes.Clear();
    cachedAttribute = -1;
    complete = false;
    text.Clear();
    DeleteSubItems();
    return ZXMLParser(*this).Load(stream);
}

void ZXMLItem::LoadFromFile(const ZString& fileName) {
    ZStdFileStream stream(fileName, ZFileMode::Read);
    Load(stream);
}

void ZXMLItem::LoadCompressed(ZStream& stream) {
    const int64_t start = stream.GetPosition();
    try {
        ZZLibStream inflated(stream, false);
        if (Load(inflated)) return;
    } catch (const ZException&) {
        // Not compressed, so it is read as a plain document.
    }
    stream.Seek(start, ZSeekOrigin::Start);
    Load(stream);
}

void ZXMLItem::GetTextToStream(ZStream& target, bool compressed) const {
    const int64_t start = target.GetPosition();
    if (compressed) {
        ZMemoryStream digits;
        digits.SetBuffer(text.To8Bit());
        ZHexaStream bytes(digits);
        ZZLibStream(bytes, false).CopyTo(target);
    } else {
        target.WriteHexText(text);
    }
    target.Seek(start, ZSeekOrigin::Start);
}
