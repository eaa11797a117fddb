#include "gui/window/clipboard.h"

#include <algorithm>

#include "gui/window/windows.h"

namespace {

ZDisplay& GetDisplay(const char* failure) {
    ZWindows* const windows = ZWindows::Get();
    if (!windows) throw ZException(ZTranslate(failure));
    return windows->GetSystem().GetDisplay();
}

constexpr const char* OpenFailure = "Error opening system clipboard. ";
constexpr const char* AccessFailure = "Error accessing clipboard. ";

std::string_view GetTextBytes(const ZByteArrayRef& data) {
    const std::string_view text(reinterpret_cast<const char*>(data.Data()), static_cast<size_t>(data.Size()));
    // Some programs send the terminator too.
    return text.substr(0, text.find('\0'));
}

}  // namespace

int ZClipboard::RegisterFormat(const ZString& name) {
    return static_cast<int>(GetDisplay(AccessFailure).connection.GetAtom(name.ToStdString()));
}

void ZClipboard::SetData(int format, const ZByteArrayRef& data) {
    if (data.Size() == 0) return;
    ZDisplay& display = GetDisplay(OpenFailure);
    if (!format || !display.selections.SetClipboard(static_cast<xcb_atom_t>(format), data))
        throw ZException(ZTranslate(OpenFailure));
}

void ZClipboard::GetData(int format, ZByteArrayRef& data) {
    const auto found = GetDisplay(AccessFailure).selections.GetClipboard(static_cast<xcb_atom_t>(format));
    if (!found) throw ZException(ZTranslate("No data present in clipboard. "));
    data = *found;
}

void ZClipboard::SetDataFromStream(int format, ZMemoryStream& stream) {
    stream.Compact();
    SetData(format, stream.ShareBuffer());
}

void ZClipboard::ReadToStream(int format, ZMemoryStream& stream) {
    ZByteArrayRef data;
    GetData(format, data);
    stream.SetBuffer(data);
}

void ZClipboard::SetText(const ZString& text) {
    SetData(static_cast<int>(GetDisplay(OpenFailure).connection[ZAtom::UTF8String]), text.ToUTF8());
}

ZString ZClipboard::GetText() {
    ZByteArrayRef data;
    try {
        GetData(static_cast<int>(GetDisplay(AccessFailure).connection[ZAtom::UTF8String]), data);
        return ZString::FromUTF8(GetTextBytes(data));
    } catch (const ZException&) {
    }
    GetData(XCB_ATOM_STRING, data);
    // Latin-1, whose characters have the same numbers.
    const std::string_view bytes = GetTextBytes(data);
    std::u16string text(bytes.size(), u'\0');
    std::ranges::transform(bytes, text.begin(), [](char byte) { return static_cast<uint8_t>(byte); });
    return ZString(text);
}

void ZClipboard::SetItem(int format, const ZXMLItem& item) {
    ZMemoryStream stream;
    item.Save(stream, ZXMLFormat::Indented);
    SetDataFromStream(format, stream);
}

void ZClipboard::GetItem(int format, ZXMLItem& item) {
    ZMemoryStream stream;
    ReadToStream(format, stream);
    item.Load(stream);
}

void ZClipboard::SetItem(const ZString& formatName, const ZXMLItem& item) {
    SetItem(RegisterFormat(formatName), item);
}

bool ZClipboard::FindItem(const ZString& formatName, ZXMLItem& item) {
    return ZBoundary("ZClipboard::FindItem", false, [&] {
        GetItem(RegisterFormat(formatName), item);
        return item.IsComplete();
    });
}
