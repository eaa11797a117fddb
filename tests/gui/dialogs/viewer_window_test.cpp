#include "gui/dialogs/viewer_window.h"

#include "gui/controls/scrolling/scroll_bar.h"
#include "gui/controls/scrolling/viewer.h"
#include "gui/richtext/stml.h"
#include "tests/support/gui_fixture.h"

namespace {

using ViewerWindowTest = WindowTest;

TEST_F(ViewerWindowTest, ALongTextScrollsInAWindowThatFitsTheScreen) {
    ZString text;
    for (int i = 0; i < 60; ++i)
        text +=
            "<p><b>Depth</b> defines how far the level moves. It follows the shape that is drawn below.</p>";
    ZViewerWindow viewer(nullptr, "help", ZStmlContent(text));
    EXPECT_EQ(viewer.caption, "Information");
    EXPECT_EQ(FindControl(viewer, "cancelbutton"), nullptr);

    WhenDialogOpens([&](ZControl&) {
        EXPECT_LT(viewer.GetHeight(), viewer.GetWindowWorkArea().Height());
        auto& pane = GetControl<ZViewer>(viewer);
        KeepPicture(viewer, "viewer");
        Inject(pane, "click 5");
        EXPECT_GT(pane.verticalBar.GetPosition(), 0);
        Inject("key Return");
    });
    EXPECT_EQ(viewer.ShowModal(), 1);
}

}  // namespace
