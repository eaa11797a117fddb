#include "editor/targets/parameter_position.h"

#include "values/format.h"

ZString ZParameterPosition::FormatNumber(double position) const {
    return parameter ? plugin.GetParameterValueNameFrom01(*parameter, position) : ZFormatPercents(position);
}

std::optional<double> ZParameterPosition::ReadNumber(const ZString& text) const {
    return parameter ? plugin.ParseParameterValueName(*parameter, text) : ZReadPercents(text);
}
