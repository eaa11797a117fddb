#pragma once

#include "plugins/equalizer/editor/band_window.h"
#include "plugins/equalizer/equalizer.h"
#include "products.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

// The equalizer with its editor open. Only band 4 is on, a flat peak at 1036 Hz.
struct OpenedEqualizer : OpenedEditor {
    explicit OpenedEqualizer(const ZProduct& product = ZEqualizerProduct) : OpenedEditor(product) {}

    Spot At(double hertz, double decibels) const {
        return InGraph(graph, std::log10(hertz / 20) / 3, (decibels + 24) / 48);
    }
    Spot AtBand(int index) const { return At(std::pow(10, bands[index].frequency), bands[index].gain); }
    ZColor GetPixel(Spot spot) const {
        return Photograph(graph).Row(graph.originY + spot.local.y)[graph.originX + spot.local.x];
    }
    // What it does to a tone, in decibels.
    double Measure(double hertz) {
        const Samples tone = MakeSine(hertz, 24 * BlockSize, 0.01);
        return 20 * std::log10(std::abs(MeasureTone(Process({tone, tone})[0], hertz)) / 0.01);
    }
    void Automate(const ZString& name, double position) {
        SetParameter(name, position);
        Tick();
    }

    ZEqualizerAudioEffectPlugin& effect = GetEffect<ZEqualizerAudioEffectPlugin>();
    std::array<ZEqualizerBase::BandPoint, 6>& bands = effect.equalizer.bands;
    ZGraphEditor& graph = Get<ZGraphEditor>("Graph");
};

inline ZString ReadSlider(ZControl& root, const char* id) {
    return GetControl<ZTracker>(root, id).GetValue()->GetDisplayText();
}
