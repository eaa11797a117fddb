#include "editor/panel/parameter_control.h"

#include "core/text/formatter.h"
#include "core/xml/escape.h"
#include "editor/panel/record_values.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/inputs/text/edit.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"

namespace {

using Type = ZPluginParameterInfo::Type;

std::unique_ptr<ZValue> CreateRealValue(ZPluginParameterInfo& record) {
    auto number = std::make_unique<ZRecordNumber<double>>(record);
    const double range = record.maximum - record.minimum;
    number->inc = 0.0005 * range;
    number->maxinc = 0.005 * range;
    return ZBendValue(std::move(number), record.curve);
}

ZControl& CreateControl(ZPluginParameterInfo& record, ZControl& parent) {
    switch (record.type) {
        case Type::Double:
            return parent.Add<ZTracker>(record.name, CreateRealValue(record));
        case Type::Integer:
            return parent.Add<ZTracker>(record.name, std::make_unique<ZRecordNumber<int>>(record));
        case Type::Enumeration:
            return parent.Add<ZSwitcher>(record.name, std::make_unique<ZRecordChoice>(record));
        case Type::Switch:
            return parent.Add<ZCheckBox>(record.name, ZTranslate(record.name), &record.value);
        case Type::Text:
            return parent.Add<ZEdit>(record.name, record.textValue);
        default:
            throw ZException("Invalid plugin parameter type.");
    }
}

ZString GetHelp(const ZPluginParameterInfo& record) {
    const bool hasRange = record.type == Type::Double || record.type == Type::Integer;
    const ZString help = ZTranslate(record.help);
    if (!hasRange || help.IsEmpty()) return help;
    const auto show = [&](double value) { return ZEscapeMarkup(record.GetText(value)); };
    return help + ZFormat(ZTranslate("<p><range>Range: {0} to {1}, default {2}</range>"),
                          show(record.minimum), show(record.maximum), show(record.defaultValue));
}

}  // namespace

ZParameterControl ZCreateParameterControl(ZPluginParameterInfo& record, ZControl& parent) {
    ZControl& control = CreateControl(record, parent);
    control.SetHelp(GetHelp(record));
    return {control, record.type != Type::Switch};
}
