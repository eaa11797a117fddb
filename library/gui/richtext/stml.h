#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "core/content/content.h"
#include "core/content/rect.h"
#include "core/xml/escape.h"

class ZBitmap;
class ZDrawer;
class ZSTMLContainer;

// A document of rich text. Its markup (stml_parser.h lists the tags) is read once; then the document can be
// measured and drawn for any width, in the fonts, colours and icons that the drawer answers. Both belong to
// the GUI thread and, once the glyphs are loaded, allocate nothing. Controls show a document in a content:
//
//     ZContent title = ZStmlContent("<b>" + ZEscapeMarkup(name) + "<p><s>" + description);
class ZSTML : public ZContentPart {
public:
    // A bitmap is referred to, not owned: it outlives the document and its copies.
    using Image = std::variant<const ZBitmap*, ZStdIcon, ZStdBitmap>;

    ZSTML();
    ZSTML(const ZSTML& other);
    ZSTML& operator=(const ZSTML&) = delete;
    ~ZSTML() override;
    std::unique_ptr<ZContentPart> Clone() const override;

    // Adds to what the document holds. Broken markup throws; what came before the fault stays.
    void SetText(const ZString& markup);

    // For <img number=KEY>. Of several images with one key, the first is used.
    void AddImage(int key, Image image);
    // The key of <img id=NAME>: the first four characters.
    static int GetImageKey(const ZString& name);
    // Null for a key that was not added.
    const ZBitmap* FindImage(int key, ZDrawer& drawer) const;

    // The font is the ZStdFont of text that names none; -1 is "normal". A transparent colour stands for the
    // style's text colour. A document that is too high is drawn beyond the rectangle's lower edge.
    void Paint(ZDrawer& drawer, const ZRect& rect, bool inverted = false, int font = -1,
               ZColor color = ZColor(0, 0, 0, 0)) const;
    int ComputeHeightForWidth(ZDrawer& drawer, int width, int* usedWidth = nullptr, int font = -1) const;
    // The narrowest width at which the document is not higher than `height`.
    int ComputeWidthForHeight(ZDrawer& drawer, int height, int font = -1) const;
    // With every word on a line of its own.
    int ComputeMinimalWidth(ZDrawer& drawer, int font = -1) const;
    // With every paragraph on one line.
    int ComputeMinimalHeight(ZDrawer& drawer, int font = -1) const;
    // Whether the height changes with the width.
    bool DependsOnWidth() const;

    bool singleLine = false;  // paragraphs that SetText reads don't wrap unless they ask for it

private:
    std::unique_ptr<ZSTMLContainer> items;
    std::vector<std::pair<int, Image>> images;
};

ZContent ZStmlContent(std::unique_ptr<ZSTML> document);
// A content that shows the markup. Of the ZTextLayoutBits only SingleLine counts.
ZContent ZStmlContent(const ZString& markup, uint8_t textOptions = 0);
// Makes the content show the markup, on single lines if its text options say so.
void ZSetStmlText(ZContentData& content, const ZString& markup);
// Null when the content shows no document.
const ZSTML* ZGetStml(const ZContentData& content);
