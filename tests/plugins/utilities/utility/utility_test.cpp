#include "plugins/utilities/utility/utility.h"

#include "tests/support/effect_fixture.h"

namespace {

using Utility = EffectFixture<ZUtilityAudioEffectPlugin>;

void SetExpression(Utility& utility, const ZString& text) {
    constexpr int row = 25;
    ZPluginParameterInfo& parameter = *utility.Get().info.parameters[row];
    ASSERT_EQ(parameter.type, ZPluginParameterInfo::Type::Text);
    parameter.textValue = text;
    utility.Send(ZPluginMessage::ParameterChanged, {row});
}

}  // namespace

// Each case starts from the defaults, with a constant 0.5 on the left and -0.25 on the right.
TEST(Utility, Stages) {
    struct Case {
        std::initializer_list<std::pair<const char*, double>> settings;
        double left, right;
    };
    const Case cases[] = {
        {{}, 0.5, -0.25},
        {{{"Volume", 0.5}}, 0.125, -0.0625},
        {{{"Gain", -6}}, 0.5 * std::pow(10, -0.3), -0.25 * std::pow(10, -0.3)},
        {{{"panorama", -1}}, 0.25, 0},
        {{{"panorama", -0.5}}, 0.375, -0.125},
        {{{"panorama", 1}, {"Volume", 0.5}}, 0, 0.0625},
        {{{"InvertLeft", 1}}, -0.5, -0.25},
        {{{"InvertRight", 1}, {"SwapLeftRight", 1}}, 0.25, 0.5},
        {{{"DCBlocker", 1}, {"DCBlockerAttenuation", 5}}, 0, 0},
        {{{"DelayEnabled", 1}, {"DelaySamples", 4000}, {"DelayMilliseconds", 2}}, 0, 0},
        {{{"RMSEnabled", 1}}, 0.5, 0.25},
        {{{"RMSEnabled", 1}, {"RMSLength", 0}, {"EnvelopeEnabled", 1}}, std::sqrt(0.5), 0.5},
        // The square root of a negative level counts as 0.
        {{{"EnvelopeEnabled", 1}}, std::sqrt(0.5), 0},
        {{{"MathEnabled", 1}, {"Add", 0.75}}, 1.25, 0.5},
        {{{"MathEnabled", 1}, {"Exp", 1}}, std::sqrt(2), std::pow(2, -0.25)},
        {{{"MathEnabled", 1}, {"Log", 0.5}, {"Base", 2}}, 0.25 + 0.5 * std::log10(0.5), -0.125 - 10},
        {{{"Coder", 1}}, 0.125, 0.375},
        {{{"Coder", 1}, {"CoderMode", 1}}, 0.25, 0.75},
        {{{"Coder", 1}, {"CoderMode", 2}}, 0.125, 0.125},
        {{{"Coder", 1}, {"CoderMode", 3}}, 0.375, 0.375},
    };
    for (const Case& test : cases)
        for (const bool inPlace : {false, true}) {
            Utility utility;
            for (const auto& [key, value] : test.settings) utility.SetAtOnce(key, value);
            const Audio output =
                utility.Process({Samples(48000, 0.5f), Samples(48000, -0.25f)}, 512, inPlace);
            EXPECT_NEAR(output[0].back(), test.left, 1e-5) << &test - cases;
            EXPECT_NEAR(output[1].back(), test.right, 1e-5) << &test - cases;
        }
}

TEST(Utility, CrossingChannelsDoesNotClick) {
    const Audio input{Samples(1024, 0.5f), Samples(1024, -0.25f)};
    for (const int blockSize : {16, 1024}) {
        Utility utility;
        Audio before = utility.Process(input);
        for (const char* key : {"InvertLeft", "SwapLeftRight", "InvertRight", "Coder"}) {
            SCOPED_TRACE(key);
            utility.Set(key, 1);
            const Audio output = utility.Process(input, blockSize);
            for (const int channel : {0, 1}) ExpectGlide(before[channel], output[channel]);
            before = output;
        }
    }
}

// A mono track has no right channel at all.
TEST(Utility, InvertingTheRightChannelLeavesTheLeftAlone) {
    const Audio input{Samples(1024, 0.5f), Samples(1024, -0.25f)};
    Utility utility;
    utility.Process(input);
    utility.Set("InvertRight", 1);
    EXPECT_EQ(utility.Process(input, 64)[0], input[0]);
}

TEST(Utility, SwitchingTheDCBlockerDoesNotClick) {
    Utility utility;
    ClickMeter clicks;
    const Samples tone = MakeSine(200, 9200);
    for (int part = 0; part < 4; ++part) {
        utility.Set("DCBlocker", part % 2);
        const auto begin = tone.begin() + part * 2300;
        const float click = clicks.Play(utility.Process(Samples(begin, begin + 2300)));
        if (part > 0) EXPECT_LT(click, 0.001) << part;  // the tone itself begins with a click
    }
}

TEST(Utility, DelaysExactly) {
    Utility utility;
    utility.Set("DelayEnabled", 1);
    utility.Set("DelaySamples", 5);
    utility.SetAtOnce("DelayMilliseconds", 2.5 / 48000);
    EXPECT_EQ(utility.Send(ZPluginMessage::GetTailSize), 8);
    const Samples output = utility.Process(MakeImpulse(20), 7);
    for (int i = 0; i < 20; ++i) EXPECT_EQ(output[i], i == 8) << i;

    // What was in the delay line when it was switched off does not come back.
    utility.Process(Samples(20, 1));
    utility.SetAtOnce("DelayEnabled", 0);
    utility.SetAtOnce("DelayEnabled", 1);
    EXPECT_EQ(utility.Process(Samples(20)), Samples(20));
}

TEST(Utility, RunsAnExpression) {
    Utility utility;
    utility.SetAtOnce("Param1", 0.25);
    utility.SetAtOnce("Param2", 0.5);
    utility.SetAtOnce("ExpressionEnabled", 1);
    EXPECT_EQ(utility.Send(ZPluginMessage::GetTailSize), -1);

    // The former outputs (y1, y2 …) are those before limiting.
    const std::pair<const char*, Samples> cases[] = {
        {"x*2", {1, -0.5f, 0, 0}},
        {"x*p2", {0.25f, -0.125f, 0, 0}},
        {"x + x1 + y1*p1 + 0*x4", {0.5f, 0.375f, -0.15625f, -0.0390625f}},
        {"n == 2 ? sr / 96000 : y2", {0, 0, 0.5f, 0}},
        {"x*4 + y1/4", {1, -0.5f, -0.125f, -0.03125f}},
        // A result that is NaN or infinite is remembered as 0.
        {"n < 1 ? ln(-1) : y1 + x", {0, -0.25f, -0.25f, -0.25f}},
        {"n < 1 ? -1/0 : y1 + x", {-1, -0.25f, -0.25f, -0.25f}},
    };
    for (const auto& [text, expected] : cases) {
        SetExpression(utility, text);
        utility.Prepare(2, 48000);
        const Samples output = utility.Process(Samples{0.5f, -0.25f, 0, 0});
        for (size_t i = 0; i < expected.size(); ++i)
            EXPECT_NEAR(output[i], expected[i], 1e-6) << text << ", " << i;
    }

    SetExpression(utility, "x + (");
    EXPECT_EQ(utility.Send(ZPluginMessage::GetTailSize), 0);
    EXPECT_EQ(utility.Process(Samples(10, 1)), Samples(10, 1));
    // Changes of other parameters do not parse the formula again.
    SetExpression(utility, "x / 2");
    utility.SetAtOnce("DelayEnabled", 1);
    utility.Set("DelayMilliseconds", 0.5);
    const size_t before = utility.allocations;
    utility.Process(Samples(10, 1));
    EXPECT_EQ(utility.allocations, before);
}

TEST(Utility, StateSurvives) {
    Utility utility;
    utility.ChangeAllParameters();
    SetExpression(utility, "x & <y1>");
    utility.ExpectStateSurvives();
    utility.Load({{"parameterExpressionEnabled", "1"}, {"parameterExpression", "x/2"}});
    EXPECT_EQ(utility.Process(Samples(10, 1)), Samples(10, 0.5f));
}
