// Shows all that a style pack holds, without a display:
//
//     style_sheets FOLDER [pack=FILE.zrf] [size=PERCENT] [maincolor0=RRGGBBAA ... maincolor3=RRGGBBAA]
//
// writes textures.png (every texture in every state), pictures.png (icons, message pictures and cursors) and
// fonts.png. Without a pack it shows the built-in skin. The products' colours are in plugins/products.cmake.

#include <cstdio>
#include <vector>

#include "core/content/content.h"
#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/style/textured_style.h"
#include "skin/packs.h"

namespace {

using Size = ZVector2DT<int>;
constexpr int Margin = 8;
constexpr ZColorOp Blend = ZColorOp::Alphablend;

// Cells from left to right and line after line, on the background of a window.
class Sheet {
public:
    using Draw = std::function<void(ZDrawer& drawer, const ZRect& cell)>;

    Sheet(ZTexturedStyle& shownStyle, int sheetWidth) : style(shownStyle), width(sheetWidth) {}

    void Add(Size size, Draw draw) {
        if (next.x + size.x + Margin > width) NewLine();
        cells.push_back({ZRect::At(next, size), std::move(draw)});
        next.x += size.x + Margin;
        bottom = std::max(bottom, next.y + size.y);
    }
    void AddText(int cellWidth, const ZString& text, ZStdFont font = ZStdFont::Small) {
        Add({cellWidth, style.GetFont(font)->GetLineHeight()},
            [this, text, font](ZDrawer& drawer, const ZRect& cell) { DrawText(drawer, cell, text, font); });
    }
    void AddPicture(const ZString& name, const ZBitmap& picture) {
        const int textHeight = style.GetFont(ZStdFont::Small)->GetLineHeight();
        Add({std::max(style.ScaleX(88), picture.Width()), textHeight + picture.Height() + 2},
            [=, this](ZDrawer& drawer, const ZRect& cell) {
                DrawText(drawer, cell, name, ZStdFont::Small);
                drawer.BitBlt(cell.Moved(0, textHeight + 2), picture, 0, 0, 255, Blend);
            });
    }
    void NewLine() { next = {Margin, bottom + Margin}; }

    void Save(const ZString& fileName) {
        ZBitmap bitmap(width, bottom + Margin);
        bitmap.Fill(ZColor(0, 0, 0));
        ZDrawerToZBitmap drawer(bitmap);
        ZResourcePackage& pack = style.GetResources();
        const ZXMLItem& ground = *pack.GetIndex().GetRequiredSubItem("window")->GetRequiredSubItem("image");
        ZTexture(ground, {pack, style.GetMainColors()}).Draw(drawer, bitmap.GetArea(), ZDrawState::Enabled);
        for (const auto& [cell, draw] : cells) draw(drawer, cell);
        bitmap.SavePNGFile(fileName);
    }

private:
    void DrawText(ZDrawer& drawer, const ZRect& cell, const ZString& text, ZStdFont font) {
        drawer.AlignedTextOut(*style.GetFont(font), cell, text, ZTextLayoutBits::SingleLine,
                              style.GetStateColor(ZStdColor::Text, nullptr, 0), Blend);
    }

    ZTexturedStyle& style;
    int width;
    std::vector<std::pair<ZRect, Draw>> cells;
    Size next{Margin, Margin};
    int bottom = 0;
};

struct State {
    const char* name;
    uint8_t bits;
};
constexpr State States[] = {
    {"normal", ZDrawState::Enabled},
    {"focused", ZDrawState::Enabled | ZDrawState::Focused},
    {"hl", ZDrawState::Enabled | ZDrawState::Hot},
    {"focusedhl", ZDrawState::Enabled | ZDrawState::Focused | ZDrawState::Hot},
    {"clicked", ZDrawState::Enabled | ZDrawState::Pressed},
    {"clickedhl", ZDrawState::Enabled | ZDrawState::Pressed | ZDrawState::Hot},
    {"disabled", 0},
};

// Knobs and marks are never stretched.
bool KeepsItsSize(const ZXMLItem& element) {
    const ZString& name = element.GetName();
    return element.GetParent()->GetName().EqualsNoCase("rotator") ||
           ZStringList{"on", "off", "grayed"}.FindNoCase(name) >= 0;
}

void SaveTextures(ZTexturedStyle& style, const ZString& fileName) {
    const int nameWidth = style.ScaleX(140);
    const Size cell{style.ScaleX(90), style.ScaleY(22)};
    Sheet sheet(style, nameWidth + 7 * cell.x + 9 * Margin);
    sheet.AddText(nameWidth, "");
    for (const State& state : States) sheet.AddText(cell.x, state.name);

    ZResourcePackage& pack = style.GetResources();
    for (ZXmlTreeIterator walk(pack.GetIndex()); const ZXMLItem* element = walk.Next();) {
        if (!element->FindSubItem("normal") || element->GetName().EqualsNoCase("fonts")) continue;
        const auto texture =
            std::make_shared<ZTexture>(*element, ZTextureSource{pack, style.GetMainColors()});
        const Size size = KeepsItsSize(*element) ? texture->GetNormal().GetFirstLayerSize() : cell;
        sheet.NewLine();
        sheet.AddText(nameWidth, element->GetParent()->GetName() + " " + element->GetName());
        for (const State& state : States)
            sheet.Add({cell.x, size.y}, [=](ZDrawer& drawer, const ZRect& place) {
                texture->Draw(drawer, ZRect::At({place.left, place.top}, size), state.bits);
            });
    }
    sheet.Save(fileName);
}

template <typename Enum, typename Get>
void AddPictures(Sheet& sheet, Get get) {
    for (int i = 0; i < ZEnum<Enum>::Count; ++i)
        sheet.AddPicture(ZEnum<Enum>::GetName(Enum(i)), get(Enum(i)));
    sheet.NewLine();
}

void SavePictures(ZTexturedStyle& style, const ZString& fileName) {
    Sheet sheet(style, 9 * (style.ScaleX(88) + Margin) + Margin);
    AddPictures<ZStdIcon>(sheet, [&](ZStdIcon icon) { return *style.GetIcon(icon); });
    AddPictures<ZStdBitmap>(sheet, [&](ZStdBitmap bitmap) { return *style.GetBitmap(bitmap); });
    AddPictures<ZStdCursor>(sheet, [&](ZStdCursor cursor) {
        return ZLoadStyleImage(style.GetResources(), "cursor" + ZEnum<ZStdCursor>::GetName(cursor));
    });
    sheet.Save(fileName);
}

void SaveFonts(ZTexturedStyle& style, const ZString& fileName) {
    const int width = style.ScaleX(860);
    Sheet sheet(style, width + 2 * Margin);
    for (int i = 0; i < ZEnum<ZStdFont>::Count; ++i) {
        const auto font = static_cast<ZStdFont>(i);
        sheet.AddText(
            width, ZEnum<ZStdFont>::GetName(font) + u": Quick jazz waves, -12.5 dB, 3.48 kHz, 90° äß", font);
    }
    sheet.Save(fileName);
}

void Run(const ZString& folder, const ZXMLItem& options) {
    ZTexturedStyle style(zstyle());
    if (const ZString pack = options.GetAttribute("pack"); !pack.IsEmpty()) {
        ZStdFileStream file(pack, ZFileMode::Read);
        style.LoadResources(file);
    } else {
        style.LoadStylePack();
    }
    ZXMLItem settings;
    settings.Assign(options);
    for (const char* key : {"ResizeX", "ResizeY"})
        settings.SetDoubleAttribute(key, options.GetAttribute("size", "100").ToDouble() / 100);
    style.ZBaseStyle::LoadSettings(settings);
    style.LoadDefinition();

    ZCreatePath(folder);
    SaveTextures(style, ZCombinePath(folder, "textures.png"));
    SavePictures(style, ZCombinePath(folder, "pictures.png"));
    SaveFonts(style, ZCombinePath(folder, "fonts.png"));
}

int ShowUsage() {
    std::fputs("Usage: style_sheets FOLDER [pack=FILE.zrf] [size=PERCENT] [maincolor0=RRGGBBAA ...]\n",
               stderr);
    return 2;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 2 || arguments[1][0] == '-') return ShowUsage();
    const ZStringList known{"pack", "size", "maincolor0", "maincolor1", "maincolor2", "maincolor3"};
    ZXMLItem options;
    for (int i = 2; i < count; ++i) {
        const ZString option = ZString::FromUTF8(arguments[i]);
        const int equals = option.FindChar(u'=');
        if (equals < 0 || known.FindNoCase(option.SubString(0, equals)) < 0) return ShowUsage();
        options.SetAttribute(option.SubString(0, equals), option.SubString(equals + 1));
    }
    try {
        Run(ZString::FromUTF8(arguments[1]), options);
    } catch (const ZException& error) {
        std::fprintf(stderr, "%s\n", error.message.ToStdString().c_str());
        return 1;
    }
}
