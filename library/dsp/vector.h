#pragma once

// The loops that every block of audio passes through. They take arrays of any length and alignment and
// neither allocate nor keep anything. A destination may be one of the sources, but never overlap it
// otherwise.

// Small enough not to be heard, large enough to keep recursions out of denormal numbers.
inline constexpr double ZAntiDenormal = 1e-15;

void ZVectorScale(float* data, int count, float factor);
void ZVectorAddConstant(float* data, int count, float value);
void ZVectorNegate(float* data, int count);
// NaN becomes the minimum.
void ZVectorClamp(float* data, int count, float minimum, float maximum);
// Silences a piece that contains NaN or infinity, because a feedback would keep them for ever.
void ZSilenceInvalid(float* samples, int count);

void ZVectorAdd(float* destination, const float* source, int count);
void ZVectorSubtract(float* destination, const float* source, int count);
void ZVectorScaleCopy(float* destination, const float* source, int count, float factor);
void ZVectorMultiplyAdd(float* destination, const float* source, int count, float factor);

// destination = a · b
void ZVectorMultiply(float* destination, const float* a, const float* b, int count);
// destination = a · b, for interleaved complex numbers
void ZVectorComplexMultiply(float* destination, const float* a, const float* b, int pairs);
// destination = a · gainA + b · gainB
void ZVectorMix(float* destination, const float* a, float gainA, const float* b, float gainB, int count);

// The factor runs along a line: start, start + step, start + 2 · step …
void ZVectorMultiplyRamp(float* destination, const float* source, int count, float start, float step);
void ZVectorMultiplyRampAdd(float* destination, const float* source, int count, float start, float step);

// outLeft = inLeft · a + inRight · b, outRight = inLeft · c + inRight · d
void ZVectorMatrix2x2(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int count,
                      float a, float b, float c, float d);
// outLeft += inLeft · a + inRight · b, outRight += inLeft · c + inRight · d
void ZVectorMatrix2x2Accumulate(float* outLeft, float* outRight, const float* inLeft, const float* inRight,
                                int count, float a, float b, float c, float d);

// destination[i] = source[i] · taps[0] + source[i + 1] · taps[1] … The source has tapCount − 1 elements more,
// and does not overlap the destination.
void ZVectorConvolve(float* destination, const float* source, int count, const float* taps, int tapCount);

float ZVectorSum(const float* data, int count);
float ZVectorDot(const float* a, const float* b, int count);
// The largest magnitude, 0 for no elements. NaN counts as 0.
float ZVectorMaxAbs(const float* data, int count);
// Without elements both results stay unchanged.
void ZVectorMinMax(const float* data, int count, float* minimum, float* maximum);

// The magnitudes of interleaved complex numbers, into another array.
void ZVectorMagnitude(float* destination, const float* complexSource, int count);

// Polynomials over the points x, x + step, x + 2 · step …, as doubles or floats. The coefficient of the
// highest power comes first.
template <typename T>
void ZPolyQuadratic(const double coefficients[3], T* out, double x, double step, int count);
template <typename T>
void ZPolyCubic(const double coefficients[4], T* out, double x, double step, int count);
template <typename T>
void ZPolyFourthOrder(const double coefficients[5], T* out, double x, double step, int count);
// A quadratic Bézier curve over x from 0 to 1. The coefficients give its value over the curve's parameter t,
// and `control` is the x of its control point.
template <typename T>
void ZPolyBezier(const double coefficients[3], double control, T* out, double x, double step, int count);

inline constexpr auto ZPolyQuadraticFloat = ZPolyQuadratic<float>;
inline constexpr auto ZPolyCubicFloat = ZPolyCubic<float>;
inline constexpr auto ZPolyFourthOrderFloat = ZPolyFourthOrder<float>;
inline constexpr auto ZPolyBezierFloat = ZPolyBezier<float>;
