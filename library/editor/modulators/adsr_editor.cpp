#include "editor/modulators/adsr_editor.h"

#include "gui/controls/layouts/layouts.h"
#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/graphs/graph_editor.h"
#include "gui/inputs/values/tracker.h"
#include "values/unit_values.h"
#include "values/value_scale.h"

namespace {

using Setting = ZRelaxed<double>;

template <typename Value>
std::unique_ptr<Value> MakeValue(Setting& setting, double defaultValue, double minimum, double maximum) {
    auto value = std::make_unique<Value>(defaultValue, minimum, maximum);
    value->reference = &setting;
    return value;
}

std::unique_ptr<ZValue> MakeTime(Setting& setting, double defaultValue) {
    auto seconds = MakeValue<ZValueTimeMS>(setting, defaultValue, 0, ZADSR::LongestStage);
    seconds->inc = 0.001;
    seconds->maxinc = 0.01;
    return std::make_unique<ZValueScalePower<4>>(std::move(seconds));
}

std::unique_ptr<ZValue> MakeLevel(Setting& setting, double defaultValue) {
    auto gain = MakeValue<ZValueVolume>(setting, defaultValue, 0, 1);
    gain->inc = 0.0004;
    gain->maxinc = 0.1;
    return gain;
}

std::unique_ptr<ZValue> MakeShare(Setting& setting, double defaultValue) {
    return MakeValue<ZValuePercents>(setting, defaultValue, 0, 1);
}

std::unique_ptr<ZValue> MakeShape(Setting& setting) {
    return MakeValue<ZValuePercents>(setting, 0, -1, 1);
}

struct Stage {
    const char* name;
    Setting ZADSR::*setting;
    std::unique_ptr<ZValue> (*makeValue)(Setting& setting, double defaultValue);
    double defaultValue;
    ZStdFont font = ZStdFont::Normal;
    Setting ZADSR::*shape = nullptr;
    const char* shapeId = nullptr;
    const char* shapeName = nullptr;

    std::unique_ptr<ZValue> MakeValueOf(ZADSR& adsr) const { return makeValue(adsr.*setting, defaultValue); }
};

constexpr ZStdFont Bold = ZStdFont::Bold;
constexpr Stage Stages[] = {
    {"Delay", &ZADSR::delay, MakeTime, 0},
    {"Attack", &ZADSR::attack, MakeTime, 0.01, Bold, &ZADSR::attackShape, "AttackShape", "Attack shape"},
    {"Hold", &ZADSR::hold, MakeTime, 0},
    {"Decay", &ZADSR::decay, MakeTime, 0.01, Bold, &ZADSR::decayShape, "DecayShape", "Decay shape"},
    {"Sustain", &ZADSR::sustain, MakeLevel, 0.5, Bold},
    {"Release", &ZADSR::release, MakeTime, 0.05, Bold, &ZADSR::releaseShape, "ReleaseShape", "Release shape"},
    {"Smoothing", &ZADSR::smoothing, MakeShare, 0},
};

// A copy of the envelope whose time runs from 0 to 1, however long it lasts.
ZEnvelope CopyForPicture(ZADSR& adsr) {
    ZEnvelope picture = [&] {
        ZLockGuard guard(adsr.lock.Get());
        return adsr.envelope;
    }();
    const double length = picture.xmax;
    for (ZEnvelope::Point& point : picture.points) point.x /= length;
    picture.xmin /= length;
    picture.xmax = 1;
    return picture;
}

}  // namespace

ZADSREditor::ZADSREditor(ZControl* parentControl, const ZString& controlId, const ZValueRef<ZADSR>& edited,
                         Options options)
    : ZPanel(parentControl, controlId),
      own(edited.target ? nullptr : std::make_unique<ZADSR>(edited.own)),
      adsr(own ? *own : *edited.target),
      labelWidth(options.labelWidth),
      buttonHolder(options.buttonHolder ? *options.buttonHolder : *this),
      panels(AddLayout<ZLayoutSwitch>()),
      stagesPanel(panels.Add<ZContainer>("EditorNormal")),
      drawingPanel(panels.Add<ZContainer>("EditorCustom")) {
    saveSubControlState = false;
    if (!options.compact) minimalClientWidth = 340;
    if (own) own->UpdateEnvelope();
    // Allocates memory for all points: the audio thread rebuilds the envelope when the host moves a time.
    graph.whileLocked = [this] { adsr.UpdateEnvelope(); };
    graph.changeEvent.AddHandler(this, [this] { Notify(); });

    AddPencil();
    AddStages(options);
    AddDrawing();
    panels.Show(&stagesPanel);
    ZADSREditor::Refresh();
}

void ZADSREditor::AddPencil() {
    pencil = &ZAddCaptionSwitch(
        buttonHolder, "CustomShape", ZStdIcon::Pencil, false,
        "<name><img icon=pencil> button</name> enables custom shape mode, which lets you draw your own "
        "attack and release stages using the envelope system. Both parts are then automatically connected to "
        "form the resulting envelope.");
    pencil->onClick.AddHandler(this, &ZADSREditor::OnModeChange);
}

void ZADSREditor::AddStages(const Options& options) {
    ZGraphEditor& picture = AddGraphEditor(stagesPanel);
    picture.SetZoomable(false, false);
    if (options.graphOnRight)
        stagesPanel.AddLayout<ZLayoutRight>().AddControl(picture);
    else
        stagesPanel.SetClientControl(&picture);

    auto& grid = stagesPanel.AddLayout<ZLayoutGrid>(options.compact ? 2 : 4);
    for (const Stage& stage : Stages) {
        AddSlider(stagesPanel, stage.name, stage.name, stage.MakeValueOf(adsr)).SetFont(stage.font);
        if (stage.shape)
            AddSlider(stagesPanel, stage.shapeId, options.compact ? stage.shapeName : "Shape",
                      MakeShape(adsr.*stage.shape));
        else if (!options.compact)
            grid.SkipCells(2);
    }
}

void ZADSREditor::AddDrawing() {
    for (const Stage& stage : Stages)
        if (stage.setting == &ZADSR::attack || stage.setting == &ZADSR::release)
            AddSlider(drawingPanel, stage.name, stage.name, stage.MakeValueOf(adsr));

    selector = &drawingPanel.AddLayout<ZLayoutTop>().Add<ZSelector>("Selector");
    selector->AddItems({ZTranslate("Preview"), ZTranslate("Attack"), ZTranslate("Release")});
    selector->SetHelp(ZTranslate(
        "<name>Selector</name> lets you select current part of the custom envelope. <value>Preview</value> "
        "displays the resulting envelope. <value>Attack</value> lets you edit attack part of the envelope "
        "and <value>Release</value> lets you edit the release part."));
    selector->notifyEvent.AddHandler(this, &ZADSREditor::Refresh);

    drawingPanel.SetClientControl(&AddGraphEditor(drawingPanel));
}

ZStatic& ZADSREditor::AddSlider(ZControl& rows, const char* sliderId, const char* label,
                                std::unique_ptr<ZValue> value) {
    auto& slider = rows.Add<ZTracker>(sliderId, std::move(value));
    slider.minimalClientWidth = 100;
    slider.notifyEvent.AddHandler(this, &ZADSREditor::OnStageChange);
    sliders.Add(&slider);
    ZStatic& text = rows.AddLabeledControl(ZTranslate(label), slider);
    text.minimalClientWidth = labelWidth;
    return text;
}

ZGraphEditor& ZADSREditor::AddGraphEditor(ZControl& panel) {
    auto& editor = panel.Add<ZGraphEditor>("envelope");
    editor.controlType = ZControlType::NoBackground;
    editor.minimalClientWidth = 250;
    editor.minimalClientHeight = 80;
    editor.xAxis.labels = editor.yAxis.labels = editor.axisLines = false;
    editor.AddGraph(graph);
    return editor;
}

void ZADSREditor::Refresh() {
    const bool isDrawn = adsr.customShape;
    pencil->state.Set(isDrawn);
    if (drawingPanel.visible != isDrawn) {
        panels.Show(isDrawn ? &drawingPanel : &stagesPanel);
        buttonHolder.UpdateLayout();
    }
    RefreshAll(sliders);
    ShowGraph(isDrawn ? static_cast<Part>(selector->GetSelected()) : Preview);
}

void ZADSREditor::ShowGraph(Part part) {
    graph.enabled = part != Preview;
    if (part == Preview)
        graph.CreateEnvelope() = CopyForPicture(adsr);
    else
        graph.SetEnvelope(part == Attack ? adsr.attackEnvelope : adsr.releaseEnvelope, &adsr.lock.Get());
}

void ZADSREditor::OnStageChange() {
    adsr.UpdateEnvelope();
    Refresh();
    Notify();
}

void ZADSREditor::OnModeChange() {
    {
        ZLockGuard guard(adsr.lock.Get());
        adsr.customShape = pencil->state.Get();
        adsr.UpdateEnvelope();
    }
    Refresh();
    Notify();
}
