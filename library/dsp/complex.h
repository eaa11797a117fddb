#pragma once

#include <complex>

#include "core/exception.h"

// A complex number that refuses to be divided by zero.
struct ZComplex : std::complex<double> {
    using std::complex<double>::complex;
    ZComplex(const std::complex<double>& value) : std::complex<double>(value) {}

    ZComplex& operator/=(const ZComplex& divisor) {
        if (divisor == 0.0) throw ZException("Complex division by zero.");
        std::complex<double>::operator/=(divisor);
        return *this;
    }
};
