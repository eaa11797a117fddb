#include "dsp/spectrum/fft_processor.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "dsp/vector.h"

namespace {

class Inverter final : public ZAudioFFTProcessor {
    void ProcessFrame(float* spectrum) override {
        ZVectorNegate(spectrum, size);
        PutBack(spectrum);
    }
};

}  // namespace

TEST(FFTProcessor, TheChangedStreamComesOneFrameLater) {
    constexpr int size = 512, count = 4000, blockSize = 100;
    const auto input = [](int i) { return i < 0 ? 0 : float(std::sin(0.01 * i * i)); };
    for (const auto& [synthesisWindow, overlapCount] : {std::pair{false, 2}, {false, 8}, {true, 4}}) {
        Inverter inverter;
        inverter.synthesisWindow = synthesisWindow;
        inverter.Prepare(size, overlapCount);
        std::vector<float> samples(count);
        for (int i = 0; i < count; ++i) samples[i] = input(i);
        for (int start = 0; start < count; start += blockSize) inverter.Process(&samples[start], blockSize);
        for (int i = 0; i < count; ++i)
            ASSERT_NEAR(samples[i], -input(i - size), 1e-3) << overlapCount << " frames, sample " << i;
    }
}
