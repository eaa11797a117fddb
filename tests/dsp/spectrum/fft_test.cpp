#include "dsp/spectrum/fft.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <thread>
#include <vector>

#include "dsp/vector.h"
#include "tests/dsp/noise.h"
#include "tests/support/allocations.h"

TEST(RealFFT, PacksTheSpectrum) {
    constexpr int size = 16;
    float data[size];
    for (int i = 0; i < size; ++i) {
        const double turn = 2 * std::numbers::pi * i / size;
        data[i] = float(0.5 + std::cos(3 * turn) + 2 * std::sin(5 * turn) + (i % 2 ? -0.25 : 0.25));
    }
    ZRealFFT fft;
    fft.SetSize(size);
    fft.Forward(data);

    float expected[size] = {8, 4};  // DC and the Nyquist frequency
    expected[2 * 3] = 8;
    expected[2 * 5 + 1] = -16;
    for (int i = 0; i < size; ++i) EXPECT_NEAR(data[i], expected[i], 1e-5) << i;
}

TEST(RealFFT, GoesThereAndBackAtAnyAddressWithoutAllocating) {
    for (int size : {2, 4, 64, 1024, 16384}) {
        const std::vector<float> noise = MakeNoise(size);
        ZRealFFT fft;
        fft.SetSize(size);
        for (int offset = 0; offset < 4; ++offset) {
            std::vector<float> data(size + offset);
            std::copy(noise.begin(), noise.end(), data.begin() + offset);
            const size_t allocations = AllocationCount();
            fft.Forward(data.data() + offset);
            fft.Inverse(data.data() + offset);
            EXPECT_EQ(AllocationCount(), allocations);
            for (int i = 0; i < size; ++i) ASSERT_NEAR(data[i + offset], noise[i], 1e-5) << size;
        }
    }
}

TEST(RealFFT, ScalesOnlyTheWayBack) {
    ZRealFFT fft;
    fft.SetSize(8);
    fft.gain = 3;
    for (bool normalise : {true, false}) {
        fft.normalise = normalise;
        float data[8] = {1};
        fft.Forward(data);
        EXPECT_EQ(data[0], 1);
        fft.Inverse(data);
        EXPECT_NEAR(data[0], normalise ? 3 : 24, 1e-5);
    }
}

TEST(RealFFT, SpectraMultiplyToACircularConvolution) {
    ZRealFFT fft;
    fft.SetSize(32);
    std::vector<float> block = MakeNoise(32), kernel(32);
    const std::vector<float> noise = block;
    kernel[1] = 2;
    kernel[31] = -1;
    fft.Forward(block.data());
    fft.Forward(kernel.data());
    ZMultiplySpectrum(block.data(), kernel.data(), 32);
    fft.Inverse(block.data());
    for (int i = 0; i < 32; ++i) EXPECT_NEAR(block[i], 2 * noise[(i + 31) % 32] - noise[(i + 1) % 32], 1e-5);
}

TEST(RealFFT, CanBePreparedOnSeveralThreads) {
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([] {
            for (int size = 32; size <= 4096; size *= 2) {
                ZRealFFT fft;
                fft.SetSize(size);
                std::vector<float> data(size, 1);
                fft.Forward(data.data());
                EXPECT_FLOAT_EQ(data[0], float(size));
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
}
