#pragma once

#include <string_view>

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"

// The element that a text describes: control.LoadFromXml(Markup(R"(<button text="OK"/>)")).
struct Markup : ZXMLItem {
    explicit Markup(std::string_view text) {
        ZMemoryStream stream(text.data(), static_cast<int>(text.size()));
        Load(stream);
    }
};
