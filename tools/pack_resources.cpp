// Builds a resource pack from its index:
//
//     pack_resources INDEX.xml PACK.zrf [FOLDER...]
//
// Each resource of the index names its "file", which lies beside the index or in one of the folders. PNG
// pictures are stored as TGA images, anything else as it is, and both compressed where "compressed" is "1".

#include <algorithm>
#include <cstdio>
#include <vector>

#include "core/files/files.h"
#include "core/files/path.h"
#include "core/files/resource_package.h"
#include "core/streams/file_stream.h"
#include "gui/raster/bitmap.h"

namespace {

// 32-bit true colour with 8 bits of alpha, the bottom row first.
void WriteTGA(const ZBitmap& bitmap, ZStream& stream) {
    const auto low = [](int value) { return static_cast<uint8_t>(value); };
    const auto high = [](int value) { return static_cast<uint8_t>(value >> 8); };
    const int width = bitmap.Width(), height = bitmap.Height();
    const uint8_t header[18] = {
        0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, low(width), high(width), low(height), high(height), 32, 8};
    constexpr char footer[26] = "\0\0\0\0\0\0\0\0TRUEVISION-XFILE.";
    stream.Write(header, sizeof header);
    for (int y = height - 1; y >= 0; --y)
        stream.Write(bitmap.Row(y), width * static_cast<int>(sizeof(ZColor)));
    stream.Write(footer, sizeof footer);
}

// Scaling mixes neighbouring pixels whatever their alpha, so a transparent pixel beside a visible one must
// have that one's colour, or the picture gets a dark rim.
void ColorTransparentPixels(ZBitmap& picture) {
    const ZRect all = picture.GetClipRect();
    for (int y = 0; y <= all.bottom; ++y) {
        for (int x = 0; x <= all.right; ++x) {
            ZColor& pixel = picture.Row(y)[x];
            if (pixel.alpha != 0) continue;
            const ZRect near = ZRect().Intersect(all, {x - 1, y - 1, x + 1, y + 1});
            for (int row = near.top; row <= near.bottom; ++row) {
                const ZColor* first = picture.Row(row) + near.left;
                const ZColor* strongest =
                    std::ranges::max_element(first, first + near.Width(), {}, &ZColor::alpha);
                if (strongest->alpha > pixel.alpha) pixel = *strongest;
            }
            pixel.alpha = 0;
        }
    }
}

ZString FindFile(const ZString& name, const std::vector<ZString>& folders) {
    for (const ZString& folder : folders)
        if (const ZString path = ZCombinePath(folder, name); ZFileExists(path)) return path;
    throw ZException("Cannot find " + name + ".");
}

void WriteResource(const ZString& fileName, ZStream& stream) {
    if (!ZGetExtension(fileName).EqualsNoCase("png")) {
        ZStdFileStream(fileName, ZFileMode::Read).CopyTo(stream);
        return;
    }
    ZBitmap stored, picture;
    stored.LoadPNGFile(fileName);
    // Palette pictures become true colour.
    picture.SetSize(stored.Width(), stored.Height());
    picture.BitBlt<ZColorOp::Copy>(picture.GetClipRect(), stored, 0, 0, 255);
    ColorTransparentPixels(picture);
    WriteTGA(picture, stream);
}

void Pack(const ZString& indexName, const ZString& packName, const std::vector<ZString>& folders) {
    ZXMLItem index;
    index.LoadFromFile(indexName);
    ZXMLItem* const resources = index.GetRequiredSubItem("resources");
    ZMemoryStream data;
    for (int i = 0; i < resources->GetSubItemCount(); ++i) {
        ZXMLItem& resource = *resources->GetSubItem(i);
        if (!resource.HasAttribute("file")) continue;
        const ZString fileName = FindFile(resource.GetCachedAttribute(), folders);
        const int64_t start = data.GetSize();
        if (resource.GetAttribute("compressed") == "1") {
            ZZLibStream deflated(data, true);
            WriteResource(fileName, deflated);
            deflated.Finish();
        } else {
            WriteResource(fileName, data);
        }
        resource.RemoveAttribute("file");
        resource.SetInt64Attribute("offset", start);
        resource.SetInt64Attribute("size", data.GetSize() - start);
    }
    ZReplacementStream pack(packName);
    ZResourcePackage::Write(pack, index, data.Data(), static_cast<int>(data.GetSize()));
    pack.Finish();
    // Loads the pack once, so that faults of the index show here rather than in a module.
    ZResourcePackage().LoadFromFile(packName);
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 3) {
        std::fprintf(stderr, "usage: pack_resources INDEX.xml PACK.zrf [FOLDER...]\n");
        return 2;
    }
    try {
        const ZString indexName = ZString::FromUTF8(arguments[1]);
        std::vector<ZString> folders{ZGetPathDirectory(indexName)};
        for (int i = 3; i < count; ++i) folders.push_back(ZString::FromUTF8(arguments[i]));
        Pack(indexName, ZString::FromUTF8(arguments[2]), folders);
    } catch (const ZException& exception) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], exception.message.ToStdString().c_str());
        return 1;
    }
}
