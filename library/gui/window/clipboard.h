#pragma once

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"

// What the user copies and pastes, within this library and between programs. It holds one thing at a time.
// Everything throws a ZException when it does not work, and belongs to the GUI thread.
namespace ZClipboard {

// The number of a format that the library's own programs know by its name.
int RegisterFormat(const ZString& name);

// An empty block changes nothing.
void SetData(int format, const ZByteArrayRef& data);
void GetData(int format, ZByteArrayRef& data);
void SetDataFromStream(int format, ZMemoryStream& stream);
void ReadToStream(int format, ZMemoryStream& stream);

void SetText(const ZString& text);
ZString GetText();

// An element with all below it, as markup.
void SetItem(int format, const ZXMLItem& item);
void GetItem(int format, ZXMLItem& item);
// Elements by the name of their format. FindItem is for pasting, so it does not throw: it answers false
// unless a whole element is there.
void SetItem(const ZString& formatName, const ZXMLItem& item);
bool FindItem(const ZString& formatName, ZXMLItem& item);

}  // namespace ZClipboard
