#include "editor/targets/parameter_position.h"

#include "values/format.h"

ZString ZParameterPosition::FormatNumber(double position) const {
    return parameter ? plugin.GetParameterValueNameFrom01(*parameter, position) : ZFormatPercents(position);
}

bool ZParameterPosition::ReadNumber(const ZString& text, double& position) const {
    if (!parameter) return ZReadPercents(text, position);
    position = plugin.ParseParameterValueName(*parameter, text);
    return true;
}
