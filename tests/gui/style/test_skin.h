#pragma once

#include <cstring>
#include <string>

#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/textured_style.h"
#include "skin/packs.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

// Pictures as text: a letter for each pixel and '/' between the rows. A letter's index in Letters has the
// bits 1 for red, 2 for green and 4 for blue.
inline constexpr std::string_view Letters = ".rgybmcw";

inline ZBitmap Sketch(const std::string& text) {
    const int width = static_cast<int>(std::min(text.find('/'), text.size()));
    ZBitmap picture(width, static_cast<int>(text.size() + 1) / (width + 1));
    auto pixel = picture.Colors().begin();
    for (const char letter : text) {
        const size_t bits = Letters.find(letter);
        if (letter != '/') *pixel++ = ZColor(bits & 1 ? 255 : 0, bits & 2 ? 255 : 0, bits & 4 ? 255 : 0);
    }
    return picture;
}

inline std::string Spell(const ZBitmap& picture, const ZRect& rect) {
    std::string text;
    for (int y = rect.top; y <= rect.bottom; ++y) {
        if (y > rect.top) text += '/';
        for (int x = rect.left; x <= rect.right; ++x) {
            const ZColor pixel = picture.Row(y)[x];
            text += Letters[(pixel.red > 127) + 2 * (pixel.green > 127) + 4 * (pixel.blue > 127)];
        }
    }
    return text;
}

inline std::string Spell(const ZBitmap& picture) {
    return Spell(picture, picture.GetArea());
}

// Draws into a black picture.
template <typename Draw>
ZBitmap Drawn(int width, int height, Draw draw) {
    ZBitmap picture(width, height);
    picture.Fill(ZColor(0, 0, 0));
    ZDrawerToZBitmap drawer(picture);
    draw(drawer, picture.GetArea());
    return picture;
}

// With apostrophes for quotation marks.
inline Markup ParseXml(std::string text) {
    std::ranges::replace(text, '\'', '"');
    return Markup(text);
}

// A texture of one flat colour.
inline std::string Flat(const std::string& name, const std::string& color,
                        const std::string& attributes = "") {
    return "<" + name + " " + attributes + "><normal Gradient='0' color='" + color + "'/></" + name + ">";
}

// The built-in skin, of which a test can replace parts.
class TestSkin {
public:
    TestSkin() {
        const std::span<const uint8_t> pack = zstyle();
        uint32_t header[3];
        std::memcpy(header, pack.data(), sizeof header);
        ZMemoryStream index(pack.data() + sizeof header, static_cast<int>(header[1]));
        root.LoadCompressed(index);
        data.Write(pack.data() + sizeof header + header[1], static_cast<int>(header[2]));
    }

    // "window/image"; the empty path is the root.
    ZXMLItem& operator[](const char* path) {
        ZStringList steps;
        ZString(path).SplitByChar(u'/', steps);
        ZXMLItem* item = &root;
        for (const ZString& step : steps) item = item->GetRequiredSubItem(step);
        return *item;
    }
    // Replaces the element of the same name.
    void Put(const std::string& xml, const char* parentPath = "") {
        const auto element = ParseXml(xml);
        (*this)[parentPath].GetOrAddSubItem(element.GetName())->Assign(element);
    }
    ZXMLItem* FindResource(const char* id) {
        for (ZXmlChildIterator next((*this)["resources"], "resource"); ZXMLItem* resource = next.Next();)
            if (resource->GetAttribute("id") == id) return resource;
        return nullptr;
    }
    void PutPicture(const char* id, const ZBitmap& picture) {
        if (ZXMLItem* old = FindResource(id)) old->Remove();
        ZXMLItem& resource = *(*this)["resources"].AddSubItem("resource");
        resource.SetAttribute("id", id);
        const int64_t start = data.GetSize();
        const auto width = static_cast<uint8_t>(picture.Width()),
                   height = static_cast<uint8_t>(picture.Height());
        const uint8_t header[18] = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, width, 0, height, 0, 32, 8};
        data.Write(header, sizeof header);
        for (int y = height - 1; y >= 0; --y) data.Write(picture.Row(y), 4 * width);
        resource.SetInt64Attribute("offset", start);
        resource.SetInt64Attribute("size", data.GetSize() - start);
    }
    void Resize(const char* x, const char* y) {
        root.SetAttribute("ResizeX", x);
        root.SetAttribute("ResizeY", y);
    }

    void Write(ZStream& stream) {
        ZResourcePackage::Write(stream, root, data.Data(), static_cast<int>(data.GetSize()));
    }
    void LoadInto(ZStyle& style) {
        ZMemoryStream stream;
        Write(stream);
        stream.Seek(0, ZSeekOrigin::Start);
        style.LoadResources(stream);
        style.LoadDefinition();
    }

    ZXMLItem root;

private:
    ZMemoryStream data;
};

// The default style takes the test's skin when the test calls Load.
class StyleTest : public ControlTest {
protected:
    ZTexturedStyle& GetStyle() { return static_cast<ZTexturedStyle&>(*context->defaultStyle); }
    ZTexturedStyle& Load() {
        skin.LoadInto(GetStyle());
        return GetStyle();
    }

    TestSkin skin;
};
