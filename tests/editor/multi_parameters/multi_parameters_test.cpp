#include "gui/controls/widgets/check_box.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "gui/window/clipboard.h"
#include "tests/editor/shell_windows.h"

namespace {

template <typename Base>
class MultiParametersT : public Base {
public:
    ZMultiParameter& Get(int number = 0) { return *this->editor->shell.multiParameters[number]; }
    ZControl& GetButton(int number = 0) {
        return this->editor->Get("multiparam" + ZString::FromInteger(number));
    }
    void ClickButton(int number = 0) { this->hand.Click({GetButton(number), 20, 8}); }
    void InWindow(const ControlTest::Answer& work, int number = 0) {
        this->WhenDialogOpens(work);
        ClickButton(number);
    }
    // "Depth" from 20% to 60%, and behind it "Rate".
    void SetUpTargets(ZControl& window) {
        this->ChooseParameter("Depth");
        this->Click(window, "Parameter");
        this->Step(window, "RangeMode", 4);
        this->TypeValue(window, "Value", "20%");
        this->TypeValue(window, "MaxValue", "60%");
        this->ChooseParameter("Rate");
        this->Click(window, "add");
    }
    Names GetTargets(int number = 0) {
        Names names;
        for (int target = 0; target < Get(number).GetTargetCount(); ++target)
            names.push_back(Get(number).GetTarget(target).GetID().ToStdString());
        return names;
    }
    double GetDepthAt(double position) {
        this->editor->SetParameter("MultiParameter 1", position);
        return this->editor->GetParameter("Depth");
    }
};
using MultiParameters = MultiParametersT<ShellWindows>;
using MultiParametersOnScreen = MultiParametersT<ShellWindowsOnScreen>;

Names GetEnabled(ZControl& window) {
    Names enabled;
    for (const char* id : {"Value", "MaxValue", "Depth", "RangeMode", "UseFirstRange", "Graph"})
        if (GetControl(window, id).IsEnabled()) enabled.push_back(id);
    return enabled;
}

void SelectTarget(ZControl& window, int target) {
    GetControl<ZStringListBox>(window, "List").SetSelectedIndex(target, true);
    ControlTest::DeliverPosted();
}

TEST_F(MultiParameters, OpeningChangesNothingEvenAfterAnotherWindow) {
    InWindow([&](ZControl& window) {
        Fill(window, "Name", "Wobble");
        TypeValue(window, "SwitchTime", "250 ms");
        Click(window, "okbutton");
    });
    const std::string before = editor->SaveState();
    InWindow(
        [&](ZControl& window) {
            EXPECT_EQ(window.caption, "Multiparameter 2");
            ExpectBox("Information", "at least one parameter");
            Click(window, "delete");
            Click(window, "okbutton");
        },
        1);
    EXPECT_EQ(editor->SaveState(), before);
    EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "Wobble");
    EXPECT_EQ(GetShown(editor->frame, "multiparam1"), "Multiparameter 2");
    EXPECT_EQ(editor->TakeAutomated(), Names{});
}

TEST_F(MultiParameters, ALongNameDoesNotWidenTheEditor) {
    const ZControl::Size usual = GetButton().ComputeContentSize();
    Get().name = "Everything between the verse and the last chorus";
    editor->frame.OnSettingsReplaced();
    EXPECT_EQ(GetButton().ComputeContentSize(), usual);
}

TEST_F(MultiParameters, EditsOfTargetsAreInForceAtOnce) {
    InWindow([&](ZControl& window) {
        SetUpTargets(window);
        EXPECT_EQ(GetTargets(), (Names{"Depth", "Rate"}));
        EXPECT_EQ(GetEnabled(window), (Names{"Value", "Depth", "RangeMode", "UseFirstRange"}));
        TypeValue(window, "Value", "2 Hz");
        EXPECT_EQ(GetShown(window, "Value"), "2.00 Hz");
        Click(window, "UseFirstRange");
        EXPECT_EQ(GetEnabled(window), Names{"UseFirstRange"});
        EXPECT_NEAR(GetDepthAt(0.25), 0.3, 1e-9);
        EXPECT_NEAR(editor->GetParameter("Rate"), 0.3, 1e-9);

        SelectTarget(window, 0);
        Click(window, "Invert");
        EXPECT_NEAR(GetDepthAt(0.75), 0.3, 1e-9);
        GetControl<ZEnvelopeEditorControl>(window).graph.Change(
            [](ZEnvelope& shape) { shape.points[1].y = 0.5; });
        hand.Click(GetCaptionButton(GetControl(window, "Shape"), "ShapeEnabled"));
        EXPECT_EQ(GetEnabled(window), (Names{"Value", "MaxValue", "RangeMode", "Graph"}));
        EXPECT_NEAR(GetDepthAt(1), 0.4, 1e-9);
        KeepPicture(window, "multi_parameter_editor");

        // Another edit must not switch an unchecked target on again.
        GetControl<ZStringListBox>(window, "List").ToggleItemCheck(0, true);
        Click(window, "Invert");
        EXPECT_NEAR(GetDepthAt(0), 0.4, 1e-9);

        editor->SetParameter("Value (MultiParameter 1)", 0.9);
        editor->Tick();
        EXPECT_EQ(GetShown(window, "Value"), "90.0%");

        Click(window, "delete");
        EXPECT_EQ(GetTargets(), Names{"Rate"});
        EXPECT_EQ(GetShown(window, "Value"), "2.00 Hz");
        Click(window, "okbutton");
    });
}

TEST_F(MultiParameters, ADoubleClickChoosesOnlyOnANameOfTheList) {
    InWindow([&](ZControl& window) {
        SetUpTargets(window);
        auto& list = GetControl<ZStringListBox>(window, "List");
        const ZRect row = list.GetItemRect(0);
        const int middle = (row.top + row.bottom) / 2;
        ChooseParameter("MultiParameter 2");
        hand.DoubleClick({list, row.left + 6, middle});
        hand.DoubleClick({list, row.right - 10, list.GetHeight() - 10});
        EXPECT_EQ(GetTargets(), (Names{"Depth", "Rate"}));
        hand.DoubleClick({list, row.right - 10, middle});
        EXPECT_EQ(GetTargets(), (Names{"MultiParameter 2", "Rate"}));
        Click(window, "okbutton");
    });
}

TEST_F(MultiParameters, OnlyTheCancelButtonRestores) {
    const std::string before = editor->SaveState();
    const auto edit = [&](ZControl& window) {
        Fill(window, "Name", "Wobble");
        EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "Wobble");
        Step(window, "Mode", 1);
        SetUpTargets(window);
    };
    InWindow([&](ZControl& window) {
        edit(window);
        Click(window, "cancelbutton");
    });
    EXPECT_EQ(editor->SaveState(), before);
    EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "Multiparameter 1");

    InWindow([&](ZControl& window) {
        edit(window);
        hand.Key(window, ZKey::Escape);
    });
    const std::string edited = editor->SaveState();
    EXPECT_EQ(GetTargets(), (Names{"Depth", "Rate"}));

    editor->LoadState(before);
    InWindow([&](ZControl&) { editor->LoadState(edited); });
    EXPECT_EQ(editor->SaveState(), edited);
}

TEST_F(MultiParameters, ArePlayedBySliderOrSwitch) {
    InWindow([&](ZControl& window) {
        SetUpTargets(window);
        Step(window, "ValueMode", 1);
        editor->SetParameter("MultiParameter 1", 0.25);
        Click(window, "SetDefault");
        Click(window, "okbutton");
    });
    EXPECT_FALSE(GetControl(GetButton(), "switch").visible);
    TypeValue(GetButton(), "value", "50%");
    EXPECT_NEAR(editor->GetParameter("MultiParameter 1"), 0.75, 1e-6);
    hand.Click(GetControl(GetButton(), "value"), Hand::Right);
    EXPECT_EQ(GetShown(GetButton(), "value"), "30.0%");

    InWindow([&](ZControl& window) {
        Step(window, "Mode", 1);
        TypeValue(window, "SwitchTime", "0 ms");
        Click(window, "okbutton");
    });
    EXPECT_FALSE(GetControl(GetButton(), "value").visible);
    editor->TakeAutomated();
    Click(GetButton(), "switch");
    editor->Process({Samples(512), Samples(512)});
    EXPECT_NEAR(editor->GetParameter("Depth"), 0.6, 1e-9);
    EXPECT_EQ(editor->TakeAutomated(), Names{"MultiParameter 1"});
    KeepPicture(editor->frame, "multi_parameter_switch");
}

TEST_F(MultiParameters, LearnWhatIsMovedInTheEditor) {
    constexpr int learn = 0, clearAndLearn = 1;
    const auto record = [&](const char* parameter) {
        EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "REC");
        KeepPicture(editor->frame, "multi_parameter_learning");
        for (int steps : {-10, 30}) Step(editor->frame, parameter, steps);
    };
    ChooseItem(clearAndLearn);
    Click(GetButton(), "Menu");
    record("Depth");
    ClickButton();
    EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "Multiparameter 1");
    EXPECT_EQ(GetTargets(), Names{"Depth"});

    ChooseItem(learn);
    hand.Click({GetButton(), 20, 8}, Hand::Right);
    record("Rate");
    hand.Click(GetControl(GetButton(), "Menu"), Hand::Right);
    EXPECT_EQ(GetTargets(), (Names{"Depth", "Rate"}));

    const std::string state = editor->SaveState();
    ChooseItem(clearAndLearn);
    Click(GetButton(), "Menu");
    editor->LoadState(state);
    EXPECT_EQ(GetShown(editor->frame, "multiparam0"), "Multiparameter 1");

    ChooseItem(learn);
    Click(GetButton(), "Menu");
    editor->Close();
    EXPECT_FALSE(Get().IsLearning());
}

TEST_F(MultiParametersOnScreen, AreCopiedWhole) {
    const auto audio = editor->RunAudio([&] { editor->SetParameter("MultiParameter 2", 0.5); });
    InWindow([&](ZControl& window) {
        Fill(window, "Name", "Wobble");
        SetUpTargets(window);
        ZClipboard::SetText("no multiparameter");
        hand.Click(GetCaptionButton(window, "Paste"));
        EXPECT_EQ(GetTargets(), (Names{"Depth", "Rate"}));
        hand.Click(GetCaptionButton(window, "Copy"));
        Click(window, "okbutton");
    });
    InWindow(
        [&](ZControl& window) {
            hand.Click(GetCaptionButton(window, "Paste"));
            EXPECT_EQ(GetControl<ZEdit>(window, "Name").GetText(), "Wobble");
            EXPECT_EQ(GetShown(window, "MaxValue"), "60.0%");
            Click(window, "okbutton");
        },
        1);
    EXPECT_EQ(GetTargets(1), (Names{"Depth", "Rate"}));
    EXPECT_EQ(GetShown(editor->frame, "multiparam1"), "Wobble");
}

}  // namespace
