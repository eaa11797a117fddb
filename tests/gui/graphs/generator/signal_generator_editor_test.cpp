#include "gui/graphs/generator/signal_generator_editor.h"

#include "gui/controls/widgets/button.h"
#include "gui/graphs/graph_elements.h"
#include "gui/inputs/values/tracker.h"
#include "gui/lists/menu/menu.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/allocations.h"
#include "tests/support/markup.h"

namespace {

template <typename Base>
struct WithGenerator : Base {
    void SetUp() override {
        Base::SetUp();
        generator.lock.Use(lock);
        Open();
    }
    void TearDown() override {
        window.reset();
        Base::TearDown();
    }
    void Open(bool compact = false) {
        window = std::make_unique<ZWindow>(nullptr, "generator", "Generator");
        window->minimalClientWidth = 500;
        editor = &window->Add<ZSignalGeneratorEditor>("signaleditor", &generator, compact);
        window->SetClientControl(editor);
        window->ShowWindow();
        notifications = std::make_unique<Counter>(editor->notifyEvent);
    }
    // 0 and 1 are the two "Edit" buttons.
    ZButton& GetButton(int index) const {
        ZList<ZButton*> buttons;
        for (ZControl* child : GetControl(*editor, "SignalEditorContainer").children)
            if (child->GetId() == "edit") buttons.Add(static_cast<ZButton*>(child));
        return index < 2 ? *buttons[index] : GetControl<ZButton>(*editor, "Advanced");
    }
    ZList<float> GetWave() const {
        ZList<float> wave(64);
        generator.Render(wave.data(), 0, 1.0 / 64, 64);
        return wave;
    }

    WatchedLock lock;
    ZSignalGenerator generator;
    std::unique_ptr<ZWindow> window;
    ZSignalGeneratorEditor* editor = nullptr;
    std::unique_ptr<Counter> notifications;
};
using GeneratorEditor = WithGenerator<ControlTest>;
using GeneratorEditorOnScreen = WithGenerator<WindowTest>;

// One of the three windows, and an edit in it that can be heard.
struct Dialog {
    const char* name;
    int button;
    void (*edit)(Hand& hand, ZControl& dialog);
};
constexpr Dialog Dialogs[] = {
    {"Shape", 0,
     [](Hand& hand, ZControl& dialog) {
         hand.DoubleClick(InGraph(GetControl<ZGraphEditor>(dialog), 0.6, 0.9));
     }},
    {"Steps", 1,
     [](Hand& hand, ZControl& dialog) {
         hand.Wheel(GetControl(dialog, "Count"), -1);
         hand.Click(InGraph(GetControl<ZGraphEditor>(dialog), 0.5, 0.6));
     }},
    {"Advanced", 2, [](Hand& hand, ZControl& dialog) { hand.Wheel(GetControl(dialog, "Halve"), 9); }},
};

struct GeneratorDialog : GeneratorEditor, testing::WithParamInterface<Dialog> {
    void SetUp() override {
        generator.envelopeDepth = generator.stepDepth = 0.5;
        generator.UpdateTable();
        before = GetWave();
        GeneratorEditor::SetUp();
    }
    void EditAndThen(const Answer& end) {
        WhenDialogOpens([&](ZControl& dialog) {
            EXPECT_EQ(lock.depth, 0);
            GetParam().edit(hand, dialog);
            KeepPicture(dialog, std::string("generator_") + GetParam().name);
            EXPECT_NE(edited = GetWave(), before);
            EXPECT_GT(notifications->Take(), 0);
            end(dialog);
        });
        hand.Click(GetButton(GetParam().button));
    }

    ZList<float> before, edited;
};
INSTANTIATE_TEST_SUITE_P(, GeneratorDialog, testing::ValuesIn(Dialogs),
                         [](const auto& test) { return test.param.name; });

}  // namespace

TEST_F(GeneratorEditor, EachSliderGivesANewTable) {
    for (const bool compact : {false, true}) {
        generator = {};
        Open(compact);
        for (const char* id : {"Shape", "EnvelopeDepth", "StepDepth", "Smoothness"}) {
            const ZList<float> before = GetWave();
            hand.Wheel(GetControl(*editor, id), 20);
            EXPECT_NE(GetWave(), before) << id;
            EXPECT_EQ(notifications->Take(), 1) << id;
        }
        KeepPicture(*editor, compact ? "generator_compact" : "generator");
    }
}

TEST_F(GeneratorEditor, ShowingChangesNothing) {
    generator.shape = 5.256;
    const ZList<float> stale = GetWave();
    Open();
    generator.smoothness = 0.5;
    editor->Refresh();
    Photograph(*editor);
    DeliverPosted();
    EXPECT_EQ(GetControl<ZTracker>(*editor, "Shape").GetValue()->FormatValue(), "74% Sine, 26% Harmonics");
    EXPECT_EQ(generator.shape, 5.256);
    EXPECT_EQ(GetWave(), stale);
    EXPECT_EQ(notifications->Take(), 0);

    ZXMLItem state;
    editor->SaveState(state);
    generator.shape = 1;
    editor->LoadState(state);
    EXPECT_EQ(generator.shape, 1);
}

TEST_F(GeneratorEditor, AClickOnTheWaveOffersTheShapes) {
    WhenDialogOpens([&](ZControl& dialog) {
        auto& menu = dynamic_cast<ZMenu&>(dialog);
        KeepPicture(menu, "generator_menu");
        ASSERT_EQ(menu.GetItemCount(), 16);
        menu.SetSelectedIndex(11);
        menu.ChooseCurrent();
    });
    hand.Click({*editor, 100, editor->height - 20}, Hand::Right);
    EXPECT_EQ(generator.shape, 11);
    EXPECT_EQ(generator.GetValueAt(0.1), 1);
    EXPECT_EQ(notifications->Take(), 1);
}

TEST_F(GeneratorEditor, ATransformationGraphWorksWhileItIsSwitchedOn) {
    WhenDialogOpens([&](ZControl& dialog) {
        ZControl& panel = GetControl(dialog, "AmplitudeTransform");
        auto& graph = GetControl<ZGraphEditor>(panel);
        EXPECT_FALSE(graph.IsEnabled());
        hand.Click(GetCaptionButton(panel, "Enabled"));
        hand.Drag(InGraph(graph, 1, 1), InGraph(graph, 1, 0.75));
        hand.Click(GetControl(dialog, "okbutton"));
    });
    hand.Click(GetButton(2));
    EXPECT_NEAR(generator.GetValueAt(0.25), 0.5, 0.01);
}

TEST_F(GeneratorEditor, ADrawnShapeCostsTheAudioThreadNoMemory) {
    int hooks = 0;
    editor->whileLocked = [&] { hooks += lock.depth; };
    WhenDialogOpens([&](ZControl& dialog) {
        auto& graph = GetControl<ZGraphEditor>(dialog);
        hand.Press(InGraph(graph, 0, 0.5), Hand::Middle);
        for (int i = 1; i < 40; ++i) hand.Move(InGraph(graph, i / 40.0, i % 2));
        hand.Release(InGraph(graph, 1, 0.5), Hand::Middle);
        dialog.EndModalOk();
    });
    hand.Click(GetButton(0));
    ASSERT_GT(generator.customShape.points.Count(), 30);
    EXPECT_GE(hooks, 40);

    const size_t before = AllocationCount();
    generator.envelopeDepth = 1;
    generator.UpdateTable();
    EXPECT_EQ(AllocationCount(), before);
}

TEST_F(GeneratorEditor, MarkupMakesOneWithAGeneratorOfItsOwn) {
    ZRegisterGraphElements();
    ZControl root(nullptr);
    root.LoadFromXml(Markup(R"(<root><grapheditor/><signalgeneratoreditor type="rectangle"/></root>)"));
    EXPECT_TRUE(FindControl<ZGraphEditor>(root));
    auto& made = GetControl<ZSignalGeneratorEditor>(root);
    EXPECT_EQ(made.GetGenerator().GetValueAt(0.1), 1);

    ZXMLItem state;
    EXPECT_TRUE(made.SaveState(state));
    made.LoadFromXml(Markup(R"(<editor type="Saw"/>)"));
    made.LoadState(state);
    EXPECT_EQ(made.GetGenerator().shape, 11);
    EXPECT_THROW(made.LoadFromXml(Markup(R"(<editor type="Round"/>)")), ZException);
}

TEST_P(GeneratorDialog, OkKeepsTheEditsAndCancelAndEscTakeThemBack) {
    const Answer cancels[] = {[&](ZControl& dialog) { hand.Click(GetControl(dialog, "cancelbutton")); },
                              [&](ZControl& dialog) { hand.Key(dialog, ZKey::Escape); }};
    for (const Answer& cancel : cancels) {
        EditAndThen(cancel);
        EXPECT_EQ(GetWave(), before);
        EXPECT_GT(notifications->Take(), 0);
    }
    EditAndThen([&](ZControl& dialog) { hand.Click(GetControl(dialog, "okbutton")); });
    EXPECT_EQ(GetWave(), edited);
}

TEST_P(GeneratorDialog, AClickIntoTheHostEndsItAndKeepsTheEdits) {
    EditAndThen([](ZControl& dialog) {
        dialog.DispatchEvent({.type = ZSystemEvent::Activation, .activated = false});
    });
    EXPECT_EQ(GetWave(), edited);
}

TEST_P(GeneratorDialog, AfterAStateWasLoadedNothingIsTakenBack) {
    EditAndThen([&](ZControl& dialog) {
        ZXMLItem state;
        generator.Store(state);
        generator.Load(state);
        edited = GetWave();
        editor->Refresh();
        hand.Click(GetControl(dialog, "cancelbutton"));
    });
    EXPECT_EQ(GetWave(), edited);
}

TEST_P(GeneratorDialog, ItsStateFileBringsNoSettings) {
    EditAndThen([&](ZControl& dialog) { hand.Click(GetControl(dialog, "okbutton")); });
    generator = {};
    generator.envelopeDepth = generator.stepDepth = 0.5;
    WhenDialogOpens([&](ZControl& dialog) { hand.Click(GetControl(dialog, "okbutton")); });
    hand.Click(GetButton(GetParam().button));
    EXPECT_EQ(GetWave(), before);
}

TEST_P(GeneratorDialog, TheEditorMayEndWhileItIsOpen) {
    EditAndThen([&](ZControl&) { window.reset(); });
    EXPECT_EQ(GetWave(), edited);
}

TEST_F(GeneratorEditorOnScreen, AShapeIsDrawnWithTheMouse) {
    generator.envelopeDepth = 1;
    WhenDialogOpens([&](ZControl& dialog) {
        auto& graph = GetControl<ZGraphEditor>(dialog);
        Inject(InGraph(graph, 0.5, 0.95), "mousedown 2");
        Inject(InGraph(graph, 0.9, 0.95), "mouseup 2");
        KeepPicture(PhotographScreen(), "generator_screen");
        Inject("key Return");
    });
    Inject(GetButton(0), "click 1");
    EXPECT_NEAR(generator.GetValueAt(0.75), 0.9, 0.02);
}
