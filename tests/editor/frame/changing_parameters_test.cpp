#include "editor/effect_editor.h"
#include "gui/inputs/values/tracker.h"
#include "tests/plugin/changing_effect.h"
#include "tests/support/editor_fixture.h"

namespace {

struct ShapeControl : ZControl {
    using ZControl::ZControl;
    void Refresh() override { ++refreshes; }
    int refreshes = 0;
};

class ChangingEditor final : public ZEffectEditorT<ChangingEffect> {
    using ZEffectEditorT::ZEffectEditorT;
    void CreateEditor(ZControl& userArea, ZControl*) override {
        ConnectEditor(effect.shape.get(), userArea.Add<ShapeControl>("Shape"));
    }
};

std::unique_ptr<ZEffectEditor> CreateChangingEditor(ZEditorFrame& frame) {
    return std::make_unique<ChangingEditor>(frame);
}

constexpr ZProduct ChangingProduct = {"ZChanging",
                                      0,
                                      "Fx|Tools",
                                      300,
                                      100,
                                      {"8787507C", "F9A002FF", "E7DE81DC", "2CE312FF"},
                                      ZEffectInterface<ChangingEffect>,
                                      {.multiParameters = true, .editor = CreateChangingEditor}};

TEST_F(ControlTest, TheEditorFollowsAnEffectThatChangesItsParameters) {
    OpenedEditor editor(ChangingProduct);
    auto& effect = editor.GetEffect<ChangingEffect>();
    const std::string state = editor.SaveState();
    const std::jthread audio = editor.RunAudio();

    effect.wanted = "YZW";
    editor.Tick();
    EXPECT_FALSE(FindControl(editor.frame, "X"));
    editor.SetParameter("W", 0.25);
    editor.Tick();
    EXPECT_EQ(editor.Get<ZTracker>("W").GetContent().GetText(), "0.25");

    editor.LoadState(state);
    EXPECT_FALSE(FindControl(editor.frame, "W"));
    hand.Wheel(editor.Get<ZTracker>("X"), -1);
    EXPECT_LT(effect.records[0].value, 1);

    auto& shape = editor.Get<ShapeControl>("Shape");
    shape.refreshes = 0;
    effect.SendToHost(ZPluginMessage::ObjectsChanged);
    editor.Tick();
    EXPECT_EQ(shape.refreshes, 1);
}

}  // namespace
