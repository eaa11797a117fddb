#include "gui/help/help_html.h"

#include "core/network/http.h"
#include "core/text/encoding.h"

namespace {

constexpr const char* SpanTags[] = {"name",      "shortcut", "shortcutnop", "control", "value", "range",
                                    "reference", "symbol",   "example",     "cred",    "cblue", "cgreen"};

constexpr std::pair<const char*, const char*> OtherTags[] = {
    {"<p>", "<br />"}, {"</p>", ""},       {"<l1>", "<h2>"}, {"</l1>", "</h2>"},
    {"<l2>", "<h1>"},  {"</l2>", "</h1>"}, {"<l3>", "<h1>"}, {"</l3>", "</h1>"},
};

}  // namespace

void ZHelpTextToHtml(ZString& text) {
    for (const ZString tag : SpanTags) {
        text.ReplaceNoCase("<" + tag + ">", "<span class=\"" + tag + "\">");
        text.ReplaceNoCase("</" + tag + ">", "</span>");
    }
    for (const auto& [tag, replacement] : OtherTags) text.ReplaceNoCase(tag, replacement);
}

ZString ZToAsciiHtml(const ZString& html) {
    ZString ascii;
    for (int i = 0; i < html.Length(); ++i) {
        int code = html[i];
        if (ZEncoding::SplitsCharacter(html, i + 1))
            code = 0x10000 + ((code & 0x3FF) << 10) + (html[++i] & 0x3FF);
        if (code < 0x80)
            ascii.AppendChar(html[i]);
        else
            ascii += "&#" + ZString::FromInteger(code) + ";";
    }
    return ascii;
}

ZString ZEncodeFileLink(const ZString& fileName) {
    ZString link = ZEncodeFormValue(fileName);
    for (const char* const harmless : {"_", ".", "-"})
        link.ReplaceNoCase(ZEncodeFormValue(harmless), harmless);
    return link;
}
