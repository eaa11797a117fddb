#include "editor/targets/learn_button.h"

#include "core/xml/escape.h"
#include "editor/frame/editor_frame.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/lists/menu/menu.h"
#include "plugin/parameters/parameter_link.h"

ZLearnButton::ZLearnButton(ZControl* parentControl, const ZString& controlId, ZEditorFrame& editorFrame,
                           ZParameterToEditContainer& learner)
    : ZButton(parentControl, controlId),
      ZEditorListener(editorFrame),
      menuButton(AddLayout<ZLayoutRight>().Add<ZButton>("Menu", ZStdIcon::Pencil)),
      targets(learner) {
    clickEvent.AddHandler(this, &ZLearnButton::OnClick);
    mouseEvents[RightClick].AddHandler(this, &ZLearnButton::ShowLearnMenu);

    menuButton.SetButtonBackground(false);
    menuButton.clickEvent.AddHandler(this, &ZLearnButton::ShowLearnMenu);
    menuButton.mouseEvents[RightClick].AddHandler(this, &ZLearnButton::ShowLearnMenu);
    menuButton.SetHelp(ZTranslate(
        "<name><img icon=Pencil> button</name> shows <reference>smart learn</reference> menu. You can also "
        "use the right mouse button. In smart learn mode the modulator/multiparameter does not work, but "
        "records your actions. You can use every automatable parameter normally. When you change a "
        "parameter, the plugin adds it to the modulator/multiparameter and also notices the interval of "
        "values you set.<p><example>For example, to record a frequency slider and make a modulator control "
        "it from 1Hz to 10Hz, just enable the smart learn mode, click the slider and move it from 1Hz to "
        "10Hz. Then disable the learning mode by clicking on the button.</example>"));
}

void ZLearnButton::ShowCaption() {
    constexpr uint8_t oneLine = ZTextLayoutBits::SingleLine | ZTextLayoutBits::VerticalCentre;
    ZContent face(targets.IsLearning() ? "REC" : GetTitle(), oneLine);
    if (targets.IsLearning()) face.Edit().font = static_cast<int>(ZStdFont::Bold);
    SetContent(face);
}

void ZLearnButton::OnOpenChanged(bool isOpen) {
    if (!isOpen && targets.IsLearning()) StopLearning();
}

void ZLearnButton::OnTick() {
    if (targets.IsLearning() && frame.IsClosedByHost()) StopLearning();
}

void ZLearnButton::OnClick() {
    if (targets.IsLearning()) return StopLearning();
    OpenWindow();
}

void ZLearnButton::ShowLearnMenu() {
    if (targets.IsLearning()) return StopLearning();

    enum { Learn, ClearAndLearn };
    ZMenu menu;
    menu.NewItem(ZTranslate("Learn"), ZTranslate("Records any parameters including ranges."),
                 ZStdIcon::Pencil, Learn);
    menu.NewItem(ZEscapeMarkup(ZTranslate("Clear & Learn")),
                 ZTranslate("Clears current parameters and then records parameters."), ZStdIcon::Pencil,
                 ClearAndLearn);
    const ZControlPointer alive(this);
    if (!menu.Choose(this) || !alive) return;
    targets.StartLearning(menu.chosenValue == ClearAndLearn);
    ShowCaption();
}

void ZLearnButton::StopLearning() {
    targets.StopLearning();
    // Some of the learned settings are host parameters.
    shell.SendAllParametersToHost();
    ShowCaption();
}
