#include "dsp/spectrum/spectral_analyzer_settings.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/streams/memory_stream.h"

namespace {

constexpr double LowestFrequency = 20;
constexpr double Decades = 3;

}  // namespace

double ZSpectrum::GetFrequency(double point) {
    return LowestFrequency * std::pow(10, Decades * (point + 0.5) / PointCount);
}

void ZSpectrum::Store(const ZStoreContext& context) {
    constexpr int byteCount = PointCount * sizeof(float);
    if (context.IsSaving()) {
        ZMemoryStream bytes(data(), byteCount);
        context.GetItem().SetTextFromStream(bytes, false);
        return;
    }
    ZMemoryStream bytes;
    fill(0);
    try {
        context.GetItem().GetTextToStream(bytes, false);
    } catch (const ZException&) {
        return;
    }
    if (bytes.GetSize() != byteCount) return;
    std::memcpy(data(), bytes.Data(), byteCount);
    std::replace_if(
        begin(), end(), [](float value) { return !std::isfinite(value); }, 0);
}

ZSpectralAnalyzerSettings::ZSpectralAnalyzerSettings() {
    prefilter.xmin = std::log10(LowestFrequency);
    prefilter.xmax = prefilter.xmin + Decades;
    prefilter.ymin = -90;
    prefilter.ymax = 20;
    prefilter.AddEndPoints(0, 0);

    processors[ZBlockProcessor::Average] = {true, true, true, false, {0, 0, 172}};
    processors[ZBlockProcessor::AverageInfinite].color = {0, 172, 0};
    processors[ZBlockProcessor::Maximum].color = {172, 0, 0};
    processors[ZBlockProcessor::MaximumInfinite].color = {172, 0, 172};
    comparison.color = {172, 0, 0};
    sonogramColors.colors = {ZColor(0, 0, 0, 0), {0, 0, 0, 128}, {0, 0, 255}, {0, 255, 0}, {255, 0, 0}};
}

void ZSpectralAnalyzerSettings::Graph::Store(const ZStoreContext& context) {
    context.Value("Fill", fill);
    context.Value("Peaks", peaks);
    context.Value("ShowColorValues", showColorValues);
    context.Value("OverrideColor", overrideColor);
    context.Value("Color", color);
}

void ZSpectralAnalyzerSettings::Store(const ZStoreContext& context) {
    context.Value("Enabled", enabled);
    context.Value("UseSideChain", useSideChain);
    context.Value("Pre", pre);
    context.Within(-9, 9).Value("Slope", slope, 3);
    context.Within(-36, 36).Value("Gain", gain, 0);
    context.Within(0, 1).Value("Deharmonize", deharmonize, 0);
    context.AlwaysValue("AnalyzerChannelMode", channelMode, ZSpectralAnalyzerChannelMode::Mix);
    context.Value("Normalize", normalize, true);
    context.Value("Freeze", freeze, false);
    context.Value("SuperResolution", superResolution, false);
    context.Within(0, 1).Value("Alpha", alpha, 1);
    context.Within(0, 5).Value("AverageLength", averageLength, 0.1);
    context.Within(0, 0.2).Value("Smoothness", smoothness, 0.01);
    context.Value("MaximizedSmoothing", maximizedSmoothing, false);
    context.Within(-180, -30).Value("ResolutiondB", resolutiondB, -60);
    context.AlwaysValue("FFTSize", fftSize, ZSpectralAnalyzerFFTSize::Size4096);
    // New analyzers start with another overlap, but states that store none were made with 2.
    context.Within(1, 16).Value("Overlap", overlap, 2);
    context.AlwaysValue("WindowType", windowType, ZSignalWindowType::Hann);
    context.Value("ComparisonEnable", comparisonEnable, false);
    context.LoadValue("ShowComparison", comparisonEnable);

    const ZStoreContext prefiltering = context.Child("Prefiltering");
    prefilter.Store(prefiltering);
    if (prefilter.points.IsEmpty()) prefilter.AddEndPoints(0, 0);
    prefiltering.Within(0, 1).Value("Depth", prefilterDepth, 1);

    for (int i = 0; i < ZBlockProcessor::KindCount; ++i) {
        const ZStoreContext processor = context.Child("Processor" + ZString::FromInteger(i));
        processor.Value("Enabled", processorEnabled[i]);
        processors[i].Store(processor);
    }
    if (comparisonEnable) {
        const ZStoreContext comparisonElement = context.Child("Comparison");
        comparisonSpectrum.Store(comparisonElement);
        comparison.Store(comparisonElement);
    }
    const ZStoreContext sonogram = context.Child("Sonogram");
    sonogram.Value("Enabled", sonogramEnabled);
    sonogram.Within(0, 1).Value("Alpha", sonogramAlpha, 0.5);
    sonogramColors.Store(sonogram.Child("Colors"));
}
