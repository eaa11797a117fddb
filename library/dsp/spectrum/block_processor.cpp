#include "dsp/spectrum/block_processor.h"

#include <algorithm>

#include "core/list.h"

namespace {

constexpr float NeverReached = -400;

// Sums run for hours, which needs more than single precision.
using Sum = ZList<double>;

bool IsSilent(const float* frame, int binCount) {
    return std::all_of(frame, frame + binCount,
                       [](float value) { return value <= ZBlockProcessor::Silence; });
}

// The mean of the frames that are in the sum, and of silent ones.
void WriteMean(const Sum& sum, int64_t heard, int64_t silent, float* out) {
    const double silence = static_cast<double>(ZBlockProcessor::Silence) * silent;
    for (int i = 0; i < sum.Count(); ++i)
        out[i] =
            heard > 0 ? static_cast<float>((sum[i] + silence) / (heard + silent)) : ZBlockProcessor::Silence;
}

class AverageProcessor final : public ZBlockProcessor {
public:
    AverageProcessor(int binCount, int frameCount)
        : sum(binCount),
          frames(static_cast<size_t>(binCount) * frameCount, Silence),
          frameCount(frameCount) {}

    void Reset() override {
        std::fill(sum.begin(), sum.end(), 0);
        std::fill(frames.begin(), frames.end(), Silence);
        position = filled = heard = 0;
    }
    void Process(const float* frame) override {
        float* oldest = frames.data() + static_cast<size_t>(position) * sum.size();
        Count(oldest, -1);
        Count(frame, 1);
        std::copy_n(frame, sum.size(), oldest);
        position = (position + 1) % frameCount;
        filled = std::min(filled + 1, frameCount);
    }
    void Output(float* out, bool countsPauses) const override {
        WriteMean(sum, heard, countsPauses ? filled - heard : 0, out);
    }
    void TakeHistory(ZBlockProcessor& former) override {
        auto& other = static_cast<AverageProcessor&>(former);
        if (other.sum.size() != sum.size() || other.frameCount != frameCount) return;
        sum.swap(other.sum);
        frames.swap(other.frames);
        position = other.position;
        filled = other.filled;
        heard = other.heard;
    }

private:
    void Count(const float* frame, int times) {
        if (IsSilent(frame, sum.Count())) return;
        for (int i = 0; i < sum.Count(); ++i) sum[i] += times * static_cast<double>(frame[i]);
        heard += times;
    }

    Sum sum;
    ZList<float> frames;  // one after the other, the oldest at the position
    int frameCount;
    int position = 0;
    int filled = 0;
    int heard = 0;  // the frames that are not silent, which alone are in the sum
};

class AverageInfiniteProcessor final : public ZBlockProcessor {
public:
    explicit AverageInfiniteProcessor(int binCount) : sum(binCount) {}

    void Reset() override {
        std::fill(sum.begin(), sum.end(), 0);
        count = 0;
    }
    void Process(const float* frame) override {
        if (IsSilent(frame, sum.Count())) return;
        for (int i = 0; i < sum.Count(); ++i) sum[i] += frame[i];
        ++count;
    }
    void Output(float* out, bool) const override { WriteMean(sum, count, 0, out); }
    void TakeHistory(ZBlockProcessor& former) override {
        auto& other = static_cast<AverageInfiniteProcessor&>(former);
        if (other.sum.size() != sum.size()) return;
        sum.swap(other.sum);
        count = other.count;
    }

private:
    Sum sum;
    int64_t count = 0;
};

class MaximumProcessor final : public ZBlockProcessor {
public:
    // `change` is added to the maximum with every frame: 0 holds it, a negative value lets it fall.
    MaximumProcessor(int binCount, double change)
        : held(binCount, NeverReached), change(static_cast<float>(change)) {}

    void Reset() override { std::fill(held.begin(), held.end(), NeverReached); }
    void Process(const float* frame) override {
        for (int i = 0; i < held.Count(); ++i) held[i] = std::max(held[i] + change, frame[i]);
    }
    void Output(float* out, bool) const override { std::copy(held.begin(), held.end(), out); }
    void TakeHistory(ZBlockProcessor& former) override {
        auto& other = static_cast<MaximumProcessor&>(former);
        if (other.held.size() == held.size()) held.swap(other.held);
    }

private:
    ZList<float> held;
    float change;
};

}  // namespace

std::unique_ptr<ZBlockProcessor> ZBlockProcessor::Create(int kind, int binCount, int frameCount,
                                                         double framesPerSecond) {
    switch (kind) {
        case AverageInfinite:
            return std::make_unique<AverageInfiniteProcessor>(binCount);
        case Maximum:
            return std::make_unique<MaximumProcessor>(binCount, -1 / framesPerSecond);
        case MaximumInfinite:
            return std::make_unique<MaximumProcessor>(binCount, 0);
        default:
            return std::make_unique<AverageProcessor>(binCount, frameCount);
    }
}
