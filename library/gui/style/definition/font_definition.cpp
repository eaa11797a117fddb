#include "gui/style/definition/font_definition.h"

#include "gui/style/definition/attributes.h"
#include "values/enums.h"

namespace {

constexpr double DefaultHeight = 12;

// Answers the face that it has opened, or null.
const ZXMLItem* OpenInstalledFace(ZFont& font, const ZXMLItem& element) {
    for (ZXmlChildIterator faces(element, "face"); const ZXMLItem* face = faces.Next();) {
        const ZString name = face->GetAttribute("name");
        if (name.IsEmpty()) continue;
        const ZStyleAttributes attributes(*face);
        try {
            font.OpenSystemFont(name, attributes.Get("bold", false), attributes.Get("italic", false), true);
            return face;
        } catch (const ZException&) {
            // The font is not on this computer; the next one may be.
        }
    }
    return nullptr;
}

void OpenPackedFont(ZFont& font, const ZXMLItem& element, const ZResourcePackage& pack) {
    ZResourceEntry& file = pack.FindResource(element.GetRequiredAttribute("id"));
    ZMemoryStream& bytes = file.AttachMemoryStream();
    font.OpenMemory(bytes.Data(), static_cast<int>(bytes.GetSize()), file.GetOwner());
    const ZStyleAttributes attributes(element);
    font.SetStyle(attributes.Get("bold", false), attributes.Get("italic", false));
}

void SetNearestSize(ZFont& font, double height, double width) {
    constexpr int MostTries = 100;
    for (int tries = 0; tries < MostTries && (height >= 1 || width >= 1); ++tries, height *= 0.9) {
        try {
            return font.SetSize(height, width);
        } catch (const ZException&) {
            // A face may have only some sizes.
        }
    }
    font.SetSize(DefaultHeight, 0);
}

}  // namespace

ZFont ZLoadStyleFont(ZResourcePackage& pack, ZStdFont font, double resizeX, double resizeY) {
    const ZXMLItem& fonts = *pack.GetIndex().GetRequiredSubItem("fonts");
    const ZString name = ZEnum<ZStdFont>::GetName(font);
    if (font == ZStdFont::Large4 && !fonts.FindSubItem(name))
        return ZLoadStyleFont(pack, ZStdFont::Large3, 3 * resizeX, 3 * resizeY);

    const ZXMLItem& element = *fonts.GetRequiredSubItem(name);
    const ZStyleAttributes attributes(element);
    double height = attributes.Get("height", DefaultHeight), width = attributes.Get("width", 0.0);
    ZFont result;
    if (const ZXMLItem* face = OpenInstalledFace(result, element)) {
        ZStyleAttributes(*face).Read("height", height);
        ZStyleAttributes(*face).Read("width", width);
    } else {
        OpenPackedFont(result, element, pack);
    }
    SetNearestSize(result, height * resizeY, width * resizeX);
    attributes.Read("spacebetweenchars", result.extraSpacing);
    return result;
}
