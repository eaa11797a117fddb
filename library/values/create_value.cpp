#include "values/create_value.h"

#include <cmath>

#include "values/enums.h"
#include "values/locale.h"
#include "values/unit_values.h"
#include "values/value_enum.h"

namespace {

using Maker = std::unique_ptr<ZValue> (*)();

template <typename T>
std::unique_ptr<ZValue> MakeNumber() {
    return std::make_unique<ZValueNumber<T>>(0, T{0}, T{100});
}

template <typename T>
std::unique_ptr<ZValue> MakeEnum() {
    return std::make_unique<ZValueEnum<T>>(T{});
}

template <typename Value>
std::unique_ptr<ZValue> Make(double initial, double minimum, double maximum) {
    return std::make_unique<Value>(initial, minimum, maximum);
}

template <typename Value>
std::unique_ptr<ZValue> Make(double initial, double minimum, double maximum, double inc, double maxinc) {
    auto value = std::make_unique<Value>(initial, minimum, maximum);
    value->inc = inc;
    value->maxinc = maxinc;
    return value;
}

std::unique_ptr<ZValue> MakeStepDouble() {
    auto value = std::make_unique<ZValueStepDouble>(0, 0.01, 0, 100);
    value->inc = 0.1;
    value->maxinc = 1;
    return value;
}

const struct {
    const char* type;
    Maker make;
} kinds[] = {
    {"int", MakeNumber<int32_t>},
    {"int32", MakeNumber<int32_t>},
    {"int64", MakeNumber<int64_t>},
    {"int16", MakeNumber<int16_t>},
    {"float", MakeNumber<float>},
    {"double", MakeNumber<double>},
    {"stepdouble", MakeStepDouble},
    {"percents", [] { return Make<ZValuePercents>(0, 0, 1); }},
    {"signalgeneratorshape",
     [] { return Make<ZValueSignalGeneratorShape>(static_cast<int>(ZSignalShape::Sine), 0, ZLastShape); }},
    {"frequency", [] { return Make<ZValueFrequency>(1000, 20, 20000); }},
    {"frequencylog", [] { return Make<ZValueFrequencyLog>(2, std::log10(20), std::log10(20000)); }},
    {"frequencylinear", [] { return Make<ZValueFrequencyLinear>(1000, 20, 20000); }},
    {"volume", [] { return Make<ZValueVolume>(1, 0, 1, 0.0004, 0.1); }},
    {"panorama", [] { return Make<ZValuePan>(0, -1, 1, 0.01, 0.1); }},
    {"pitch", [] { return Make<ZValuePitch>(1, 0.25, 4); }},
    {"timems", [] { return Make<ZValueTimeMS>(1, 0, 1, 0.001, 0.01); }},
    {"stdicon", MakeEnum<ZStdIcon>},
    {"stdbitmap", MakeEnum<ZStdBitmap>},
    {"stdcursor", MakeEnum<ZStdCursor>},
    {"stdfont", MakeEnum<ZStdFont>},
    {"stdcolor", MakeEnum<ZStdColor>},
    {"horizontalobjectlayout", MakeEnum<ZHorizontalObjectLayout>},
    {"verticalobjectlayout", MakeEnum<ZVerticalObjectLayout>},
    {"language", MakeEnum<ZLocale::Language>},
    {"country", MakeEnum<ZLocale::Country>},
    {"threadpriority", MakeEnum<ZThread::Priority>},
    {"controltype", MakeEnum<ZControlType>},
    {"captiontype", MakeEnum<ZCaptionType>},
    {"modalvalue", MakeEnum<ZModalValue>},
    {"checkboxstate", MakeEnum<ZCheckBoxState>},
};

}  // namespace

std::unique_ptr<ZValue> ZCreateValue(ZXMLItem& element) {
    const ZString type = element.GetRequiredAttribute("type");
    for (const auto& kind : kinds) {
        if (!type.EqualsNoCase(kind.type)) continue;
        std::unique_ptr<ZValue> value = kind.make();
        value->LoadDefinition(element);
        return value;
    }
    return nullptr;
}
