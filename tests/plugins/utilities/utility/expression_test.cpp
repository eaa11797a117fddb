#include "plugins/utilities/utility/expression.h"

#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/print.h"

namespace {

const char* const names[] = {"x", "x1", "N"};
const double values[] = {3, -0.5, 10};

double Compute(const ZString& text) {
    return ZExpression(text, names).Evaluate(values);
}

ZString GetError(const ZString& text) {
    try {
        ZExpression expression(text, names);
        return "";
    } catch (const ZException& exception) {
        return exception.message;
    }
}

}  // namespace

TEST(Expression, Results) {
    const std::pair<const char*, double> cases[] = {
        {" X\n", 3},
        {"0.3*x + 0.2*x1 - 1", -0.2},
        {"n / 4 + unknown", 2.5},
        {".", 0},
        // Precedence, and grouping from the left.
        {"2+3*4^2", 50},
        {"8-2-1", 5},
        {"2^3^2", 64},
        {"-x^2", 9},
        {"-5%3*2", -4},
        {"1+1==2&&1<0||5>=5", 1},
        {"1<1", 0},
        {"1<=1", 1},
        {"0.1+0.2==0.3", 0},
        {"!x+!0!=1", 0},
        {"1^^0", 1},
        {"0/0!=0/0", 1},
        // Signs.
        {"2*-5", -10},
        {"2*-x", -6},
        {"5--3", 8},
        {"3+-sin(x)", -3 + std::sin(3)},
        {"-(sin(x))", -std::sin(3)},
        {"abs(x1)-x", -2.5},
        {"sqr(x)-1", 8},
        // Choices.
        {"0?2:3", 3},
        {"x>2?x1<0?10:20:30", 10},
        // Functions and constants.
        {"max(1,2)", 2},
        {"min(x, max(1, 2)) * 2", 4},
        {"log(8, 2)", 3},
        {"sgn(0)+sgn(-2)", -1},
        {"round(-0.5)", 0},
        {"round(2.5)", 3},
        {"ln(e) + LN2 + sqr(sqrt2) + cos(pi)", 2 + std::log(2)},
        {"rand(0)", 0},
        {"max1", 0},
        {"1.2.3", 1.2},
        // Brackets that close nothing, or are missing at the end.
        {"(x", 3},
        {"x)", 3},
    };
    for (const auto& [text, expected] : cases) EXPECT_NEAR(Compute(text), expected, 1e-12) << text;
}

TEST(Expression, Errors) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "Expression '' is empty."},
        {"sin( )", "Expression 'sin()' is empty."},
        {"1 +", "Not enough arguments for '+' in '1+'."},
        {"-sin(x)", "Not enough arguments for '-' in '-sin(x)'."},
        {"max+1", "Invalid function in 'max+1'."},
        {"x)+1", "Expression 'x)+1' terminated before ending."},
        {"2x", "Expression '2x' could not be completely parsed."},
        {"1e-5", "Expression '1e-5' could not be completely parsed."},
        {"(1)(2)", "Expression '(1)(2)' could not be completely parsed."},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(GetError(text), expected) << text;
}

TEST(Expression, DepthIsLimited) {
    const auto repeat = [](const char* part, int count) {
        ZString text;
        for (int i = 0; i < count; ++i) text += part;
        return text;
    };
    EXPECT_EQ(Compute("0" + repeat("+1", 999)), 999);
    EXPECT_EQ(Compute(repeat("(", 999) + "x"), 3);
    EXPECT_EQ(Compute(repeat("0?0:(", 900) + "x"), 3);
    for (const ZString& text : {"0" + repeat("+1", 1000), repeat("(", 1000) + "x", repeat("-", 100000) + "x",
                                repeat("+1", 100000), repeat("(", 100000), repeat("max(", 100000)})
        EXPECT_FALSE(GetError(text).IsEmpty()) << text.Length();
}
