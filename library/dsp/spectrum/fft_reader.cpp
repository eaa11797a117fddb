#include "dsp/spectrum/fft_reader.h"

#include "dsp/vector.h"

void ZAudioFFTReader::UpdateSettings() {
    if (frame.Count() == size) return;
    window.Compute(size, ZSignalWindowType::Hann, complementaryWindow);
    fft.SetSize(size);
    frame.assign(size, 0);
    spectrum.SetCount(size);
    fill = 0;
}

void ZAudioFFTReader::Feed(const float* samples, int count) {
    if (frame.IsEmpty()) return;
    while (count > 0) {
        const int length = std::min(count, size - fill);
        std::copy_n(samples, length, frame.data() + fill);
        samples += length;
        count -= length;
        fill += length;
        if (fill < size) return;

        ZVectorMultiply(spectrum.data(), frame.data(), window.values.data(), size);
        fft.Forward(spectrum.data());
        // Deriving classes remember spectra, so NaN or infinity in one frame would spoil the next ones.
        ZSilenceInvalid(spectrum.data(), size);
        ZVectorAddConstant(spectrum.data(), size, ZAntiDenormal);
        ProcessFrame(spectrum.data());
        std::copy(frame.begin() + GetHop(), frame.end(), frame.begin());
        fill = size - GetHop();
    }
}
