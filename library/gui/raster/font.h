#pragma once

#include <memory>
#include <unordered_map>

#include "core/byte_array.h"
#include "core/text/string.h"
#include "gui/raster/alpha_mask.h"

struct FT_FaceRec_;

// What is known of a font file without using it. The name is the family's, with the name of the style behind
// it unless that is one of the plain ones: "Vera", "Vera Condensed".
struct ZFontDescriptor {
    ZString path{};
    ZString name{};
    bool bold = false;
    bool italic = false;
};

// A font face at one size, with the glyphs that were drawn from it. It is opened first, then given a size.
// Bold and italic are imitated where the face has no such style of its own. Fonts belong to the GUI thread.
class ZFont {
public:
    struct Glyph {
        int advance = 0;
        // Where the coverage begins, from the pen's position and the top of the line.
        int left = 0;
        int top = 0;
        ZAlphaMask coverage;
    };

    ZFont() = default;
    ZFont(ZFont&&) = default;
    ZFont& operator=(ZFont&&) = default;

    // Looks through the installed fonts, which can take seconds. It happens by itself when one is wanted for
    // the first time.
    static void ReScanSystemFonts();
    // With anyStyle, another face of the family will do.
    static const ZFontDescriptor& FindSystemFont(const ZString& name, bool bold, bool italic, bool anyStyle);
    void OpenSystemFont(const ZString& name, bool bold, bool italic, bool anyStyle);
    void OpenDescriptor(const ZFontDescriptor& font);
    // Uses the bytes without copying them; the owner keeps them alive.
    void OpenMemory(const void* data, int size, const ZByteArrayRef& owner);
    void Close();

    void SetStyle(bool bold, bool italic);
    // The size of the em square in pixels; a width of 0 = the height. Negative values ask for whole pixels.
    void SetSize(double height, double width);

    const ZFontDescriptor& GetDescriptor() const { return descriptor; }
    int GetLineHeight() const { return lineHeight; }
    // From the top of a line to the baseline.
    int GetAscent() const { return ascent; }
    // Lives until the font's size or style changes.
    const Glyph& GetGlyph(char16_t character);
    int GetAdvance(char16_t character) { return GetGlyph(character).advance + extraSpacing; }

    int GetTextWidth(const ZString& text);
    int GetLongestWordWidth(const ZString& text);
    // The number of characters that make a line of at most this width, from the start on. A line ends behind
    // a blank, a control character or a line feed, or inside a word that is longer than the line.
    int FitText(const ZString& text, int maxWidth, int* width = nullptr, int start = 0);
    // As FitText, but without looking for a break; a line feed ends the line and is not counted.
    int FitTextNoWrap(const ZString& text, int maxWidth, int* width = nullptr);

    int extraSpacing = 0;  // after every character

private:
    void Open(std::shared_ptr<FT_FaceRec_> newFace, const ZString& path);
    void LoadGlyph(char16_t character, Glyph& glyph);

    std::shared_ptr<FT_FaceRec_> face;
    ZFontDescriptor descriptor;  // bold and italic also when imitated
    int ascent = 0;
    int lineHeight = 0;
    std::unordered_map<char16_t, Glyph> glyphs;
};
