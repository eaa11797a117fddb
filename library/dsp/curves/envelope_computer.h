#pragma once

#include "dsp/curves/envelope.h"

// Evaluates a drawn curve fast: the points become a list of segments with a closed form each. A cursor stays
// at the segment in use, so values are read in ascending order of x; Rewind before going back.
//
// A computer that is built again reuses its memory. It does not refer to the envelope, and serves one thread
// at a time.
class ZEnvelopeComputer {
public:
    // A flat line at 0.
    ZEnvelopeComputer();
    explicit ZEnvelopeComputer(const ZEnvelope& envelope);
    ZEnvelopeComputer(const ZEnvelopeComputer& other);
    ZEnvelopeComputer& operator=(const ZEnvelopeComputer& other);
    ~ZEnvelopeComputer();

    // Before the first point and after the last one the curve goes on with their values.
    void Build(const ZEnvelope& envelope);
    // Reserves memory, so that a later Build of this envelope allocates nothing.
    void MakeRoomFor(const ZEnvelope& envelope);
    // The same for any envelope with up to this many points.
    void Reserve(int pointCount);

    double GetValue(double x);
    void Rewind(double x);
    // Replaces each x by its value, in any order. The values are clamped to the envelope's range, since a
    // smooth segment beside a steep one can overshoot it.
    void Map(float* values, int count);
    // The values at x, x + step, x + 2 · step …, at least three times as fast as one by one. The step is not
    // negative.
    void Render(float* out, double x, double step, int count);
    void RenderDouble(double* out, double x, double step, int count);

    // From this x on the curve stays 0 and need not be evaluated; 1.7e308 when it does not end at 0.
    double GetZeroFrom() const;

    // How many stairs or pulses a curvature stands for.
    static int CountSteps(double c);

private:
    struct Segment;

    void ConnectSmoothly(const ZEnvelope& envelope);
    void RoundCorners(const ZEnvelope& envelope);
    template <typename T>
    void RenderTo(T* out, double x, double step, int count);

    ZList<Segment> segments;
    int cursor = 0;
    double minimum = 0;
    double maximum = 0;
};
