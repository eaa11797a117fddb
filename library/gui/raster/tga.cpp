#include <algorithm>

#include "core/files/resource_package.h"
#include "gui/raster/bitmap.h"

namespace {

[[noreturn]] void ThrowInvalid(const char* reason) {
    throw ZException(ZTranslate("Invalid file contents. ") + ZTranslate(reason), ZError::BadData);
}

int Get16(const uint8_t* bytes) {
    return bytes[0] | bytes[1] << 8;
}

ZColor GetBGR(const uint8_t* bytes) {
    return ZColor(bytes[2], bytes[1], bytes[0]);
}

ZColor GetBGRA(const uint8_t* bytes) {
    return ZColor(bytes[2], bytes[1], bytes[0], bytes[3]);
}

ZColor GetGrey(const uint8_t* bytes) {
    return ZColor(bytes[0], bytes[0], bytes[0]);
}

ZColor GetPacked(const uint8_t* bytes) {
    const int value = Get16(bytes);
    return ZColor((value >> 10 & 31) << 3, (value >> 5 & 31) << 3, (value & 31) << 3, value >> 15 << 7);
}

// Plain pixels, or run-length packets: a count with the one pixel of a run, or with as many single ones. A
// packet that goes on behind the last pixel is cut.
template <typename Pixel, typename Convert>
std::vector<Pixel> ReadPixels(ZStream& stream, bool inPackets, int pixelSize, size_t count, Convert convert) {
    constexpr size_t longest = 128;
    uint8_t bytes[longest * 4];
    // Grows with the pixels that are really read, so that a damaged size cannot reserve too much memory.
    std::vector<Pixel> pixels;
    pixels.reserve(std::min<size_t>(count, 1 << 18));
    while (pixels.size() < count) {
        size_t part = std::min(count - pixels.size(), longest);
        bool isRun = false;
        if (inPackets) {
            uint8_t packet;
            stream.ReadRequired(&packet, 1);
            isRun = packet & 0x80;
            part = std::min<size_t>(part, (packet & 0x7F) + 1);
        }
        stream.ReadRequired(bytes, pixelSize * static_cast<int>(isRun ? 1 : part));
        for (size_t i = 0; i < part; ++i) pixels.push_back(convert(bytes + (isRun ? 0 : i * pixelSize)));
    }
    return pixels;
}

ZBitmap::Palette ReadPalette(ZStream& stream, int count, int entryBits) {
    const bool hasAlpha = entryBits >= 32;
    const auto colors =
        ReadPixels<ZColor>(stream, false, hasAlpha ? 4 : 3, count, hasAlpha ? GetBGRA : GetBGR);
    ZBitmap::Palette palette;
    std::ranges::copy(colors, palette.begin());
    return palette;
}

using Convert = ZColor (*)(const uint8_t*);

Convert GetConversion(int depth) {
    switch (depth) {
        case 8:
            return GetGrey;
        case 16:
            return GetPacked;
        case 24:
            return GetBGR;
        case 32:
            return GetBGRA;
        default:
            ThrowInvalid("Invalid TGA header.");
    }
}

}  // namespace

void ZBitmap::LoadTGA(ZStream& stream) {
    Free();
    uint8_t header[18];
    if (stream.Read(header, sizeof header) != sizeof header) ThrowInvalid("No TGA header present.");
    uint8_t comment[255];
    stream.ReadRequired(comment, header[0]);

    const bool isIndexed = header[1] != 0, inPackets = header[2] & 8, isTopFirst = header[17] & 0x20;
    const int paletteSize = Get16(header + 5), paletteBits = header[7];
    if (isIndexed && (paletteSize > 256 || paletteBits < 24)) ThrowInvalid("Invalid TGA header.");
    const int newWidth = static_cast<int16_t>(Get16(header + 12)),
              newHeight = static_cast<int16_t>(Get16(header + 14));
    if (newWidth <= 0 || newHeight <= 0) return;
    CheckSize(newWidth, newHeight);
    const size_t count = static_cast<size_t>(newWidth) * newHeight;

    if (isIndexed) {
        const Palette palette = ReadPalette(stream, paletteSize, paletteBits);
        auto pixels =
            ReadPixels<uint8_t>(stream, inPackets, 1, count, [](const uint8_t* bytes) { return *bytes; });
        SetSizeIndexed(newWidth, newHeight, palette);
        indices = std::move(pixels);
    } else {
        const int depth = header[16];
        auto pixels = ReadPixels<ZColor>(stream, inPackets, depth / 8, count, GetConversion(depth));
        SetSize(newWidth, newHeight);
        colors = std::move(pixels);
    }
    if (!isTopFirst) FlipVertical();
}

void ZBitmap::LoadFromResource(ZResourceEntry& resource) {
    LoadTGA(resource.Open());
}
