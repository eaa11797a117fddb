#include "gui/dialogs/progress_window.h"

#include "gui/controls/values/progress_bar.h"
#include "tests/gui/dialogs/answers.h"
#include "tests/support/thrown.h"

namespace {

using namespace std::chrono_literals;
using ProgressTest = ControlTest;
using Positions = std::vector<double>;

constexpr const char* question = "Are you sure you want to cancel the operation?";
constexpr const char* cancelled = "Processing has been cancelled.";

// A progress window whose clock the test sets.
struct Progress : ZProgressWindow {
    explicit Progress(int rowCount = 1, ZControl* ownerControl = nullptr, bool cancellable = true)
        : ZProgressWindow("Importing presets...", ownerControl, 0, 5, 0, cancellable, rowCount) {
        ShowImmediately();
    }
    Clock::time_point GetTime() const override { return now; }

    Positions GetShownBars() const {
        Positions positions;
        for (ZControl* const child : children)
            if (auto* const bar = dynamic_cast<ZProgressBar*>(child); bar && bar->IsShown())
                positions.push_back(bar->GetPosition());
        return positions;
    }
    ZString GetStatistics() { return GetControl<ZStatic>(*this, "Statistics").GetContent().GetText(); }

    Clock::time_point now = Clock::now();
};

TEST_F(ProgressTest, AnOuterRowIncludesTheStageBelowIt) {
    Progress progress(2);
    progress.SetProgress(2);
    progress.AddProgress(2.5, 1);
    EXPECT_EQ(progress.GetShownBars(), (Positions{2.5, 2.5}));
    progress.SetProgress(2);
    EXPECT_EQ(progress.GetShownBars(), (Positions{2.5, 2.5}));
    progress.AddProgress(10);
    EXPECT_EQ(progress.GetShownBars(), (Positions{5, 0}));
}

TEST_F(ProgressTest, IsAsHighAsItsOneToFourRows) {
    Progress progress(0, nullptr, false);
    EXPECT_EQ(progress.GetShownBars().size(), 1u);
    EXPECT_FALSE(GetControl(progress, "cancel").IsShown());
    KeepPicture(progress, "progress_plain");
    const int low = progress.GetHeight();
    progress.SetRowCount(7);
    EXPECT_EQ(progress.GetShownBars().size(), 4u);
    EXPECT_GT(progress.GetHeight(), low);
    progress.SetRowCount(1);
    EXPECT_EQ(progress.GetHeight(), low);
}

TEST_F(ProgressTest, EstimatesTheTime) {
    Progress progress;
    progress.now += 1h;
    progress.SetProgress(-1);
    progress.now += 90s;
    progress.OnTimer();
    EXPECT_EQ(progress.GetStatistics(), "Elapsed: 1 min, 30 sec\nEstimated: \nRemaining: ");
    progress.SetProgress(1.25);
    EXPECT_EQ(progress.GetStatistics(),
              "Elapsed: 1 min, 30 sec\nEstimated: 6 min, 0 sec\nRemaining: 4 min, 30 sec");
}

TEST_F(ProgressTest, HearsOfAClickWithinATenthOfASecondAndThrowsFromThenOn) {
    Progress progress;
    auto& cancel = GetControl<ZButton>(progress, "cancel");
    WhenDialogOpens(SayNo(question));
    cancel.Click(0, 0);
    progress.AddProgress(1);

    cancel.Click(0, 0);
    progress.now += 99ms;
    progress.AddProgress(1);
    progress.now += 1ms;
    WhenDialogOpens(SayYes(question));
    progress.AddProgress(1);
    EXPECT_EQ(ThrownMessage([&] { progress.AddProgress(0); }), cancelled);
    EXPECT_EQ(ThrownMessage([&] { progress.SetInfoText("More"); }), cancelled);
    progress.UpdateLayout();
}

using ProgressDesktopTest = DesktopTest;
INSTANTIATE_TEST_SUITE_P(, ProgressDesktopTest, testing::Bool());

TEST_P(ProgressDesktopTest, BlocksItsOwnerUntilTheOperationEnds) {
    ZWindow editor(nullptr, "", "Editor"), other(nullptr, "", "Other");
    editor.ShowWindow();
    {
        Progress progress(2, &editor);
        progress.now += 75s;
        progress.SetCustomStatistics("Folders: 12\nPresets: 340");
        progress.SetProgress(2);
        progress.SetProgress(4, 1);
        progress.SetInfoText("Vocals", 1);
        Inject("key Escape");
        KeepPicture(progress, "progress");
        other.Show();
        Inject(other, "click 1");
        other.Close();
        EXPECT_TRUE(progress.IsSystemWindowVisible());
        EXPECT_FALSE(editor.AcceptsInput());

        WhenDialogOpens([](ZControl& box) { Inject(GetControl(box, "Button0"), "click 1"); });
        Inject(GetControl(progress, "cancel"), "click 1");
        EXPECT_EQ(ThrownMessage([&] { progress.AddProgress(1); }), cancelled);
    }
    EXPECT_TRUE(editor.AcceptsInput());
}

}  // namespace
