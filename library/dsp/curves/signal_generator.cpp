#include "dsp/curves/signal_generator.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <memory>
#include <numbers>

#include "core/globals.h"
#include "dsp/vector.h"

namespace {

constexpr int TableSize = ZSignalGenerator::TableSize;
using std::numbers::pi;

using Table = std::array<float, TableSize>;

// The built-in shapes.
struct ShapeTables {
    ShapeTables() {
        const auto sinePower = [](double exponent) {
            return [exponent](double x) { return std::pow(std::sin(x * pi / 2), exponent); };
        };
        SetQuarterWave(ZSignalShape::Exponential, [](double x) { return x * x * x * x; });
        SetQuarterWave(ZSignalShape::Triangle, [](double x) { return x; });
        SetQuarterWave(ZSignalShape::SinePower8, sinePower(8));
        SetQuarterWave(ZSignalShape::SinePower4, sinePower(4));
        SetQuarterWave(ZSignalShape::SineSquare, sinePower(2));
        SetQuarterWave(ZSignalShape::Sine, sinePower(1));
        SetQuarterWave(ZSignalShape::SineSquareRoot, sinePower(0.5));
        SetQuarterWave(ZSignalShape::Sine4Root, sinePower(0.2));

        const auto harmonics = [](double x) {
            return 0.5 * std::sin(x) + 0.3 * std::sin(2 * x) + 0.1 * std::sin(4 * x);
        };
        SetWave(ZSignalShape::Harmonics, harmonics);
        SetWave(ZSignalShape::MoreHarmonics,
                [&](double x) { return harmonics(x) + 0.05 * std::sin(8 * x) + 0.02 * std::sin(16 * x); });
        SetDisharmonics();
        SetRectangle();
        SetWave(ZSignalShape::Saw, [](double x) { return 1 - x / (2 * pi); });
        SetWave(ZSignalShape::FullSaw, [](double x) { return 1 - x / pi; });
        SetNoise();
    }

    Table& Get(ZSignalShape shape) { return tables[static_cast<int>(shape)]; }

    // The function goes from 0 to 1 over a quarter of the period.
    template <typename Function>
    void SetQuarterWave(ZSignalShape shape, Function function) {
        Table& table = Get(shape);
        constexpr int quarter = TableSize / 4;
        for (int i = 0; i <= quarter; ++i) {
            const float value = static_cast<float>(function(static_cast<double>(i) / quarter));
            table[2 * quarter + i] = table[(4 * quarter - i) % TableSize] = -value;
            table[i] = table[2 * quarter - i] = value;
        }
    }

    template <typename Function>
    void SetWave(ZSignalShape shape, Function function) {
        for (int i = 0; i < TableSize; ++i)
            Get(shape)[i] = static_cast<float>(function(2 * pi * i / TableSize));
    }

    void SetDisharmonics() {
        SetWave(ZSignalShape::Disharmonics, [](double x) {
            return 0.3 * std::sin(x) + 0.2 * (std::sin(1.1 * x) + std::sin(1.2 * x) + std::sin(1.3 * x)) +
                   0.1 * std::sin(1.4 * x);
        });
        // Not all sines end where they began, so both ends of the table fade to 0.
        Table& table = Get(ZSignalShape::Disharmonics);
        constexpr int fadeLength = 1024;
        for (int i = 0; i < fadeLength; ++i) {
            const float gain = static_cast<float>(i) / (fadeLength - 1);
            table[i] *= gain;
            table[TableSize - 1 - i] *= gain;
        }
    }

    void SetRectangle() {
        Table& table = Get(ZSignalShape::Rectangle);
        constexpr int half = TableSize / 2;
        constexpr int edge = 15;
        for (int i = 0; i < half; ++i) {
            const float value = std::min({i, half - 1 - i, edge}) / static_cast<float>(edge);
            table[i] = value;
            table[half + i] = -value;
        }
    }

    void SetNoise() {
        ZRandom random(0);
        for (float& value : Get(ZSignalShape::Noise)) value = static_cast<float>(random.NextUnit());
        uint32_t product = 0;
        for (float& value : Get(ZSignalShape::Mess)) {
            value = static_cast<float>((product ^ 0xCCDD1122) % 1000000 * 1e-6);
            product += 1111917978;
        }
    }

    std::array<Table, ZLastShape + 1> tables;
};

const ShapeTables& GetShapeTables() {
    // Never destroyed: threads may still play while the process ends.
    static const auto& tables = *new const ShapeTables;
    return tables;
}

// The value between two entries; positions outside the table count as its ends.
float ReadAt(const Table& table, double position) {
    position = position > 0 ? std::min<double>(position, TableSize - 1) : 0;
    const int index = static_cast<int>(position);
    const float fraction = static_cast<float>(position - index);
    return (1 - fraction) * table[index] + fraction * table[(index + 1) % TableSize];
}

// Stretches or shrinks a part of a table; the ends stay.
void Resample(float* out, int outCount, const float* in, int inCount) {
    const double step = static_cast<double>(inCount - 1) / (outCount - 1);
    for (int i = 0; i + 1 < outCount; ++i) {
        const double position = i * step;
        const int index = static_cast<int>(position);
        const float fraction = static_cast<float>(position - index);
        out[i] = (1 - fraction) * in[index] + fraction * in[index + 1];
    }
    out[outCount - 1] = in[inCount - 1];
}

bool IsSet(double value) {
    return std::abs(value) >= 1e-50;
}

constexpr double WidestSmoothing = 256;  // in entries of the table

// A phase as a binary fraction of the period, which wraps by itself.
uint64_t ToFraction(double phase) {
    if (!std::isfinite(phase)) return 0;
    return static_cast<uint64_t>((phase - std::floor(phase)) * 0x1p53) << 11;
}

}  // namespace

ZSignalGeneratorTransforms::ZSignalGeneratorTransforms() {
    transform.AddEndPoints(0, 1);
    amplitudeTransform.xmin = amplitudeTransform.ymin = -1;
    amplitudeTransform.AddEndPoints(-1, 1);
}

void ZSignalGeneratorTransforms::Store(const ZStoreContext& context) {
    context.Within(-1, 1).Value("Skew", skew, 0);
    context.Within(-1, 1).Value("FullSkew", fullSkew, 0);
    context.Within(-1, 1).Value("Halve", halve, 0);
    for (int i = 2; i <= 8; ++i) {
        const ZString number = ZString::FromInteger(i);
        context.Within(-1, 1).Value("Harmonic" + number, harmonic[i], 0);
        context.Value("HarmonicPhase" + number, harmonicPhase[i], 0);
    }
    context.Value("TransformEnable", transformEnable, false);
    context.Value("AmplitudeTransformEnable", amplitudeTransformEnable, false);
    if (context.HasChild("Transform")) transform.Store(context.Child("Transform"));
    if (context.HasChild("AmplitudeTransform")) amplitudeTransform.Store(context.Child("AmplitudeTransform"));
}

ZSignalGenerator::ZSignalGenerator() {
    for (int i = 0; i < MaxStepCount; ++i) stepValues[i] = i % 2 ? -1 : 1;
    customShape.ymin = -1;
    customShape.AddEndPoints(0, 0);
    customShape.points.InsertAt(1, {.x = 0.25, .y = 1});
    customShape.points.InsertAt(2, {.x = 0.75, .y = -1});
    // Allocates the smoother's memory now: automation can change the smoothness on the audio thread.
    smoother.SetRadius(WidestSmoothing);
    work.fill(0);
    smoother.ProcessCircular(work.data(), work.data(), TableSize, true);
    UpdateTable();
}

void ZSignalGenerator::UpdateTable() {
    ZLockGuard guard(lock.Get());
    ++updateCount;
    // The shape is written only when it is out of range, since a slider may be setting it at this moment.
    if (!(shape >= 0 && shape <= ZLastShape)) shape = shape > 0 ? ZLastShape : 0;
    stepCount = std::clamp(stepCount, 1, MaxStepCount);
    isUpdatePostponed = false;
    builtFrom = GetMoved();

    BlendShapes();
    Transform();
    if (IsSet(smoothness)) {
        smoother.SetRadius(WidestSmoothing * std::clamp<double>(smoothness, 0.0, 1.0));
        smoother.ProcessCircular(work.data(), work.data(), TableSize, true);
    }
    ZVectorScale(work.data(), TableSize, 1 / std::max(ZVectorMaxAbs(work.data(), TableSize), 0.1f));

    if (transforms.amplitudeTransformEnable) {
        computer.Build(transforms.amplitudeTransform);
        computer.Map(work.data(), TableSize);
    }
    SetTable(work);
    integrated = false;
}

void ZSignalGenerator::UpdatePostponed() {
    if (!isUpdatePostponed) return;
    ZLockGuard guard(lock.Get());
    isUpdatePostponed = false;
    if (GetMoved() != builtFrom) UpdateTable();
}

void ZSignalGenerator::UpdateTableIn(ZSignalGenerator& workshop) {
    uint32_t updatesBefore = 0;
    {
        ZLockGuard guard(lock.Get());
        updatesBefore = updateCount;
        workshop = *this;
    }
    workshop.UpdateTable();

    ZLockGuard guard(lock.Get());
    // A table that was built meanwhile already includes these settings.
    if (updateCount != updatesBefore) return;
    table = workshop.table;
    builtFrom = workshop.builtFrom;
    integrated = false;
}

void ZSignalGenerator::MakeRoomFor(const ZSignalGenerator& other) {
    const auto makeRoom = [this](ZEnvelope& curve, const ZEnvelope& model) {
        curve.points.reserve(model.points.size());
        computer.MakeRoomFor(model);
    };
    makeRoom(customShape, other.customShape);
    makeRoom(transforms.transform, other.transforms.transform);
    makeRoom(transforms.amplitudeTransform, other.transforms.amplitudeTransform);
}

void ZSignalGenerator::SetTable(const Table& wave) {
    std::copy(wave.begin(), wave.end(), table.begin());
    table[TableSize] = table[0];
}

void ZSignalGenerator::BlendShapes() {
    constexpr double negligible = 1e-5;
    const bool hasSteps = stepDepth >= negligible;
    const bool onlySteps = stepDepth >= 1 - negligible;

    if (!onlySteps) {
        const auto [index, morph] = ZSplitShape(shape);
        const auto& shapes = GetShapeTables().tables;
        ZVectorMix(work.data(), shapes[index].data(), static_cast<float>(1 - morph), shapes[index + 1].data(),
                   static_cast<float>(morph), TableSize);
        if (envelopeDepth > negligible) {
            const float depth = envelopeDepth >= 1 - negligible ? 1 : static_cast<float>(envelopeDepth);
            computer.Build(customShape);
            computer.Render(source.data(), 0, 1.0 / TableSize, TableSize);
            ZVectorMix(work.data(), work.data(), 1 - depth, source.data(), depth, TableSize);
        }
    }
    if (!hasSteps) return;

    if (onlySteps) work.fill(0);
    const float rest = static_cast<float>(1 - stepDepth);
    int i = 0;
    for (int step = 0; step < stepCount; ++step) {
        const float value = static_cast<float>(stepValues[step] * stepDepth);
        for (; i < TableSize * (step + 1) / stepCount; ++i) work[i] = work[i] * rest + value;
    }
}

void ZSignalGenerator::Transform() {
    // Replaces the value at each t from 0 to 1 by the one that the wave had at position(t).
    const auto moveEach = [this](auto position) {
        source = work;
        for (int i = 0; i < TableSize; ++i)
            work[i] = ReadAt(source, position(static_cast<double>(i) / (TableSize - 1)) * (TableSize - 1));
    };

    if (IsSet(transforms.skew)) {
        const double slope = std::pow(3, transforms.skew);
        moveEach([=](double t) { return t * (slope + t * ((3 - 3 * slope) + t * (2 * slope - 2))); });
    }
    if (IsSet(transforms.fullSkew)) {
        const double exponent = std::pow(10, std::abs(transforms.fullSkew));
        if (transforms.fullSkew > 0)
            moveEach([=](double t) { return std::pow(t, exponent); });
        else
            moveEach([=](double t) { return 1 - std::pow(1 - t, exponent); });
    }
    constexpr int half = TableSize / 2;
    const int middle = half + static_cast<int>(std::clamp(transforms.halve, -1.0, 1.0) * (half - 2));
    if (middle != half) {
        source = work;
        Resample(work.data(), middle, source.data(), half);
        Resample(work.data() + middle, TableSize - middle, source.data() + half, half);
    }
    AddHarmonics();
    if (transforms.transformEnable) {
        computer.Build(transforms.transform);
        moveEach([this](double t) { return computer.GetValue(t); });
    }
}

void ZSignalGenerator::AddHarmonics() {
    if (std::none_of(transforms.harmonic.begin(), transforms.harmonic.end(), IsSet)) return;
    source = work;
    for (int number = 2; number <= 8; ++number) {
        const double level = transforms.harmonic[number];
        if (!IsSet(level)) continue;
        const double phase = transforms.harmonicPhase[number];
        const double offset = std::isfinite(phase) ? (phase - std::floor(phase)) * TableSize : 0;
        const int start = static_cast<int>(offset);
        const float next = static_cast<float>(level * (offset - start));
        const float here = static_cast<float>(level) - next;
        for (int i = 0; i < TableSize; ++i) {
            const int index = start + i * number;
            work[i] += here * source[index % TableSize] + next * source[(index + 1) % TableSize];
        }
    }
}

void ZSignalGenerator::Render(float* out, double phase, double increment, int count) const {
    // Four values at once. The highest bits of a position say where in the table it lies, the next ones how
    // far it is from there to the next entry.
    using Floats = float __attribute__((vector_size(16)));
    using Integers = int __attribute__((vector_size(16)));
    using Positions = uint64_t __attribute__((vector_size(16)));
    using Pairs = double __attribute__((vector_size(16)));
    constexpr int fractionBits = 32 - std::countr_zero(static_cast<unsigned>(TableSize));
    constexpr int fractionRange = 1 << fractionBits;

    const uint64_t step = ToFraction(increment);
    uint64_t position = ToFraction(phase);
    Positions first = {position, position + step};
    Positions last = first + 2 * step;
    // Reads an entry and the one after it with a single load.
    const auto readPair = [&] {
        double pair;
        std::memcpy(&pair, &table[position >> (32 + fractionBits)], sizeof pair);
        position += step;
        return pair;
    };
    const auto readFour = [&] {
        const double pairs[] = {readPair(), readPair(), readPair(), readPair()};
        const auto low = std::bit_cast<Floats>(Pairs{pairs[0], pairs[1]});
        const auto high = std::bit_cast<Floats>(Pairs{pairs[2], pairs[3]});
        const Floats here = __builtin_shuffle(low, high, Integers{0, 2, 4, 6});
        const Floats next = __builtin_shuffle(low, high, Integers{1, 3, 5, 7});

        const Integers upperHalves = __builtin_shuffle(std::bit_cast<Integers>(first),
                                                       std::bit_cast<Integers>(last), Integers{1, 3, 5, 7});
        const Floats fraction =
            __builtin_convertvector(upperHalves & (fractionRange - 1), Floats) * (1.0f / fractionRange);
        first += 4 * step;
        last += 4 * step;
        return here + fraction * (next - here);
    };

    int done = 0;
    for (; done + 4 <= count; done += 4) {
        const Floats values = readFour();
        std::memcpy(out + done, &values, sizeof values);
    }
    const Floats values = readFour();
    for (int i = 0; done < count; ++i, ++done) out[done] = values[i];
}

void ZSignalGenerator::IntegrateTable(bool periodic) {
    ZLockGuard guard(lock.Get());
    UpdatePostponed();
    if (integrated) UpdateTable();
    double sum = 0;
    for (int i = 0; i < TableSize; ++i) work[i] = static_cast<float>(sum += table[i]);
    NormalizeTable();
    if (periodic && std::abs(work.back() - work.front()) > 0.001f) {
        constexpr int half = TableSize / 2;
        for (int i = 0; i < half; ++i) {
            const float weight = static_cast<float>(i) / half;
            float& mirrored = work[TableSize - 1 - i];
            mirrored = work[i] * (1 - weight) + mirrored * weight;
        }
    }
    SetTable(work);
    integrated = true;
}

void ZSignalGenerator::NormalizeTable() {
    float minimum = 0, maximum = 0;
    ZVectorMinMax(work.data(), TableSize, &minimum, &maximum);
    ZVectorAddConstant(work.data(), TableSize, -minimum);
    if (maximum - minimum <= 1e-6f) return;
    ZVectorScale(work.data(), TableSize, 2 / (maximum - minimum));
    ZVectorAddConstant(work.data(), TableSize, -1);
}

void ZSignalGenerator::StoreSettings(const ZStoreContext& context) {
    context.Within(0, ZLastShape).Value("value", shape);
    context.Within(0, 1).Value("Smoothness", smoothness);
    context.Within(0, 1).AlwaysValue("EnvelopeDepth", envelopeDepth, 0);
    if (context.HasChild("Envelope")) customShape.Store(context.Child("Envelope"));
    if (context.HasChild("Step")) {
        const ZStoreContext steps = context.Child("Step");
        steps.Within(1, MaxStepCount).Value("StepItemCount", stepCount);
        steps.Within(0, 1).Value("StepDepth", stepDepth);
        // A preset without step values keeps the present ones: with all at 0, some effects would be silent.
        if (steps.HasChild("Item0") || steps.GetItem().HasAttribute("Item0"))
            steps.Within(-1, 1).Values("Item", std::span(stepValues).first(stepCount));
    }
    transforms.Store(context.Child("Operations"));
}

void ZSignalGenerator::Store(ZXMLItem& item) {
    ZLockGuard guard(lock.Get());
    StoreSettings(ZStoreContext::Saving(item));
}

void ZSignalGenerator::Load(ZXMLItem& item) {
    ZLockGuard guard(lock.Get());
    StoreSettings(ZStoreContext::Loading(item));
    ++loadCount;
    MakeRoomFor(*this);
    UpdateTable();
}
