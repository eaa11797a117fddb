#pragma once

#include "core/list.h"
#include "values/enums.h"

// A window function: the weights that fade a block in and out before its Fourier transform.
class ZSignalWindow {
public:
    // Fills the values and both sums. With `complementary` the first half becomes 1 minus the second one, so
    // that windows overlapping by half add up to 1.
    void Compute(int newSize, ZSignalWindowType newType, bool complementary);

    ZList<float> values;
    ZSignalWindowType type = ZSignalWindowType::Rectangular;
    int size = 0;
    float sum = 0;
    float sumOfSquares = 0;
    double kaiserAttenuation = 170;  // dB; the Kaiser window is computed for it
};

// The modified Bessel function of the first kind, order 0.
double ZBesselI0(double x);

// The Kaiser window, for x from −1 to 1 (0 is its middle).
class ZKaiserWindow {
public:
    explicit ZKaiserWindow(double attenuation);
    double GetValue(double x) const;

private:
    double beta;
    double scale;
};
