#include "dsp/spectrum/smoothing_filter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "tests/support/allocations.h"

namespace {

// Direct convolution with the Gaussian bell. Beyond its ends the input repeats, or stays constant.
std::vector<float> SmoothByDefinition(const std::vector<float>& in, double radius, bool circular) {
    const int count = int(in.size()), halfWidth = int(std::ceil(radius));
    std::vector<float> out(count);
    for (int i = 0; i < count; ++i) {
        double sum = 0, weights = 0;
        for (int k = -halfWidth; k <= halfWidth; ++k) {
            const double weight = std::exp(-std::pow(2 * k / radius, 2));
            const int at = circular ? ((i + k) % count + count) % count : std::clamp(i + k, 0, count - 1);
            sum += weight * in[at];
            weights += weight;
        }
        out[i] = float(sum / weights);
    }
    return out;
}

}  // namespace

TEST(SmoothingFilter, SmoothsDirectlyAndByFourierTransform) {
    for (double radius : {2.5, 30.0, 31.0, 100.0}) {
        for (int count : {1, 64, 500}) {
            std::vector<float> in(count);
            for (int i = 0; i < count; ++i) in[i] = float((i * 37) % 19) - 4 + (i > count / 2 ? 10 : 0);
            for (bool circular : {false, true}) {
                const std::vector<float> expected = SmoothByDefinition(in, radius, circular);
                for (bool allowFFT : {false, true}) {
                    ZSmoothingFilter filter;
                    filter.SetRadius(radius);
                    std::vector<float> out = in;
                    const auto process =
                        circular ? &ZSmoothingFilter::ProcessCircular : &ZSmoothingFilter::Process;
                    (filter.*process)(out.data(), out.data(), count, allowFFT);
                    for (int i = 0; i < count; ++i) {
                        ASSERT_NEAR(out[i], expected[i], 2e-5)
                            << radius << " " << count << " " << circular << " " << allowFFT;
                    }
                    const size_t allocations = AllocationCount();
                    (filter.*process)(out.data(), in.data(), count, allowFFT);
                    EXPECT_EQ(AllocationCount(), allocations);
                }
            }
        }
    }
}

TEST(SmoothingFilter, KeepsItsKernelForTheSameHalfWidth) {
    const auto centre = [](ZSmoothingFilter& filter) {
        float out[9], in[9] = {0, 0, 0, 0, 1};
        filter.Process(out, in, 9, true);
        return out[4];
    };
    ZSmoothingFilter filter;
    EXPECT_EQ(centre(filter), 1);
    filter.SetRadius(2.5);
    const float narrow = centre(filter);
    filter.SetRadius(3);
    EXPECT_EQ(centre(filter), narrow);
    filter.SetRadius(0);
    EXPECT_EQ(centre(filter), 1);
}

TEST(SmoothingFilter, TheMaximumKeepsPeaksAndSpreadsThemAsABell) {
    ZSmoothingFilter filter;
    filter.SetRadius(4);
    std::vector<float> curve(30);
    curve[10] = 2;
    curve[12] = 1;
    filter.ProcessMaximum(curve.data(), curve.data(), 30);
    EXPECT_FLOAT_EQ(curve[10], 2);
    EXPECT_FLOAT_EQ(curve[8], 2 * std::exp(-1.0f));
    EXPECT_FLOAT_EQ(curve[12], 1) << "neighbours don't add up";
    EXPECT_EQ(curve[5], 0);
}
