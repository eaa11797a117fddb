#pragma once

#include <algorithm>
#include <cmath>

// Bends loud samples smoothly towards full scale and leaves those below a threshold linear. An input of 1
// gives exactly 1, and nothing gets louder than that.
class ZSoftSaturator {
public:
    static constexpr int ShapeCount = 7;

    ZSoftSaturator() { SetShape(0, 0); }

    // Shape 0 … 6, threshold 0 … 1.
    void SetShape(int newShape, double newThreshold);

    double Shape(double x) const { return IsLinear(x) ? x * normaliser : Bend(x); }
    bool IsLinear(double x) const { return std::abs(x) < threshold; }

    // The difference that Shape makes to a sample, with even harmonics as analog equipment has them.
    double GetBend(double x, double evenHarmonics) const { return AddEven(Shape(x) - x, evenHarmonics); }
    // The same for a sample for which IsLinear holds: without the branch, loops are much faster.
    double GetLinearBend(double x, double evenHarmonics) const {
        return AddEven(x * normaliser - x, evenHarmonics);
    }
    // Adds GetBend to each sample, multiplied by amount, amount + step, amount + 2 · step …
    void Blend(float* samples, int count, double amount, double step, double evenHarmonics) const;

private:
    static double AddEven(double bend, double amount) {
        // Clamped, because the square would outgrow the sample itself and reverse the sign of loud ones.
        return bend + std::min(amount * std::min(bend * bend, 1.0), 1.0);
    }
    double Bend(double x) const;
    double Curve(double x) const;

    int shape = 0;
    double threshold = 0;
    double normaliser = 1;
    double drive = 1;
    double scale = 1;
};
