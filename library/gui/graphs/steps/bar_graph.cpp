#include "gui/graphs/steps/bar_graph.h"

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"

ZStepSequence::Copy ZStepSequence::Read() const {
    ZLockGuard guard(lock);
    Copy copy = {std::clamp(count, 0, MaxCount), {}, loadCount ? *loadCount : 0};
    std::ranges::copy(values, copy.values.begin());
    return copy;
}

void ZStepSequence::Write(const Copy& copy) const {
    ZLockGuard guard(lock);
    if (loadCount && *loadCount != copy.loadCount) return;
    count = copy.count;
    std::ranges::copy(copy.values, values.begin());
}

std::optional<ZGraphTransform> ZBarGraph::GetBarTransform(const ZGraphEditor& editor, int count) const {
    constexpr int narrowestBar = 4;
    ZGraphTransform transform = editor.GetTransform({{0, 1.0 * count}, range});
    // One pixel longer: each bar ends a pixel before the next one, and the last must fill the area.
    ++transform.x.length;
    if (count < 1 || transform.x.length / transform.x.visible.Width() < narrowestBar) return {};
    return transform;
}

void ZBarGraph::Draw(ZGraphEditor& editor, ZDrawer& drawer) {
    const ZStepSequence::Copy shown = steps.Read();
    const std::optional<ZGraphTransform> transform = GetBarTransform(editor, shown.count);
    if (!transform) return;

    const ZDrawerClipGuard clip(drawer, editor.GetGraphArea());
    const ZColor paint = GetColor(drawer);
    const int baseRow = transform->y.ToRounded(baseValue);
    for (int i = 0; i < shown.count; ++i) {
        const int row = transform->y.ToRounded(range.Clamp(shown.values[i]));
        const ZRect bar = {transform->x.ToTruncated(i), std::min(row, baseRow),
                           transform->x.ToTruncated(i + 1) - 1, std::max(row, baseRow)};
        drawer.FillRectangle(bar, ZFade(paint, i % 2 ? 80 : 100), ZColorOp::Alphablend);
        if (enabled) drawer.Rectangle(bar, paint, ZColorOp::Alphablend);
    }
}

bool ZBarGraph::OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) {
    const bool isPress = event.type == ZSystemEvent::LeftDown || event.type == ZSystemEvent::LeftDoubleClick;
    if (!isPress && !(event.type == ZSystemEvent::MouseMove && (editor.pressed & ZModifier::LeftButton)))
        return false;
    ZStepSequence::Copy edited = steps.Read();
    const std::optional<ZGraphTransform> transform = GetBarTransform(editor, edited.count);
    if (!transform) return false;

    // A fast mouse skips bars between two events, so these are set too.
    const auto findBar = [&](int column) { return ZTruncate<int>(std::floor(transform->x.ToValue(column))); };
    const int bar = findBar(event.x), lastBar = isPress ? bar : findBar(lastColumn);
    const int first = std::max(std::min(bar, lastBar + 1), 0);
    const int last = std::min(std::max(bar, lastBar - 1), edited.count - 1);
    lastColumn = event.x;
    if (first > last) return true;

    const double value = range.Clamp(transform->y.ToValue(event.y));
    std::fill(edited.values.begin() + first, edited.values.begin() + last + 1, static_cast<float>(value));
    steps.Write(edited);
    Invalidate();
    Post(changeEvent);
    return true;
}
