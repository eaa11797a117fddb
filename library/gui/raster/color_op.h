#pragma once

#include <utility>

// How a drawn colour meets the pixels that are already there. Every drawing call takes one; the laws are in
// pixel_operations.h. None draws nothing.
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

// From a value to an instance: calls body.operator()<Op>() for the operation, and nothing for None or an
// unknown one.
template <typename Body>
void ZWithColorOp(ZColorOp op, Body&& body) {
    [&]<int... Index>(std::integer_sequence<int, Index...>) {
        ((op == ZColorOp{Index + 1} && (body.template operator()<ZColorOp{Index + 1}>(), true)) || ...);
    }
    (std::make_integer_sequence<int, 16>());
}
