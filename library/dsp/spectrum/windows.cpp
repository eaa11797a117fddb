#include "dsp/spectrum/windows.h"

#include <cmath>
#include <numbers>

#include "dsp/vector.h"

double ZBesselI0(double x) {
    double sum = 1, term = 1;
    for (int k = 1; k <= 25; ++k) {
        term *= x / 2 / k;
        sum += term * term;
        if (term * term < 1e-8 * sum) break;
    }
    return sum;
}

ZKaiserWindow::ZKaiserWindow(double attenuation)
    : beta(attenuation >= 20 ? 0.1102 * (attenuation - 8.7) : 0), scale(1 / ZBesselI0(beta)) {}

double ZKaiserWindow::GetValue(double x) const {
    return ZBesselI0(beta * std::sqrt(1 - x * x)) * scale;
}

void ZSignalWindow::Compute(int newSize, ZSignalWindowType newType, bool complementary) {
    size = newSize;
    type = newType;
    values.SetCount(size);

    const ZKaiserWindow kaiser(kaiserAttenuation);
    const auto valueAt = [&](int i) -> double {
        const double x = size > 1 ? 2.0 * i / (size - 1) - 1 : 0;  // −1 … 1
        const double wave = std::cos(std::numbers::pi * x);
        using enum ZSignalWindowType;
        switch (type) {
            case Rectangular:
                return 1;
            case Hamming:
                return 0.53836 + 0.46164 * wave;
            case Hann:
                return 0.5 + 0.5 * wave;
            case Blackman:
                return 0.34 + 0.5 * wave + 0.16 * wave * wave;
            case Cosine:
                return std::cos(std::numbers::pi / 2 * x);
            case Lanczos:
                return std::abs(x) < 1e-50 ? 1 : std::sin(x) / x;
            case Bartlett:
                return 1 - std::abs(x);
            case Gauss:
                return std::exp(-0.5 * (x / 0.4) * (x / 0.4));
            case Kaiser:
                return kaiser.GetValue(2 * (i - size / 2.0) / size);
        }
        throw ZException("Unknown signal window type.");
    };
    for (int i = 0; i < size; ++i) values[i] = static_cast<float>(valueAt(i));

    if (complementary) {
        for (int i = 0; i < size / 2; ++i) values[i] = 1 - values[i + size / 2];
    }
    sum = ZVectorSum(values.data(), size);
    sumOfSquares = ZVectorDot(values.data(), values.data(), size);
}
