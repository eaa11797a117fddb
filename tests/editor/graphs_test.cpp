#include "editor/create_editor.h"
#include "editor/effect_editor.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "gui/graphs/generator/signal_generator_editor.h"
#include "gui/graphs/meters/peak_meter.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

// The graphs as an effect's editor uses them, beside an audio thread and a host.

namespace {

// Multiplies by a generator's wave at one phase and by a drawn curve at its middle.
class DrawnGain : public ZAudioEffectPlugin {
public:
    DrawnGain() {
        curve.AddEndPoints(1, 1);
        shape.envelopeDepth = 1;
        shape.UpdateTable();
        info.specialParameters.Add({.object = &shape, .name = "Shape"});
    }
    void SerializeSettings(ZStoreContext& context) override {
        ZXMLItem& element = context.Child("Shape").GetItem();
        context.IsSaving() ? shape.Store(element) : shape.Load(element);
        curve.Store(context.Child("Curve"));
    }
    void Process(const ZHostTimeInfo&, const float* const* inputs, float* const* outputs,
                 int count) override {
        computer.Build(curve);
        const float gain = shape.GetValueAt(0.75) * static_cast<float>(computer.GetValue(0.5));
        for (int channel = 0; channel < channelCount; ++channel)
            for (int i = 0; i < count; ++i) outputs[channel][i] = inputs[channel][i] * gain;
    }

    ZSignalGenerator shape;
    ZEnvelope curve;
    ZEnvelopeComputer computer;
};

class DrawnGainEditor : public ZEffectEditorT<DrawnGain> {
public:
    explicit DrawnGainEditor(ZEditorFrame& editorFrame)
        : ZEffectEditorT(editorFrame), meters(editorFrame.shell.meters) {}

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        auto& panel = userArea.AddLayout<ZLayoutRight>().Add<ZPeakMeter>("Levels", meters.channels);
        panel.CreateAxisdB();
        panel.CreatePeakMeter("Out", meters.output);
        auto& shape = userArea.AddLayout<ZLayoutTop>().Add<ZSignalGeneratorEditor>("Wave", &effect.shape);
        ConnectEditor(&effect.shape, shape);
        auto& curve = userArea.Add<ZEnvelopeEditorControl>("Curve", &effect.curve, effect.lock);
        curve.SetCaption("Curve", ZCaptionType::Small);
        curve.graph.whileLocked = [this] { effect.computer.MakeRoomFor(effect.curve); };
        userArea.SetClientControl(&curve);
    }

    ZShellMeters& meters;
};

std::unique_ptr<ZEffectEditor> CreateDrawnGainEditor(ZEditorFrame& frame) {
    return std::make_unique<DrawnGainEditor>(frame);
}

constexpr ZProduct Product = {"ZDrawnGain",
                              0,
                              "Fx|Tools",
                              600,
                              0,
                              {"8787507C", "F9A002FF", "E7DE81DC", "2CE312FF"},
                              ZEffectInterface<DrawnGain>,
                              {.editor = CreateDrawnGainEditor},
                              {},
                              ZCreateEditor};

struct GraphsInAnEditor : WindowTest {
    const EmptyHome home;
};

}  // namespace

TEST_F(GraphsInAnEditor, WhatIsDrawnIsHeardAndMetered) {
    OpenedEditor editor(Product);
    const std::jthread audio = editor.RunAudio();
    auto& maximum = GetControl<ZButton>(editor.Get("Levels"), "Content");
    const auto settlesAt = [&](double decibels) {
        return Becomes([&] {
            hand.Click(maximum);
            EXPECT_TRUE(Becomes([&] { return maximum.GetContent().GetText() != "silence"; }));
            return std::abs(maximum.GetContent().GetText().ToDouble() - decibels) < 0.3;
        });
    };
    EXPECT_TRUE(settlesAt(-6));

    auto& curve = editor.Get<ZEnvelopeEditorControl>().editor;
    Inject(InGraph(curve, 0.3, 1), "mousedown 1");
    Inject(InGraph(curve, 0.3, 0.5), "mouseup 1");
    EXPECT_TRUE(settlesAt(-12));

    WhenDialogOpens([&](ZControl& dialog) {
        auto& graph = GetControl<ZGraphEditor>(dialog);
        Inject(InGraph(graph, 0.75, 0), "mousedown 1");
        Inject(InGraph(graph, 0.75, 0.25), "mouseup 1");
        Inject(GetControl(dialog, "okbutton"), "click 1");
    });
    Inject(editor.Get("edit"), "click 1");
    EXPECT_TRUE(settlesAt(-18));
    EXPECT_EQ(editor.TakeAutomated().size(), 4u);
    KeepPicture(editor.frame, "graphs_in_editor");
}

// The fixture fails when a block allocates. Data races show under the thread sanitizer.
TEST_F(GraphsInAnEditor, DrawingGoesOnWhileTheHostAutomatesAndLoads) {
    OpenedEditor editor(Product);
    const std::string state = editor.SaveState();
    std::atomic<int> blocks = 0;
    const std::jthread audio = editor.RunAudio([&] {
        const size_t before = AllocationCount();
        editor.shell.SetParameter(editor.shell.FindParameterByID("Shape"), ++blocks % 100 / 100.0);
        EXPECT_EQ(AllocationCount(), before);
    });
    const auto scribble = [&](ZGraphEditor& graph) {
        hand.Press(InGraph(graph, 0, 0.5), Hand::Middle);
        for (int i = 1; i < 40; ++i) {
            if (i == 5) editor.LoadState(state);
            hand.Move(InGraph(graph, i / 40.0, i % 2));
        }
        hand.Release(InGraph(graph, 1, 0.5), Hand::Middle);
    };

    for (ZControl* button : {&editor.Get("edit"), &editor.Get("Advanced")}) {
        WhenDialogOpens([&](ZControl& dialog) {
            const int until = blocks + 100;
            EXPECT_TRUE(Becomes([&] {
                if (ZControl* slider = FindControl(dialog, "Halve")) hand.Wheel(*slider, 1);
                scribble(GetControl<ZGraphEditor>(dialog));
                return blocks > until;
            }));
            hand.Click(GetControl(dialog, "cancelbutton"));
        });
        hand.Click(*button);
        scribble(editor.Get<ZEnvelopeEditorControl>().editor);
    }
}
