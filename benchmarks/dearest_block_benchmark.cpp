#include <chrono>

#include "benchmarks/played_product.h"

// A musician hears the one block that is late. Each host parameter of each product is swept through its range
// and back in short blocks, once as the product comes and once with its switches on. The column "units" is
// the dearest of these blocks, "shapeUnits" the dearest of those that rebuild the table of a shape, and the
// label names their parameters. A block counts with the fastest of three sweeps: the others met a busy
// machine.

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

// The time of the dearest block, with the change of the parameter before it.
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
        // Effects that work frame by frame must do so in the same blocks of each sweep.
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
    // A shape has four parameters, of which this is the last.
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
