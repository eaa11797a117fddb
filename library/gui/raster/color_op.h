#pragma once

#include <utility>

// The blend modes: how a drawn colour is combined with the pixels that are already there. Every drawing call
// takes one; their formulas are in pixel_operations.h. None draws nothing.
enum class ZColorOp {
    None,
    Alphablend,
    Modulate,
    Copy,
    Overlay,
    Color,
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow
};

// Turns the operation into a template argument: calls body.operator()<Op>(), and nothing for None or an
// unknown one.
template <typename Body>
void ZWithColorOp(ZColorOp op, Body&& body) {
    [&]<int... Index>(std::integer_sequence<int, Index...>) {
        ((op == ZColorOp{Index + 1} && (body.template operator()<ZColorOp{Index + 1}>(), true)) || ...);
    }
    (std::make_integer_sequence<int, 16>());
}
