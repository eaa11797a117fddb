#include "plugin/audio/wet_dry.h"

#include "core/text/formatter.h"
#include "core/text/number.h"

const ZParameterText ZDisplayWetDry = {
    [](const ZPluginParameterInfo&, double mix) {
        return ZFormat("{0.02}% wet, {1.02}% dry", 100 * ZGetWetLevel(mix), 100 * ZGetDryLevel(mix));
    },
    [](const ZPluginParameterInfo&, const ZString& text) -> std::optional<double> {
        const std::optional<double> wet = ZReadTypedNumber(text);
        if (!wet) return std::nullopt;
        const int comma = text.FindNoCase(", ");
        const double dry = comma < 0 ? 100 : ZReadTypedNumber(text.SubString(comma + 2)).value_or(100);
        return 0.01 * (dry < 100 ? std::copysign(200 - dry, *wet) : *wet);
    },
};
