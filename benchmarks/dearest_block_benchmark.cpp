#include <chrono>

#include "benchmarks/played_product.h"

// Measures the slowest blocks, since a single late one is audible. Each host parameter of each product is
// swept through its range and back in short blocks, once with the default settings and once with all switches
// on. The column "units" is the slowest of these blocks, "shapeUnits" the slowest of those that rebuild the
// table of a shape, and the label names the parameters that caused these two. For each block the fastest of
// three sweeps counts, since other programs disturb some.

namespace {

constexpr int blockSize = 64;
constexpr double secondsPerBlock = double(blockSize) / unit::sampleRate;
constexpr int stepsEachWay = 100;
constexpr int sweepCount = 3;

constexpr double mostUnits = 200;
constexpr double mostShapeUnits = 1000;

struct Dearest {
    double seconds = 0;
    std::string parameter;
};
struct Result {
    Dearest plain, shape;
    size_t allocations = 0;
};

// The time of the slowest block, including the parameter change before it.
double Sweep(PlayedProduct& product, int index) {
    const double initial = product.plugin->GetParameter(index);
    std::array<double, 2 * stepsEachWay + 1> fastest;
    fastest.fill(HUGE_VAL);
    for (int sweep = 0; sweep < sweepCount; ++sweep) {
        for (int step = 0; step <= 2 * stepsEachWay; ++step) {
            const auto start = std::chrono::steady_clock::now();
            product.Set(index, 1 - std::abs(step - stepsEachWay) / double(stepsEachWay));
            product.ProcessBlock();
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
            fastest[step] = std::min(fastest[step], time.count());
        }
        // Fills each sweep up to 256 blocks, so that FFT frames are computed at the same steps in all sweeps.
        for (int block = fastest.size(); block % 256 != 0; ++block) product.ProcessBlock();
    }
    product.Set(index, initial);
    return std::ranges::max(fastest);
}

void TurnSwitchesOn(PlayedProduct& product) {
    constexpr auto switchType = ZPluginParameterInfo::Type::Switch;
    const ZAudioPlugin& plugin = *product.plugin;
    for (int index = 0; index < plugin.GetParameterCount(); ++index)
        if (plugin.GetParameterType(index) == switchType || plugin.GetParameterValueName(index) == "Off")
            product.Set(index, 1);
}

bool IsOfShape(const ZAudioPlugin& plugin, int index) {
    // A shape has four parameters in a row, and its smoothness is the last of them.
    for (int last = index; last < index + 4; ++last)
        if (plugin.GetParameterID(last).ToStdString().ends_with("hape smoothness")) return true;
    return false;
}

void SweepAll(PlayedProduct& product, const std::string& remark, Result& result) {
    // The first sweep moves nothing.
    for (int index = -1; index < product.plugin->GetParameterCount(); ++index) {
        const size_t before = AllocationCount();
        const double seconds = Sweep(product, index);
        result.allocations += AllocationCount() - before;
        const std::string id = index < 0 ? "at rest" : product.plugin->GetParameterID(index).ToStdString();
        Dearest& dearest = IsOfShape(*product.plugin, index) ? result.shape : result.plain;
        if (seconds > dearest.seconds) dearest = {seconds, id + remark};
    }
}

void BenchmarkProduct(benchmark::State& state, const ZProduct* row) {
    Result result;
    for (auto _ : state) {
        PlayedProduct product(*row, blockSize);
        SweepAll(product, "", result);
        TurnSwitchesOn(product);
        SweepAll(product, " (switches on)", result);
    }
    const double unitSeconds = unit::Measure() * secondsPerBlock;
    const double units = result.plain.seconds / unitSeconds, shapeUnits = result.shape.seconds / unitSeconds;
    state.counters["units"] = units;
    state.counters["shapeUnits"] = shapeUnits;
    state.counters["allocations"] = double(result.allocations);
    const bool isLate = units > mostUnits || shapeUnits > mostShapeUnits;
    state.SetLabel((isLate ? "TOO DEAR: " : "") + result.plain.parameter +
                   (result.shape.parameter.empty() ? "" : "; " + result.shape.parameter));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    for (const ZProduct* product : ZProducts)
        benchmark::RegisterBenchmark(product->name, BenchmarkProduct, product)
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    return RunProductBenchmarks(argumentCount, arguments);
}
