#include "gui/graphs/generator/signal_generator_editor.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/usage.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/panel.h"
#include "gui/graphs/envelopes/envelope_editor.h"
#include "gui/graphs/generator/signal_generator_editor_advanced.h"
#include "gui/graphs/steps/step_sequencer_editor.h"
#include "gui/inputs/values/tracker.h"
#include "gui/lists/menu/menu.h"
#include "gui/raster/color_model.h"
#include "gui/raster/drawer.h"
#include "values/unit_values.h"

namespace {

// The value is bound after its construction, because its constructor would round what the host has set.
std::unique_ptr<ZValue> MakeShapeValue(ZRelaxed<double>& shape) {
    using Value = ZValueUnit<ZFormatShape, ZReadShape, ZValueStepDouble>;
    auto value = std::make_unique<Value>(static_cast<int>(ZSignalShape::Sine), 0.01, 0, ZLastShape);
    value->inc = 0.01;
    value->maxinc = 0.1;
    value->reference = &shape;
    return value;
}

std::unique_ptr<ZValue> MakeDepthValue(ZRelaxed<double>& depth) {
    auto value = std::make_unique<ZValuePercents>(0.0, 0, 1);
    value->reference = &depth;
    return value;
}

}  // namespace

ZSignalGeneratorEditor::ZSignalGeneratorEditor(ZControl* parentControl, const ZString& controlId,
                                               const ZValueRef<ZSignalGenerator>& edited, bool compact)
    : ZControl(parentControl, controlId),
      own(edited.target ? nullptr : std::make_shared<ZSignalGenerator>(edited.own)),
      generator(own ? *own : *edited.target) {
    saveSubControlState = false;
    mouseEvents[LeftClick].AddHandler(this, &ZSignalGeneratorEditor::ShowTypeMenu);
    mouseEvents[RightClick].AddHandler(this, &ZSignalGeneratorEditor::ShowTypeMenu);

    auto& rows = AddLayout<ZLayoutTop>().Add<ZContainer>("SignalEditorContainer");
    rows.AddLayout<ZLayoutRight>()
        .Add<ZButton>("Advanced", ZTranslate("Advanced"), this, &ZSignalGeneratorEditor::ShowAdvanced)
        .SetHelp(
            ZTranslate("<name>Advanced button</name> shows transformations and harmonics of the shape."));
    auto& grid = rows.AddLayout<ZLayoutGrid>(compact ? 5 : 3);
    const auto addWithoutButton = [&](const ZString& sliderId, const char* label,
                                      std::unique_ptr<ZValue> value) -> ZControl& {
        ZControl& slider = AddSlider(rows, sliderId, label, std::move(value));
        // Wider, because the name of a mixed shape is long.
        if (compact)
            slider.layoutRatioX *= 2;
        else
            grid.SetColumnSpan(&slider, 2, true);
        return slider;
    };
    const auto addEditButton = [&](void (ZSignalGeneratorEditor::*onClick)(), const char* helpText) {
        auto& button = grid.Add<ZButton>("edit", ZTranslate("Edit"), this, onClick);
        button.SetHelp(ZTranslate(helpText));
        button.layoutRatioX = 0;
    };
    const auto addSmoothness = [&] {
        addWithoutButton("Smoothness", "Smoothness", MakeDepthValue(generator.smoothness))
            .SetHelp(ZTranslate("<name>Smoothness</name> rounds off the edges of the shape."));
    };

    addWithoutButton("Shape", "Main shape", MakeShapeValue(generator.shape))
        .SetHelp(ZTranslate(
            "<name>Main shape</name> is one of the predefined shapes, or a mixture of two neighbours."));
    AddSlider(rows, "EnvelopeDepth", "Custom shape", MakeDepthValue(generator.envelopeDepth))
        .SetHelp(ZTranslate(
            "<name>Custom shape</name> defines how much of the shape that you have drawn is mixed in."));
    addEditButton(&ZSignalGeneratorEditor::EditCustomShape,
                  "<name>Edit button</name> lets you draw the custom shape.");
    if (compact) addSmoothness();
    AddSlider(rows, "StepDepth", "Step sequencer", MakeDepthValue(generator.stepDepth))
        .SetHelp(
            ZTranslate("<name>Step sequencer</name> defines how much of the step sequence is mixed in."));
    addEditButton(&ZSignalGeneratorEditor::EditStepSequence,
                  "<name>Edit button</name> lets you set up the step sequence.");
    if (!compact) addSmoothness();
}

ZControl& ZSignalGeneratorEditor::AddSlider(ZControl& rows, const ZString& sliderId, const ZString& label,
                                            std::unique_ptr<ZValue> value) {
    auto& slider = rows.Add<ZTracker>(sliderId, std::move(value));
    slider.notifyEvent.AddHandler(this, &ZSignalGeneratorEditor::OnEdited);
    rows.AddLabeledControl(ZTranslate(label), slider);
    sliders.Add(&slider);
    return slider;
}

void ZSignalGeneratorEditor::LoadFromXml(const ZXMLItem& item) {
    ZControl::LoadFromXml(item);
    const std::optional<ZString> name = ZFindAttribute<ZString>(item, "type");
    if (!name) return;
    ZSignalShape shape{};
    if (!ZEnum<ZSignalShape>::Find(*name, shape))
        throw ZException(ZFormat("Invalid caption type identifier to parse ({0}).", *name));
    generator.shape = static_cast<int>(shape);
    UpdateTable();
}

void ZSignalGeneratorEditor::Draw(ZDrawer& drawer) {
    const ZRect client = GetClientRect();
    const int left = client.left + 5, right = client.right - 5, middle = (client.top + client.bottom) / 2;
    const ZColor color = drawer.GetStateColor(ZStdColor::Shape);
    drawer.DrawHorizontalLine(left, middle, right, ZFade(color, 80), ZColorOp::Alphablend);

    const int columns = right - left + 1, halfHeight = (client.bottom - client.top - 9) / 2;
    if (columns <= 0 || halfHeight <= 0) return;
    ZList<float> wave(columns);
    {
        ZLockGuard guard(generator.lock.Get());
        generator.UpdatePostponed();
        generator.Render(wave.data(), 0, 1.0 / columns, columns);
    }

    const ZGraphMapping heights = {{}, middle, -halfHeight};
    drawer.MoveToF({1.0 * left, heights.ToPixel(wave[0])});
    for (int x = left; x <= right; ++x) {
        const float value = wave[x - left];
        drawer.DrawVerticalLine(x, middle, heights.ToRounded(value), ZFade(color, 100), ZColorOp::Alphablend);
        drawer.LineToF({1.0 * x, heights.ToPixel(value)}, ZFade(color, 200), ZColorOp::Alphablend);
    }
}

void ZSignalGeneratorEditor::Refresh() {
    RefreshAll(sliders);
    if (dialog) dialog->Refresh();
    Invalidate();
}

void ZSignalGeneratorEditor::UpdateTable() {
    if (!workshop) workshop = std::make_unique<ZSignalGenerator>();
    generator.UpdateTableIn(*workshop);
    InvalidateRect(bounds);
}

void ZSignalGeneratorEditor::OnEdited() {
    UpdateTable();
    PostNotify();
}

void ZSignalGeneratorEditor::ShowTypeMenu() {
    ZMenu menu(nullptr, "SignalTypeMenu");
    menu.SetColumnCount(2);
    for (int shape = 0; shape <= ZLastShape; ++shape) menu.NewItem(ZContent(ZFormatShape(shape)), shape);
    const ZControlPointer alive(this);
    if (!menu.Choose(this) || !alive) return;
    generator.shape = menu.chosenValue;
    RefreshAll(sliders);
    OnEdited();
}

// Reserves memory for new points: the audio thread rebuilds the table during automation, without allocating.
std::function<void()> ZSignalGeneratorEditor::GetRoomMaker() {
    return [editor = ZControlPointer(this)] {
        if (!editor) return;
        editor->generator.MakeRoomFor(editor->generator);
        if (editor->whileLocked) editor->whileLocked();
    };
}

void ZSignalGeneratorEditor::EditCustomShape() {
    ZEnvelopeEditor editor("signalenvelopeeditor", ZTranslate("Edit signal shape"), generator.customShape,
                           &generator.lock.Get());
    editor.graph.whileLocked = GetRoomMaker();
    RunDialog(editor);
}

void ZSignalGeneratorEditor::EditStepSequence() {
    ZStepSequencerEditor editor(
        "StepSequencerEditor", ZTranslate("Step sequencer"),
        {generator.stepCount, generator.stepValues, &generator.lock.Get(), &generator.loadCount});
    RunDialog(editor);
}

void ZSignalGeneratorEditor::ShowAdvanced() {
    ZSignalGeneratorEditorAdvanced editor(generator, GetRoomMaker());
    RunDialog(editor);
}

void ZSignalGeneratorEditor::RunDialog(ZControl& editor) {
    // Keeps the editor's own generator alive, because the dialog may outlive the editor.
    const std::shared_ptr<ZSignalGenerator> kept = own;
    const ZControlPointer alive(this);
    dialog = &editor;
    editor.notifyEvent.AddHandler(this, &ZSignalGeneratorEditor::OnEdited);
    editor.ShowModal(this);
    if (alive) OnEdited();
}

void ZSignalGeneratorEditor::DescribeUsage(ZXMLItem& item) {
    ZControl::DescribeUsage(item);
    ZDescribeControl(
        item, "Signal-generator editor",
        "Signal-generator is an incredible way to select a custom shape. It has several predefined "
        "signal shapes you can select directly by clicking on it and selecting the requested shape in the "
        "menu displayed afterwards. Or you can use the main shape tracker to select a combination of "
        "adjacent signals, which provides you with an inexhaustible number of resulting shapes. Then you "
        "can use the custom shapes to combine the selected signal with anything you can draw using "
        "envelopes. You can also combine the results with a fully featured step sequencer. Smoothing may "
        "diminish abrupt edges generated by the step sequencer for example. Finally you can use advanced "
        "features to perform more complicated transformations, add harmonics and much more.");
}

// Only the editor's own generator is part of the window's state, not one that is edited in place.
bool ZSignalGeneratorEditor::SaveState(ZXMLItem& item) {
    const bool saved = ZControl::SaveState(item);
    if (own) own->Store(*item.GetOrAddSubItem("value"));
    return saved || own;
}

void ZSignalGeneratorEditor::LoadState(const ZXMLItem& item) {
    ZControl::LoadState(item);
    const ZXMLItem* stored = item.FindSubItem("value");
    if (!own || !stored) return;
    ZXMLItem element;
    element.Assign(*stored);
    own->Load(element);
    Refresh();
}
