#pragma once

#include "gui/controls/markup/xml_loader.h"
#include "tests/support/gui_fixture.h"
#include "tests/support/markup.h"

// Apostrophes stand for the double quotes.
inline std::unique_ptr<Markup> ParseMarkup(std::string markup) {
    std::ranges::replace(markup, '\'', '"');
    return std::make_unique<Markup>(markup);
}

inline void LoadMarkup(ZControl& control, const std::string& markup) {
    control.LoadFromXml(*ParseMarkup(markup));
}
