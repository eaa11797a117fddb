#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "tests/support/print.h"
#include "tests/values/german_locale.h"
#include "values/create_value.h"
#include "values/enums.h"
#include "values/unit_values.h"
#include "values/value_enum.h"
#include "values/value_list.h"
#include "values/value_scale.h"

namespace {

using Maker = std::function<std::unique_ptr<ZValue>()>;

template <typename Value, typename... Arguments>
Maker Make(Arguments... arguments) {
    return [=] { return std::make_unique<Value>(arguments...); };
}

Maker MakeFormatted(const ZString& format) {
    return [=] {
        auto value = std::make_unique<ZValueNumber<int>>(0, -10, 10);
        value->format = format;
        return value;
    };
}

constexpr const char* fruits[] = {"apple", "Pear", "pear", "plum"};

class ValueTexts : public InBothLocales {};
TEST_IN_BOTH_LOCALES(ValueTexts);

// What is typed, what is shown for it and what is stored; both read back as the same value.
TEST_P(ValueTexts, ReadBackWithAttributes) {
    const struct {
        Maker make;
        ZString typed, shown, stored;
    } cases[] = {
        {Make<ZValueNumber<double>>(0, 0.0, 100.0), "2.5", "2.5000", "2.500000000000"},
        {Make<ZValueNumber<double>>(0, 0.0, 100.0), "200", "100.0000", "100.000000000000"},
        {Make<ZValueNumber<float>>(0, 0.0f, 100.0f), "2.5", "2.5000", "2.500000"},
        {Make<ZValueNumber<int>>(0, 0, 100), "7", "7", "7"},
        {Make<ZValueNumber<int>>(0, 0, 100), "99999999999", "100", "100"},
        {Make<ZValueNumber<int>>(0, 0, 100), "99999999999999999999", "100", "100"},
        {Make<ZValueNumber<int>>(0, 0, 100), "+7,9", "7", "7"},
        {Make<ZValueNumber<int16_t>>(0, int16_t{-5}, int16_t{5}), "-3", "-3", "-3"},
        {Make<ZValueNumber<int64_t>>(0, int64_t{0}, int64_t{1} << 62), "4611686018427387903",
         "4611686018427387903", "4611686018427387903"},
        {MakeFormatted("{+0}"), "3", "+3", "3"},
        {MakeFormatted("{+0} st"), "-3", "-3 st", "-3"},
        {MakeFormatted("{0}x"), "4", "4x", "4"},
        {Make<ZValuePercents>(0, 0, 1), "25", "25.0%", "0.250000000000"},
        {Make<ZValueStepDouble>(0, 0.25, 0, 1), "0.3", "0.2500", "0.250000000000"},
        {Make<ZValueStepPercents>(0, 0.25, 0, 1), "65", "75.0%", "0.750000000000"},
        {Make<ZValueFrequency>(100, 20, 20000), "15 kHz", "15.0 kHz", "15000.000000000000"},
        {Make<ZValueFrequencyLog>(2, 1, 5), "1000", "1000 Hz", "3.000000000000"},
        {Make<ZValueFrequencyLinear>(100, 20, 20000), "12000", "12.0 kHz", "12000.000000000000"},
        {Make<ZValueVolume>(1, 0, 1), "silence", "silence", "0.000000000000"},
        {Make<ZValueVolume>(1, 0, 1), "-20", "-20.0 dB", "0.100000000000"},
        {Make<ZValueVolume>(0, 0, 1), "6", "0.00 dB", "1.000000000000"},
        {Make<ZValueGain>(0, -24, 24), "3", "+3.00 dB", "3.000000000000"},
        {Make<ZValuePan>(0, -1, 1), "-30", "30% left", "-0.300000000000"},
        {Make<ZValuePitch>(1, 0.25, 4), "1.5", "+1.50", "1.500000000000"},
        {Make<ZValueTimeMS>(1, 0, 1), "250", "250 ms", "0.250000000000"},
        {Make<ZValueDegreesFrom01>(0, 0, 1), "90", u"90° (25.0%)", "0.250000000000"},
        {Make<ZValueSignalGeneratorShape>(0, 0, 15), "5.25", "75% Sine, 25% Harmonics", "5.250000000000"},
        {Make<ZValueEnum<ZRangeMode>>(ZRangeMode::UpOnly), "full RANGE", "Full range", "Full range"},
        {Make<ZValueList>(0, std::span<const char* const>(fruits)), "PEAR", "Pear", "Pear"},
    };
    for (const auto& [make, typed, shown, stored] : cases) {
        SCOPED_TRACE(shown.ToStdString());
        const auto value = make();
        value->SetFromDisplayText(typed);
        EXPECT_EQ(value->GetDisplayText(), shown);
        EXPECT_EQ(value->GetDisplayContent().GetText(), shown);

        const auto retyped = make();
        retyped->SetFromDisplayText(shown);
        EXPECT_EQ(retyped->GetDisplayText(), shown);

        ZXMLItem item("item");
        value->Store(item);
        EXPECT_EQ(item.GetAttribute("value"), stored);
        const auto loaded = make();
        loaded->Load(item);
        EXPECT_EQ(loaded->GetDisplayText(), shown);
    }
}

TEST(Value, RefusesWhatItCannotRead) {
    double number = 5;
    int whole = 5;
    ZValueNumber<double> value(&number, 0, 100);
    ZValueNumber<int> wholeValue(&whole, 0, 100);
    for (const char* text : {"", "abc", "-", "1e999"}) {
        EXPECT_FALSE(value.SetFromDisplayText(text));
        EXPECT_FALSE(wholeValue.SetFromDisplayText(text));
    }
    EXPECT_EQ(number, 5);
    EXPECT_EQ(whole, 5);
    // A setting of a former version may lie outside.
    number = 101;
    value.SetFromDisplayText("");
    EXPECT_EQ(number, 101);

    auto mode = ZRangeMode::UpOnly;
    ZValueEnum<ZRangeMode> member(&mode);
    EXPECT_FALSE(member.SetFromDisplayText("sideways"));
    EXPECT_EQ(mode, ZRangeMode::UpOnly);
    // A stored name that is unknown gives a fallback instead.
    member.FromString("sideways");
    EXPECT_EQ(mode, ZRangeMode::UpAndDown);

    int index = 1;
    EXPECT_FALSE(ZValueList(&index, fruits).SetFromDisplayText("grape"));
    EXPECT_EQ(index, 1);

    double logarithm = 2;
    EXPECT_FALSE(ZValueFrequencyLog(&logarithm, 1, 5).SetFromDisplayText("-5"));
    EXPECT_EQ(logarithm, 2);
}

TEST(Value, NumbersStartInTheirRange) {
    double number = 7;
    ZValueNumber<double> outside(&number, 0, 5);
    EXPECT_EQ(number, 5);
    EXPECT_EQ(outside.defaultValue, 5);
    EXPECT_EQ(ZValueNumber<double>(7, 0, 5).defaultValue, 7);
    EXPECT_EQ(ZValueNumber<double>(7, 9, 5).Get(), 9);

    EXPECT_DOUBLE_EQ(ZValueNumber<double>(0, 0, 100).inc, 0.1);
    EXPECT_DOUBLE_EQ(ZValueNumber<double>(0, 0, 100).maxinc, 1);
    EXPECT_EQ(ZValueNumber<int>(0, 0, 999).inc, 1);
    EXPECT_EQ(ZValueNumber<int>(0, 0, 5000).inc, 5);
}

TEST(Value, NumbersMoveBySteps) {
    ZValueNumber<double> value(10, 0, 100);
    EXPECT_TRUE(value.StepBy(1, 0));
    EXPECT_NEAR(value.Get(), 10.1, 1e-9);
    value.StepBy(1, 4);
    EXPECT_NEAR(value.Get(), 11.1, 1e-9);
    value.StepBy(-3, 1);
    EXPECT_NEAR(value.Get(), 10.5, 1e-9);

    ZValueNumber<int> whole(3, 0, 100);
    whole.Step(5);
    EXPECT_EQ(whole.Get(), 4);
    whole.StepBy(1, -1);
    EXPECT_EQ(whole.Get(), 4);
    EXPECT_TRUE(whole.StepBy(std::numeric_limits<int>::max(), 30));
    EXPECT_FALSE(whole.Step(1));
    EXPECT_EQ(whole.Get(), 100);

    ZValueStepDouble stepped(0.25, 0.25, 0, 1);
    stepped.Step(1);
    EXPECT_EQ(stepped.Get(), 0.5);
}

TEST(Value, PositionsFollowTheKnob) {
    const struct {
        Maker make;
        double position;
        ZString shown, hint;
    } cases[] = {
        {Make<ZValueNumber<int>>(50, 0, 100), 0.004, "0", "0"},
        {Make<ZValueNumber<int>>(50, 0, 100), 0.005, "1", "1"},
        {Make<ZValueNumber<int>>(50, 0, 100), 7, "100", "700"},
        {Make<ZValueFrequency>(100, 20, 20000), 0.5, "632 Hz", "632 Hz"},
        {Make<ZValueFrequencyLinear>(100, 20, 20000), 0.5, "10.0 kHz", "10010.0000"},
        {Make<ZValuePan>(0, -1, 1), 0.645, "29% right", "28% right"},
        {Make<ZValueSignalGeneratorShape>(0, 0, 10), 1, "Sine 4-root", "Mess"},
        {Make<ZValueStepDouble>(0, 0.25, 0, 1), 0.3, "0.2500", "0.3000"},
        {Make<ZValueEnum<ZRangeMode>>(ZRangeMode::Interval), 0.12, "Up and down", "Up and down"},
        {Make<ZValueEnum<ZRangeMode>>(ZRangeMode::Interval), 0.13, "Full range", "Full range"},
        {Make<ZValueList>(0, std::span<const char* const>(fruits)), 0.5, "pear", "pear"},
    };
    for (const auto& [make, position, shown, hint] : cases) {
        SCOPED_TRACE(shown.ToStdString());
        const auto value = make();
        EXPECT_EQ(value->GetDisplayTextFrom01(position).GetText(), hint);
        EXPECT_TRUE(value->SetNormalized(position));
        EXPECT_EQ(value->GetDisplayText(), shown);
    }

    EXPECT_EQ(ZValueFrequency(20, 20, 20000).GetNormalized(), 0);
    EXPECT_NEAR(ZValueFrequency(1000, 20, 20000).GetNormalized(), 0.5663, 0.0001);
    EXPECT_EQ(ZValueFrequency(50, 50, 50).GetNormalized(), 1);
    EXPECT_EQ(ZValueNumber<double>(50, 50, 50).GetNormalized(), 0);
}

TEST(Value, LoadingDoesNotLimitNumbers) {
    ZXMLItem item("item");
    item.SetAttribute("value", "0.25");
    double number = 0.7;
    ZValueNumber<double> value(&number, 0.5, 1);
    value.Load(item);
    EXPECT_EQ(number, 0.25);

    // An absent attribute means the default, an unusable one changes nothing.
    item.SetAttribute("value", "1e999");
    value.Load(item);
    EXPECT_EQ(number, 0.25);
    item.RemoveAttribute("value");
    value.Load(item);
    EXPECT_EQ(number, 0.7);
}

TEST(Value, AssignedTellsThatSomebodyWrote) {
    double number = 5;
    ZValueNumber<double> value(&number, 0, 10);
    EXPECT_FALSE(value.reference.assigned);
    value.FromString("5");
    EXPECT_FALSE(value.reference.assigned);
    EXPECT_FALSE(value.SetNormalized(0.5));
    EXPECT_TRUE(value.reference.assigned);

    double beyond = 11;
    EXPECT_TRUE(ZValueNumber<double>(&beyond, 0, 10).reference.assigned);
}

TEST(Value, VariablesOfOtherThreadsAreEditedInPlace) {
    ZRelaxed<double> gain = 0.5;
    ZValueVolume value(&gain, 0, 1);
    ZValueVolume other(&gain, 0, 1);
    value.SetNormalized(1);
    EXPECT_EQ(gain, 1);
    EXPECT_EQ(other.GetDisplayText(), "0.00 dB");
}

TEST(Value, NumbersAreLimitedBeforeTheyAreWritten) {
    // Looks at the variable at the moment at which another thread could.
    struct Watched : ZValueNumber<double> {
        using ZValueNumber::ZValueNumber;
        double Limit(double value) const override {
            EXPECT_LE(Get(), max);
            return ZValueNumber::Limit(value);
        }
    } value(0.5, 0, 1);
    EXPECT_TRUE(value.ParseDisplayText("7"));
    EXPECT_EQ(value.Get(), 1);
}

TEST(Value, ChoicesAreLimitedBeforeTheyAreWritten) {
    struct Watched : ZValueChoice {
        int GetValueCount() override { return 3; }
        int GetIndex() const override { return written.back(); }
        void WriteIndex(int index) override { written.push_back(index); }
        ZString GetItemText(int) const override { return {}; }
        std::optional<int> FindItem(const ZString&) const override { return {}; }
        std::vector<int> written{1};
    } value;
    value.SetNormalized(2);
    value.SetNormalized(-2);
    EXPECT_EQ(value.written, (std::vector{1, 2, 0}));
}

TEST(Value, TextHandlerSpeaksForTheValue) {
    ZValueEnum<ZCheckBoxState> value(ZCheckBoxState::Off);
    value.textHandler = [](ZValue& of, const ZString& typed) -> ZString {
        if (typed.IsEmpty())
            return "number " + ZString::FromInteger(static_cast<ZValueChoice&>(of).GetIndex());
        of.SetIndex(static_cast<int>(typed.ToInt64()));
        return {};
    };
    EXPECT_TRUE(value.SetFromDisplayText("7"));
    EXPECT_EQ(value.Get(), ZCheckBoxState::Grayed);
    EXPECT_EQ(value.GetDisplayText(), "number 2");
    EXPECT_EQ(value.ToString(), "number 2");
}

TEST(Value, ChoicesStayInRange) {
    int index = 7;
    ZValueList list(&index, fruits);
    EXPECT_EQ(index, 3);
    EXPECT_EQ(list.defaultIndex, 3);
    EXPECT_TRUE(list.Step(-5));
    EXPECT_EQ(index, 0);

    list.SetIndex(-1);
    EXPECT_EQ(list.GetDisplayText(), "");
    list.Clamp();
    EXPECT_EQ(list.GetDisplayText(), "apple");

    auto mode = static_cast<ZRangeMode>(-3);
    ZValueEnum<ZRangeMode> member(&mode);
    EXPECT_EQ(mode, ZRangeMode::UpAndDown);
    EXPECT_TRUE(member.SetNormalized(1.5));
    EXPECT_EQ(mode, ZRangeMode::Interval);
    EXPECT_FALSE(member.Step(1));

    const ZStringList none;
    ZValueList empty(2, none);
    EXPECT_EQ(empty.GetDisplayText(), "");
    EXPECT_EQ(empty.GetNormalized(), 0);
    EXPECT_FALSE(empty.SetNormalized(1));
}

TEST(Value, ListsMayChange) {
    ZStringList texts = {"one", "two", "three"};
    ZValueList value(2, texts);
    texts.Truncate(1);
    EXPECT_EQ(value.GetDisplayText(), "");
    value.Clamp();
    EXPECT_EQ(value.GetDisplayText(), "one");
}

TEST(Value, ScalesBendTheKnobOnly) {
    ZValueNumber<double> inner(0, 0, 100);
    ZValueScaleSqr scale(inner);
    scale.SetNormalized(0.5);
    EXPECT_EQ(inner.Get(), 25);
    EXPECT_EQ(scale.GetNormalized(), 0.5);
    EXPECT_EQ(scale.GetDisplayText(), "25.0000");
    EXPECT_EQ(scale.GetDisplayTextFrom01(0.1).GetText(), "1.0000");
    scale.Step(10);
    EXPECT_NEAR(scale.GetNormalized(), 0.51, 1e-12);

    ZValueScalePower<4> strong(std::make_unique<ZValueNumber<double>>(0, 0, 16));
    strong.SetNormalized(0.5);
    EXPECT_EQ(strong.GetDisplayText(), "1.0000");
}

TEST(Value, MarkupDeclaresValues) {
    const struct {
        ZString type;
        ZList<ZAttribute> attributes;
        ZString shown, defaultShown;
    } cases[] = {
        {"double", {{"min", "1"}, {"max", "3"}, {"value", "2"}}, "2.0000", "2.0000"},
        {"double", {{"default", "4"}, {"value", "2"}, {"format", "{0.1} s"}}, "2.0 s", "4.0 s"},
        {"int32", {{"default", "4"}}, "4", "4"},
        {"int64", {}, "0", "0"},
        {"stepdouble", {{"step", "0.5"}, {"value", "2"}}, "2.0000", "2.0000"},
        {"signalgeneratorshape", {}, "Sine", "Sine"},
        {"frequencylog", {}, "100 Hz", "100 Hz"},
        {"volume", {}, "0.00 dB", "0.00 dB"},
        {"TimeMS", {}, "1000 ms", "1000 ms"},
        {"checkboxstate", {{"default", "grayed"}}, "grayed", "grayed"},
        {"stdicon", {{"default", "play"}, {"value", "pause"}}, "pause", "play"},
        {"country", {{"value", "Austria"}}, "Austria", "Austria"},
    };
    for (const auto& [type, attributes, shown, defaultShown] : cases) {
        SCOPED_TRACE(type.ToStdString() + " " + shown.ToStdString());
        ZXMLItem element("value");
        element.SetAttribute("type", type);
        element.SetAttribute("id", "key");
        for (const ZAttribute& attribute : attributes) element.SetAttribute(attribute.name, attribute.value);

        const auto value = ZCreateValue(element);
        ASSERT_TRUE(value);
        EXPECT_EQ(value->name, "key");
        EXPECT_EQ(value->GetDisplayText(), shown);
        value->ResetToDefault();
        EXPECT_EQ(value->GetDisplayText(), defaultShown);
    }
    ZXMLItem unknown("value");
    unknown.SetAttribute("type", "colour");
    EXPECT_FALSE(ZCreateValue(unknown));
}

}  // namespace
