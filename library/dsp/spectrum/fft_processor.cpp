#include "dsp/spectrum/fft_processor.h"

#include "dsp/vector.h"

ZAudioFFTProcessor::ZAudioFFTProcessor() {
    size = 1024;
    complementaryWindow = true;
    fft.normalise = false;
}

void ZAudioFFTProcessor::Prepare(int newSize, int newOverlapCount) {
    size = newSize;
    overlap = 1 - 1.0 / newOverlapCount;
    UpdateSettings();
    fft.gain = 1 / ((synthesisWindow ? window.sumOfSquares : window.sum) * newOverlapCount);
    sums.SetCount(size + GetHop());
    Reset();
}

void ZAudioFFTProcessor::Reset() {
    std::fill(frame.begin(), frame.end(), 0.0f);
    std::fill(sums.begin(), sums.end(), 0.0f);
    fill = size - GetHop();
    position = 0;
}

void ZAudioFFTProcessor::Process(float* samples, int count) {
    while (count > 0) {
        // The sums are shifted only now: the last frame may have been put back after the previous call.
        if (position == GetHop()) {
            std::copy(sums.begin() + position, sums.end(), sums.begin());
            std::fill(sums.end() - position, sums.end(), 0.0f);
            position = 0;
        }
        const int length = std::min(count, GetMissingCount());
        Feed(samples, length);
        std::copy_n(sums.data() + position, length, samples);
        samples += length;
        count -= length;
        position += length;
    }
}

void ZAudioFFTProcessor::Recode(ZAudioFFTProcessor& other, StereoCoder code) {
    code(frame.data(), other.frame.data(), frame.data(), other.frame.data(), frame.Count());
    code(sums.data(), other.sums.data(), sums.data(), other.sums.data(), sums.Count());
}

void ZAudioFFTProcessor::PutBack(float* spectrum) {
    fft.Inverse(spectrum);
    if (synthesisWindow) ZVectorMultiply(spectrum, spectrum, window.values.data(), size);
    ZVectorAdd(sums.data() + GetHop(), spectrum, size);
}
