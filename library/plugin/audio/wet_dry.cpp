#include "plugin/audio/wet_dry.h"

#include "core/text/formatter.h"
#include "core/text/number.h"
#include "core/text/scanner.h"

const ZParameterText ZDisplayWetDry = {
    [](const ZPluginParameterInfo&, double mix) {
        return ZFormat("{0.02}% wet, {1.02}% dry", 100 * ZGetWetLevel(mix), 100 * ZGetDryLevel(mix));
    },
    [](const ZPluginParameterInfo&, const ZString& text) -> std::optional<double> {
        const std::optional<double> wet = ZReadTypedNumber(text);
        if (!wet) return std::nullopt;
        double shownWet = 0, dry = 100;
        ZStringScanner("{0}% wet, {1}% dry", text).ReadDouble(shownWet).ReadDouble(dry);
        return 0.01 * (dry < 100 ? std::copysign(200 - dry, *wet) : *wet);
    },
};
