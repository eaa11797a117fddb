#include "core/content/content.h"

#include <atomic>

void ZContentData::Reset() {
    ZContentData fresh;
    fresh.kind = kind & ExplicitBorders;
    fresh.borderX = borderX;
    fresh.borderY = borderY;
    fresh.textColor = textColor;
    fresh.alignment = alignment;
    *this = std::move(fresh);
}

void ZContentData::SetText(const ZString& newText) {
    kind |= Text;
    text = newText;
    textCallback = nullptr;
}

void ZContentData::SetBitmap(const void* bitmap) {
    kind |= Image;
    imageKind = ImageKind::Bitmap;
    image = bitmap;
}

void ZContentData::SetAlphaMask(const ZAlphaMask* mask) {
    kind |= Image;
    imageKind = ImageKind::AlphaMask;
    image = mask;
}

void ZContentData::SetImageCallback(ImageCallback callback) {
    kind |= Image;
    imageKind = ImageKind::Callback;
    imageCallback = std::move(callback);
}

void ZContentData::SetIcon(ZStdIcon icon) {
    kind |= Image;
    imageKind = ImageKind::StdIcon;
    imageIndex = static_cast<int>(icon);
}

void ZContentData::SetStdBitmap(ZStdBitmap bitmap) {
    kind |= Image;
    imageKind = ImageKind::StdBitmap;
    imageIndex = static_cast<int>(bitmap);
}

void ZContentData::SetBorders(int x, int y) {
    kind |= ExplicitBorders;
    borderX = static_cast<int16_t>(x);
    borderY = static_cast<int16_t>(y);
}

void ZContentData::SetRichText(std::unique_ptr<ZContentPart> document) {
    Reset();
    kind |= RichText;
    richText = std::move(document);
}

void ZContentData::SetCustomDrawer(std::unique_ptr<ZContentPart> drawer) {
    kind |= CustomDrawer;
    customDrawer = std::move(drawer);
}

void ZContentData::SetDrawFunction(DrawFunction function) {
    kind |= CustomDrawer;
    customDrawFunction = std::move(function);
}

ZContent::ZContent() : data(std::make_shared<ZContentData>()) {}

ZContent::ZContent(const ZString& text, uint8_t textOptions) : ZContent() {
    data->SetText(text);
    data->textOptions = textOptions;
}

ZContent::ZContent(ZStdIcon icon, uint8_t imageLayout) : ZContent() {
    data->SetIcon(icon);
    data->imageLayout = imageLayout;
}

ZContent::ZContent(ZStdBitmap bitmap, uint8_t imageLayout) : ZContent() {
    data->SetStdBitmap(bitmap);
    data->imageLayout = imageLayout;
}

ZContent::ZContent(const ZBitmap* bitmap, uint8_t imageLayout) : ZContent() {
    data->SetBitmap(bitmap);
    data->imageLayout = imageLayout;
}

ZContent::ZContent(const ZString& text, const ZBitmap* bitmap, Arrangement arrangement) : ZContent(text) {
    data->SetBitmap(bitmap);
    data->arrangement = arrangement;
}

ZContent::ZContent(const ZString& text, ZStdIcon icon, Arrangement arrangement) : ZContent(text) {
    data->SetIcon(icon);
    data->arrangement = arrangement;
}

ZContent::ZContent(const ZString& text, ZStdBitmap bitmap, Arrangement arrangement) : ZContent(text) {
    data->SetStdBitmap(bitmap);
    data->arrangement = arrangement;
}

ZString ZContent::GetText() const {
    return data->textCallback ? data->textCallback(*this) : data->text;
}

bool ZContent::IsEmpty() const {
    using Data = ZContentData;
    if (data->kind & (Data::CustomDrawer | Data::RichText | Data::Image)) return false;
    return !(data->kind & Data::Text) || GetText().IsEmpty();
}

ZContentData& ZContent::Edit() {
    if (data.use_count() > 1) {
        data = std::make_shared<ZContentData>(*data);
    } else {
        // Another thread may have just released its handle: its reads must happen before the changes here.
        std::atomic_thread_fence(std::memory_order_acquire);
    }
    return *data;
}
