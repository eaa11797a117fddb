// Menus over an editor in a host's window, with input from another process.

#include "gui/controls/layouts/layout_strips.h"
#include "gui/lists/menu/menu_bar.h"
#include "gui/lists/tree/tree_control.h"
#include "tests/gui/lists/menu_fixture.h"
#include "tests/support/counter.h"
#include "tests/support/screen.h"

namespace {

class RealMenusTest : public DesktopTest {
protected:
    void SetUp() override {
        DesktopTest::SetUp();
        host = std::make_unique<HostWindow>(ZRect{100, 100, 799, 599});
        editor = std::make_unique<ZWindow>(nullptr, "", "Editor", false);
        editor->minimalClientWidth = 560;
        editor->minimalClientHeight = 300;
        editor->moveToScreenCenter = false;
        bar = &editor->AddLayout<ZLayoutTop>().Add<ZMenuBar>("bar");
        for (const char* caption : {"File", "Edit"}) FillMenu(bar->NewItem(caption).CreateMenu());
        bar->NewItem("About");
        ASSERT_TRUE(editor->SetSystemParent(host->id));
        editor->ShowWindow();
        menu = std::make_unique<ZMenu>();
        FillMenu(*menu);
    }

    void PointIntoEditor() { Inject({*editor, 200, 120}, "click 1"); }
    // Leaves the mouse in the third level.
    void OpenSubMenus(ZMenu& top) {
        Inject(Row(top, 3));
        Inject(Row(Below(top, 3), 1));
        Inject(Row(Below(Below(top, 3), 1), 1));
        EXPECT_EQ(CountOpenMenus(), 3);
    }
    Spot Caption(int index) const { return {*bar, bar->GetItemRect(index).left + 10, 5}; }
    // No menu is left, and another program can grab the pointer.
    bool AllEnd() const {
        return Becomes([this] {
            const ZConnection& other = host->connection;
            const auto grab =
                other.Ask(xcb_grab_pointer_reply,
                          xcb_grab_pointer(other, false, host->id, 0, XCB_GRAB_MODE_ASYNC,
                                           XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME));
            xcb_ungrab_pointer(other, XCB_CURRENT_TIME);
            other.Synchronize();
            return grab->status == XCB_GRAB_STATUS_SUCCESS && CountOpenMenus() == 0;
        });
    }

    std::unique_ptr<HostWindow> host;
    std::unique_ptr<ZWindow> editor;
    std::unique_ptr<ZMenu> menu;
    ZMenuBar* bar = nullptr;
};

TEST_P(RealMenusTest, ChoosesInTheThirdLevelByMouseAndByKeys) {
    PointIntoEditor();
    WhenDialogOpens([&](ZControl&) {
        OpenSubMenus(*menu);
        KeepPicture(PhotographScreen(), "menus");
        Inject(Row(*menu, 0));
        EXPECT_EQ(CountOpenMenus(), 1);
        OpenSubMenus(*menu);
        Inject("click 1");
    });
    EXPECT_EQ(menu->ShowModal(editor.get()), 1);
    EXPECT_EQ(menu->chosenValue, 5);
    EXPECT_TRUE(AllEnd());

    PointIntoEditor();
    WhenDialogOpens([&](ZControl&) {
        Inject("key Home");
        // These keys come all at once, as to a thread that was busy.
        TestScreen::Do("key Down Right End Right Left");
        Inject("key shift");
        EXPECT_EQ(CountOpenMenus(), 2);
        Inject("key Right Up Return");
    });
    EXPECT_EQ(menu->ShowModal(editor.get()), 1);
    EXPECT_EQ(menu->chosenValue, 4);
    EXPECT_TRUE(AllEnd());
    EXPECT_TRUE(Becomes([&] { return editor->active; }));
}

// A Wayland compositor gives neither focus nor keys to a window that it does not know.
TEST_P(RealMenusTest, KeysComeWhileTheHostKeepsTheFocus) {
    PointIntoEditor();
    WhenDialogOpens([&](ZControl&) {
        xcb_set_input_focus(host->connection, XCB_INPUT_FOCUS_PARENT, host->id, XCB_CURRENT_TIME);
        host->connection.Synchronize();
        Inject("key End");
        EXPECT_EQ(host->connection.GetFocus(), host->id);
        Inject("key Return");
    });
    EXPECT_EQ(menu->ShowModal(editor.get()), 1);
    EXPECT_TRUE(AllEnd());
    EXPECT_TRUE(host->TakeKeys().empty());
}

TEST_P(RealMenusTest, AnythingElseCancelsTheWholeChain) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"Esc", [] { Inject("key Escape"); }},
        {"editor",
         [&] {
             Inject({*editor, 540, 300}, "click 1");
         }},
        {"host", [] { Inject("mousemove 120 580 click 3"); }},
        {"screen", [] { Inject("mousemove 20 650 click 1"); }},
        {"closing", [&] { editor->HideWindow(); }},
    };
    Counter ends(menu->closeEvent), choices(bar->onMenu);
    for (const bool isFromBar : {false, true})
        for (const auto& [name, cancel] : ways) {
            SCOPED_TRACE(name + std::string(isFromBar ? ", from the bar" : ""));
            if (isFromBar) {
                Inject(Caption(0), "click 1");
            } else {
                PointIntoEditor();
                menu->Show(editor.get());
            }
            OpenSubMenus(isFromBar ? *bar->GetItem(0)->GetMenu() : *menu);
            cancel();
            ASSERT_TRUE(AllEnd());
            EXPECT_EQ(ends.Take(), isFromBar ? 0 : 1);
            editor->ShowWindow();
            EXPECT_EQ(CountOpenMenus(), 0);
        }
    EXPECT_EQ(menu->chosenValue, -1);
    EXPECT_EQ(choices.count, 0);
}

TEST_P(RealMenusTest, TheBarKeepsTheMouseWhileItsMenuIsActive) {
    Counter choices(bar->onMenu);
    ZMenu& file = *bar->GetItem(0)->GetMenu();
    ZMenu& edit = *bar->GetItem(1)->GetMenu();
    Inject(Caption(0), "click 1");
    OpenSubMenus(file);
    Inject(Caption(1));
    EXPECT_TRUE(edit.IsOpen() && !file.IsOpen());
    KeepPicture(PhotographScreen(), "menu_bar");
    Inject("key Right Left Left");
    EXPECT_TRUE(file.IsOpen() && !edit.IsOpen());
    Inject(Row(file, 4), "click 1");
    EXPECT_TRUE(AllEnd());
    EXPECT_EQ(std::pair(choices.count, file.chosenValue), std::pair(1, 6));
}

INSTANTIATE_TEST_SUITE_P(, RealMenusTest, testing::Bool());

TEST_F(WindowTest, AListAndATreeTakeRealInput) {
    ZWindow window(nullptr, "", "Lists");
    window.minimalClientWidth = 400;
    window.minimalClientHeight = 160;
    auto& row = window.AddLayout<ZLayoutHorizontal>();
    auto& list = row.Add<ZStringListBox>("list");
    auto& tree = row.Add<ZTreeControl>("tree");
    list.itemMovable = true;
    for (const char* name : {"Bass", "Drums", "Keys"}) {
        list.NewItem(name);
        tree.GetRoot()->NewChild(name).NewChild("Soft");
    }
    window.ShowWindow();

    Inject({list, 40, list.GetItemRect(0).top + 3}, "mousedown 1");
    Inject({list, 40, list.height + 30}, "mouseup 1");
    EXPECT_EQ(list.GetItem(2)->text, "Bass");
    Inject("key Up Tab Down Return Down");
    EXPECT_EQ(list.GetSelectedItem()->text, "Keys");
    EXPECT_EQ(tree.GetSelectedItem()->GetText(), "Drums");
    Inject({tree, 100, tree.GetItemRect(tree.GetRoot()).top + 3}, "click 1 click 1");
    EXPECT_FALSE(tree.GetRoot()->open);
}

}  // namespace
