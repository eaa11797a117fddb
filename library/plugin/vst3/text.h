#pragma once

#include "core/text/string.h"
#include "plugin/vst3/interface.h"

namespace Vst3 {

// Copies a text into a field of the format's records. The text is cut to fit, and ends with a zero.

inline void ZCopyText(const ZString& text, Text& target) {
    const int length = std::min(text.Length(), static_cast<int>(std::size(target)) - 1);
    for (int i = 0; i < length; ++i) target[i] = text[i];
    target[length] = 0;
}

template <size_t Size>
void ZCopyText(std::string_view text, char (&target)[Size]) {
    *std::copy_n(text.data(), std::min(text.size(), Size - 1), target) = 0;
}

}  // namespace Vst3
