#include "editor/settings/settings_window.h"
#include "gui/controls/widgets/check_box.h"
#include "tests/editor/shell_windows.h"
#include "tests/gui/graphs/graph_fixture.h"

namespace {

class Told : public ShellWindows {
public:
    ZControl& Get(const char* id) { return editor->Get(id); }
    void PressCaption(const char* id) { hand.Click(GetCaptionButton(editor->frame, id)); }
    // Clicks a button, makes an edit in the window that it opens, and closes that.
    void In(Spot button, const Answer& edit, const char* end = "okbutton") {
        WhenDialogOpens([=, this](ZControl& window) {
            edit(window);
            end ? Click(window, end) : window.Close();
        });
        hand.Click(button);
    }
};

// An edit, and what the host has been told of it once the editor is closed.
struct Edit {
    const char* name;
    const ZProduct& product;
    void (*run)(Told& test);
    const char* told;
};

void Look(ZControl&) {}

const Edit Edits[] = {
    {"Slider", ZTremoloProduct, [](Told& t) { t.hand.Wheel(t.Get("Depth"), 1); }, "(Depth Depth Depth) "},
    {"SliderThatIsLetGo", ZTremoloProduct,
     [](Told& t) {
         t.hand.Wheel(t.Get("Depth"), 1);
         t.editor->Tick();
         EXPECT_EQ(t.editor->TakeTold(), "(Depth Depth Depth) ") << "while the editor stays open";
     },
     ""},
    {"SliderThatIsHeld", ZTremoloProduct,
     [](Told& t) {
         t.hand.Press({t.Get("Depth"), 50, 5});
         t.hand.Move({t.Get("Depth"), 90, 5});
     },
     "(Depth Depth Depth) "},
    {"Bypass", ZTremoloProduct, [](Told& t) { t.PressCaption("Bypass"); }, "bypass "},
    {"Random", ZTremoloProduct, [](Told& t) { t.PressCaption("random"); }, "all state "},
    {"Slot", ZTremoloProduct, [](Told& t) { t.hand.Click(t.Get("AH")); }, "all state "},
    {"Upsampling", ZFlangerProduct, [](Told& t) { t.Step(t.editor->frame, "upsampling", 1); }, "state "},
    {"ChannelMode", ZTremoloProduct,
     [](Told& t) {
         t.ChooseItem(static_cast<int>(ZChannelMode::Mono));
         t.PressCaption("ChannelMode");
     },
     "state "},
    {"Settings", ZTremoloProduct,
     [](Told& t) {
         t.UseSettingsMenu(ZSettingsMenu::Settings);
         t.Click(*t.FindShownWindow<SettingsWindow>(), "Level3");
     },
     "state "},
    {"Controllers", ZTremoloProduct,
     [](Told& t) {
         t.UseSettingsMenu(ZSettingsMenu::MIDISettings, [&] {
             t.WhenDialogOpens([&](ZControl& window) {
                 t.Step(window, "Channel0", 1);
                 t.Click(window, "okbutton");
             });
         });
     },
     "all state "},

    {"MultiParameter", ZTremoloProduct,
     [](Told& t) {
         t.In({t.Get("multiparam0"), 20, 8}, [&](ZControl& window) { t.Step(window, "Mode", 1); });
     },
     "all state "},
    {"MultiParameterSeen", ZTremoloProduct,
     [](Told& t) {
         t.In({t.Get("multiparam0"), 20, 8}, Look);
     },
     ""},
    {"MultiParameterTakenBack", ZTremoloProduct,
     [](Told& t) {
         t.In(
             {t.Get("multiparam0"), 20, 8}, [&](ZControl& window) { t.Step(window, "SwitchTime", 1); },
             "cancelbutton");
     },
     ""},
    {"MultiParameterLearns", ZTremoloProduct,
     [](Told& t) {
         t.ChooseItem(0);
         t.Click(t.Get("multiparam0"), "Menu");
         for (const int steps : {5, 10}) t.Step(t.editor->frame, "Depth", steps);
         t.hand.Click({t.Get("multiparam0"), 20, 8});
     },
     "all state "},
    {"Modulator", ZNoiseGeneratorProduct, [](Told& t) { t.hand.Click(GetControl<ZCheckBox>(t.Get("lfo0"))); },
     "all state "},
    {"ModulatorWindow", ZNoiseGeneratorProduct,
     [](Told& t) {
         t.In(
             t.Get("lfo0"), [&](ZControl& window) { t.Step(window, "Frequency", 1); }, nullptr);
     },
     "all state "},
    {"Morph", ZTremoloProduct, [](Told& t) { t.In(t.Get("Morph"), Look, "cancelbutton"); }, ""},

    {"Shape", ZTremoloProduct,
     [](Told& t) {
         t.In(t.Get("edit"), [&](ZControl& window) {
             t.hand.DoubleClick(InGraph(GetControl<ZGraphEditor>(window), 0.6, 0.9));
         });
     },
     "state "},
    {"ShapeThatIsTransformed", ZTremoloProduct,
     [](Told& t) {
         t.In(t.Get("Advanced"), [&](ZControl& window) { t.hand.Wheel(GetControl(window, "Halve"), 1); });
     },
     "state "},
    {"RootNote", ZAutoPitchProduct, [](Told& t) { t.hand.Click(t.Get("E")); }, "state "},
    {"Note", ZNotepadProduct,
     [](Told& t) {
         t.hand.Click(t.Get("Edit"));
         t.hand.Type(t.Get("Edit"), "verse");
     },
     "state "},
    {"Band", ZEqualizerProduct,
     [](Told& t) {
         // Band 4 is on.
         t.hand.Click(InGraph(t.editor->Get<ZGraphEditor>("Graph"), 0.57, 0.5), Hand::Right);
         t.hand.Wheel(GetControl(*t.FindShownWindow(), "Q"), 1);
     },
     "(Q 4 Q 4 Q 4) "},
    {"Areas", ZEqualizerProduct,
     [](Told& t) {
         t.In(t.Get("Areas"), [&](ZControl& window) { t.hand.Wheel(GetControl(window, "RowHeight"), 1); });
     },
     "state "},
};

class EveryEdit : public Told, public testing::WithParamInterface<Edit> {};
INSTANTIATE_TEST_SUITE_P(, EveryEdit, testing::ValuesIn(Edits),
                         [](const auto& info) { return info.param.name; });

TEST_P(EveryEdit, IsToldOnceAndWhole) {
    editor.emplace(GetParam().product);
    GetParam().run(*this);
    editor->Close();
    EXPECT_EQ(editor->TakeTold(), GetParam().told);
}

}  // namespace
