#include "benchmarks/played_product.h"
#include "plugins/utilities/analyzer/analyzer.h"

// The time of each product with its default settings, and of some with others. Parameters do not move.

namespace {

struct Variant {
    std::string product;
    const char* name;
    void (*setUp)(PlayedProduct& product);
};

const Variant variants[] = {
    {"ZEqualizer", "six bands",
     [](PlayedProduct& product) {
         for (int band = 1; band <= 6; ++band) {
             product.Set("Enable " + ZString::FromInteger(band), 1);
             product.Set("Gain " + ZString::FromInteger(band), 0.6);
         }
     }},
    {"ZAnalyzer", "shown",
     [](PlayedProduct& product) {
         static_cast<ZAnalyzerAudioEffectPlugin&>(product.plugin->GetEffect()).analyzer.shown = true;
     }},
    {"ZNoiseGenerator", "pink", [](PlayedProduct& product) { product.Set("Mode", 1.0 / 3); }},
    {"ZFlanger", "sinc", [](PlayedProduct& product) { product.plugin->SetSinc(true); }},
    {"ZVibrato", "sinc", [](PlayedProduct& product) { product.plugin->SetSinc(true); }},
    {"ZFreqShifter", "shift and feedback",
     [](PlayedProduct& product) {
         product.Set("Shift", 0.65);
         product.Set("Feedback", 0.5);
     }},
};

void BenchmarkProduct(benchmark::State& state, const ZProduct* product, const Variant* variant) {
    PlayedProduct played(*product, unit::blockSize);
    if (variant) variant->setUp(played);
    BenchmarkBlocks(state, [&] { played.ProcessBlock(); });
}

}  // namespace

int main(int argumentCount, char** arguments) {
    for (const ZProduct* product : ZProducts) {
        benchmark::RegisterBenchmark(product->name, BenchmarkProduct, product, nullptr)->MinTime(0.1);
        for (const Variant& variant : variants) {
            if (variant.product != product->name) continue;
            const std::string name = variant.product + ", " + variant.name;
            benchmark::RegisterBenchmark(name.c_str(), BenchmarkProduct, product, &variant)->MinTime(0.1);
        }
    }
    return RunProductBenchmarks(argumentCount, arguments);
}
