#include "gui/help/context_help.h"

#include "core/xml/xml_item.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/inputs/boxes/forced_cursor_pause.h"
#include "gui/richtext/stml.h"

namespace {

constexpr const char* TagSets = R"(<tagset name="name"><b><cred></tagset>)"
                                R"(<tagset name="shortcut"><p><cgreen></tagset>)"
                                R"(<tagset name="shortcutnop"><cgreen></tagset>)"
                                R"(<tagset name="control"><cgreen></tagset>)"
                                R"(<tagset name="value"><cgreen></tagset>)"
                                R"(<tagset name="reference"><cred><i></tagset>)"
                                R"(<tagset name="symbol"><cgreen></tagset>)"
                                R"(<tagset name="example"><i></tagset>)"
                                R"(<tagset name="range"><cgreen></tagset>)";

constexpr const char* KeyHint =
    "Move the mouse cursor over a control and press F1 to get detailed info about it. If the F1 key is "
    "captured by another application, try using Ctrl+F1, Shift+F1 or another combination.";

// A paragraph after an empty line; nothing for an empty text.
ZString MakeParagraph(const ZString& text) {
    return text.IsEmpty() ? text : "<justify><s/></justify>" + text;
}

ZString MakeHeading(const char* title) {
    return "<center fillalpha=24 singleline=1><l2>" + ZTranslate(title) + "</l2></center>";
}

// Answers the nearest control, from this one upwards, that does not use the help of its parent.
ZControl& CollectUsage(ZControl& control, ZXMLItem& usage) {
    control.DescribeUsage(usage);
    return control.useParentHelp && control.parent ? CollectUsage(*control.parent, usage) : control;
}

ZString DescribeMeaning(const ZXMLItem& usage, const ZString& contained) {
    const ZString own = MakeParagraph(usage.GetAttribute("info"));
    if (contained.IsEmpty()) return own;
    return own + contained + "<p/><p><i><cgreen>" + ZTranslate(KeyHint) + "</cgreen></i></p>";
}

ZString DescribeHandling(const ZXMLItem& usage) {
    if (!usage.FindAttribute("control") && !usage.FindSubItem("controlitem")) return {};
    // The empty paragraph ends the alignment of the heading.
    ZString text = MakeHeading("General control usage") + "<tr><td><justify></justify>";
    text += usage.GetAttribute("control");
    for (ZXmlChildIterator lines(usage, "controlitem"); const ZXMLItem* line = lines.Next();)
        text += "<li>" + line->GetText() + "</li>";
    return text + "</td></tr>";
}

// A control without help shows that of its parent; a label, that of the control to which it belongs.
ZString FindHelpPage(ZControl& control) {
    const ZString page = ZGetHelpPage(control);
    if (!page.IsEmpty() || !control.parent) return page;
    for (ZControl* const other : control.parent->children)
        if (other->linkedLabel == &control) return FindHelpPage(*other);
    return FindHelpPage(*control.parent);
}

}  // namespace

ZString ZGetInfoText(ZControl& control) {
    if (!control.helpCollection) return {};
    ZString text;
    for (const auto& button : control.captionButtonList)
        if (button->shown) text += MakeParagraph(button->GetHelp());
    for (ZControl* const child : control.children) {
        if (!child->visible || !child->includeInHelp) continue;
        if (child->collectChildHelp) {
            text += ZGetInfoText(*child);
        } else {
            ZXMLItem usage;
            child->DescribeUsage(usage);
            text += MakeParagraph(usage.GetAttribute("info"));
        }
    }
    return text;
}

ZString ZGetHelpPage(ZControl& control) {
    ZXMLItem usage;
    const ZString contained = ZGetInfoText(CollectUsage(control, usage));
    const ZString meaning = DescribeMeaning(usage, contained);
    const ZString handling = DescribeHandling(usage);
    if (meaning.IsEmpty() || handling.IsEmpty()) return meaning + handling;
    return MakeHeading("Control meaning") + meaning + "<p/>" + handling;
}

void ZShowContextHelp(int mode, ZControl& control) {
    if (const ZString page = mode == 0 ? FindHelpPage(control) : ZGetHelpPage(control); !page.IsEmpty())
        ZShowHelpWindow(ZStmlContent(TagSets + page), *control.window);
    else if (mode != 0)
        ZShowHelpWindow(ZTranslate("Sorry, no help is defined for this control."), *control.window);
}

void ZShowHelpWindow(const ZContent& content, ZControl& owner, const ZString& title) {
    const ZForcedCursorPause pause;
    ZViewerWindow window(&owner, "help", content, title);
    window.autoSaveState = false;
    window.minimalClientWidth = window.minimalClientHeight = 400;
    window.ShowModal();
}
