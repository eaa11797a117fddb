#pragma once

#include <variant>

#include "dsp/envelope.h"

// Evaluates a drawn curve fast: the points become a list of segments with a closed form each. A cursor stays
// at the segment in use, so values are read in ascending order of x; Rewind before going back.
//
// A computer that is built again reuses its memory. It does not refer to the envelope, and serves one thread
// at a time.
class ZEnvelopeComputer {
public:
    // A flat line at 0.
    ZEnvelopeComputer();
    explicit ZEnvelopeComputer(const ZEnvelope& envelope) { Build(envelope); }

    // Before the first point and after the last one the curve goes on with their values.
    void Build(const ZEnvelope& envelope);

    double GetValue(double x);
    void Rewind(double x);
    // The values at x, x + step, x + 2 · step …, at least three times as fast as one by one. The step is not
    // negative.
    void Render(float* out, double x, double step, int count);
    void RenderDouble(double* out, double x, double step, int count);

    // How many stairs or pulses a curvature stands for.
    static int CountSteps(double c);

private:
    // The curves run over u, from 0 at the start of a segment to 1 at its end: a short segment far from 0 is
    // then as exact as any other.
    struct Polynomial {
        double Value(double u) const;
        double Slope(double u) const;
        template <typename T>
        void Render(T* out, double u, double step, int count) const;

        int degree;
        double coefficients[5];  // for u⁴, u³, u², u and 1
    };
    struct Exponencial {
        double Value(double u) const;
        template <typename T>
        void Render(T* out, double u, double step, int count) const;

        double start, rise, power;
    };
    struct Bezier {
        double Value(double u) const;
        template <typename T>
        void Render(T* out, double u, double step, int count) const;

        double root[4];
        double coefficients[3];
    };
    struct Stairs {
        double Value(double u) const;
        template <typename T>
        void Render(T* out, double u, double step, int count) const;

        double start, rise, count;
    };
    struct Pulses {
        double Value(double u) const;
        template <typename T>
        void Render(T* out, double u, double step, int count) const;

        double even, odd, count;
    };

    struct Segment {
        double GetValue(double x) const;
        // Direction −1 looks to the left of x, 1 to the right.
        double GetSlope(double x, int direction) const;

        double end;  // where the next segment takes over
        double start;
        double scale;  // 1 / length
        std::variant<Polynomial, Exponencial, Bezier, Stairs, Pulses> curve;
    };

    struct Position {
        double x, y;
    };
    static Segment Constant(double end, double value);
    static Segment Cubic(Position start, double startSlope, Position end, double endSlope);
    static Segment BezierThrough(Position start, Position control, Position end);
    static Segment Between(const ZEnvelope::Point& start, const ZEnvelope::Point& end);

    void ConnectSmoothly(const ZEnvelope& envelope);
    void RoundCorners(const ZEnvelope& envelope);

    template <typename T>
    void RenderTo(T* out, double x, double step, int count);

    ZList<Segment> segments;
    int cursor = 0;
};
