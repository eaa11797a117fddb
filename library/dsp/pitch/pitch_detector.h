#pragma once

#include "core/threads/relaxed.h"
#include "dsp/spectrum/fft_reader.h"
#include "dsp/turns.h"

// What the spectra of overlapping frames tell about pitch: how loud each bin is, which one holds the
// fundamental, and, from how far the phase of a bin has turned since the frame before, its exact frequency.
class ZPitchFFTBase {
public:
    // The overlap factor is the number of frames that begin within one frame.
    void Initialize(double overlapFactor, double sampleRate, int size);
    void Analyze(const float* spectrum);

    // The bin of the fundamental between 50 and 2000 Hz, -1 when there is none.
    int FindPeakBin();
    // The phase change of a bin since the previous frame, as the angle of a complex number.
    struct Turn {
        double real, imaginary;
    };
    Turn GetTurn(int bin) const {
        const double real = current[2 * bin], imaginary = current[2 * bin + 1];
        const double formerReal = previous[2 * bin], formerImaginary = previous[2 * bin + 1];
        return {real * formerReal + imaginary * formerImaginary,
                imaginary * formerReal - real * formerImaginary};
    }
    // In hertz.
    double GetFrequency(int bin, const Turn& turn) const {
        // A tone at the centre of the bin turns by bin / overlapFactor; the rest tells how far off it is.
        const double rest = ZGetTurn(turn.real, turn.imaginary) - bin / overlapFactor;
        return (bin + ZWrapTurn(rest) * overlapFactor) * binWidth;
    }
    double GetFrequency(int bin) const { return GetFrequency(bin, GetTurn(bin)); }
    float GetLargestMagnitude() const { return largest; }
    // Whether the sound lies outside the range of FindPeakBin, which has then found only traces of it.
    bool HasOnlyTraces() const { return strongestPeak < 0.003f * largest; }

    ZList<float> magnitudes;  // size / 2

protected:
    double overlapFactor = 1;
    double binWidth = 0;   // Hz
    ZList<float> current;  // the spectrum, packed as ZRealFFT says

private:
    int FindLargestPeak() const;

    ZList<float> previous;
    int frameCount = 0;  // since Initialize, counted up to 2
    int firstBin = 0;
    int endBin = 0;
    float largest = 0;
    float strongestPeak = 0;
    ZList<float> peaks;
};

// Detects the pitch of one voice. During silence the latest pitch stays.
//
//     detector.SetSampleRate(48000);         // when its owner is prepared
//     detector.Feed(inputs[0], sampleCount);  // on the audio thread
//     const double hertz = detector.pitch;    // anywhere; 0 = none yet
class ZPitchDetectorFFT : public ZAudioFFTReader {
public:
    ZPitchDetectorFFT() { overlap = 0.5; }

    // Starts the detection anew.
    void SetSampleRate(double newRate);
    // To be called after a change of the overlap; also starts anew, and does not allocate.
    void UpdateSettings() override;
    // To be called after a change of the stabilization time.
    void UpdateStabilityCount();

    ZRelaxed<double> pitch = 0;  // Hz

    double threshold = -1;  // a linear level; 0 or less = no threshold
    double minFrequency = 50;
    double maxFrequency = 2000;
    double stabilizationTime = 0;  // seconds for which a new pitch must last before it counts

private:
    void ProcessFrame(float* spectrum) override;
    // Whether the pitch has lasted long enough.
    bool IsStable(double frequency);

    int sampleRate = 0;
    ZPitchFFTBase analysis;
    double candidate = 0;
    int stabilityCount = 0;  // in frames
    int framesLeft = 0;
};
