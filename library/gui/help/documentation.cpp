#include "gui/help/documentation.h"

#include <map>

#include "core/files/files.h"
#include "core/streams/file_stream.h"
#include "core/xml/escape.h"
#include "core/xml/xml_item.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/dialogs/files/file_dialog.h"
#include "gui/help/documentation_images.h"
#include "gui/help/help_html.h"
#include "gui/inputs/boxes/failure.h"

namespace {

constexpr const char* ImageFolder = "images";
constexpr const char* TypeImageFolder = "images/controls";
constexpr int SmallestPicture = 8;

constexpr const char* HeadBeforeTitle = R"(<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.01 Transitional//EN">
<?xml version="1.0" encoding="iso-8859-1"?><html xmlns="http://www.w3.org/1999/xhtml">
<head>
<title>)";
constexpr const char* HeadAfterTitle = R"(</title>
<link rel="stylesheet" href="styles.css" type="text/css" />
</head>
<body>
)";
constexpr const char* AppendixIntroduction =
    "<p>Here we will discuss the general properties of all application controls. The most important rule is "
    "that you can always use any question mark button, or the F1 key with the mouse cursor over a control, "
    "to get detailed information about what it does and how to use it. If the F1 key does not work, it is "
    "possible that some other application is using it, so please try holding Ctrl, Alt, Shift or any "
    "combination.</p>";

ZString MakePicture(const ZString& link) {
    return "<img src=\"" + link + "\" align=\"center\" />";
}

// What the help text marks as the name of its control.
ZString FindName(const ZString& help) {
    const ZString opening = "<name>";
    const int start = help.FindNoCase(opening);
    const int end = help.FindNoCase("</name>");
    if (start < 0 || end < start) return {};
    return help.SubString(start + opening.Length(), end - start - opening.Length());
}

ZString ReplaceIcons(const ZString& text, const std::function<ZString()>& getReplacement) {
    const int start = text.FindNoCase("<img icon");
    const int end = start < 0 ? -1 : text.FindChar('>', start);
    if (end < 0) return text;
    const ZString replaced = text.SubString(0, start) + getReplacement();
    return replaced + ReplaceIcons(text.SubString(end + 1), getReplacement);
}

// In a heading, an icon is replaced by a picture of the control itself.
ZString Illustrate(const ZString& name, const std::function<ZString()>& saveImage) {
    return ReplaceIcons(name, [&] { return "<img src=\"" + saveImage() + "\" />"; });
}

ZString MakeHeading(const char* tag, const ZString& name) {
    return "<" + ZString(tag) + ">" + name + "</" + tag + ">";
}

ZString MakeManualParagraph(ZString help) {
    if (help.IsEmpty()) return help;
    ZHelpTextToHtml(help);
    return "\n<p>\n" + ReplaceIcons(help, [] { return "the"; }) + "\n</p>";
}

bool IsContainer(const ZControl& control) {
    using enum ZControlType;
    return control.controlType == Window || control.controlType == Panel || control.controlType == Control;
}

struct AppendixOrder {
    bool operator()(const ZString& a, const ZString& b) const {
        const uint32_t groupA = a.HashNoCase() & 31, groupB = b.HashNoCase() & 31;
        return groupA != groupB ? groupA < groupB : a.CompareNoCase(b) < 0;
    }
};

class PageWriter {
public:
    PageWriter(ZControl& documented, const ZString& path)
        : root(documented),
          folder(path.SubString(0, path.FindLastChar('/') + 1)),
          page(path),
          images(*root.window, folder) {}

    void WritePage(const ZString& title) {
        Write(HeadBeforeTitle + ZEscapeMarkup(title) + HeadAfterTitle);
        Splice("INTRO");
        WriteControl(root);
        for (const char* const topic : {"LFO", "MULTIPARAM", "MIDI"}) Splice(topic);
        for (int number = 1; number <= 9; ++number) Splice(ZString::FromInteger(number));
        if (HasAppendix()) WriteAppendix();
        Splice("OUTRO");
        Write("</body>\n");
        page.Finish();
    }

private:
    bool HasAppendix() const { return !root.window->owner; }
    void Write(const ZString& html) { page.WriteText(ZToAsciiHtml(html)); }

    void Splice(const ZString& topic) {
        const ZString path = folder + "GENDOC" + topic + ".txt";
        if (ZFileExists(path)) ZStdFileStream(path, ZFileMode::Read).CopyTo(page);
    }

    void WriteControl(ZControl& control) {
        if (!control.helpCollection) return;
        ZXMLItem usage;
        control.DescribeUsage(usage);
        WriteSection(control, usage.GetAttribute("info"));
        for (int i = 0; i < control.captionButtonList.Count(); ++i) WriteCaptionButton(control, i);
        if (HasAppendix()) NoteType(control, usage);
        for (ZControl* const child : control.children)
            if (child->visible && !child->independent) WriteControl(*child);
    }

    void WriteSection(const ZControl& control, const ZString& help) {
        if (help.IsEmpty() && !IsContainer(control)) return;
        const auto saveImage = [&] { return images.Save(control, ImageFolder); };
        ZString name = Illustrate(FindName(help), saveImage);
        if (name.IsEmpty() && control.IsWindow()) name = ZEscapeMarkup(control.GetId());

        const bool isLarge = std::max(control.GetWidth(), control.GetHeight()) >= SmallestPicture;
        Write("\n\n");
        if (isLarge && (IsContainer(control) || control.collectChildHelp))
            Write(MakeHeading(control.IsWindow() ? "h1" : "h2", name) + "\n" + MakePicture(saveImage()) +
                  "\n");
        else
            Write(MakeHeading("h3", name));
        Write(MakeManualParagraph(help));
    }

    void WriteCaptionButton(const ZControl& captioned, int index) {
        const ZString& help = captioned.captionButtonList[index]->GetHelp();
        const ZString name =
            Illustrate(FindName(help), [&] { return images.Save(captioned, index, ImageFolder); });
        if (!name.IsEmpty()) Write("\n" + MakeHeading("h3", name) + "\n" + MakeManualParagraph(help));
    }

    // The first control of each type represents the type in the appendix.
    void NoteType(const ZControl& control, const ZXMLItem& usage) {
        const ZString type = usage.GetAttribute("controlname");
        if (type.IsEmpty() || appendix.contains(type)) return;
        ZString& section = appendix[type];
        section =
            MakeHeading("h2", type) + "\n\n" + MakePicture(images.Save(control, TypeImageFolder)) + "\n\n";
        section += "<div class=\"controltypeinfo\">" + usage.GetAttribute("control") + "</div>\n\n<ul>";
        for (ZXmlChildIterator lines(usage, "controlitem"); const ZXMLItem* line = lines.Next();)
            section += "<li>" + line->GetText() + "</li>\n";
        section += "</ul>";
        ZHelpTextToHtml(section);
    }

    void WriteAppendix() {
        Write("\n\n\n\n<br /><h1>Control specification</h1><br />\n\n");
        Write(ZTranslate(AppendixIntroduction) + "\n");
        for (const auto& [type, section] : appendix) Write(section + "\n\n\n");
    }

    ZControl& root;
    const ZString folder;
    ZReplacementStream page;
    ZDocumentationImages images;
    std::map<ZString, ZString, AppendixOrder> appendix;
};

}  // namespace

void ZGenerateDocumentation(ZControl& control, const ZString& path, const ZString& title) {
    PageWriter(control, path).WritePage(title);
}

void ZAskToGenerateDocumentation(ZControl& control, const ZString& title) {
    const ZControlPointer alive(&control);
    const auto path =
        ZAskForFileToSave(&control, "generatedocumentation", ZTranslate("Generate documentation"),
                          {{ZTranslate("HTM files"), {"htm"}}});
    if (path && alive) ZRunAndTellFailure(control, [&] { ZGenerateDocumentation(control, *path, title); });
}
