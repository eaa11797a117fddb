#include "plugins/equalizer/editor/auto_listen_graph.h"

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "values/format.h"

void ZAutoListenGraph::Draw(ZGraphEditor& editor, ZDrawer&) {
    if (heardFrequency)
        editor.SetHint(ZFormatFrequency(*heardFrequency) + "\n" + ZFormatNote(*heardFrequency));
}

bool ZAutoListenGraph::OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) {
    const Point mouse = {event.x, event.y};
    const bool begins =
        event.type == ZSystemEvent::LeftDown && editor.GetGraphArea().Contains(mouse) && IsWanted(event);
    if (begins || (heardFrequency && event.type == ZSystemEvent::MouseMove))
        ListenAt(GetTransform(editor).ToValue(mouse));
    else if (heardFrequency && event.type == ZSystemEvent::LeftUp)
        Stop();
    else
        return false;
    Invalidate();
    return true;
}

bool ZAutoListenGraph::IsWanted(const ZSystemEvent& event) const {
    return effect.equalizer.autoListen.enabled || (event.modifiers & ZModifier::Shift);
}

void ZAutoListenGraph::ListenAt(PointF place) {
    heardFrequency = std::pow(10, ZAxisRendererFrequencyLog::Audible.At(ZGraphRange().Clamp(place.x)));
    ZLockGuard guard(effect.lock);
    ZEqualizerBase::AutoListen& listen = effect.equalizer.autoListen;
    listen.regionActive = true;
    listen.regionFrequency = *heardFrequency;
    listen.regionWidth = ZGraphRange().Clamp(place.y);
    effect.Update();
}

void ZAutoListenGraph::Stop() {
    heardFrequency.reset();
    ZLockGuard guard(effect.lock);
    effect.equalizer.autoListen.regionActive = false;
    effect.Update();
}
