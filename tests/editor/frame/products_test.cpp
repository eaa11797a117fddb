#include "products.h"
#include "editor/panel/plugin_parameters.h"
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

}  // namespace
