#include <latch>
#include <thread>

#include "benchmarks/played_product.h"
#include "plugin/host_state.h"

// The cost of a large session: the part of a core that many plug-ins in short blocks take, and how long a
// block waits when the host saves the project while the song plays.

namespace {

constexpr int blockSize = 64;

void BenchmarkManyInstances(benchmark::State& state) {
    constexpr int instanceCount = 100;
    std::vector<std::unique_ptr<PlayedProduct>> session;
    for (int i = 0; i < instanceCount; ++i)
        session.push_back(std::make_unique<PlayedProduct>(*ZProducts[i % std::size(ZProducts)], blockSize));
    const auto process = [&] {
        for (const auto& product : session) product->ProcessBlock();
    };
    process();
    const double start = unit::ThreadSeconds();
    for (auto _ : state) process();
    const double seconds = unit::ThreadSeconds() - start;
    const double part = seconds / (state.iterations() * double(blockSize) / unit::sampleRate);
    state.counters["percent"] = 100 * part;
    ReportUnits(state, part);
}

// Moves many parameters by drawn curves, so that there is something to save.
void FillTargets(ZParameterToEditContainer& container) {
    constexpr int targetCount = 8, pointCount = 30;
    ZEnvelope shape;
    shape.AddEndPoints(0, 1);
    for (int i = 1; i < pointCount; ++i)
        shape.points.InsertAt(i, {.x = double(i) / pointCount, .y = i % 2 * 0.5});
    for (int target = 1; target < targetCount; ++target) container.InsertTarget(target, target);
    for (int target = 0; target < targetCount; ++target) container.GetTarget(target).SetShape(shape);
}

// The longest processor time for which the host's thread holds the processing lock. On an idle machine a
// block would wait that long for it.
double FindLongestWait(ZSynchronizer& lock, clockid_t hostClock, const std::atomic<bool>& isSaving) {
    const auto now = [hostClock] {
        timespec time;
        clock_gettime(hostClock, &time);
        return time.tv_sec + time.tv_nsec * 1e-9;
    };
    double longest = 0;
    std::optional<double> heldSince;
    while (isSaving) {
        const double time = now();
        if (lock.Acquire(0) == 0) {
            lock.Release();
            heldSince.reset();
        } else if (!heldSince) {
            heldSince = now();
        } else {
            longest = std::max(longest, time - *heldSince);
        }
    }
    return longest;
}

void BenchmarkSaving(benchmark::State& state) {
    const auto row = std::ranges::find_if(
        ZProducts, [](const ZProduct* product) { return std::string_view(product->name) == "ZOscillator"; });
    PlayedProduct product(**row, blockSize);
    ZTarvickAudioEffectPlugin& plugin = *product.plugin;
    for (const auto& container : plugin.multiParameters) FillTargets(*container);
    for (const auto& container : plugin.modulators) FillTargets(*container);

    // The processor time of this thread, which does all the saving, as the GUI thread of a host does.
    clockid_t clock;
    pthread_getcpuclockid(pthread_self(), &clock);
    std::vector<double> waits;
    for (auto _ : state) {
        std::atomic<bool> isSaving = true;
        std::latch measuring(1);
        std::thread audio([&] {
            measuring.count_down();
            waits.push_back(FindLongestWait(*plugin.GetEffect().lock, clock, isSaving));
        });
        measuring.wait();
        ZSaveHostState(plugin);
        isSaving = false;
        audio.join();
    }
    const auto middle = waits.begin() + waits.size() / 2;
    std::ranges::nth_element(waits, middle);
    state.counters["waitMilliseconds"] = *middle * 1e3;
}

}  // namespace

int main(int argumentCount, char** arguments) {
    benchmark::RegisterBenchmark("100 instances", BenchmarkManyInstances)->MinTime(0.5);
    benchmark::RegisterBenchmark("A block while the host saves", BenchmarkSaving)->Iterations(100);
    return RunProductBenchmarks(argumentCount, arguments);
}
