#include "dsp/vector.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace {

// A destination may be one of the sources. The compiler vectorises such loops only with the promise (ivdep)
// that the arrays do not overlap in any other way.
template <typename Step>
inline void ForEach(int count, Step step) {
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) step(i);
}

// Four elements at once. Reductions are vectorised by hand, since the compiler may not reorder additions.
using Lanes = float __attribute__((vector_size(16)));

template <typename T>
inline T Read(const float* data, int index) {
    T value;
    std::memcpy(&value, data + index, sizeof value);
    return value;
}

// Comparisons for single values as well as lanes, which answer `a` when `b` is NaN.
constexpr auto larger = [](auto a, auto b) { return b > a ? b : a; };
constexpr auto smaller = [](auto a, auto b) { return b < a ? b : a; };
constexpr auto sum = [](auto a, auto b) { return a + b; };

// Combines valueAt(type, index) of all elements. There are several running results, because in a single one
// each step would have to wait for the one before.
template <typename ValueAt, typename Combine>
inline float Reduce(int count, float initial, ValueAt valueAt, Combine combine) {
    Lanes results[4];
    for (Lanes& result : results) result = Lanes{initial, initial, initial, initial};
    int i = 0;
    for (; i + 16 <= count; i += 16) {
        results[0] = combine(results[0], valueAt(Lanes(), i));
        results[1] = combine(results[1], valueAt(Lanes(), i + 4));
        results[2] = combine(results[2], valueAt(Lanes(), i + 8));
        results[3] = combine(results[3], valueAt(Lanes(), i + 12));
    }
    const Lanes lanes = combine(combine(results[0], results[1]), combine(results[2], results[3]));
    float result = combine(combine(lanes[0], lanes[2]), combine(lanes[1], lanes[3]));
    for (; i < count; ++i) result = combine(result, valueAt(float(), i));
    return result;
}

template <int Degree, typename T>
inline void RenderPolynomial(const double* coefficients, T* out, double x, double step, int count) {
    std::array<double, Degree + 1> factors;
    std::copy_n(coefficients, factors.size(), factors.begin());
    ForEach(count, [=](int i) {
        const double at = x + i * step;
        double value = factors[0];
        for (int power = 1; power <= Degree; ++power) value = value * at + factors[power];
        out[i] = static_cast<T>(value);
    });
}

}  // namespace

void ZVectorScale(float* data, int count, float factor) {
    ForEach(count, [=](int i) { data[i] *= factor; });
}

void ZVectorAddConstant(float* data, int count, float value) {
    ForEach(count, [=](int i) { data[i] += value; });
}

void ZVectorNegate(float* data, int count) {
    ForEach(count, [=](int i) { data[i] = -data[i]; });
}

void ZVectorClamp(float* data, int count, float minimum, float maximum) {
    ForEach(count, [=](int i) { data[i] = smaller(maximum, larger(minimum, data[i])); });
}

void ZSilenceInvalid(float* samples, int count) {
    if (!std::isfinite(ZVectorSum(samples, count))) std::fill_n(samples, count, 0.0f);
}

void ZVectorAdd(float* destination, const float* source, int count) {
    ForEach(count, [=](int i) { destination[i] += source[i]; });
}

void ZVectorSubtract(float* destination, const float* source, int count) {
    ForEach(count, [=](int i) { destination[i] -= source[i]; });
}

void ZVectorScaleCopy(float* destination, const float* source, int count, float factor) {
    ForEach(count, [=](int i) { destination[i] = source[i] * factor; });
}

void ZVectorMultiplyAdd(float* destination, const float* source, int count, float factor) {
    ForEach(count, [=](int i) { destination[i] += source[i] * factor; });
}

void ZVectorMultiply(float* destination, const float* a, const float* b, int count) {
    ForEach(count, [=](int i) { destination[i] = a[i] * b[i]; });
}

void ZVectorComplexMultiply(float* destination, const float* a, const float* b, int pairs) {
    ForEach(pairs, [=](int i) {
        const float realA = a[2 * i], imaginaryA = a[2 * i + 1];
        const float realB = b[2 * i], imaginaryB = b[2 * i + 1];
        destination[2 * i] = realA * realB - imaginaryA * imaginaryB;
        destination[2 * i + 1] = realA * imaginaryB + imaginaryA * realB;
    });
}

void ZVectorMix(float* destination, const float* a, float gainA, const float* b, float gainB, int count) {
    ForEach(count, [=](int i) { destination[i] = a[i] * gainA + b[i] * gainB; });
}

void ZVectorMultiplyRamp(float* destination, const float* source, int count, float start, float step) {
    ForEach(count, [=](int i) { destination[i] = source[i] * (start + i * step); });
}

void ZVectorMultiplyRampAdd(float* destination, const float* source, int count, float start, float step) {
    ForEach(count, [=](int i) { destination[i] += source[i] * (start + i * step); });
}

void ZVectorMatrix2x2(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                      float a, float b, float c, float d) {
    ForEach(count, [=](int i) {
        const float left = inLeft[i], right = inRight[i];
        outLeft[i] = left * a + right * b;
        outRight[i] = left * c + right * d;
    });
}

void ZVectorMatrix2x2Accumulate(float* outLeft, float* outRight, const float* inLeft, const float* inRight,
                                int count, float a, float b, float c, float d) {
    ForEach(count, [=](int i) {
        const float left = inLeft[i], right = inRight[i];
        outLeft[i] += left * a + right * b;
        outRight[i] += left * c + right * d;
    });
}

void ZVectorConvolve(float* destination, const float* source, int count, const float* taps, int tapCount) {
    // As many sums as fit into the registers.
    constexpr int width = 8, step = 4 * width;
    int i = 0;
    for (; i + step <= count; i += step) {
        Lanes sums[width];
#pragma GCC unroll 8
        for (int lane = 0; lane < width; ++lane) sums[lane] = Read<Lanes>(source, i + 4 * lane) * taps[0];
        for (int tap = 1; tap < tapCount; ++tap) {
#pragma GCC unroll 8
            for (int lane = 0; lane < width; ++lane)
                sums[lane] += Read<Lanes>(source, i + tap + 4 * lane) * taps[tap];
        }
        std::memcpy(destination + i, sums, sizeof sums);
    }
    for (; i < count; ++i) {
        destination[i] = source[i] * taps[0];
        for (int tap = 1; tap < tapCount; ++tap) destination[i] += source[i + tap] * taps[tap];
    }
}

float ZVectorSum(const float* data, int count) {
    return Reduce(
        count, 0, [=](auto type, int i) { return Read<decltype(type)>(data, i); }, sum);
}

float ZVectorDot(const float* a, const float* b, int count) {
    const auto product = [=](auto type, int i) {
        return Read<decltype(type)>(a, i) * Read<decltype(type)>(b, i);
    };
    return Reduce(count, 0, product, sum);
}

float ZVectorMaxAbs(const float* data, int count) {
    const auto magnitude = [=](auto type, int i) {
        const auto value = Read<decltype(type)>(data, i);
        return larger(value, -value);
    };
    return Reduce(count, 0, magnitude, larger);
}

void ZVectorMinMax(const float* data, int count, float* minimum, float* maximum) {
    if (count <= 0) return;
    const auto value = [=](auto type, int i) { return Read<decltype(type)>(data, i); };
    *minimum = Reduce(count, data[0], value, smaller);
    *maximum = Reduce(count, data[0], value, larger);
}

void ZVectorMagnitude(float* destination, const float* complexSource, int count) {
    ForEach(count, [=](int i) {
        const float real = complexSource[2 * i], imaginary = complexSource[2 * i + 1];
        destination[i] = std::sqrt(real * real + imaginary * imaginary);
    });
}

template <typename T>
void ZPolyQuadratic(const double coefficients[3], T* out, double x, double step, int count) {
    RenderPolynomial<2>(coefficients, out, x, step, count);
}

template <typename T>
void ZPolyCubic(const double coefficients[4], T* out, double x, double step, int count) {
    RenderPolynomial<3>(coefficients, out, x, step, count);
}

template <typename T>
void ZPolyFourthOrder(const double coefficients[5], T* out, double x, double step, int count) {
    RenderPolynomial<4>(coefficients, out, x, step, count);
}

template <typename T>
void ZPolyBezier(const double coefficients[3], double control, T* out, double x, double step, int count) {
    const T a = static_cast<T>(coefficients[0]), b = static_cast<T>(coefficients[1]),
            c = static_cast<T>(coefficients[2]), start = static_cast<T>(control);
    ForEach(count, [=](int i) {
        const double at = x + i * step;
        // at = (1 − 2 · control) · t² + 2 · control · t, solved for t in the form that also holds where the
        // square term is 0. Rounding may take the root's argument just below 0.
        const double square = control * control + (1 - 2 * control) * at;
        const T t = static_cast<T>(at) / (start + std::sqrt(static_cast<T>(std::abs(square) + 1e-30)));
        out[i] = (a * t + b) * t + c;
    });
}

template void ZPolyQuadratic(const double*, float*, double, double, int);
template void ZPolyQuadratic(const double*, double*, double, double, int);
template void ZPolyCubic(const double*, float*, double, double, int);
template void ZPolyCubic(const double*, double*, double, double, int);
template void ZPolyFourthOrder(const double*, float*, double, double, int);
template void ZPolyFourthOrder(const double*, double*, double, double, int);
template void ZPolyBezier(const double*, double, float*, double, double, int);
template void ZPolyBezier(const double*, double, double*, double, double, int);
