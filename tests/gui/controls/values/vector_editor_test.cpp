#include "gui/controls/values/vector_editor.h"

#include "tests/gui/controls/values/stage.h"

namespace {

using VectorEditorTest = ControlTest;
using Vector = ZVector2DEditor::Vector;

TEST_F(VectorEditorTest, TheNeedleFollowsOnlyAPressedMouse) {
    Stage stage;
    Vector direction{1, 0};
    auto& editor = stage.Place<ZVector2DEditor>({65, 65}, &direction);
    const Counter edits(editor.notifyEvent);

    hand.Move({editor, 32, 60});
    EXPECT_EQ(edits.count, 0);
    hand.Drag({editor, 32, 60}, {editor, 35, 36});
    EXPECT_EQ(direction, (Vector{0.6, 0.8}));
    EXPECT_EQ(edits.count, 2);
    editor.yUp = true;
    hand.Click({editor, 32, 10});
    EXPECT_EQ(direction, (Vector{0, 1}));
    hand.Click({editor, 32, 32});
    EXPECT_EQ(direction, Vector{});
}

TEST_F(VectorEditorTest, MarkupAndStateAreNormalised) {
    Stage stage;
    auto& editor = stage.Place<ZVector2DEditor>({65, 65});
    editor.LoadFromXml(Markup(R"(<v value="0;-2"/>)"));
    EXPECT_EQ(editor.GetValue(), (Vector{0, -1}));
    editor.LoadFromXml(Markup(R"(<v value="-2,0"/>)"));
    EXPECT_EQ(editor.GetValue(), (Vector{-1, 0}));
    editor.LoadState(Markup(R"(<v x="3" y="4"/>)"));
    editor.LoadState(Markup(R"(<v x="nan" y="1e999"/>)"));
    ZXMLItem state;
    editor.SaveState(state);
    EXPECT_EQ(state.GetAttribute("x").ToDouble(), 0.6);
    EXPECT_EQ(state.GetAttribute("y").ToDouble(), 0.8);
}

}  // namespace
