#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "core/content/color.h"
#include "core/content/std_enums.h"
#include "core/object.h"
#include "core/text/string.h"

class ZAlphaMask;
class ZBitmap;
class ZContent;
class ZDrawer;
struct ZRect;

// A part of a content whose class only the GUI layers know: a rich-text document or a custom drawer. The
// content copies and deletes it through this interface.
class ZContentPart : public ZObject {
public:
    virtual std::unique_ptr<ZContentPart> Clone() const = 0;
};

// Copying the pointer copies the part.
class ZContentPartPointer : public std::unique_ptr<ZContentPart> {
    using Base = std::unique_ptr<ZContentPart>;

public:
    using Base::Base;
    ZContentPartPointer() = default;
    ZContentPartPointer(Base part) : Base(std::move(part)) {}
    ZContentPartPointer(const ZContentPartPointer& other) : Base(other ? other->Clone() : nullptr) {}
    ZContentPartPointer(ZContentPartPointer&&) = default;
    ZContentPartPointer& operator=(ZContentPartPointer other) {
        swap(other);
        return *this;
    }
};

// Bits of a text's layout in its rectangle; without them: left, top, wrapped.
namespace ZTextLayoutBits {
inline constexpr uint8_t Centre = 1;
inline constexpr uint8_t Right = 2;
inline constexpr uint8_t Justified = 3;
inline constexpr uint8_t Bottom = 4;
inline constexpr uint8_t VerticalCentre = 8;
inline constexpr uint8_t SingleLine = 0x10;
}  // namespace ZTextLayoutBits

// What a control, a value or a menu entry shows, and how it is laid out.
class ZContentData {
public:
    enum Kind : uint16_t { Text = 1, Image = 2, CustomDrawer = 4, RichText = 8, ExplicitBorders = 0x20 };
    enum class ImageKind { Bitmap, AlphaMask, StdIcon, StdBitmap, Callback };
    // Where the image stands beside the text.
    enum class Arrangement { ImageRight, ImageLeft, ImageBelow, ImageAbove };
    using TextCallback = ZString (*)(const ZContent& content);
    using ImageCallback = std::function<const ZBitmap*(const ZContent& content)>;
    using DrawFunction = std::function<void(const ZContent& content, ZDrawer& drawer, const ZRect& rect)>;

    // Everything but text colour, borders and alignment.
    void Reset();
    void SetText(const ZString& newText);
    // Not owned: the bitmap must outlive every copy of the content.
    void SetBitmap(const void* bitmap);
    // Not owned either. The mask is drawn in the colour of imageColorIndex.
    void SetAlphaMask(const ZAlphaMask* mask);
    void SetImageCallback(ImageCallback callback);
    void SetIcon(ZStdIcon icon);
    void SetStdBitmap(ZStdBitmap bitmap);
    void SetBorders(int x, int y);
    void SetRichText(std::unique_ptr<ZContentPart> document);
    void SetCustomDrawer(std::unique_ptr<ZContentPart> drawer);
    // The function draws in any rectangle that it gets, so the content asks for no space but its borders.
    void SetDrawFunction(DrawFunction function);

    uint16_t kind = 0;
    ZString text;
    TextCallback textCallback = nullptr;
    uint8_t textOptions = ZTextLayoutBits::VerticalCentre;
    uint8_t textAlpha = 255;
    int textColorIndex = 0;  // -1 = textColor
    ZColor textColor;
    int font = -1;  // a ZStdFont, -1 = the control's own
    uint8_t imageLayout = 0;
    uint8_t imageAlpha = 255;
    int imageColorIndex = 1;
    ImageKind imageKind = ImageKind::Bitmap;
    const void* image = nullptr;  // bitmap or mask
    int imageIndex = 0;           // standard icon or bitmap
    ImageCallback imageCallback;
    Arrangement arrangement = Arrangement::ImageLeft;
    int imageTextSpace = 0;
    int16_t borderX = 0;
    int16_t borderY = 0;
    uint8_t alignment = 5;  // a ZAlignment; LeftTop (5) gives the content the whole rectangle
    ZContentPartPointer richText;
    ZContentPartPointer customDrawer;
    DrawFunction customDrawFunction;
    std::shared_ptr<ZObject> ownedBitmap;  // shared by copies
};

// A copy-on-write handle to shared content.
class ZContent {
public:
    using Arrangement = ZContentData::Arrangement;

    ZContent();
    // No move operations: they would leave a handle without data.
    ZContent(const ZContent&) = default;
    ZContent& operator=(const ZContent&) = default;
    ZContent(const ZString& text, uint8_t textOptions = ZTextLayoutBits::VerticalCentre);
    ZContent(const char* text, uint8_t textOptions = ZTextLayoutBits::VerticalCentre)
        : ZContent(ZString(text), textOptions) {}
    ZContent(ZStdIcon icon, uint8_t imageLayout = 0);
    ZContent(ZStdBitmap bitmap, uint8_t imageLayout = 0);
    ZContent(const ZBitmap* bitmap, uint8_t imageLayout);
    ZContent(const ZString& text, ZStdIcon icon, Arrangement arrangement = Arrangement::ImageLeft);
    ZContent(const ZString& text, ZStdBitmap bitmap, Arrangement arrangement = Arrangement::ImageLeft);
    ZContent(const ZString& text, const ZBitmap* bitmap, Arrangement arrangement);

    ZString GetText() const;
    bool IsEmpty() const;
    const ZContentData& Data() const { return *data; }
    // The data for writing, copied first when other handles share it.
    ZContentData& Edit();

private:
    std::shared_ptr<ZContentData> data;
};
