#include "gui/richtext/stml_paragraph.h"

#include <algorithm>
#include <span>

#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "gui/raster/font.h"

namespace {

// A place in a paragraph, on a character or a picture.
class Cursor {
public:
    Cursor(const ZSTMLContext& documentContext, std::span<ZSTMLRun> paragraph)
        : context(&documentContext), runs(paragraph) {
        LoadRun();
    }

    bool IsEnd() const { return runs.empty(); }
    void Next() {
        if (++position == GetRun().Length()) LoadRun();
    }

    ZSTMLRun& GetRun() const { return runs.front(); }
    ZFont& GetFont() const { return *font; }
    // A picture is a visible character: no line breaks at it, and it is neither stretched nor trimmed.
    char16_t GetCharacter() const { return GetRun().image ? u'\uFFFC' : GetRun().text[position]; }
    bool IsBreak() const { return GetCharacter() <= ' '; }
    bool IsBlank() const { return GetCharacter() == ' ' || GetCharacter() == '\t'; }
    bool TakesRoom() const { return !IsBreak() || IsBlank(); }
    ZSTMLItem::Size GetSize() const {
        if (GetRun().image) return GetRun().image->GetNaturalSize(*context);
        return {TakesRoom() ? font->GetAdvance(GetCharacter()) : 0, font->GetLineHeight()};
    }

private:
    void LoadRun() {
        for (; !IsEnd() && position == GetRun().Length(); position = 0) runs = runs.subspan(1);
        if (!IsEnd()) font = context->drawer.GetFont(GetRun().font == -1 ? context->font : GetRun().font);
    }

    const ZSTMLContext* context;
    std::span<ZSTMLRun> runs;  // from the current one on
    int position = 0;
    ZFont* font = nullptr;
};

struct Line {
    Cursor next;       // where the following line begins
    int drawn = 0;     // characters and pictures
    int consumed = 0;  // the same with the character that the line breaks at
    int blanks = 0;
    int width = 0;
    int height = 0;
    int ascent = 0;
    bool wrapped = false;  // the width ended it, not a line feed or the end of the text
};

// Consumes nothing at the end of the text, or where not even one character fits.
Line BreakLine(const Cursor& start, int width) {
    Line line{start}, atBreak{start};
    for (Cursor& at = line.next; !at.IsEnd(); at.Next()) {
        const ZSTMLItem::Size size = at.GetSize();
        const bool fits = !at.TakesRoom() || int64_t{line.width} + size.x <= width;
        if (!at.GetRun().image) line.ascent = std::max(line.ascent, at.GetFont().GetAscent());
        if (fits || !at.GetRun().image) line.height = std::max(line.height, size.y);
        if (at.IsBreak()) {
            atBreak = line;
            atBreak.next.Next();
            ++atBreak.consumed;
            if (at.GetCharacter() == '\n') return atBreak;
        }
        if (!fits) {
            Line& shown = atBreak.consumed > 0 ? atBreak : line;
            shown.wrapped = true;
            return shown;
        }
        line.width += size.x;
        line.blanks += at.IsBlank();
        line.consumed = ++line.drawn;
    }
    return line;
}

// Calls visit(start, line) for each line, from the top.
template <typename Visit>
void ForEachLine(const ZSTMLContext& context, ZSTMLParagraph& paragraph, int width, Visit visit) {
    Cursor start(context, paragraph.runs);
    if (paragraph.singleLine) return visit(start, BreakLine(start, ZSTMLUnlimited));
    for (Line line = BreakLine(start, width); line.consumed > 0; line = BreakLine(start, width)) {
        visit(start, line);
        start = line.next;
    }
}

int GetWidestWord(Cursor at) {
    int widest = 0;
    for (int word = 0; !at.IsEnd(); at.Next()) {
        word = at.IsBreak() ? 0 : word + at.GetSize().x;
        widest = std::max(widest, word);
    }
    return widest;
}

struct LinePainter {
    void Draw(Cursor at, const Line& line, int top) const {
        const int room = box.Width() - line.width;
        int x = box.left, step = 0, remainder = 0, blanks = line.blanks;
        if (paragraph.alignment == ZSTMLParagraph::Alignment::Center) x += (room + 1) >> 1;
        if (paragraph.alignment == ZSTMLParagraph::Alignment::Right) x += room;
        // Every character gets an equal step, and the blanks share what is left.
        if (paragraph.alignment == ZSTMLParagraph::Alignment::Justify && line.wrapped) {
            step = line.consumed > 1 ? room / (line.consumed - 1) : 0;
            remainder = room - step * (line.consumed - 1);
        }
        for (int left = line.drawn; left > 0; --left, at.Next()) {
            const bool isTrailing = paragraph.singleLine && left == 1 && line.consumed == line.drawn;
            if (!at.TakesRoom() || (isTrailing && at.IsBlank())) continue;
            const int stretch = at.IsBlank() ? remainder / blanks-- : 0;
            remainder -= stretch;
            const int width = at.GetSize().x + stretch;
            DrawItem(at, {x, top, x + width - 1, top + line.height - 1}, line.ascent);
            x += width + step;
        }
    }

    void DrawItem(const Cursor& at, const ZRect& place, int ascent) const {
        ZSTMLRun& run = at.GetRun();
        if (run.inverted) context.drawer.FillRectangle(place, invertedRunColor, ZColorOp::Alphablend);
        if (run.image) return run.image->Draw(context, place, inverted);

        const ZFont::Glyph& glyph = at.GetFont().GetGlyph(at.GetCharacter());
        if (at.IsBlank() || glyph.coverage.IsEmpty()) return;
        const ZColor color =
            run.color == -1 ? context.color : context.drawer.GetStateColor(ZStdColor{run.color});
        const int x = place.left + glyph.left, y = place.top + ascent - at.GetFont().GetAscent() + glyph.top;
        context.drawer.BitBltMask(
            {x, y, x + glyph.coverage.Width() - 1, y + glyph.coverage.Height() - 1}, glyph.coverage, 0, 0,
            run.inverted != inverted ? ZInvertBrightness(color) : color, ZColorOp::Alphablend);
    }

    const ZSTMLContext& context;
    const ZSTMLParagraph& paragraph;
    ZRect box;
    ZColor invertedRunColor;
    bool inverted;
};

}  // namespace

ZSTMLItem::Size ZSTMLParagraph::Measure(const ZSTMLContext& context, int width) {
    Size size;
    ForEachLine(context, *this, width, [&](const Cursor&, const Line& line) {
        size = {std::max(size.x, line.width), size.y + line.height};
    });
    if (size.y == 0) size.y = context.drawer.GetFont(runs.front().font)->GetLineHeight();
    return size;
}

int ZSTMLParagraph::GetMinimalWidth(const ZSTMLContext& context) {
    return singleLine ? Measure(context, ZSTMLUnlimited).x : GetWidestWord(Cursor(context, runs));
}

int ZSTMLParagraph::GetMinimalHeight(const ZSTMLContext& context) {
    int height = 0;
    for (const ZSTMLRun& run : runs)
        height = std::max(height, context.drawer.GetFont(run.font)->GetLineHeight());
    return height;
}

void ZSTMLParagraph::Draw(const ZSTMLContext& context, const ZRect& box, bool inverted) {
    const LinePainter painter{context, *this, box, ZSTMLInk(context.drawer, ZStdColor::Text, 255, inverted),
                              background.Draw(context.drawer, box, inverted)};
    int top = box.top;
    ForEachLine(context, *this, box.Width(), [&](const Cursor& start, const Line& line) {
        painter.Draw(start, line, top);
        top += line.height;
    });
}
