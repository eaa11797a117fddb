#include "dsp/sample_queue.h"

#include <gtest/gtest.h>

#include <vector>

#include "tests/support/allocations.h"

namespace {

// A queue whose oldest sample is not at index 0, as in a delay line.
struct Ring : ZArrayQueue<float> {
    void SetStart(int newStart) { start = newStart; }
};

}  // namespace

TEST(ArrayQueue, GivesSamplesBackInOrder) {
    ZArrayQueue<float> queue;
    float out[3] = {};
    queue.Read(out, 0);

    const float samples[] = {1, 2, 3};
    queue.Write(samples, 3);
    queue.Read(out, 2);
    EXPECT_EQ(out[0], 1);
    EXPECT_EQ(out[1], 2);
    EXPECT_THROW(queue.Read(out, 2), ZException);
    EXPECT_EQ(queue.Count(), 1);
    queue.Read(out, 1);
    EXPECT_EQ(out[0], 3);
}

TEST(ArrayQueue, ReadsARingFromItsOldestSample) {
    Ring ring;
    const float samples[] = {1, 2, 3, 4, 5}, more = 6;
    ring.Write(samples, 5);
    ring.SetStart(2);
    ring.WriteValue(&more, 1);
    float out[6];
    ring.Read(out, 6);
    EXPECT_EQ(std::vector<float>(out, out + 6), (std::vector<float>{3, 4, 5, 1, 2, 6}));
}

TEST(ArrayQueue, DelaysWithoutAllocating) {
    constexpr int delay = 100;
    ZArrayQueue<float> queue;
    const float zero = 0;
    queue.Reserve(delay + 64);
    queue.WriteValue(&zero, delay);
    const size_t allocations = AllocationCount();
    int written = 0, read = 0;
    for (int count : {64, 1, 0, 63, 64, 64}) {
        float block[64];
        for (int i = 0; i < count; ++i) block[i] = float(++written);
        queue.Write(block, count);
        queue.Read(block, count);
        for (int i = 0; i < count; ++i) EXPECT_EQ(block[i], std::max(++read - delay, 0));
    }
    EXPECT_EQ(AllocationCount(), allocations);
}
