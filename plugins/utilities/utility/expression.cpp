#include "plugins/utilities/utility/expression.h"

#include <cmath>
#include <numbers>

#include "core/globals.h"
#include "core/text/char_filter.h"
#include "core/text/formatter.h"
#include "values/rounding.h"

using ZCharFilter::IsDigit;
using ZCharFilter::IsLetter;

namespace {

// NaN is true as well, since it differs from every number.
bool IsTrue(double value) {
    return !(std::abs(value) < 1e-50);
}

constexpr struct {
    const char* name;
    double value;
} constants[] = {
    {"pi", std::numbers::pi},
    {"e", std::numbers::e},
    {"ln2", std::numbers::ln2},
    {"sqrt2", std::numbers::sqrt2},
};

}  // namespace

struct ZExpression::Operator {
    // Signs bind tighter than all other operators.
    static constexpr int Sign = 0;

    const char* name;
    int operandCount;
    int precedence;  // the smaller, the tighter it binds
    double (*compute)(const double* operands);
    bool isFunction = false;
};

// The parser takes the first operator that fits: a sign only where there is no operand to its left.
constexpr ZExpression::Operator ZExpression::operators[] = {
    {"-", 1, Operator::Sign, [](const double* a) { return -a[0]; }},
    {"!", 1, Operator::Sign, [](const double* a) { return double(!IsTrue(a[0])); }},
    {"+", 2, 40, [](const double* a) { return a[0] + a[1]; }},
    {"-", 2, 40, [](const double* a) { return a[0] - a[1]; }},
    {"*", 2, 30, [](const double* a) { return a[0] * a[1]; }},
    {"/", 2, 30, [](const double* a) { return a[0] / a[1]; }},
    {"^", 2, 20, [](const double* a) { return std::pow(a[0], a[1]); }},
    {"%", 2, 20, [](const double* a) { return std::fmod(a[0], a[1]); }},

    {"max", 2, 10, [](const double* a) { return std::max(a[0], a[1]); }, true},
    {"min", 2, 10, [](const double* a) { return std::min(a[0], a[1]); }, true},
    {"log", 2, 10, [](const double* a) { return std::log(a[0]) / std::log(a[1]); }, true},
    {"sqrt", 1, 10, [](const double* a) { return std::sqrt(a[0]); }, true},
    {"sqr", 1, 10, [](const double* a) { return a[0] * a[0]; }, true},
    {"abs", 1, 10, [](const double* a) { return std::abs(a[0]); }, true},
    {"exp", 1, 10, [](const double* a) { return std::exp(a[0]); }, true},
    {"sin", 1, 10, [](const double* a) { return std::sin(a[0]); }, true},
    {"cos", 1, 10, [](const double* a) { return std::cos(a[0]); }, true},
    {"tan", 1, 10, [](const double* a) { return std::tan(a[0]); }, true},
    {"sinh", 1, 10, [](const double* a) { return std::sinh(a[0]); }, true},
    {"cosh", 1, 10, [](const double* a) { return std::cosh(a[0]); }, true},
    {"tanh", 1, 10, [](const double* a) { return std::tanh(a[0]); }, true},
    {"inv", 1, 10, [](const double* a) { return 1 / a[0]; }, true},
    {"asin", 1, 10, [](const double* a) { return std::asin(a[0]); }, true},
    {"acos", 1, 10, [](const double* a) { return std::acos(a[0]); }, true},
    {"atan", 1, 10, [](const double* a) { return std::atan(a[0]); }, true},
    {"ln", 1, 10, [](const double* a) { return std::log(a[0]); }, true},
    {"log10", 1, 10, [](const double* a) { return std::log10(a[0]); }, true},
    {"sgn", 1, 10, [](const double* a) { return double((a[0] > 0) - (a[0] < 0)); }, true},
    {"floor", 1, 10, [](const double* a) { return std::floor(a[0]); }, true},
    {"ceil", 1, 10, [](const double* a) { return std::ceil(a[0]); }, true},
    {"round", 1, 10, [](const double* a) { return ZRoundHalfUp(a[0]); }, true},
    {"rand", 1, 10, [](const double* a) { return a[0] * ZRandom::Global().NextUnit(); }, true},

    {"==", 2, 50, [](const double* a) { return double(!IsTrue(a[0] - a[1])); }},
    {"!=", 2, 50, [](const double* a) { return double(IsTrue(a[0] - a[1])); }},
    {"<", 2, 50, [](const double* a) { return double(a[0] < a[1] - 1e-20); }},
    {"<=", 2, 50, [](const double* a) { return double(a[0] <= a[1] + 1e-50); }},
    {">", 2, 50, [](const double* a) { return double(a[0] - 1e-20 > a[1]); }},
    {">=", 2, 50, [](const double* a) { return double(a[0] + 1e-50 >= a[1]); }},
    {"&&", 2, 60, [](const double* a) { return double(IsTrue(a[0]) && IsTrue(a[1])); }},
    {"||", 2, 60, [](const double* a) { return double(IsTrue(a[0]) || IsTrue(a[1])); }},
    {"^^", 2, 60, [](const double* a) { return double(IsTrue(a[0]) != IsTrue(a[1])); }},

    // In "a ? b : c" the first sign only ends the condition; the second one has all three operands.
    {"?", 0, 100, nullptr},
    {":", 3, 100, [](const double* a) { return IsTrue(a[0]) ? a[1] : a[2]; }},
};

// Translates a text into reverse Polish notation (shunting-yard algorithm): an operand is written at once, an
// operator as soon as the next one does not bind tighter.
class ZExpressionParser {
public:
    ZExpressionParser(ZExpression& target, const ZString& source, std::span<const char* const> variableNames)
        : steps(target.steps), text(source), variables(variableNames) {
        text.RemoveWhiteSpace();
    }

    void Parse() {
        ParseSubexpression();
        if (position < text.Length()) Fail("Expression '{0}' terminated before ending.");
    }

private:
    using Operator = ZExpression::Operator;

    // What has been read between two brackets so far. Its operands begin at `operandStart` in `depths`.
    struct Subexpression {
        int operandStart;
        ZList<const Operator*> waiting;
        bool endsWithOperator = false;
    };

    [[noreturn]] void Fail(const char* message) const { throw ZException(ZFormat(message, text)); }
    [[noreturn]] void FailIncomplete() const { Fail("Expression '{0}' could not be completely parsed."); }

    // Reads up to the end of the text, or past the closing ')' or ','. Leaves one operand.
    void ParseSubexpression() {
        if (++nesting > ZExpression::MaxDepth) FailIncomplete();
        Subexpression part{.operandStart = depths.Count(), .waiting = {}};
        while (position < text.Length()) {
            const char16_t character = text[position];
            if (character == ')' || character == ',') {
                ++position;
                break;
            }
            ParseToken(part, character);
        }
        Reduce(part, INT_MAX);
        const int operandCount = CountOperands(part);
        if (operandCount == 0) Fail("Expression '{0}' is empty.");
        if (operandCount > 1) FailIncomplete();
        --nesting;
    }

    void ParseToken(Subexpression& part, char16_t character) {
        const bool isNegative = character == '-' && part.endsWithOperator && position + 1 < text.Length() &&
                                IsDigit(text[position + 1]);
        if (character == '(') {
            ++position;
            ParseSubexpression();
        } else if (IsDigit(character) || isNegative) {
            AddOperand({.constant = ReadNumber().ToDouble()});
        } else if (ParseName(part, IsLetter(character) ? ReadName() : ReadSymbol())) {
            return;
        }
        part.endsWithOperator = false;
    }

    // Answers true if an operand must follow the name.
    bool ParseName(Subexpression& part, const ZString& name) {
        for (const auto& constant : constants)
            if (name.EqualsNoCase(constant.name)) {
                AddOperand({.constant = constant.value});
                return false;
            }
        const bool hasLeftOperand = CountOperands(part) > 0 && !part.endsWithOperator;
        for (const Operator& candidate : ZExpression::operators) {
            const bool isSign = candidate.operandCount == 1 && candidate.precedence == Operator::Sign;
            if (!name.EqualsNoCase(candidate.name) || (isSign && hasLeftOperand)) continue;
            Reduce(part, candidate.precedence);
            if (candidate.operandCount > 0) part.waiting.Add(&candidate);
            part.endsWithOperator = true;
            if (!candidate.isFunction) return true;
            ParseArguments(candidate.operandCount);
            return false;
        }
        AddOperand({.variable = FindVariable(name)});
        return false;
    }

    void ParseArguments(int count) {
        if (position >= text.Length() || text[position] != '(') Fail("Invalid function in '{0}'.");
        ++position;
        for (int i = 0; i < count; ++i) ParseSubexpression();
    }

    // Writes down the waiting operators that bind at least this tightly.
    void Reduce(Subexpression& part, int precedence) {
        while (!part.waiting.IsEmpty() && part.waiting.back()->precedence <= precedence) {
            const Operator& next = *part.waiting.back();
            if (CountOperands(part) < next.operandCount)
                throw ZException(
                    ZFormat("Not enough arguments for '{0}' in '{1}'.", ZString(next.name), text));
            int depth = 0;
            for (int i = 0; i < next.operandCount; ++i)
                depth = std::max(depth, depths.TakeAt(depths.Count() - 1));
            AddOperand({.operation = &next}, depth + 1);
            part.waiting.pop_back();
        }
    }

    void AddOperand(const ZExpression::Step& step, int depth = 1) {
        if (depth > ZExpression::MaxDepth) FailIncomplete();
        steps.Add(step);
        depths.Add(depth);
    }
    int CountOperands(const Subexpression& part) const { return depths.Count() - part.operandStart; }

    int FindVariable(const ZString& name) const {
        for (size_t i = 0; i < variables.size(); ++i)
            if (name.EqualsNoCase(variables[i])) return static_cast<int>(i);
        return -1;
    }

    // Reads the present character and all that follow as long as `belongs` is true.
    template <typename Belongs>
    ZString Read(Belongs belongs) {
        const int start = position++;
        while (position < text.Length() && belongs(text[position])) ++position;
        return text.SubString(start, position - start);
    }
    ZString ReadNumber() {
        return Read([](char16_t next) { return IsDigit(next) || next == '.'; });
    }
    ZString ReadName() { return Read(ZCharFilter::IsLetterOrDigit); }
    ZString ReadSymbol() {
        return Read([](char16_t next) {
            const bool endsSymbol = next == '(' || next == '-' || next == '!' || next == ',';
            return !ZCharFilter::IsLetterOrDigit(next) && !endsSymbol;
        });
    }

    ZList<ZExpression::Step>& steps;
    ZString text;
    std::span<const char* const> variables;
    int position = 0;
    int nesting = 0;
    ZList<int> depths;  // of each operand that no operator has taken yet
};

ZExpression::ZExpression(const ZString& text, std::span<const char* const> variables) {
    ZExpressionParser(*this, text, variables).Parse();
}

double ZExpression::Evaluate(const double* values) const {
    double stack[MaxOperands];
    double* end = stack;
    for (const Step& step : steps) {
        if (step.operation) {
            end -= step.operation->operandCount;
            *end = step.operation->compute(end);
        } else {
            *end = step.variable >= 0 ? values[step.variable] : step.constant;
        }
        ++end;
    }
    return *stack;
}
