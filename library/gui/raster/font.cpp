#include "gui/raster/font.h"

#include <ft2build.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include FT_FREETYPE_H

#include "core/files/files.h"
#include "core/library_end.h"
#include "core/text/formatter.h"

namespace {

using Face = std::shared_ptr<FT_FaceRec_>;

// The font engine and the list of fonts exist from the first use to the end of the module. Fonts that are
// still open then stay usable. The variables themselves are never destroyed, because a host may close its
// last plug-in while the process ends.
auto& engine = *new std::shared_ptr<FT_LibraryRec_>;
auto& systemFonts = *new std::optional<ZList<ZFontDescriptor>>;  // sorted by name

void EndFonts() {
    systemFonts.reset();
    engine.reset();
}

const std::shared_ptr<FT_LibraryRec_>& GetEngine() {
    if (!engine) {
        FT_Library library;
        if (FT_Init_FreeType(&library) != 0)
            throw ZException(ZTranslate("Could not initialize the font engine."));
        engine.reset(library, FT_Done_FreeType);
        ZAtLibraryEnd(EndFonts);
    }
    return engine;
}

// Calls open(library, &face). The face keeps the engine and the owner of its data alive.
template <typename Open>
Face OpenFace(const ZByteArrayRef& owner, Open&& open) {
    const auto library = GetEngine();
    FT_Face face = nullptr;
    if (const FT_Error error = open(library.get(), &face); error != 0) {
        const char* const reason =
            error == FT_Err_Unknown_File_Format ? "Unknown font file format." : "Invalid font file format.";
        throw ZException(ZTranslate("Invalid file contents. ") + ZTranslate(reason), ZError::BadData);
    }
    return Face(face, [library, owner](FT_Face opened) { FT_Done_Face(opened); });
}

Face OpenFile(const ZString& path) {
    return OpenFace({}, [&](FT_Library library, FT_Face* face) {
        return FT_New_Face(library, path.ToStdString().c_str(), 0, face);
    });
}

ZFontDescriptor Describe(const FT_FaceRec_& face, const ZString& path) {
    const auto text = [](const char* name) { return ZString::FromUTF8(name ? name : ""); };
    ZString name = text(face.family_name);
    const ZString style = text(face.style_name);
    // Names of styles that are not added to the name of the family.
    constexpr const char* unnamed[] = {"", "regular", "book", "roman", "normal", "italic", "bold"};
    if (std::ranges::none_of(unnamed, [&](const char* known) { return style.EqualsNoCase(known); }))
        name += " " + style;
    return {path, name, (face.style_flags & FT_STYLE_FLAG_BOLD) != 0,
            (face.style_flags & FT_STYLE_FLAG_ITALIC) != 0};
}

ZList<ZFontDescriptor> ScanSystemFonts() {
    ZList<ZFontDescriptor> fonts;
    ZBoundary("ZFont::ReScanSystemFonts", [&] {
        ZStringList paths;
        ZGetFileList({.path = ZGetSystemPath(ZSystemPath::Fonts), .recursive = true}, paths);
        for (const ZString& path : paths) {
            try {
                fonts.Add(Describe(*OpenFile(path), path));
            } catch (const ZException&) {
                // Not a font.
            }
        }
    });
    fonts.Sort(
        [](const ZFontDescriptor& a, const ZFontDescriptor& b) { return a.name.CompareNoCase(b.name); });
    return fonts;
}

// 26.6 fixed point.
FT_F26Dot6 ToFixed(double size) {
    return static_cast<FT_F26Dot6>(size * 64);
}

}  // namespace

void ZFont::ReScanSystemFonts() {
    systemFonts = ScanSystemFonts();
}

const ZFontDescriptor& ZFont::FindSystemFont(const ZString& name, bool bold, bool italic, bool anyStyle) {
    if (!systemFonts) ReScanSystemFonts();
    const auto [first, last] = std::equal_range(
        systemFonts->begin(), systemFonts->end(), ZFontDescriptor{.name = name},
        [](const ZFontDescriptor& a, const ZFontDescriptor& b) { return a.name.CompareNoCase(b.name) < 0; });
    if (first == last) throw ZException(ZFormat(ZTranslate("Font {0} was not found in the system."), name));
    // A slant can be imitated and a lighter weight cannot, so the weight counts twice.
    const auto getDistance = [=](const ZFontDescriptor& font) {
        return 2 * (font.bold != bold) + (font.italic != italic);
    };
    const ZFontDescriptor& nearest = *std::ranges::min_element(first, last, {}, getDistance);
    if (anyStyle || getDistance(nearest) == 0) return nearest;
    throw ZException(ZFormat(ZTranslate("Font {0} was not found in the system with correct styles."), name));
}

void ZFont::OpenSystemFont(const ZString& name, bool bold, bool italic, bool anyStyle) {
    OpenDescriptor(FindSystemFont(name, bold, italic, anyStyle));
    SetStyle(bold, italic);
}

void ZFont::OpenDescriptor(const ZFontDescriptor& font) {
    const ZString path = font.path;
    Close();
    Open(OpenFile(path), path);
}

void ZFont::OpenMemory(const void* data, int size, const ZByteArrayRef& owner) {
    Close();
    const auto open = [&](FT_Library library, FT_Face* newFace) {
        return FT_New_Memory_Face(library, static_cast<const FT_Byte*>(data), size, 0, newFace);
    };
    Open(OpenFace(owner, open), {});
}

void ZFont::Open(Face newFace, const ZString& path) {
    face = std::move(newFace);
    descriptor = Describe(*face, path);
}

void ZFont::Close() {
    glyphs.clear();
    face.reset();
    descriptor = {};
    ascent = lineHeight = 0;
}

void ZFont::SetStyle(bool bold, bool italic) {
    constexpr FT_Fixed one = 0x10000, wider = one * 5 / 4, slanted = one / 4;
    glyphs.clear();
    const bool widen = bold && !descriptor.bold;
    const bool slant = italic && !descriptor.italic;
    if (!widen && !slant) return;
    descriptor.bold |= widen;
    descriptor.italic |= slant;
    FT_Matrix matrix{widen ? wider : one, slant ? slanted : 0, 0, one};
    FT_Set_Transform(face.get(), &matrix, nullptr);
}

void ZFont::SetSize(double height, double width) {
    constexpr double largest = 10000;
    glyphs.clear();
    const auto fail = [] { throw ZException(ZTranslate("Unable to accept required font size.")); };
    if (!face || !(std::abs(height) <= largest) || !(std::abs(width) <= largest)) fail();

    const bool wholePixels = height < 0 || width < 0;
    const FT_Error error = wholePixels
                               ? FT_Set_Pixel_Sizes(face.get(), static_cast<FT_UInt>(std::max(-width, 0.)),
                                                    static_cast<FT_UInt>(std::max(-height, 0.)))
                               : FT_Set_Char_Size(face.get(), ToFixed(width), ToFixed(height), 0, 0);
    const FT_Size_Metrics& metrics = face->size->metrics;
    if (error != 0 || metrics.height <= 0) fail();
    ascent = static_cast<int>(metrics.ascender / 64);
    lineHeight = static_cast<int>(std::max(metrics.height / 64, ascent - metrics.descender / 64));
}

const ZFont::Glyph& ZFont::GetGlyph(char16_t character) {
    const auto [entry, isNew] = glyphs.try_emplace(character);
    if (isNew) LoadGlyph(character, entry->second);
    return entry->second;
}

void ZFont::LoadGlyph(char16_t character, Glyph& glyph) {
    // Only the first half of a surrogate pair shows the sign for missing characters.
    if (character >= 0xDC00 && character <= 0xDFFF) return;
    if (character < u' ' && FT_Get_Char_Index(face.get(), character) == 0) {
        // Control characters must not show the sign for missing characters.
        if (character != u'\t') return;
        character = u' ';
    }
    // Masked texts are shown as black circles, which many fonts lack; all have a bullet.
    if (character == u'\u25CF' && FT_Get_Char_Index(face.get(), character) == 0) character = u'\u2022';
    // Light hinting fits letters to the rows only: fitted to the columns too, small ones stand unevenly.
    constexpr FT_Int32 flags = FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_TARGET_LIGHT;
    if (FT_Load_Char(face.get(), character, flags) != 0) return;
    const FT_GlyphSlot slot = face->glyph;
    glyph.advance = static_cast<int>(slot->advance.x / 64);
    glyph.left = slot->bitmap_left;
    glyph.top = ascent - slot->bitmap_top;

    const FT_Bitmap& image = slot->bitmap;
    const bool isGrey = image.pixel_mode == FT_PIXEL_MODE_GRAY;
    if (!isGrey && image.pixel_mode != FT_PIXEL_MODE_MONO) return;
    glyph.coverage.SetSize(static_cast<int>(image.width), static_cast<int>(image.rows));
    for (int y = 0; y < glyph.coverage.Height(); ++y) {
        const uint8_t* const source = image.buffer + ptrdiff_t{y} * image.pitch;
        uint8_t* const target = glyph.coverage.Row(y);
        for (int x = 0; x < glyph.coverage.Width(); ++x)
            target[x] = isGrey ? source[x] : source[x >> 3] & (0x80 >> (x & 7)) ? 255 : 0;
    }
    glyph.coverage.BuildSpans();
}

int ZFont::GetTextWidth(const ZString& text) {
    int width = 0;
    for (int i = 0; i < text.Length(); ++i) width += GetAdvance(text[i]);
    return width;
}

int ZFont::GetLongestWordWidth(const ZString& text) {
    int longest = 0, width = 0;
    for (int i = 0; i < text.Length(); ++i) {
        width = text[i] > u' ' ? width + GetAdvance(text[i]) : 0;
        longest = std::max(longest, width);
    }
    return longest;
}

int ZFont::FitText(const ZString& text, int maxWidth, int* width, int start) {
    int sum = 0, breakEnd = start, breakWidth = 0, i = start;
    for (; i < text.Length(); ++i) {
        const char16_t character = text[i];
        if (character <= u' ') {
            breakEnd = i + 1;
            breakWidth = sum;
            if (character == u'\n') break;
            if (character < u' ' && character != u'\t') continue;
        }
        const int advance = GetAdvance(character);
        if (sum + advance > maxWidth) break;
        sum += advance;
    }
    if (i < text.Length() && breakEnd > start) {
        i = breakEnd;
        sum = breakWidth;
    }
    if (width) *width = sum;
    return i - start;
}

int ZFont::FitTextNoWrap(const ZString& text, int maxWidth, int* width) {
    int sum = 0, i = 0;
    for (; i < text.Length() && text[i] != u'\n'; ++i) {
        if (text[i] < u' ' && text[i] != u'\t') continue;
        const int advance = GetAdvance(text[i]);
        if (sum + advance > maxWidth) break;
        sum += advance;
    }
    if (width) *width = sum;
    return i;
}
