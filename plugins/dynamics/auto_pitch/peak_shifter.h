#pragma once

#include "dsp/pitch/pitch_detector.h"

// Moves the peaks of a spectrum to where they belong at another pitch. A peak takes the bins around it along,
// as they are, and goes on from the phase that it had reached there: so its tone keeps its shape. A new one
// begins with its own phase.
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
    // The same for two that share their sounds, such as mid and side: whatever one does to a sound, the other
    // does too, so that it keeps its place between them. Changes the magnitudes.
    void AddShiftedWith(ZPitchFFTPeak& partner, float* spectrum, float* partnerSpectrum, double ratio,
                        const Formants& formants, float gain);

private:
    struct Bin {
        float real = 0, imaginary = 0;
    };
    struct Rotation {
        double real, imaginary;
    };

    // Finds out where everything goes, and moves it there.
    template <bool isPair>
    void Move(ZPitchFFTPeak* partner, double ratio, const Formants& formants);
    void AddMoved(const ZPitchFFTPeak& source, float* spectrum, float gain) const;
    void FindPeaks();
    void ComputeEnvelope();
    // Where the bins between two peaks change from the first one to the second one.
    int FindBorder(int peak, int nextPeak) const;
    template <bool isPair>
    void PlanMoves(const ZPitchFFTPeak* partner, double ratio);
    template <bool isPair>
    void MoveRegion(ZPitchFFTPeak* partner, int begin, int end, int way, const Rotation& rotation,
                    const Formants& formants);

    ZList<int> peakMarks;  // 1 where a peak is
    // One of each for every peak.
    ZList<int> peakBins;
    ZList<double> turns;  // of its tone, from one frame to the next
    ZList<double> holds;  // how strongly its own phase holds it
    ZList<int> ways;      // in bins
    ZList<Rotation> rotations;
    ZList<float> envelope;
    // What was moved to each bin, before the formants change its level.
    ZList<Bin> moved;
    ZList<float> levels, formantGains;
};
