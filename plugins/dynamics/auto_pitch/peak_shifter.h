#pragma once

#include "dsp/pitch/pitch_detector.h"

// A phase vocoder that shifts the pitch of a spectrum by moving its peaks. Each peak takes the bins around it
// along unchanged, and continues the phase that the previous frame had reached at the new place, so that the
// tone goes on smoothly. A new peak begins with its own phase.
class ZPitchFFTPeak : public ZPitchFFTBase {
public:
    // Where the formants end up: the broad maxima of the spectrum that characterise a voice.
    struct Formants {
        double keep = 0;    // 0 = they move with the pitch, 1 = they stay
        double factor = 1;  // a frequency f gets the level of factor · f
    };

    void Initialize(double overlapFactor, double sampleRate, int size);
    void ResetPhases();

    // Adds the spectrum that was analyzed, at another pitch, to the given one.
    void AddShifted(float* spectrum, double ratio, const Formants& formants, float gain);
    // The same for two spectra with common sounds, such as mid and side: both are moved alike, so that each
    // sound keeps its place in the stereo image. Changes the magnitudes.
    void AddShiftedWith(ZPitchFFTPeak& partner, float* spectrum, float* partnerSpectrum, double ratio,
                        const Formants& formants, float gain);

private:
    struct Bin {
        float real = 0, imaginary = 0;
    };
    struct Rotation {
        double real, imaginary;
    };

    // Moves the peaks into `moved`, with their gains in `formantGains`.
    template <bool isPair>
    void Move(ZPitchFFTPeak* partner, double ratio, const Formants& formants);
    void AddMoved(const ZPitchFFTPeak& source, float* spectrum, float gain) const;
    void FindPeaks();
    void ComputeEnvelope();
    // The first bin between two peaks that belongs to the second one.
    int FindBorder(int peak, int nextPeak) const;
    template <bool isPair>
    void PlanMoves(const ZPitchFFTPeak* partner, double ratio);
    template <bool isPair>
    void MoveRegion(ZPitchFFTPeak* partner, int begin, int end, int way, const Rotation& rotation,
                    const Formants& formants);

    ZList<int> peakMarks;  // 1 where a peak is
    // These lists, down to `rotations`, have one element for each peak.
    ZList<int> peakBins;
    ZList<double> turns;  // the phase change of its shifted tone in one frame
    ZList<double> holds;  // how strongly it is pulled to its own phase
    ZList<int> ways;      // in bins
    ZList<Rotation> rotations;
    ZList<float> envelope;
    // What was moved to each bin, before the formants change its level.
    ZList<Bin> moved;
    ZList<float> levels, formantGains;
};
