#include "gui/graphs/spectrum/spectrum_toolbar.h"

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/panel.h"
#include "gui/graphs/spectrum/analyzer_settings_window.h"

ZSpectrumToolbar::ZSpectrumToolbar(ZSpectrumDisplay& owner)
    : display(owner), row(display.AddLayout<ZLayoutTop>()) {
    row.MoveToFront();
}

ZButton& ZSpectrumToolbar::AddButton(const ZString& id, const ZContent& face, const char* help) {
    auto& button = row.Add<ZButton>(id, face);
    button.SetButtonBackground(false);
    button.SetFont(ZStdFont::Bold);
    button.layoutRatioX = 0;
    button.SetHelp(ZTranslate(help));
    return button;
}

template <typename Field>
ZButton& ZSpectrumToolbar::AddSwitch(const ZString& id, const ZContent& face, Field field,
                                     ZSpectrumDisplay::Reach reach, const char* help) {
    ZButton& button = AddButton(id, face, help);
    button.switchable = true;
    button.SetSwitchedSource(&(display.settings.*field));
    button.notifyEvent.AddHandler(&display, [&shown = display, field, reach] { shown.Apply(field, reach); });
    return button;
}

template <typename Action>
void ZSpectrumToolbar::AddAction(const ZString& id, const ZContent& face, Action action, const char* help) {
    AddButton(id, face, help).clickEvent.AddHandler(&display, [&shown = display, action] { action(shown); });
}

void ZSpectrumToolbar::AddAnalyzerButtons(Options options) {
    using Settings = ZSpectrumDisplay::Settings;
    using enum ZSpectrumDisplay::Reach;
    const auto showSettings = [full = options.fullSettings](ZSpectrumDisplay& shown) {
        ZAnalyzerSettingsWindow(shown, full).ShowModal(&shown);
    };
    const auto reset = [](ZSpectrumDisplay& shown) { shown.analyzer.ResetAll(); };
    const auto copy = [](ZSpectrumDisplay& shown) { shown.CopySpectrum(); };
    const auto paste = [](ZSpectrumDisplay& shown) { shown.PasteComparison(); };

    AddSwitch("Analyzer", ZTranslate("Analyzer"), &Settings::enabled, Channels,
              "<name>Analyzer button</name> enables or disables the analyzer.");
    AddSwitch("Sonogram", ZTranslate("Sonogram"), &Settings::sonogramEnabled, Channels,
              "<name>Sonogram button</name> enables or disables the sonogram.");
    AddAction("Settings", ZTranslate("Settings"), showSettings,
              "<name>Settings button</name> shows settings of the analyzer and sonogram.");
    row.Add<ZContainer>("Gap");
    if (options.sideChain)
        AddSwitch("SideChain", ZTranslate("Side-chain"), &Settings::useSideChain, Display,
                  "<name>Side-chain button</name> makes the analyzer & sonogram work with the side-chain "
                  "signal instead of the normal input.")
            .SetFont(ZStdFont::Small);
    if (options.pre)
        AddSwitch("Pre", ZTranslate("Pre"), &Settings::pre, Display,
                  "<name>Pre button</name> makes the analyzer & sonogram work with the input signal instead "
                  "of the output.")
            .SetFont(ZStdFont::Small);
    AddSwitch("Pause", ZStdIcon::Pause, &Settings::freeze, Display,
              "<name><img icon=pause> button</name> stops the analyzer temporarily.");
    AddSwitch("Normalize", ZStdIcon::Up, &Settings::normalize, Display,
              "<name><img icon=up> button</name> controls the normalization, which makes the loudest "
              "frequency reach 0dB.");
    AddAction("Reset", ZStdIcon::Cancel, reset,
              "<name><img icon=Cancel> button</name> resets analyzer state. This is particularly useful when "
              "analyzing infinite average and maximum.");
    AddAction("Copy", ZStdIcon::ClipboardCopy, copy,
              "<name><img icon=ClipboardCopy> button</name> copies current analysis to clipboard. Then you "
              "can use the paste button to show the analysis in any of the analyzer instances.");
    AddAction("Paste", ZStdIcon::ClipboardPaste, paste,
              "<name><img icon=ClipboardPaste> button</name> pastes analysis from the system clipboard and "
              "displays it in the graph.");
}
