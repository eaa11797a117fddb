#include "products.h"
#include "editor/panel/plugin_parameters.h"
#include "gui/controls/values/item_picker.h"
#include "gui/inputs/piano.h"
#include "gui/inputs/values/tracker.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/editor_fixture.h"

namespace {

class EveryProduct : public ControlTest, public testing::WithParamInterface<const ZProduct*> {};

INSTANTIATE_TEST_SUITE_P(, EveryProduct, testing::ValuesIn(ZProducts),
                         [](const auto& info) { return info.param->name; });

TEST_P(EveryProduct, ShowsAWholeControlForEveryRecord) {
    OpenedEditor editor(*GetParam());
    KeepPicture(editor.frame, GetParam()->name);
    EXPECT_GE(editor.frame.width, GetParam()->editorWidth);
    EXPECT_GE(editor.frame.height, GetParam()->editorHeight);
    const auto& records = editor.shell.GetEffect().info.parameters;
    for (int index = 0; index < records.Count(); ++index) {
        SCOPED_TRACE(records[index]->name.ToStdString());
        const ZControl* const control = editor.frame.GetPanel().GetParameterControl(index);
        ASSERT_EQ(!control, records[index]->Has(ZPluginParameterInfo::HiddenInPanel));
        if (!control) continue;
        EXPECT_TRUE(control->IsShown());
        EXPECT_EQ(control->visibleRect.Width(), control->GetWidth());
        EXPECT_EQ(control->visibleRect.Height(), control->GetHeight());
    }
}

TEST_P(EveryProduct, ChangesNothingByBeingShown) {
    OpenedEditor editor(*GetParam());
    for (int index = 0; index < editor.shell.GetParameterCount(); ++index)
        editor.shell.SetParameter(index, 0.3);
    editor.Process(Audio(2, Samples(1024, 0.1f)));
    const std::string state = editor.SaveState();
    editor.Tick();
    editor.Close();
    editor.Open();
    editor.frame.OnSettingsReplaced();
    editor.Tick();
    EXPECT_EQ(editor.SaveState(), state);
    EXPECT_EQ(editor.TakeAutomated(), Names{});
}

TEST_P(EveryProduct, FitsASmallScreenAndHasRoomForItsGraph) {
    OpenedEditor editor(*GetParam());
    EXPECT_LE(editor.frame.width, 1366);
    EXPECT_LE(editor.frame.height, 768);
    if (auto* const graph = FindControl<ZGraphEditor>(editor.frame))
        EXPECT_GE(graph->GetGraphArea().Height(), 160);
}

TEST_P(EveryProduct, PaintsNothingWhileNothingMoves) {
    OpenedEditor editor(*GetParam());
    const auto paintsAfterSilence = [&] {
        editor.Process(Audio(2, Samples(2400)));
        editor.Tick();
        return PaintPending(editor.frame);
    };
    EXPECT_TRUE(paintsAfterSilence());
    for (int tick = 0; tick < 4; ++tick) paintsAfterSilence();
    EXPECT_FALSE(paintsAfterSilence());
}

void Play(Hand& hand, ZControl& control) {
    if (!control.IsShown()) return;
    if (auto* const graph = dynamic_cast<ZGraphEditor*>(&control))
        hand.Drag(InGraph(*graph, 0.2, 0.8), InGraph(*graph, 0.7, 0.3), Hand::Middle);
    else if (dynamic_cast<ZTracker*>(&control))
        hand.Wheel(control, 1);
    else if (dynamic_cast<ZPiano*>(&control) || dynamic_cast<ZItemPicker*>(&control))
        hand.Click({control, control.width / 2, 10});
    else
        for (int i = 0; i < control.children.Count(); ++i) Play(hand, *control.children[i]);
}

void CollectControls(ZControl& control, ZList<ZControl*>& found) {
    for (ZControl* const child : control.children) {
        if (!child->IsShown()) continue;
        found.Add(child);
        CollectControls(*child, found);
    }
}

// A host that hears nothing of an edit lets the user close the project without saving it.
TEST_P(EveryProduct, TellsTheHostOfEveryEditThatTheStateKeeps) {
    OpenedEditor editor(*GetParam());
    ZList<ZControl*> controls;
    CollectControls(editor.frame, controls);
    std::string state = editor.SaveState();
    for (ZControl* const control : controls) {
        // Push buttons open menus and windows, and a click on a container may hit a push button inside it.
        const auto* const button = dynamic_cast<ZButton*>(control);
        if (!control->IsEnabled() || (button && !button->switchable) || dynamic_cast<ZContainer*>(control))
            continue;
        const auto [width, height] = std::pair(control->GetWidth(), control->GetHeight());
        const std::function<void()> edits[] = {
            [&] { hand.Wheel(*control, 1); },
            [&] {
                hand.Drag({*control, width / 3, height / 2}, {*control, width / 2, height / 3});
            },
            [&] {
                hand.Click({*control, width / 3, height / 3});
            },
        };
        for (const auto& edit : edits) {
            edit();
            // An open menu would take all further input.
            while (ZControl* const opened = editor.frame.AcceptsInput() ? nullptr : FindShownWindow())
                opened->Close();
            editor.Tick();
            const bool isHeard = editor.TakeNews();
            const std::string newState = editor.SaveState();
            EXPECT_TRUE(newState == state || isHeard)
                << control->GetId().ToStdString() << ", " << &edit - edits;
            state = newState;
        }
    }
}

// The fixture fails when a block allocates. Data races show under the thread sanitizer.
TEST_P(EveryProduct, IsPlayedWhileTheHostAutomatesAndLoads) {
    OpenedEditor editor(*GetParam());
    const std::string state = editor.SaveState();
    const int count = editor.shell.GetParameterCount();
    std::atomic<int> blocks = 0;
    const std::jthread audio = editor.RunAudio([&] {
        const int block = ++blocks;
        for (int index = block % 4; index < count; index += 4)
            editor.shell.SetParameter(index, (block + index) % 7 / 6.0);
    });
    for (int round = 0; round < 3 || blocks < 40; ++round) {
        if (round % 3 == 1) editor.LoadState(state);
        editor.Tick();
        Play(hand, editor.frame.GetPanel());
        PaintPending(editor.frame);
    }
}

}  // namespace
