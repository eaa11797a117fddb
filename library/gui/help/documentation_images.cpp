#include "gui/help/documentation_images.h"

#include "core/files/files.h"
#include "gui/controls/content/content_drawing.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/help/help_html.h"
#include "gui/style/captions/caption_panel.h"
#include "gui/style/rendering/drawer_using_style.h"
#include "gui/window/windows.h"

namespace {

constexpr int IdLength = 56;
// A file name may have 255 bytes; the rest is for the number and the extension.
constexpr size_t MaxNameBytes = 240;

// Makes an id fit for a file name, because it can be a name that a user chose.
ZString MakeFileTitle(ZString name) {
    name.ReplaceChar('/', "");
    std::string bytes = name.ToStdString();
    size_t length = std::min(bytes.size(), MaxNameBytes);
    while ((bytes[length] & 0xC0) == 0x80) --length;
    return ZString::FromUTF8(bytes.substr(0, length));
}

}  // namespace

ZDocumentationImages::ZDocumentationImages(ZControl& window, const ZString& pageFolder) : root(pageFolder) {
    if (window.hasSystemWindow) ZWindows::Get()->GetSystem().CopyWindowImage(window, photograph);
}

ZString ZDocumentationImages::Save(const ZControl& control, const char* folder) {
    return Write(Cut(control), GetIdPath(control, IdLength), folder);
}

ZString ZDocumentationImages::Save(const ZControl& captioned, int captionButtonIndex, const char* folder) {
    ZCaptionButton& button = *captioned.captionButtonList[captionButtonIndex];
    // The control that shows the button knows its colours.
    const ZControl* const shownBy = ZCaptionPanel::FindButton(button);
    const ZControl& face = shownBy ? *shownBy : captioned;
    ZBitmap image;
    ZDrawerUsingStyle drawer(face, image);
    const auto [width, height] = ZComputeContentSize(button.content, drawer);
    image.SetSize(std::max(width, 1), std::max(height, 1));
    // The corner of a button shows the colour of the caption behind it.
    image.Fill(Cut(face).Row(0)[0]);
    image.SetAlpha(255);
    ZDrawContent(button.content, drawer, image.GetArea());
    return Write(image, GetIdPath(captioned, IdLength) + "_" + button.id, folder);
}

ZBitmap ZDocumentationImages::Cut(const ZControl& control) const {
    ZBitmap image(std::max(control.GetWidth(), 1), std::max(control.GetHeight(), 1));
    image.BitBlt<ZColorOp::Copy>(image.GetArea(), photograph, control.originX, control.originY, 255);
    return image;
}

ZString ZDocumentationImages::Write(const ZBitmap& image, const ZString& name, const char* folder) {
    const ZString prefix = ZString(folder) + "/";
    if (photograph.IsEmpty()) return prefix;

    const ZString title = MakeFileTitle(name);
    ZString file = title + ".png";
    for (int number = 0; !writtenPaths.insert((prefix + file).ToStdString()).second; ++number)
        file = title + ZString::FromInteger(number) + ".png";
    ZCreatePath(root + folder);
    image.SavePNGFile(root + prefix + file);
    return prefix + ZEncodeFileLink(file);
}
