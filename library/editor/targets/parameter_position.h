#pragma once

#include "plugin/audio_plugin.h"
#include "values/value_number.h"

// A position from 0 to 1 in the range of a host parameter. It is shown and typed in the parameter's units.
class ZParameterPosition final : public ZValueNumber<double> {
public:
    ZParameterPosition(const ZValueRef<double>& where, const ZAudioPlugin& owner)
        : ZValueNumber(where, 0, 1), plugin(owner) {}

    // Empty for a position that belongs to no parameter and is shown as a percentage.
    std::optional<int> parameter;

private:
    ZString FormatNumber(double position) const override;
    std::optional<double> ReadNumber(const ZString& text) const override;

    const ZAudioPlugin& plugin;
};
