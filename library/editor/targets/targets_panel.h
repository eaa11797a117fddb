#pragma once

#include "editor/frame/editor_listener.h"
#include "editor/targets/parameter_position.h"
#include "gui/controls/widgets/panel.h"
#include "gui/lists/list_box/list_box.h"
#include "plugin/parameters/parameter_link.h"
#include "values/unit_values.h"

class ZButton;
class ZCheckBox;
class ZEnvelopeEditorControl;

// The panel "Parameters" of a multiparameter or a modulator: the list of its targets, and the range, the
// inversion and the drawn shape of the selected one. Edits take effect at once, and ZSettingsWatch tells the
// host of them when the window closes. The panel itself follows the host and replaced settings.
class ZTargetsPanel final : public ZPanel, private ZEditorListener {
public:
    // A multiparameter's list stands beside the settings, a modulator's above them.
    enum class Owner { MultiParameter, Modulator };

    ZTargetsPanel(ZControl* parentControl, const ZString& controlId, ZEditorFrame& editorFrame,
                  ZParameterToEditContainer& editedTargets, Owner targetsOwner);
    ~ZTargetsPanel() override { DestroyChildren(); }

    // Call it after the targets were replaced, for instance by a paste.
    void RefreshTargets();

private:
    void AddList(ZLayout& layout);
    void AddSettings(ZLayout& layout);
    void AddShape(ZLayout& layout);
    void AdaptToModulator();

    void ShowTarget();
    void ShowAvailability();
    std::optional<int> AskForParameter(int current);

    void OnTargetSelected();
    void OnTargetChecked(ZOnItemParams<ZStringListBoxItem*>& params);
    void OnChooseParameter();
    void OnAddTarget();
    void OnDeleteTarget();
    void OnTargetOptionChanged();
    void OnParametersMoved(const ZAutomationAdapter& adapter) override;
    void OnSettingsReplaced() override;

    ZParameterToEditContainer& targets;
    int selected = 0;
    int replacements = 0;  // how often the settings were replaced so far

    // The sliders work on the selected target itself, the other controls on copies.
    std::shared_ptr<ZParameterToEdit> target;
    ZParameterPosition value;
    ZParameterPosition maxValue;
    ZValuePercents depth{1.0, 0, 1};
    ZParameterToEdit::Options options;
    ZEnvelope shape;

    ZStringListBox* list = nullptr;
    ZButton* parameterButton = nullptr;
    ZControl* valueSlider = nullptr;
    ZControl* maxValueSlider = nullptr;
    ZControl* depthSlider = nullptr;
    ZControl* rangeModeSwitcher = nullptr;
    ZCheckBox* firstRangeBox = nullptr;
    ZEnvelopeEditorControl* shapeEditor = nullptr;
};
