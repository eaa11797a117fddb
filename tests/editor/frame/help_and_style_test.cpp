// Help, manuals and the size of the style, in the editor of every product.

#include "gui/controls/content/content_drawing.h"
#include "gui/inputs/values/tracker.h"
#include "gui/style/captions/caption_panel.h"
#include "products.h"
#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/editor_fixture.h"

namespace {

class EveryEditor : public ControlTest, public testing::WithParamInterface<const ZProduct*> {
    const EmptyHome home;
};

INSTANTIATE_TEST_SUITE_P(, EveryEditor, testing::ValuesIn(ZProducts),
                         [](const auto& info) { return info.param->name; });

void ForEachShown(ZControl& control, const std::function<void(ZControl&)>& visit) {
    visit(control);
    for (ZControl* const child : control.children)
        if (child->visible && (!control.collapsed || child->overlayControl)) ForEachShown(*child, visit);
}

void ExpectNoClippedText(ZControl& root) {
    ForEachShown(root, [](ZControl& control) {
        auto* const shown = dynamic_cast<ZControlContent*>(&control);
        if (!shown) return;
        const ZControlDrawerGuard drawer(control);
        const ZContent content = shown->GetShownContent();
        const int margins = 2 * control.GetStyle().GetMetric(ZStdMetric::XBorderInZContent);
        EXPECT_LE(ZComputeContentSize(content, *drawer).x - margins, control.clientRect.Width())
            << control.GetId().ToStdString() + ": " + content.GetText().ToStdString();
    });
}

TEST_P(EveryEditor, ShowsAllItsHelp) {
    OpenedEditor editor(*GetParam());
    const auto expectHelp = [this] { WhenDialogOpens([](ZControl& help) { help.Close(); }); };
    expectHelp();
    hand.Click(GetControl(*ZCaptionPanel::Find(editor.frame), "Help"));
    ForEachShown(editor.frame, [&](ZControl& control) {
        if (control.help.IsEmpty()) return;
        expectHelp();
        EXPECT_NO_THROW(control.ShowHelp(0, control)) << control.help.ToStdString();
    });
}

TEST_P(EveryEditor, ExplainsWhateverTheMouseMeets) {
    OpenedEditor editor(*GetParam());
    std::set<const ZControl*> known = {&editor.frame};
    for (int y = 0; y < editor.frame.GetHeight(); y += 4) {
        for (int x = 0; x < editor.frame.GetWidth(); x += 4) {
            ZControl& control = *editor.frame.DeepestChildAt(x, y);
            if (!known.insert(&control).second) continue;
            bool isExplained = false;
            WhenDialogOpens([&](ZControl& help) {
                isExplained = true;
                help.Close();
            });
            control.ShowHelp(0, control);
            const ZControl* asked = &control;
            while (asked->useParentHelp) asked = asked->parent;
            EXPECT_TRUE(isExplained && (control.passive || !asked->help.IsEmpty()))
                << control.GetId().ToStdString() << " in " << control.parent->GetId().ToStdString();
        }
    }
}

TEST_P(EveryEditor, WritesItsManual) {
    OpenedEditor editor(*GetParam());
    const Folder folder;
    WhenDialogOpens(ChooseFile(folder, "manual"));
    context->generateDocumentation(editor.frame);
    EXPECT_EQ(folder.List(), Texts{"manual.htm"});
}

TEST_P(EveryEditor, FollowsTheSizeOfTheStyleWithTheHostsWindow) {
    OpenedEditor editor(*GetParam());
    const ZControl::Size before = editor.frame.GetSize();
    WhenDialogOpens([&](ZControl& dialog) {
        for (const int percent : {200, 150, 80}) {
            SCOPED_TRACE(percent);
            for (const char* const id : {"resizex", "resizey"})
                GetControl<ZTracker>(dialog, id).SetValueNormalized((percent - 80) / 120.0);
            DeliverPosted();
            editor.Tick();
            KeepPicture(editor.frame, GetParam()->name + ("_" + std::to_string(percent)));
            ExpectNoClippedText(editor.frame);
            EXPECT_EQ(editor.toldSize, editor.frame.GetSize());
            EXPECT_EQ(editor.frame.width > before.x, percent > 100);
            const OpenedEditor fresh(*GetParam());
            EXPECT_EQ(editor.frame.width, fresh.frame.width);
            EXPECT_EQ(editor.frame.height, fresh.frame.height);
        }
        hand.Click(GetControl(dialog, "cancel"));
    });
    editor.frame.OnEditStyle();
    editor.Tick();
    EXPECT_EQ(editor.toldSize, before);
    EXPECT_EQ(editor.TakeAutomated(), Names{});
}

}  // namespace
