#pragma once

#include <algorithm>
#include <cmath>

#include "plugin/parameters/parameter_info.h"
#include "values/value_list.h"
#include "values/value_number.h"

// Values that work on a parameter's record itself, with its range, default and texts.

// T is double or int.
template <typename T>
class ZRecordNumber final : public ZValueNumber<T> {
public:
    explicit ZRecordNumber(ZPluginParameterInfo& shownRecord)
        : ZValueNumber<T>(&shownRecord.value, static_cast<T>(shownRecord.minimum),
                          static_cast<T>(shownRecord.maximum)),
          record(shownRecord) {
        this->defaultValue = static_cast<T>(record.defaultValue);
        if (!record.format.IsEmpty()) this->format = record.format;
    }

private:
    ZString FormatNumber(T number) const override {
        return record.text ? record.GetText(number) : ZValueNumber<T>::FormatNumber(number);
    }
    bool ReadNumber(const ZString& text, T& number) const override {
        if (!record.text) return ZValueNumber<T>::ReadNumber(text, number);
        double read = 0;
        if (!record.text->read(record, text, read) || std::isnan(read)) return false;
        number = static_cast<T>(std::clamp(read, record.minimum, record.maximum));
        return true;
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
    ZString GetItemText(int index) const override { return record.GetText(index); }

    const ZPluginParameterInfo& record;
};
