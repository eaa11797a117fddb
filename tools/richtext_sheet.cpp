// Draws every tag of rich text in the built-in skin, narrow and wide, with the markup that the products use:
//
//     richtext_sheet PICTURE.png [SIZE-IN-PERCENT]

#include <cstdio>

#include "gui/controls/window.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "gui/richtext/stml.h"
#include "gui/style/textured_style.h"
#include "gui/window/gui_context.h"
#include "skin/packs.h"

namespace {

constexpr const char* Tags =
    "<tagset name=name><b><cred></tagset>"
    "<center invert=1 singleline=1><l2>Text</l2></center>"
    "<left>Normal <b>bold</b> <i>italic</i> <s>small</s> <l1>one</l1> <l2>two</l2> <l3>three</l3> <l4>four "
    "<normal>normal</normal></l4></left>"
    "<p><cred>red <cd>text</cd></cred> <cgreen>green</cgreen> <cblue>blue</cblue> <ci>inverted</ci> "
    "<name>a tag set</name> &lt;&amp;&gt;</p>"
    "<p fill=80868F><clight>light</clight> <cdark>dark</cdark></p>"
    "<justify>A justified paragraph spreads its letters and blanks over every line but the last one, and one "
    "that ends&#10;with a line feed.</justify><right fillalpha=20>Right, on a faint fill</right>"
    "<center>Pictures <img icon=save> <img number=1> <img id=eye> in the <img bitmap=notice> text</center>"
    "<hline><hline size=3 color=green alpha=255 width=50% align=center vspace=1>"
    "<rectangle width=60 height=12 color=7FB8FF bordercolor=FFFFFF align=right>"
    "<indicator width=100% height=14 value=0.3 middle=0.5 color=8ADBA4 bordercolor=80868F>"
    "<left singleline=1>Lists and tables</left>"
    "<li size=1>Large</li><li>Usual, with a text that wraps in the narrow column<li size=3>Nested</li></li>"
    "<tr border=1 borderalpha=60 padding=2 cellspaces=2><td autosize=1 invert=1>Auto"
    "<td width=30 valign=center fillalpha=30>30<td width=25% valign=bottom border=1>25%"
    "<td><tr><td fill=405070>a<td fill=704050>b</tr>The rest</tr>";

struct Sample {
    const char* markup;
    int objectsHeight = 0;  // of rectangles and indicators, which measuring leaves out
};

constexpr Sample Samples[] = {
    {Tags, 26},
    // A row of a menu, and a button with a description.
    {"<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX fillalpha=50 padding=3>"
     "<img icon=load align=center valign=center></td><td valign=center>Load preset</td></tr>"},
    {"<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>"
     "<img icon=www align=center valign=center></td>"
     "<td valign=center autosize=1><p><b>Title</b><p>What the button does.</td></tr>"},
    // The displays of the auto-pitch and the tuner.
    {"<tr><td width=40 valign=center><center><l3>F#</l3></center></td><td>"
     "<indicator width=100% height=24 value=-35 min=-100 max=100 color=550000EE /><tr height=6></tr>"
     "<indicator width=100% height=24 value=8 min=-100 max=100 color=005500EE />",
     32},
    {"<center><l4>A4</l4><indicator width=100% height=32 value=12 min=-100 max=100 color=550000EE /><p><tr>"
     "<td width=50%><l1> +12 cents</l1></td><td width=50%><l1>443.1 Hz</l1></td></tr><p>... G4 A4",
     32}};

class Sheet : public ZWindow {
public:
    Sheet() : ZWindow(nullptr, "sheet", "Rich text") {
        dot.FillCircle<ZColorOp::Copy>({5, 5}, 4, ZColor(245, 198, 90));
        minimalClientWidth = 750;
        minimalClientHeight = 720;
        ShowWindow();
    }

    void Draw(ZDrawer& drawer) override {
        const int gap = ScaleX(16), split = ScaleX(240);
        DrawColumn(drawer, gap, split);
        DrawColumn(drawer, split + gap, GetWidth() - gap);
    }

private:
    void DrawColumn(ZDrawer& drawer, int left, int right) {
        int top = GetClientRect().top;
        const auto show = [&](const Sample& sample) {
            ZSTML document;
            document.AddImage(1, &dot);
            document.AddImage(ZSTML::GetImageKey("eye"), ZStdIcon::Eye);
            document.SetText(sample.markup);
            const int height =
                document.ComputeHeightForWidth(drawer, right - left + 1) + ScaleY(sample.objectsHeight);
            document.Paint(drawer, {left, top, right, top + height - 1});
            top += height + ScaleY(10);
        };
        for (const Sample& sample : Samples) show(sample);
    }

    ZBitmap dot{11, 11};
};

void WriteSheet(const ZString& fileName, double size) {
    ZGUIContext context;
    auto style = std::make_shared<ZTexturedStyle>(zstyle());
    ZXMLItem settings;
    settings.SetDoubleAttribute("ResizeX", size);
    settings.SetDoubleAttribute("ResizeY", size);
    style->LoadBuiltIn(settings);
    style->LoadDefinition();
    context.defaultStyle = style;

    Sheet sheet;
    ZBitmap picture(sheet.GetWidth(), sheet.GetHeight());
    ZDrawerToZBitmap drawer(picture);
    sheet.MarkAllDirty();
    sheet.PreparePaint();
    sheet.PaintTree(drawer);
    picture.SetAlpha(255);
    picture.SavePNGFile(fileName);
}

}  // namespace

int main(int count, char** arguments) {
    const double percent = count == 3 ? ZString::FromUTF8(arguments[2]).ToDouble() : 100;
    if (count < 2 || count > 3 || percent < 80 || percent > 200) {
        std::fprintf(stderr, "usage: richtext_sheet PICTURE.png [80...200]\n");
        return 2;
    }
    try {
        WriteSheet(ZString::FromUTF8(arguments[1]), percent / 100);
    } catch (const ZException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
}
