#include "gui/controls/widgets/button.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"
#include "gui/window/windows.h"
#include "tests/gui/controls/values/stage.h"

namespace {

class BoxesTest : public ControlTest {
protected:
    void WhenOpenPress(const char* title, std::vector<uint8_t> keys) {
        WhenDialogOpens([=, this](ZControl& box) {
            EXPECT_EQ(box.caption, title);
            KeepPicture(box, title);
            for (const uint8_t key : keys) hand.Key(box, key);
        });
    }
};

TEST_F(BoxesTest, MessagesEndByEnterOrEscape) {
    WhenOpenPress("Information", {ZKey::Enter});
    ZShowInformationMessage("The preset was saved.", nullptr);
    WhenOpenPress("Error", {ZKey::Escape});
    ZShowErrorMessage("The file could not be opened.", nullptr);
}

TEST_F(BoxesTest, OnlyYesAnswersAQuestionWithTrue) {
    WhenOpenPress("Question", {ZKey::Escape, ZKey::Enter});
    EXPECT_TRUE(ZAskYesNoQuestion("Delete the preset?", nullptr, true));
    WhenOpenPress("Own title", {ZKey::Enter});
    EXPECT_FALSE(ZAskYesNoQuestion("Delete the preset?", nullptr, false, "Own title"));
    WhenOpenPress("Question", {ZKey::Tab, ZKey::Enter});
    EXPECT_FALSE(ZAskYesNoQuestion("Delete the preset?", nullptr, true));
    WhenDialogOpens([](ZControl& box) { box.Close(); });
    EXPECT_FALSE(ZAskYesNoQuestion("Delete the preset?", nullptr, true));
}

TEST_F(BoxesTest, AWindowAsksBeforeItCloses) {
    ZInstallQuestionBox(*context);
    Stage stage;
    stage.confirmClose = true;
    WhenOpenPress("Question", {ZKey::Tab, ZKey::Enter});
    EXPECT_FALSE(stage.QueryClose());
    WhenOpenPress("Question", {ZKey::Enter});
    EXPECT_TRUE(stage.QueryClose());
}

TEST_F(BoxesTest, ALongMessageWrapsAndIsWhollyShown) {
    ZString message;
    for (int i = 0; i < 30; ++i) message += "This sentence goes on and on. ";
    WhenDialogOpens([](ZControl& box) {
        KeepPicture(box, "long message");
        ZControl& info = GetControl(box, "Info");
        EXPECT_LT(box.width, box.GetWindowWorkArea().Width());
        EXPECT_LT(box.height, box.width);
        EXPECT_GE(info.bounds.Height(), info.ComputePlasticSize(false, info.bounds.Width()));
        box.Close();
    });
    ZShowInformationMessage(message, nullptr);
}

TEST_F(BoxesTest, ATextIsTakenOnlyWhenConfirmed) {
    ZString text = "old";
    for (const uint8_t key : {ZKey::Escape, ZKey::Enter}) {
        WhenDialogOpens([&](ZControl& box) {
            EXPECT_EQ(GetControl<ZEdit>(box).GetDisplayText(), u"●●●");
            EXPECT_EQ(box.captionType, ZCaptionType::None);
            KeepPicture(box, "prompt");
            hand.Type(box, "4x2");
            hand.Key(box, key);
        });
        const bool isTaken = ZAskForText("Code", text, true, nullptr, {}, ZCharFilter::IntegerFilter, true);
        EXPECT_EQ(isTaken, key == ZKey::Enter);
        EXPECT_EQ(text, isTaken ? "42" : "old");
    }
}

TEST_F(BoxesTest, NoSlipEndsAMultiLinePrompt) {
    ZString text = "b";
    WhenDialogOpens([&](ZControl& box) {
        EXPECT_FALSE(FindControl(box, "Cancel"));
        hand.Type(box, "a");
        hand.Key(box, ZKey::Enter);
        box.DispatchEvent({.type = ZSystemEvent::Activation, .activated = false});
        WhenOpenPress("Question", {ZKey::Enter});
        hand.Key(box, ZKey::Escape);
        KeepPicture(box, "multi-line prompt");
        hand.Click(GetControl(box, "Ok"));
    });
    EXPECT_TRUE(ZAskForTextMultiLine("Note", text, false, nullptr, "Notes"));
    EXPECT_EQ(text, "a\nb");
}

struct BoxesOnScreenTest : DesktopTest {};
INSTANTIATE_TEST_SUITE_P(, BoxesOnScreenTest, testing::Bool());

TEST_P(BoxesOnScreenTest, EachInARowWaitsForItsAnswerWithoutTheBusyCursor) {
    Stage stage;
    constexpr int busy = static_cast<int>(ZStdCursor::Wait);
    ZWindows::Get()->SetForcedCursor(busy);
    WhenDialogOpens([](ZControl& box) {
        EXPECT_EQ(ZWindows::Get()->GetForcedCursor(), -1);
        EXPECT_TRUE(TakesKeyboard(box));
        EXPECT_EQ(box.width, box.GetWindowWorkArea().Width() / 4);
        Inject(GetControl(box, "Button0"), "click 1");
    });
    for (const char* keys : {"key n e w Return", "key Escape Return"}) {
        WhenDialogOpens([keys](ZControl& box) {
            EXPECT_TRUE(TakesKeyboard(box));
            Inject(keys);
        });
    }

    ZString text = "old";
    EXPECT_TRUE(ZAskYesNoQuestion("Rename it?", &stage, false));
    EXPECT_TRUE(ZAskForText("Name", text, true, &stage));
    EXPECT_TRUE(ZAskYesNoQuestion("Really?", &stage, true));
    EXPECT_EQ(text, "new");
    EXPECT_EQ(ZWindows::Get()->GetForcedCursor(), busy);
}

}  // namespace
