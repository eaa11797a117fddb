#include <algorithm>
#include <array>

#include "core/exception.h"
#include "core/streams/file_stream.h"
#include "core/streams/memory_stream.h"
#include "core/streams/text_stream.h"
#include "core/streams/zlib_stream.h"
#include "core/xml/escape.h"
#include "core/xml/xml_item.h"

namespace {

constexpr int MaxIndent = 32;
constexpr int LineWidth = 60;

class XMLWriter {
public:
    XMLWriter(ZTextWriter& targetWriter, ZXMLFormat format)
        : writer(targetWriter), indented(format == ZXMLFormat::Indented) {}

    void WriteDocument(const ZXMLItem& root, const ZString& encoding) {
        pending.Append("<?xml version=\"1.0\" encoding=\"").Append(encoding).Append("\"?>\n");
        WriteItem(root, 0);
        writer.Write(pending);
        writer.Flush();
    }

private:
    void WriteItem(const ZXMLItem& item, int depth) {
        if (item.GetName().IsEmpty()) throw ZException(ZTranslate("XML entity cannot have empty name."));
        WriteIndent(depth);
        pending.AppendChar('<').Append(item.GetName());
        for (const ZAttribute& attribute : item.GetAttributes()) {
            pending.AppendChar(' ').Append(attribute.name).Append("=\"");
            ZAppendEscaped(pending, attribute.value);
            pending.AppendChar('"');
        }

        const int count = item.GetSubItemCount();
        if (count == 0 && item.GetText().IsEmpty()) {
            pending.Append("/>");
            EndTag(depth);
            return;
        }
        pending.AppendChar('>');
        if (indented) pending.AppendNewLine();
        WriteItemText(item.GetText(), depth + 1);
        for (int i = 0; i < count; ++i) WriteItem(*item.GetSubItem(i), depth + 1);
        WriteIndent(depth);
        pending.Append("</").Append(item.GetName()).AppendChar('>');
        EndTag(depth);
    }

    // Indented texts are broken at spaces; the reader joins the lines with one space again.
    void WriteItemText(const ZString& text, int depth) {
        if (!indented) {
            ZAppendEscaped(pending, text);
            return;
        }
        ZString escaped;
        ZAppendEscaped(escaped, text);
        for (int start = 0, end; start < escaped.Length(); start = end + 1) {
            end = escaped.FindChar(' ', start + LineWidth);
            if (end < 0) end = escaped.Length();
            WriteIndent(depth);
            pending.Append(escaped.SubString(start, end - start)).AppendNewLine();
        }
    }

    void WriteIndent(int depth) {
        if (indented) pending.AppendRepeated('\t', std::min(depth, MaxIndent));
    }

    // Compact documents have a line for each item right below the root.
    void EndTag(int depth) {
        if (indented || depth <= 1) pending.AppendNewLine();
        if (pending.Length() < 4096) return;
        writer.Write(pending);
        pending.Truncate(0);
    }

    ZTextWriter& writer;
    const bool indented;
    ZString pending;
};

}  // namespace

void ZXMLItem::Save(ZStream& stream, ZXMLFormat format, const ZString& encoding) const {
    ZTextWriter writer(stream, encoding);
    XMLWriter(writer, format).WriteDocument(*this, encoding);
}

void ZXMLItem::SaveToFile(const ZString& fileName, ZXMLFormat format, const ZString& encoding) const {
    ZReplacementStream file(fileName);
    Save(file, format, encoding);
    file.Finish();
}

void ZXMLItem::SaveCompressed(ZStream& stream, const ZString& encoding) const {
    ZZLibStream deflated(stream, true);
    Save(deflated, ZXMLFormat::Compact, encoding);
    deflated.Finish();
}

void ZXMLItem::SaveCompressedToFile(const ZString& fileName, const ZString& encoding) const {
    ZReplacementStream file(fileName);
    SaveCompressed(file, encoding);
    file.Finish();
}

void ZXMLItem::SetTextFromStream(ZStream& source, bool compressed) {
    if (!compressed) {
        text = source.ReadAllAsHex(true);
        return;
    }
    source.Seek(0, ZSeekOrigin::Start);
    ZMemoryStream bytes;
    ZZLibStream deflated(bytes, true);
    source.CopyTo(deflated);
    deflated.Finish();
    text = bytes.ReadAllAsHex(true);
}

void ZXMLItem::SetTextFromItem(const ZXMLItem& item, bool compressed) {
    ZMemoryStream document;
    item.Save(document, ZXMLFormat::Indented);
    SetTextFromStream(document, compressed);
}
