// The host closes the editor while one of its dialogs waits.

#include <thread>

#include "gui/dialogs/files/file_dialog.h"
#include "gui/dialogs/progress_window.h"
#include "gui/window/host_calls.h"
#include "tests/gui/dialogs/files/files_fixture.h"
#include "tests/support/thrown.h"

namespace {

class ClosingTest : public WindowTest {
protected:
    // Runs code of the editor, during which the host must begin to close it, and waits for the close.
    void RunUntilClosed(const std::function<void()>& code) {
        {
            const ZHostCalls::Scope underWay(GetHostCalls(), nullptr);
            code();
            EXPECT_FALSE(isClosed);
        }
        EXPECT_TRUE(Becomes([this] { return isClosed; }));
        host = {};
    }
    void BeginToClose() {
        host = std::jthread([this] { GetHostCalls().RunClose(this, [this] { isClosed = true; }); });
        EXPECT_TRUE(Becomes([this] { return GetHostCalls().IsEnding(); }));
    }

private:
    std::jthread host;
    bool isClosed = false;
};

TEST_F(ClosingTest, NoFileIsChosenOrDeleted) {
    const Folder folder{"file"};
    ZFileDialog dialog("", false, "Open", {}, folder.Path());
    WhenDialogOpens([&](ZControl&) { hand.Click(GetControl(GetControl(dialog, "FileList"), "delete")); });
    WhenDialogOpens([&](ZControl&) { BeginToClose(); });
    RunUntilClosed([&] { EXPECT_EQ(dialog.ShowModal(), 0); });
    EXPECT_EQ(folder.List(), Texts{"file"});
}

TEST_F(ClosingTest, AnOperationEndsEvenWithoutACancelButton) {
    RunUntilClosed([this] {
        ZProgressWindow progress("Working", nullptr, 0, 10, 0, false);
        progress.ShowImmediately();
        progress.AddProgress(1);
        BeginToClose();
        EXPECT_EQ(ThrownMessage([&] { progress.AddProgress(1); }), "Processing has been cancelled.");
    });
}

}  // namespace
