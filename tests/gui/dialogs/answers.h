#pragma once

#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/text/edit.h"
#include "gui/lists/list_box/list_box_base.h"
#include "tests/support/gui_fixture.h"

// What a user does in the boxes that the dialogs open: WhenDialogOpens(SayYes("Are you sure?")).

inline ControlTest::Answer AnswerBox(const ZString& expectedText, const ZString& buttonId) {
    return [=](ZControl& box) {
        EXPECT_EQ(GetControl<ZStatic>(box, "Info").GetContent().GetText(), expectedText);
        Hand().Click(GetControl<ZButton>(box, buttonId));
    };
}

inline ControlTest::Answer SayYes(const ZString& question) {
    return AnswerBox(question, "Button0");
}

inline ControlTest::Answer SayNo(const ZString& question) {
    return AnswerBox(question, "Button1");
}

// The system's reason may follow the text.
inline ControlTest::Answer Acknowledge(const ZString& message) {
    return [=](ZControl& box) {
        EXPECT_EQ(GetControl<ZStatic>(box, "Info").GetContent().GetText().SubString(0, message.Length()),
                  message);
        Hand().Key(box, ZKey::Enter);
    };
}

inline ControlTest::Answer Enter(const ZString& prompt, const ZString& text) {
    return [=](ZControl& box) {
        GetControl<ZEdit>(box).ReplaceText(text);
        AnswerBox(prompt, "Ok")(box);
    };
}

inline Spot Row(ZListBoxBase& list, int index) {
    const ZRect row = list.GetItemRect(index);
    return {list, (row.left + row.right) / 2, (row.top + row.bottom) / 2};
}

inline Spot BelowLastRow(ZListBoxBase& list) {
    return {list, list.bounds.left + 10, list.bounds.bottom - 2};
}
