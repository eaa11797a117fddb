#include "dsp/delay.h"

#include <array>
#include <cmath>
#include <numbers>

#include "dsp/spectrum/windows.h"
#include "dsp/vector.h"

namespace {

constexpr int TapCount = ZAudioFilters::Delay::SincTapCount;
constexpr int Centre = TapCount / 2;

// A low-pass at 83% of half the sample rate: a sinc with a Kaiser window.
double GetSincKernel(double x) {
    constexpr double cutoff = 0.8314723729548406;
    constexpr double beta = 10.1;
    constexpr double halfWidth = 19.25;
    static const double peak = ZBesselI0(beta);
    const double angle = std::numbers::pi * cutoff * x;
    const double sinc = angle == 0 ? 1 : std::sin(angle) / angle;
    const double place = x / halfWidth;
    return cutoff * sinc * ZBesselI0(beta * std::sqrt(1 - place * place)) / peak;
}

// A row of weights for each of 128 places between two samples, and one for the next sample itself.
struct ZSincKernelTable {
    static constexpr int RowCount = 128;
    // An even count, so that all rows are aligned alike.
    using Row = std::array<double, TapCount + 1>;

    ZSincKernelTable() {
        std::array<double, (Centre + 1) * RowCount + 1> half;
        for (int i = 0; i < static_cast<int>(half.size()); ++i)
            half[i] = GetSincKernel(static_cast<double>(i) / RowCount);
        for (int row = 0; row <= RowCount; ++row)
            for (int tap = 0; tap < TapCount; ++tap)
                rows[row][tap] = half[std::abs((tap - Centre) * RowCount - row)];
    }

    std::array<Row, RowCount + 1> rows{};
};

// Made when the module is loaded, so that the audio thread never waits for it.
const ZSincKernelTable sincKernel;

}  // namespace

float ZSincInterpolate(const float* samples, double fraction) {
    using Table = ZSincKernelTable;
    const double position = fraction * Table::RowCount;
    const int index = std::clamp(static_cast<int>(position), 0, Table::RowCount - 1);
    const double weight = position - index;
    const Table::Row& here = sincKernel.rows[index];
    const Table::Row& next = sincKernel.rows[index + 1];

    // Several sums at once: in a single one each addition would have to wait for the one before.
    constexpr int lanes = 4;
    double sums[lanes] = {};
    int tap = 0;
    for (; tap + lanes <= TapCount; tap += lanes)
        for (int lane = 0; lane < lanes; ++lane) {
            const int i = tap + lane;
            sums[lane] += (here[i] + weight * (next[i] - here[i])) * samples[i];
        }
    for (; tap < TapCount; ++tap) sums[0] += (here[tap] + weight * (next[tap] - here[tap])) * samples[tap];
    return static_cast<float>(sums[0] + sums[1] + (sums[2] + sums[3]));
}

void ZStretchSamples(float* samples, int oldCount, int newCount) {
    if (oldCount < 1 || newCount <= 1 || oldCount == newCount) return;
    const double step = static_cast<double>(oldCount - 1) / (newCount - 1);
    const auto stretch = [=](int i) {
        const double position = i * step;
        const int index = static_cast<int>(position);
        const float fraction = static_cast<float>(position - index);
        samples[i] = samples[index] * (1 - fraction) + samples[std::min(index + 1, oldCount - 1)] * fraction;
    };
    const float last = samples[oldCount - 1];
    // The direction of each loop makes sure that a sample is read before it is overwritten.
    if (newCount > oldCount)
        for (int i = newCount - 2; i > 0; --i) stretch(i);
    else
        for (int i = 1; i < newCount - 1; ++i) stretch(i);
    samples[newCount - 1] = last;
}

namespace ZAudioFilters {

void Delay::SetLength(int length) {
    length = std::max(length, 1);
    const int oldLength = Count();
    if (length == oldLength) return;
    Linearize();
    if (length > oldLength) samples.resize(length);
    ZStretchSamples(samples.data(), oldLength, length);
    samples.resize(length);
}

bool Delay::IsSilent() const {
    return ZVectorMaxAbs(samples.data(), Count()) < 1e-20f;
}

float Delay::ReadSinc(int position, double fraction) const {
    const int first = Wrap(position) - Centre;
    if (first >= 0 && first + SincTapCount <= Count()) return ZSincInterpolate(&samples[first], fraction);

    float taps[SincTapCount];
    int i = first < 0 ? first + Count() : first;
    for (float& tap : taps) {
        tap = samples[i];
        i = i + 1 < Count() ? i + 1 : 0;
    }
    return ZSincInterpolate(taps, fraction);
}

}  // namespace ZAudioFilters
