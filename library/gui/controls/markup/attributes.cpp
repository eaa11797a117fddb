#include "gui/controls/markup/attributes.h"

#include <cmath>

std::optional<double> ZReadFiniteNumber(const ZString& text) {
    const double number = text.ToDouble();
    const bool isNumber = number != 0 || text.FindChar('0') >= 0;
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}
