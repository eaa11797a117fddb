// Checks in the pixels of real controls, in each product's colours, that texts are legible and states differ.

#include <cmath>
#include <fstream>
#include <regex>
#include <set>

#include "gui/controls/layouts/layouts.h"
#include "gui/controls/values/progress_bar.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/tab_set.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/rotator.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "gui/lists/list_box/list_box.h"
#include "gui/lists/menu/menu.h"
#include "gui/raster/font.h"
#include "gui/richtext/stml.h"
#include "gui/style/textured_style.h"
#include "skin/packs.h"
#include "tests/support/gui_fixture.h"
#include "values/unit_values.h"

namespace {

struct Product {
    std::string name;
    ZMainColors colors;
};

void PrintTo(const Product& product, std::ostream* stream) {
    *stream << product.name;
}

// One for each set of colours.
std::vector<Product> ReadProducts() {
    const std::regex row(R"(z_add_product\((\w+) .*"((\w{8}) (\w{8}) (\w{8}) (\w{8}))\")");
    std::ifstream table(SOURCE_FOLDER "/plugins/products.cmake");
    std::set<std::string> sets;
    std::vector<Product> products;
    std::smatch match;
    for (std::string line; std::getline(table, line);) {
        if (!std::regex_search(line, match, row) || !sets.insert(match[2]).second) continue;
        Product& product = products.emplace_back(match[1]);
        for (int i = 0; i < 4; ++i) product.colors[i] = ZColor::ParseHex(ZString::FromUTF8(match.str(3 + i)));
    }
    return products;
}

double GetLuminance(ZColor color) {
    const auto linear = [](int channel) {
        const double level = channel / 255.0;
        return level <= 0.04045 ? level / 12.92 : std::pow((level + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.red) + 0.7152 * linear(color.green) + 0.0722 * linear(color.blue);
}

// From 1 for equal brightness to 21 for black and white.
double GetContrast(ZColor a, ZColor b) {
    const double ratio = (GetLuminance(a) + 0.05) / (GetLuminance(b) + 0.05);
    return std::max(ratio, 1 / ratio);
}

// Between the pixels in which two pictures differ, the least first.
std::vector<double> GetContrasts(const ZBitmap& a, const ZBitmap& b) {
    std::vector<double> contrasts;
    const ZColor* other = b.Row(0);
    for (const ZColor pixel : a.Colors()) {
        if (pixel != *other) contrasts.push_back(GetContrast(pixel, *other));
        ++other;
    }
    std::ranges::sort(contrasts);
    return contrasts;
}

// Makes every glyph a box of one coverage: with 255 a text shows its full colour, with 0 its bare ground.
void CoverGlyphs(ZStyle& style, uint8_t coverage) {
    for (int font = 0; font < ZEnum<ZStdFont>::Count; ++font) {
        for (char16_t character = '!'; character <= '~'; ++character) {
            auto& mask = const_cast<ZAlphaMask&>(style.GetFont(ZStdFont{font})->GetGlyph(character).coverage);
            std::fill_n(mask.Row(0), mask.Width() * mask.Height(), coverage);
            mask.BuildSpans();
        }
    }
}

void ExpectLegible(ZControl& window, const std::string& scene) {
    CoverGlyphs(window.GetStyle(), 255);
    const ZBitmap ink = Photograph(window);
    CoverGlyphs(window.GetStyle(), 0);
    const std::vector<double> contrasts = GetContrasts(ink, Photograph(window));
    ASSERT_FALSE(contrasts.empty()) << scene;
    EXPECT_GE(contrasts.front(), 4.5) << scene;
}

std::unique_ptr<ZValuePercents> MakeValue() {
    return std::make_unique<ZValuePercents>(0.5, 0, 1);
}

// A window with a control of every kind that shows text, on a panel as most of them are.
struct Sheet : ZWindow {
    Sheet() : ZWindow(nullptr, "sheet", "Window") {
        autoSaveState = false;
        AddCaptionButton(std::make_unique<ZCaptionButton>("on", "On", true));
        AddCaptionButton(std::make_unique<ZCaptionButton>("off", "Off", false));
        panel.SetCaption("Panel", ZCaptionType::Small);
        AddRow<ZStatic>("label", "Label");
        AddRow<ZButton>("button", "Button").switchable = true;
        ZButton& flat = AddRow<ZButton>("flat", "Flat button");
        flat.switchable = true;
        flat.SetButtonBackground(false);
        AddRow<ZCheckBox>("box", "Check box");
        AddRow<ZTracker>("slider", MakeValue());
        AddRow<ZRotator>("knob", MakeValue());
        AddRow<ZSwitcher>("switcher", MakeValue());
        AddRow<ZProgressBar>("progress").SetPosition(50);
        AddRow<ZEdit>("edit", "Edit");
        AddRow<ZSelector>("selector").AddItems({"A", "B", "C"});
        ZTabSet& tabs = AddRow<ZTabSet>("tabs", true);
        ZStringListBox& list = AddRow<ZStringListBox>("list");
        for (const char* name : {"One", "Two", "Three"}) {
            tabs.AddTab(name);
            list.NewItem(name);
        }
        AddRow<ZStatic>("help", ZStmlContent("<center fillalpha=24><l2>Heading</l2></center>"
                                             "Text <cred>name <cgreen>value <cblue>link"))
            .SetControlType(ZControlType::Control);
        ShowWindow();
    }

    template <typename Control, typename... Arguments>
    Control& AddRow(Arguments&&... arguments) {
        Control& control = panel.AddLayout<ZLayoutTop>().Add<Control>(std::forward<Arguments>(arguments)...);
        rows.push_back(&control);
        return control;
    }

    ZPanel& panel = AddLayout<ZLayoutVertical>().Add<ZPanel>("panel");
    std::vector<ZControl*> rows;
};

class SkinTest : public ControlTest, public testing::WithParamInterface<Product> {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        UseColors(GetParam().colors);
    }
    void UseColors(const ZMainColors& colors) {
        context->defaultStyle = ZCreateTexturedStyle(zstyle(), colors);
    }
};

INSTANTIATE_TEST_SUITE_P(, SkinTest, testing::ValuesIn(ReadProducts()), testing::PrintToStringParamName());

TEST_P(SkinTest, TextsOfControlsAreLegibleInEveryState) {
    Sheet sheet;
    KeepPicture(sheet, "skin_" + GetParam().name);
    for (ZControl* control : sheet.rows) {
        const std::string name = control->GetId().ToStdString();
        hand.Move(*control);
        ExpectLegible(sheet, "hot " + name);
        // A click would open its menu.
        if (name == "switcher") continue;
        hand.Press(*control);
        ExpectLegible(sheet, "pressed " + name);
        hand.Release(*control);
    }
}

TEST_P(SkinTest, MenusAreLegible) {
    Sheet sheet;
    ZMenu menu;
    menu.NewItem("Copy", ZStdIcon::ClipboardCopy, 0);
    menu.NewItem("Paste", ZStdIcon::ClipboardPaste, 1);
    menu.Show(&sheet);
    hand.Key(menu, ZKey::Down);
    KeepPicture(menu, "skin_menu_" + GetParam().name);
    ExpectLegible(menu, "menu");
}

TEST_P(SkinTest, StatesDifferInBrightness) {
    Sheet sheet;
    const auto expectSeen = [&](const ZString& what, auto change) {
        const ZBitmap before = Photograph(sheet);
        change();
        const std::vector<double> contrasts = GetContrasts(before, Photograph(sheet));
        EXPECT_GE(std::ranges::count_if(contrasts, [](double contrast) { return contrast >= 1.5; }), 10)
            << what.ToStdString();
    };
    for (const char* id : {"button", "flat"})
        expectSeen(id, [&] { GetControl<ZButton>(sheet, id).SetSwitched(true); });
    expectSeen("box", [&] { GetControl<ZCheckBox>(sheet).SetCheck(true); });
    for (ZControl* control : sheet.rows)
        expectSeen("disabled " + control->GetId(), [&] { control->SetEnabled(false); });
}

TEST_P(SkinTest, EachMainColourShows) {
    const auto photograph = [&](const ZMainColors& colors) {
        UseColors(colors);
        Sheet sheet;
        hand.Click(GetControl(sheet, "list"));
        return Photograph(sheet);
    };
    const ZBitmap usual = photograph(GetParam().colors);
    for (int i = 0; i < 4; ++i) {
        ZMainColors colors = GetParam().colors;
        colors[i] = colors[i].green > colors[i].red ? ZColor(255, 0, 255) : ZColor(0, 255, 0);
        const ZBitmap changed = photograph(colors);
        int seen = 0;
        for (size_t pixel = 0; pixel < usual.Colors().size(); ++pixel) {
            const ZColor a = usual.Colors()[pixel], b = changed.Colors()[pixel];
            seen += std::abs(a.red - b.red) + std::abs(a.green - b.green) + std::abs(a.blue - b.blue) >= 8;
        }
        EXPECT_GE(seen, 30) << "colour " << i;
    }
}

}  // namespace
