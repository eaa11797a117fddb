#include "dsp/vector.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <vector>

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

float SampleA(int i) {
    return 0.25f * ((i * 7) % 11) - 1;
}
float SampleB(int i) {
    return 0.5f * ((i * 5) % 13) - 3;
}

struct Operation {
    const char* name;
    std::function<void(float* out, const float* source, int count)> run;
    std::function<float(float out, float source, int i)> expected;
};

const Operation operations[] = {
    {"Scale", [](float* out, const float*, int n) { ZVectorScale(out, n, 3); },
     [](float a, float, int) { return a * 3; }},
    {"AddConstant", [](float* out, const float*, int n) { ZVectorAddConstant(out, n, 3); },
     [](float a, float, int) { return a + 3; }},
    {"Negate", [](float* out, const float*, int n) { ZVectorNegate(out, n); },
     [](float a, float, int) { return -a; }},
    {"Clamp", [](float* out, const float*, int n) { ZVectorClamp(out, n, -0.5f, 0.75f); },
     [](float a, float, int) { return std::fmin(std::fmax(a, -0.5f), 0.75f); }},
    {"Add", ZVectorAdd, [](float a, float b, int) { return a + b; }},
    {"Subtract", ZVectorSubtract, [](float a, float b, int) { return a - b; }},
    {"ScaleCopy", [](float* out, const float* s, int n) { ZVectorScaleCopy(out, s, n, 3); },
     [](float, float b, int) { return b * 3; }},
    {"MultiplyAdd", [](float* out, const float* s, int n) { ZVectorMultiplyAdd(out, s, n, 3); },
     [](float a, float b, int) { return a + b * 3; }},
    {"Multiply", [](float* out, const float* s, int n) { ZVectorMultiply(out, out, s, n); },
     [](float a, float b, int) { return a * b; }},
    {"Mix", [](float* out, const float* s, int n) { ZVectorMix(out, out, 2, s, 3, n); },
     [](float a, float b, int) { return a * 2 + b * 3; }},
    {"MultiplyRamp", [](float* out, const float* s, int n) { ZVectorMultiplyRamp(out, s, n, 1, 0.5f); },
     [](float, float b, int i) { return b * (1 + i * 0.5f); }},
    {"MultiplyRampAdd", [](float* out, const float* s, int n) { ZVectorMultiplyRampAdd(out, s, n, 1, 0.5f); },
     [](float a, float b, int i) { return a + b * (1 + i * 0.5f); }},
};

}  // namespace

// Every length up to two iterations of the widest loop, at every alignment, from another array and in place.
TEST(Vector, ChangesExactlyItsElements) {
    for (const Operation& operation : operations) {
        for (int offset = 0; offset < 4; ++offset) {
            for (int count = 0; count <= 40; ++count) {
                for (bool inPlace : {false, true}) {
                    std::vector<float> out(50), source(50);
                    for (int i = 0; i < 50; ++i) out[i] = SampleA(i), source[i] = SampleB(i);
                    const std::vector<float> before = out;
                    const std::vector<float>& read = inPlace ? before : source;

                    operation.run(out.data() + offset, (inPlace ? out : source).data() + offset, count);
                    for (int i = 0; i < 50; ++i) {
                        const int element = i - offset;
                        const bool inside = element >= 0 && element < count;
                        const float expected =
                            inside ? operation.expected(before[i], read[i], element) : before[i];
                        ASSERT_FLOAT_EQ(out[i], expected)
                            << operation.name << " count " << count << " offset " << offset << " at " << i;
                    }
                }
            }
        }
    }
}

TEST(Vector, ReducesEveryElementOnce) {
    for (int offset = 0; offset < 4; ++offset) {
        for (int count = 0; count <= 40; ++count) {
            std::vector<float> a(44), b(44);
            for (int i = 0; i < 44; ++i) a[i] = SampleA(i), b[i] = SampleB(i);
            float sum = 0, dot = 0, largest = 0, low = 99, high = -99;
            for (int i = offset; i < offset + count; ++i) {
                sum += a[i], dot += a[i] * b[i], largest = std::fmax(largest, std::abs(b[i]));
                low = std::fmin(low, b[i]), high = std::fmax(high, b[i]);
            }
            EXPECT_FLOAT_EQ(ZVectorSum(&a[offset], count), sum);
            EXPECT_FLOAT_EQ(ZVectorDot(&a[offset], &b[offset], count), dot);
            EXPECT_EQ(ZVectorMaxAbs(&b[offset], count), largest);
            float foundLow = 99, foundHigh = -99;
            ZVectorMinMax(&b[offset], count, &foundLow, &foundHigh);
            EXPECT_EQ(foundLow, low);
            EXPECT_EQ(foundHigh, high);
        }
    }
}

TEST(Vector, NaNNeitherPassesAClampNorMovesAPeak) {
    std::vector<float> data(21, 0.5f);
    data[3] = data[20] = notANumber;
    EXPECT_EQ(ZVectorMaxAbs(data.data(), 21), 0.5f);
    ZVectorClamp(data.data(), 21, -1, 1);
    EXPECT_EQ(data[3], -1);
    EXPECT_EQ(data[20], -1);
}

TEST(Vector, SilencesWhatHoldsNoNumbers) {
    std::vector<float> data(21, 0.5f);
    ZSilenceInvalid(data.data(), 21);
    EXPECT_EQ(data[20], 0.5f);
    data[20] = notANumber;
    ZSilenceInvalid(data.data(), 21);
    EXPECT_EQ(ZVectorMaxAbs(data.data(), 21), 0);
    EXPECT_FALSE(std::isnan(data[20]));
}

TEST(Vector, MatrixMixesInPlace) {
    for (int count : {1, 7, 32}) {
        std::vector<float> left(count), right(count);
        for (int i = 0; i < count; ++i) left[i] = SampleA(i), right[i] = SampleB(i);
        std::vector<float> sumLeft(count, 1), sumRight(count, 2);
        ZVectorMatrix2x2Accumulate(sumLeft.data(), sumRight.data(), left.data(), right.data(), count, 1, 2, 3,
                                   4);
        ZVectorMatrix2x2(left.data(), right.data(), left.data(), right.data(), count, 1, 2, 3, 4);
        for (int i = 0; i < count; ++i) {
            EXPECT_FLOAT_EQ(left[i], SampleA(i) + 2 * SampleB(i));
            EXPECT_FLOAT_EQ(right[i], 3 * SampleA(i) + 4 * SampleB(i));
            EXPECT_FLOAT_EQ(sumLeft[i], 1 + left[i]);
            EXPECT_FLOAT_EQ(sumRight[i], 2 + right[i]);
        }
    }
}

TEST(Vector, MultipliesAndMeasuresComplexNumbers) {
    std::vector<float> a(22), b(22), product(22), magnitude(11);
    for (int i = 0; i < 11; ++i) a[2 * i] = 1, a[2 * i + 1] = 2, b[2 * i] = 3, b[2 * i + 1] = -4;
    ZVectorComplexMultiply(product.data(), a.data(), b.data(), 11);
    ZVectorMagnitude(magnitude.data(), b.data(), 11);
    for (int i = 0; i < 11; ++i) {
        EXPECT_EQ(product[2 * i], 11);
        EXPECT_EQ(product[2 * i + 1], 2);
        EXPECT_EQ(magnitude[i], 5);
    }
}

TEST(Vector, CurvesFollowTheirPoints) {
    const double c[] = {2, -3, 0.5, 1, -1};
    for (int count : {0, 1, 5, 18}) {
        std::vector<double> out(count + 1, 99);
        std::vector<float> outFloat(count + 1, 99);
        const auto check = [&](auto expected) {
            for (int i = 0; i < count; ++i) {
                const double value = expected(0.1 + i * 0.05);
                EXPECT_NEAR(out[i], value, 1e-12);
                EXPECT_NEAR(outFloat[i], value, 1e-6 * (1 + std::abs(value)));
            }
            EXPECT_EQ(out[count], 99);
            EXPECT_EQ(outFloat[count], 99);
        };
        ZPolyQuadratic(c, out.data(), 0.1, 0.05, count);
        ZPolyQuadraticFloat(c, outFloat.data(), 0.1, 0.05, count);
        check([&](double x) { return c[0] * x * x + c[1] * x + c[2]; });
        ZPolyCubic(c, out.data(), 0.1, 0.05, count);
        ZPolyCubicFloat(c, outFloat.data(), 0.1, 0.05, count);
        check([&](double x) { return c[0] * x * x * x + c[1] * x * x + c[2] * x + c[3]; });
        ZPolyFourthOrder(c, out.data(), 0.1, 0.05, count);
        ZPolyFourthOrderFloat(c, outFloat.data(), 0.1, 0.05, count);
        check([&](double x) {
            return std::pow(x, 4) * c[0] + x * x * x * c[1] + x * x * c[2] + x * c[3] + c[4];
        });
        // x = 0.5 t² + 0.5 t
        ZPolyBezier(c, 0.25, out.data(), 0.1, 0.05, count);
        ZPolyBezierFloat(c, 0.25, outFloat.data(), 0.1, 0.05, count);
        check([&](double x) {
            const double t = std::sqrt(0.25 + 2 * x) - 0.5;
            return c[0] * t * t + c[1] * t + c[2];
        });
    }
}
