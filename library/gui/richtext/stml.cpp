#include "gui/richtext/stml.h"

#include <algorithm>

#include "gui/raster/drawer.h"
#include "gui/richtext/stml_item.h"
#include "gui/richtext/stml_parser.h"
#include "values/enums.h"

namespace {

ZSTMLContext MakeContext(const ZSTML& document, ZDrawer& drawer, int font,
                         ZColor color = ZColor(0, 0, 0, 0)) {
    return {document, drawer, font == -1 ? static_cast<int>(ZStdFont::Normal) : font,
            color.alpha == 0 ? drawer.GetStateColor(ZStdColor::Text) : color};
}

}  // namespace

ZSTML::ZSTML() : items(std::make_unique<ZSTMLContainer>()) {}

ZSTML::ZSTML(const ZSTML& other)
    : ZContentPart(),
      singleLine(other.singleLine),
      items(std::make_unique<ZSTMLContainer>(*other.items)),
      images(other.images) {}

ZSTML::~ZSTML() = default;

std::unique_ptr<ZContentPart> ZSTML::Clone() const {
    return std::make_unique<ZSTML>(*this);
}

void ZSTML::SetText(const ZString& markup) {
    ZParseSTML(markup, *items, singleLine);
}

void ZSTML::AddImage(int key, Image image) {
    images.emplace_back(key, image);
}

int ZSTML::GetImageKey(const ZString& name) {
    uint32_t key = 0;
    for (int i = 0; i < std::min(name.Length(), 4); ++i) key |= (name[i] & 0xFFu) << 8 * i;
    return static_cast<int>(key);
}

const ZBitmap* ZSTML::FindImage(int key, ZDrawer& drawer) const {
    const auto entry = std::ranges::find(images, key, &std::pair<int, Image>::first);
    if (entry == images.end()) return nullptr;
    if (const auto* icon = std::get_if<ZStdIcon>(&entry->second)) return drawer.GetIcon(*icon);
    if (const auto* picture = std::get_if<ZStdBitmap>(&entry->second)) return drawer.GetBitmap(*picture);
    return std::get<const ZBitmap*>(entry->second);
}

void ZSTML::Paint(ZDrawer& drawer, const ZRect& rect, bool inverted, int font, ZColor color) const {
    const ZSTMLContext context = MakeContext(*this, drawer, font, color);
    items->LayoutHeight(context, rect.Width(), rect.Height());
    items->Draw(context, rect, inverted);
}

int ZSTML::ComputeHeightForWidth(ZDrawer& drawer, int width, int* usedWidth, int font) const {
    const ZSTMLItem::Size size = items->Measure(MakeContext(*this, drawer, font), width);
    if (usedWidth) *usedWidth = size.x;
    return size.y;
}

int ZSTML::ComputeWidthForHeight(ZDrawer& drawer, int height, int font) const {
    const ZSTMLContext context = MakeContext(*this, drawer, font);
    int narrow = items->GetMinimalWidth(context);
    int wide = items->Measure(context, ZSTMLUnlimited).x;
    while (wide - narrow > 1) {
        const int middle = narrow + (wide - narrow) / 2;
        (items->Measure(context, middle).y > height ? narrow : wide) = middle;
    }
    return wide;
}

int ZSTML::ComputeMinimalWidth(ZDrawer& drawer, int font) const {
    return items->GetMinimalWidth(MakeContext(*this, drawer, font));
}

int ZSTML::ComputeMinimalHeight(ZDrawer& drawer, int font) const {
    return items->GetMinimalHeight(MakeContext(*this, drawer, font));
}

bool ZSTML::DependsOnWidth() const {
    return items->DependsOnWidth();
}

ZContent ZStmlContent(std::unique_ptr<ZSTML> document) {
    ZContent content;
    content.Edit().SetRichText(std::move(document));
    return content;
}

ZContent ZStmlContent(const ZString& markup, uint8_t textOptions) {
    ZContent content;
    content.Edit().textOptions = textOptions;
    ZSetStmlText(content.Edit(), markup);
    return content;
}

void ZSetStmlText(ZContentData& content, const ZString& markup) {
    auto document = std::make_unique<ZSTML>();
    document->singleLine = content.textOptions & ZTextLayoutBits::SingleLine;
    document->SetText(markup);
    content.SetRichText(std::move(document));
}

const ZSTML* ZGetStml(const ZContentData& content) {
    return static_cast<const ZSTML*>(content.richText.get());
}
