#pragma once

#include "dsp/pitch/pitch_detector.h"

// Moves the peaks of a spectrum to where they belong at another pitch. A peak takes the bins around it along,
// as they are, and goes on from the phase that it had reached there: so its tone keeps its shape.
class ZPitchFFTPeak : public ZPitchFFTBase {
public:
    // Where the formants, the broad maxima that tell a voice, end up.
    struct Formants {
        double keep = 0;    // 0 = they move with the pitch, 1 = they stay
        double factor = 1;  // each place gets the level of the one that is this much higher
    };

    void Initialize(double overlapFactor, double sampleRate, int size);
    // Starts all phases anew.
    void ResetPhases();
    // Adds the spectrum that was analyzed, at another pitch, to the given one.
    void AddShifted(float* spectrum, double ratio, const Formants& formants, float gain);

private:
    struct Bin {
        float real = 1, imaginary = 0;
    };
    struct Rotation {
        double real, imaginary;
    };

    void FindPeaks();
    void ComputeEnvelope();
    // Where the bins between two peaks change from the first one to the second one.
    int FindBorder(int peak, int nextPeak) const;
    void PlanMoves(double ratio);
    void MoveRegion(int begin, int end, int way, const Rotation& rotation, const Formants& formants);

    ZList<int> peakMarks;  // 1 where a peak is
    // One of each for every peak.
    ZList<int> peakBins;
    ZList<double> turns;  // of its tone, from one frame to the next
    ZList<int> ways;      // in bins
    ZList<Rotation> rotations;
    ZList<float> envelope;
    // What was moved to each bin, before the formants change its level. Where nothing arrives, it remains
    // from an earlier frame.
    ZList<Bin> moved;
    ZList<float> levels, formantGains;  // of what arrived in this frame
    bool wasSilent = false;
};
