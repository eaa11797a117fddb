#include "gui/graphs/envelopes/envelope_menu.h"

#include <ranges>

#include "core/globals.h"
#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/envelopes/segment_pictures.h"
#include "gui/graphs/steps/step_sequencer_editor.h"

namespace {

using Flag = ZEnvelope::Point::Flag;

constexpr const char* SnapDescription =
    "Dragged points go to the nearest grid line, on dB and Hz scales only.";

ZString GetTitle(int listed, int all) {
    if (listed == all) return ZTranslate("Properties of all points");
    return listed == 1 ? ZTranslate("Point properties")
                       : ZFormat(ZTranslate("Properties of {0} points"), listed);
}

ZButton& AddButton(ZLayout& column, const ZString& id, const char* title, const char* description,
                   ZStdIcon icon) {
    auto& button = column.Add<ZButtonWithInfo>(id, ZTranslate(title), ZTranslate(description), icon);
    button.layoutRatioY = 0;
    return button;
}

ZCheckBox& AddBox(ZLayout& column, const ZString& id, const char* title, const char* description,
                  bool checked) {
    return column.Add<ZCheckBoxWithInfo>(id, ZTranslate(title), ZTranslate(description), checked);
}

// A framed part of the menu with a column of its own.
ZLayout& AddPanel(ZLayout& column, const char* title) {
    return ZAddPanel(column, title, title).AddLayout<ZLayoutVertical>();
}

// A paragraph of help for one of several choices.
template <typename Choice>
ZString DescribeChoice(Choice choice, const char* help) {
    return "<p><name>" + ZTranslate(ZEnum<Choice>::GetName(choice)) + "</name>: " + ZTranslate(help) + "</p>";
}

// Sorts and validates the envelope, and answers the new indices of the listed points.
ZList<int> PutInOrder(ZEnvelope& envelope, const ZList<int>& listed) {
    constexpr uint8_t mark = 128;  // a bit that no flag uses
    for (ZEnvelope::Point& point : envelope.points) point.flags &= ~mark;
    for (const int index : listed) envelope.points[index].flags |= mark;
    envelope.SortPoints();
    envelope.Validate();

    ZList<int> moved;
    for (int i = 0; i < envelope.points.Count(); ++i) {
        if (envelope.points[i].Has(mark)) moved.Add(i);
        envelope.points[i].flags &= ~mark;
    }
    return moved;
}

}  // namespace

ZEnvelopeGraphMenu::ZEnvelopeGraphMenu(ZGraphEditor& graphEditor, ZEnvelopeGraph& editedGraph,
                                       const ZEnvelope& shown, Subject subject)
    : ZWindowMenu("EnvelopeMenu"),
      editor(&graphEditor),
      graph(&editedGraph),
      points(std::move(subject.points)),
      generation(graph->GetGeneration(shown)) {
    SetControlType(ZControlType::Window);
    SetCaption(GetTitle(points.Count(), shown.points.Count()));
    autoSaveState = false;
    const ZOkCancelButtonBar bar(*this, false);

    auto& columns = AddLayout<ZLayoutTop>().Add<ZContainer>("Columns").AddLayout<ZLayoutHorizontal>();
    AddSwitches(columns.Add<ZContainer>("Switches").AddLayout<ZLayoutVertical>(), shown);
    auto& commands = columns.Add<ZContainer>("Commands");
    commands.layoutRatioX = 0;
    AddCommands(commands.AddLayout<ZLayoutVertical>(), shown, subject.general);
    if (points.IsEmpty()) return;
    AddCurvaturePanel(AddPanel(AddLayout<ZLayoutTop>(), "Curvature"), shown.points[points[0]]);
    AddSmoothingPanel(AddPanel(AddLayout<ZLayoutTop>(), "Smoothing"), shown.points[points[0]]);
}

void ZEnvelopeGraphMenu::AddSwitches(ZLayout& column, const ZEnvelope& shown) {
    const bool allLocked =
        std::ranges::all_of(points, [&](int i) { return shown.points[i].Has(Flag::Locked); });
    AddEnvelopeSwitch(column, "DrawingMode", "Drawing mode",
                      "Drawing mode hides smoothing and curvatures and lets you draw the shape.", shown,
                      &ZEnvelope::DrawingMode);
    AddFlagSwitch(column, "Locked", "Locked", "Locked points cannot be dragged.",
                  allLocked && !points.IsEmpty(), Flag::Locked);
    AddEnvelopeSwitch(column, "SnaptogridX", "Snap to grid X", SnapDescription, shown,
                      &ZEnvelope::SnapToGridX);
    AddEnvelopeSwitch(column, "SnaptogridY", "Snap to grid Y", SnapDescription, shown,
                      &ZEnvelope::SnapToGridY);
}

void ZEnvelopeGraphMenu::AddCommands(ZLayout& column, const ZEnvelope& shown, bool general) {
    if (general) {
        auto& insert = AddButton(column, "Insert", "Insert point", "Creates a point at the mouse position.",
                                 ZStdIcon::Pencil);
        insert.modalValue = static_cast<ZModalValue>(InsertResult);
        insert.SetEnabled(shown.points.Count() < graph->maximumPointCount);
    }
    AddButton(column, "StepSequencer", "Step sequencer", "Generates the envelope from a step sequencer.",
              ZStdIcon::Process)
        .clickEvent.AddHandler(this, &ZEnvelopeGraphMenu::RunStepSequencer);
    if (points.IsEmpty()) return;

    if (points.Count() > 2)
        AddButton(column, "Distribute", "Distribute points", "Makes these points equally spaced.",
                  ZStdIcon::Process)
            .clickEvent.AddHandler(this, &ZEnvelopeGraphMenu::Distribute);
    AddButton(column, "Randomize", "Randomize", "Modifies Y coordinates slightly.", ZStdIcon::Process)
        .clickEvent.AddHandler(this, &ZEnvelopeGraphMenu::Randomize);
    auto& clear = AddButton(column, "Clear", "Clear points", "Deletes these points.", ZStdIcon::Delete);
    clear.modalValue = static_cast<ZModalValue>(ClearResult);
    clear.SetEnabled(shown.points.Count() > graph->minimumPointCount);
}

void ZEnvelopeGraphMenu::AddCurvaturePanel(ZLayout& column, const ZEnvelope::Point& first) {
    auto& types = column.Add<ZSelector>("Value");
    ZString typesHelp;
    for (int i = 0; i < ZEnum<ZControlPointType>::Count; ++i) {
        const auto type = static_cast<ZControlPointType>(i);
        types.AddItem(ZGetSegmentTypeContent(type, editor->GetStateColor(ZStdColor::Shape)));
        typesHelp += DescribeChoice(type, ZGetSegmentTypeInfo(type).help);
    }
    types.SetHelp(typesHelp);
    types.SetSelected(static_cast<int>(first.Type));
    types.notifyEvent.AddHandler(this, [this, &types] {
        ChangePoints([&](auto& point) { point.Type = static_cast<ZControlPointType>(types.GetSelected()); });
    });

    AddButton(column, "Clear", "Clear curvature", "Makes the curvature zero, thus a straight line.",
              ZStdIcon::Delete)
        .clickEvent.AddHandler(this, [this] { ChangePoints([](auto& point) { point.cx = point.c = 0; }); });
}

void ZEnvelopeGraphMenu::AddSmoothingPanel(ZLayout& column, const ZEnvelope::Point& first) {
    using enum ZControlPointSmoothingType;
    AddFlagSwitch(column, "LockSides", "Lock sides",
                  "If enabled, the smoothing factor will be equal on both sides.", first.Has(Flag::LockSides),
                  Flag::LockSides);
    AddFlagSwitch(column, "Proportional", "Proportional",
                  "If enabled, the smoothing area size will be defined by the smaller side.",
                  first.Has(Flag::Proportional), Flag::Proportional);
    auto& faster =
        AddBox(column, "FasterSmoothness", "Faster smoothing",
               "Enables a slightly faster algorithm, which can however often cause unnecessary curving.",
               first.SmoothingType != Mode1);
    faster.SetHelp(DescribeChoice(Mode1, "Slower, but usually gives less unnecessary curving.") +
                   DescribeChoice(Mode2, "Faster, but can give unnecessary curving."));
    faster.notifyEvent.AddHandler(this, [this, &faster] {
        ChangePoints([&](auto& point) { point.SmoothingType = faster.IsChecked() ? Mode2 : Mode1; });
    });
    AddButton(column, "Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled.",
              ZStdIcon::Delete)
        .clickEvent.AddHandler(
            this, [this] { ChangePoints([](auto& point) { point.SmoothX1 = point.SmoothX2 = 0; }); });
}

void ZEnvelopeGraphMenu::AddEnvelopeSwitch(ZLayout& column, const ZString& boxId, const char* title,
                                           const char* description, const ZEnvelope& shown,
                                           bool ZEnvelope::*field) {
    auto& box = AddBox(column, boxId, title, description, shown.*field);
    box.notifyEvent.AddHandler(this, [this, &box, field] {
        if (HasGraph()) graph->Edit([&](ZEnvelope& envelope) { envelope.*field = box.IsChecked(); });
    });
}

void ZEnvelopeGraphMenu::AddFlagSwitch(ZLayout& column, const ZString& boxId, const char* title,
                                       const char* description, bool checked, Flag flag) {
    auto& box = AddBox(column, boxId, title, description, checked);
    box.notifyEvent.AddHandler(this, [this, &box, flag] {
        ChangePoints(
            [&](auto& point) { point.flags = box.IsChecked() ? point.flags | flag : point.flags & ~flag; });
    });
}

void ZEnvelopeGraphMenu::ExecuteMenu(Point mouse) {
    InheritStyle(*editor);
    ComputeMinimalSizes();
    MoveWindowTo(editor->ToScreen(mouse));
    const int result = ShowModal(editor);
    if (result == InsertResult && HasGraph()) graph->InsertPoint(*editor, mouse);
    if (result == ClearResult) ClearPoints();
}

// Does nothing once the listed points have been replaced.
void ZEnvelopeGraphMenu::ChangeEnvelope(const std::function<void(ZEnvelope&)>& change) {
    if (!HasGraph() || points.IsEmpty()) return;
    graph->Change([&](ZEnvelope& envelope) {
        if (graph->GetGeneration(envelope) == generation && points.back() < envelope.points.Count())
            change(envelope);
    });
}

void ZEnvelopeGraphMenu::ChangePoints(const PointChange& change) {
    ChangeEnvelope([&](ZEnvelope& envelope) {
        for (const int index : points) change(envelope.points[index]);
    });
}

void ZEnvelopeGraphMenu::Distribute() {
    ChangeEnvelope([this](ZEnvelope& envelope) {
        const ZGraphRange span = {envelope.points[points.front()].x, envelope.points[points.back()].x};
        for (int i = 1; i + 1 < points.Count(); ++i)
            envelope.points[points[i]].x = span.At(static_cast<double>(i) / (points.Count() - 1));
        points = PutInOrder(envelope, points);
    });
}

void ZEnvelopeGraphMenu::Randomize() {
    ChangeEnvelope([this](ZEnvelope& envelope) {
        const double reach = (envelope.ymax - envelope.ymin) * 0.1;
        for (const int index : points)
            envelope.points[index].y += reach * (ZRandom::Global().Next() - 0x3FFF) / 0x4000;
        points = PutInOrder(envelope, points);
    });
}

void ZEnvelopeGraphMenu::ClearPoints() {
    ChangeEnvelope([this](ZEnvelope& envelope) {
        for (const int index : std::views::reverse(points))
            if (!envelope.points[index].Has(Flag::FixedX | Flag::FixedY)) envelope.points.RemoveAt(index);
    });
}

void ZEnvelopeGraphMenu::RunStepSequencer() {
    if (!HasGraph()) return;
    // A copy, since the graph may be destroyed while the window is open.
    ZEnvelopeGraph::Steps steps = {8, {}};
    steps.values.fill(static_cast<float>(graph->baseValue));
    steps = graph->steps.value_or(steps);

    ZStepSequencerEditor sequencer("EnvelopeStepSequencerEditor", ZTranslate("Step sequencer"),
                                   {steps.count, steps.values});
    sequencer.bars.range = graph->GetRanges().y;
    sequencer.bars.baseValue = graph->baseValue;
    const int result = sequencer.ShowModal(this);
    if (!HasGraph()) return;
    graph->steps = steps;
    if (result != static_cast<int>(ZModalValue::OK)) return;

    graph->Change([&](ZEnvelope& envelope) {
        const ZGraphRange range = ZEnvelopeGraph::GetRangesOf(envelope).x;
        envelope.points.clear();
        for (int i = 0; i < steps.count; ++i)
            envelope.points.Add({.x = range.At(static_cast<double>(i) / steps.count),
                                 .y = steps.values[i],
                                 .Type = ZControlPointType::Stairs});
        envelope.Validate();
    });
    EndModalOk();
}
