#include "gui/graphs/generator/signal_generator_editor.h"
#include "gui/inputs/values/tracker.h"
#include "products.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"
#include "values/format.h"

namespace {

struct Case {
    const ZProduct& product;
    const char* editorId;
    const char* shapeName = "Shape";
    const char* switchedOn = nullptr;  // the parameter without which the shape is not heard
};

class ShapeEditor : public ControlTest, public testing::WithParamInterface<Case> {
protected:
    static void SwitchOn(OpenedEditor& editor) {
        if (GetParam().switchedOn) editor.SetParameter(GetParam().switchedOn, 1);
    }

    static Samples Listen(OpenedEditor& editor) { return editor.Process(Audio(2, MakeSine(440, 24000)))[0]; }

    // A zigzag of many more points than a shape has at first.
    void Draw(ZSignalGeneratorEditor& shape) {
        GetControl<ZTracker>(shape, "EnvelopeDepth").SetValueNormalized(1);
        WhenDialogOpens([&](ZControl& dialog) {
            auto& graph = GetControl<ZGraphEditor>(dialog);
            hand.Press(InGraph(graph, 0, 0.5), Hand::Middle);
            for (int i = 1; i < 40; ++i) hand.Move(InGraph(graph, i / 40.0, i / 5 % 2));
            hand.Release(InGraph(graph, 1, 0.5), Hand::Middle);
            hand.Click(GetControl(dialog, "okbutton"));
        });
        hand.Click(GetControl(shape, "edit"));
    }
};

INSTANTIATE_TEST_SUITE_P(
    , ShapeEditor,
    testing::Values(Case{ZTremoloProduct, "signaleditor"}, Case{ZFlangerProduct, "signaleditor"},
                    Case{ZPhaserProduct, "signaleditor"},
                    Case{ZVibratoProduct, "signaleditor", "Shape", "Simulate realistic shapes"},
                    Case{ZAutopanProduct, "SignalEditor"}, Case{ZFreqShifterProduct, "SignalEditor"},
                    Case{ZRingModulatorProduct, "signaleditor0", "Oscillator 1 shape"}),
    [](const auto& info) { return info.param.product.name; });

double GetLargestDifference(const Samples& a, const Samples& b) {
    float largest = 0;
    for (size_t i = a.size() / 2; i < a.size(); ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

TEST_P(ShapeEditor, WhatIsDrawnIsHeardAndKept) {
    OpenedEditor drawn(GetParam().product), plain(GetParam().product), loaded(GetParam().product);
    for (OpenedEditor* editor : {&drawn, &plain, &loaded}) {
        SwitchOn(*editor);
        Listen(*editor);
    }
    Draw(drawn.Get<ZSignalGeneratorEditor>(GetParam().editorId));
    const Names automated = drawn.TakeAutomated();
    ASSERT_EQ(automated.size(), 4u);
    EXPECT_EQ(automated[0], GetParam().shapeName);

    loaded.LoadState(drawn.SaveState());
    const auto& depth = GetControl<ZTracker>(loaded.Get(GetParam().editorId), "EnvelopeDepth");
    EXPECT_EQ(depth.GetContent().GetText(), "100.0%");
    const Samples heard = Listen(drawn);
    EXPECT_GT(GetLargestDifference(heard, Listen(plain)), 0.05);
    EXPECT_LT(GetLargestDifference(heard, Listen(loaded)), 0.005);
}

TEST_P(ShapeEditor, ALoadedStateEndsADrag) {
    OpenedEditor editor(GetParam().product);
    const std::string state = editor.SaveState();
    ZControl& slider = GetControl(editor.Get(GetParam().editorId), "EnvelopeDepth");
    hand.Press({slider, 10, 5});
    hand.Move({slider, 30, 5});
    ASSERT_NE(editor.SaveState(), state);
    editor.LoadState(state);
    const std::string loaded = editor.SaveState();
    hand.Move({slider, 50, 5});
    hand.Release({slider, 50, 5});
    EXPECT_EQ(editor.SaveState(), loaded);
}

// The fixture fails when a block allocates.
TEST_P(ShapeEditor, AutomationFindsRoomForWhatWasDrawn) {
    OpenedEditor editor(GetParam().product);
    auto& shape = editor.Get<ZSignalGeneratorEditor>(GetParam().editorId);
    Draw(shape);
    editor.TakeAutomated();
    SwitchOn(editor);
    editor.SetParameter(GetParam().shapeName, 0);
    Listen(editor);
    editor.Tick();
    EXPECT_EQ(GetControl<ZTracker>(shape, "Shape").GetContent().GetText(), ZFormatShape(0));
    EXPECT_EQ(editor.TakeAutomated(), Names{});
}

}  // namespace
