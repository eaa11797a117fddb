#pragma once

#include <optional>
#include <vector>

#include "gui/richtext/stml_objects.h"

// A piece of a paragraph in one style, or one picture in its text.
struct ZSTMLRun {
    // A picture counts as one character.
    int Length() const { return image ? 1 : text.Length(); }

    ZString text;
    std::optional<ZSTMLImage> image;
    int font = -1;          // a ZStdFont, -1 = the context's
    int color = -1;         // a ZStdColor, likewise
    bool inverted = false;  // on a box in the colour of text
};

// Runs of text that are broken into lines at blanks and line feeds. No lines are kept: they are found anew
// whenever the paragraph is measured or drawn.
class ZSTMLParagraph : public ZSTMLItem {
public:
    enum class Alignment { Left, Center, Right, Justify };

    std::unique_ptr<ZSTMLItem> Clone() const override { return std::make_unique<ZSTMLParagraph>(*this); }
    int LayoutHeight(const ZSTMLContext& context, int width, int) override {
        return Measure(context, width).y;
    }
    Size Measure(const ZSTMLContext& context, int width) override;
    int GetMinimalWidth(const ZSTMLContext& context) override;
    int GetMinimalHeight(const ZSTMLContext& context) override;
    void Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) override;
    bool DependsOnWidth() const override { return !singleLine; }

    std::vector<ZSTMLRun> runs{1};  // never empty
    Alignment alignment = Alignment::Justify;
    bool singleLine = false;  // shows all before the first line feed, however wide
    ZSTMLBackground background;
};
