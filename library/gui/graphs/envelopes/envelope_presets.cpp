#include "gui/graphs/envelopes/envelope_presets.h"

#include "gui/controls/content/content_drawing.h"
#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/envelopes/envelope_picture.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer_to_bitmap.h"

namespace {

constexpr int PictureSize = 48;

constexpr struct {
    const char* name;
    double ZEnvelope::*field;
} Bounds[] = {{"minx", &ZEnvelope::xmin},
              {"maxx", &ZEnvelope::xmax},
              {"miny", &ZEnvelope::ymin},
              {"maxy", &ZEnvelope::ymax}};

bool HasRangesOf(ZXMLItem& preset, const ZEnvelope& envelope) {
    return std::ranges::all_of(Bounds, [&](const auto& bound) {
        double stored = envelope.*bound.field;
        ZStoreContext::Loading(preset).Value(bound.name, stored);
        // Presets are written with twelve decimals.
        return std::abs(stored - envelope.*bound.field) < 1e-9;
    });
}

}  // namespace

bool ZEnvelopePresets::CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& window) {
    ZXMLItem element;
    element.Assign(preset);
    ZEnvelope envelope = graph.CopyEnvelope();
    if (!HasRangesOf(element, envelope)) return false;
    envelope.Store(ZStoreContext::Loading(element));

    const auto picture = std::make_shared<ZBitmap>(window.ScaleX(PictureSize), window.ScaleY(PictureSize));
    const ZColor frame = window.GetStateColor(ZStdColor::Blue);
    picture->Fill(ZFade(frame, 32));
    ZDrawerToZBitmap drawer(*picture);
    drawer.Rectangle(picture->GetArea(), frame, ZColorOp::Overlay);
    ZDrawEnvelopeCurve(envelope, drawer, window.GetStateColor(ZStdColor::Shape), ZColorOp::Overlay);
    item = ZOwnedBitmapContent(picture);
    return true;
}

bool ZEnvelopePresets::StorePreset(ZXMLItem& preset, int, ZControl&, bool) {
    ZEnvelope envelope = graph.CopyEnvelope();
    for (const auto& bound : Bounds) preset.SetDoubleAttribute(bound.name, envelope.*bound.field);
    envelope.Store(ZStoreContext::Saving(preset));
    return true;
}

bool ZEnvelopePresets::LoadIntoTarget(ZXMLItem& preset, ZControl&) {
    ZEnvelope loaded = graph.CopyEnvelope();
    loaded.Store(ZStoreContext::Loading(preset));
    graph.Change([&](ZEnvelope& envelope) {
        // Keeps the load count, so that Cancel undoes a preset like any other edit.
        loaded.loadCount = envelope.loadCount;
        std::swap(envelope, loaded);
    });
    return true;
}
