#pragma once

#include <algorithm>
#include <cmath>

#include "plugin/parameters/parameter_info.h"
#include "values/value_list.h"
#include "values/value_number.h"
#include "values/value_scale.h"

// Values that work on a parameter's record itself, with its range, default and texts.

// T is double or int.
template <typename T>
class ZRecordNumber final : public ZValueNumber<T> {
public:
    explicit ZRecordNumber(ZPluginParameterInfo& shownRecord)
        : ZValueNumber<T>(static_cast<T>(shownRecord.defaultValue), static_cast<T>(shownRecord.minimum),
                          static_cast<T>(shownRecord.maximum)),
          record(shownRecord) {
        // Bound after construction, which would clamp an out-of-range setting of a former version.
        this->reference = &shownRecord.value;
        if (!record.format.IsEmpty()) this->format = record.format;
    }

private:
    ZString FormatNumber(T number) const override {
        return record.text ? record.GetText(number) : ZValueNumber<T>::FormatNumber(number);
    }
    std::optional<T> ReadNumber(const ZString& text) const override {
        if (!record.text) return ZValueNumber<T>::ReadNumber(text);
        const std::optional<double> read = record.text->read(record, text);
        if (!read || std::isnan(*read)) return std::nullopt;
        return static_cast<T>(std::clamp(*read, record.minimum, record.maximum));
    }

    const ZPluginParameterInfo& record;
};

class ZRecordChoice final : public ZValueList {
public:
    explicit ZRecordChoice(ZPluginParameterInfo& shownRecord)
        : ZValueList(&shownRecord.value, shownRecord.names), record(shownRecord) {
        defaultIndex = static_cast<int>(record.defaultValue);
    }

private:
    ZString GetItemText(int index) const override { return ZTranslate(record.GetText(index)); }

    const ZPluginParameterInfo& record;
};

// Makes a slider follow the record's curve. The value itself stays as it is.
inline std::unique_ptr<ZValue> ZBendValue(std::unique_ptr<ZValue> value, ZPluginParameterInfo::Curve curve) {
    using enum ZPluginParameterInfo::Curve;
    if (curve == Linear) return value;
    return std::make_unique<ZValueScale>(std::move(value), curve == Square ? 2 : 4);
}
