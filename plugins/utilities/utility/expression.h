#pragma once

#include <span>

#include "core/list.h"
#include "core/text/string.h"

// A formula that a user typed, made ready to be computed for every sample.
//
//     const char* const names[] = {"x", "gain"};
//     const ZExpression expression("sin(pi * x) * gain", names);
//     const double values[] = {0.5, 2};
//     expression.Evaluate(values);  // 2
//
// Names compare without case; one that is not among the variables counts as 0.
class ZExpression {
public:
    // Throws a ZException that tells the user why the text cannot be understood.
    ZExpression(const ZString& text, std::span<const char* const> variables);

    double Evaluate(const double* values) const;

private:
    friend class ZExpressionParser;
    // How deep operations may be nested in each other.
    static constexpr int MaxDepth = 1000;
    // Each open operator can keep two operands waiting for its third one.
    static constexpr int MaxOperands = 2 * MaxDepth + 1;

    struct Operator;
    static const Operator operators[];

    // Puts a number on a stack, or replaces the uppermost ones by the result of an operation.
    struct Step {
        const Operator* operation = nullptr;
        int variable = -1;
        double constant = 0;
    };
    ZList<Step> steps;
};
