#include "gui/graphs/generator/signal_generator_editor_advanced.h"

#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/forms.h"
#include "gui/graphs/envelopes/envelope_editor_control.h"
#include "gui/inputs/values/tracker.h"
#include "values/unit_values.h"

namespace {

ZPanel& AddPanel(ZControl& container, const char* title, const char* help) {
    return ZAddPanel(container.AddLayout<ZLayoutTop>(), title, title, help);
}

}  // namespace

const std::array<ZSignalGeneratorEditorAdvanced::Curve, 2> ZSignalGeneratorEditorAdvanced::curves = {{
    {"Transform", "Shape transformation",
     "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph shape. X "
     "axis represents position in the resulting shape, Y axis defines which position of the original shape "
     "appears there.",
     &Transforms::transform, &Transforms::transformEnable},
    {"AmplitudeTransform", "Amplitude transformation",
     "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the graph "
     "amplitude. X axis represents original values, Y axis defines resulting values.",
     &Transforms::amplitudeTransform, &Transforms::amplitudeTransformEnable},
}};

ZSignalGeneratorEditorAdvanced::ZSignalGeneratorEditorAdvanced(ZSignalGenerator& edited,
                                                               const std::function<void()>& whileLocked)
    : ZGraphDialog("AdvancedShapeEditor", ZTranslate("Advanced settings")), generator(edited) {
    {
        ZLockGuard guard(generator.lock.Get());
        backup = generator.transforms;
        loadCount = generator.loadCount;
    }
    minimalClientWidth = 300;
    auto& container = Add<ZContainer>("Container");
    SetClientControl(&container);
    AddShapePanel(AddPanel(container, "Shape",
                           "<name>Shape panel</name> contains parameters modifying shape of the signal."));
    AddHarmonicsPanel(
        AddPanel(container, "Harmonics",
                 "<name>Harmonics panel</name> lets you add separate harmonics of the original signal."));
    auto& row = container.AddLayout<ZLayoutHorizontal>();
    for (size_t i = 0; i < curves.size(); ++i) {
        graphs[i] = &AddCurve(row, curves[i]);
        graphs[i]->graph.whileLocked = whileLocked;
    }
    Refresh();
}

// Writes only the field that the user has changed: a state may have replaced the others just now.
template <typename GetField>
void ZSignalGeneratorEditorAdvanced::WriteBack(GetField getField) {
    {
        ZLockGuard guard(generator.lock.Get());
        std::invoke(getField, generator.transforms) = std::invoke(getField, shown);
    }
    Notify();
}

// The slider's default is what the field holds before the first Refresh: 0.
template <typename Value, typename GetField>
ZControl& ZSignalGeneratorEditorAdvanced::AddSlider(ZControl& panel, const ZString& sliderId, double minimum,
                                                    GetField getField) {
    auto& slider =
        panel.Add<ZTracker>(sliderId, std::make_unique<Value>(&std::invoke(getField, shown), minimum, 1));
    slider.notifyEvent.AddHandler(this, [this, getField] { WriteBack(getField); });
    sliders.Add(&slider);
    return slider;
}

void ZSignalGeneratorEditorAdvanced::AddShapePanel(ZControl& panel) {
    const auto addRow = [&](const ZString& sliderId, const char* label, double Transforms::*field,
                            const char* helpText) {
        ZControl& slider = AddSlider<ZValuePercents>(panel, sliderId, -1, field);
        slider.SetHelp(ZTranslate(helpText));
        panel.AddLabeledControl(ZTranslate(label), slider);
    };
    addRow("Skew", "Skew", &Transforms::skew,
           "<name>Skew</name> leans both halves of the shape towards its middle, or away from it.");
    addRow("FullSkew", "Full skew", &Transforms::fullSkew,
           "<name>Full skew</name> leans the whole shape towards its beginning or end.");
    addRow("Halve", "Halve", &Transforms::halve,
           "<name>Halve</name> moves the border between the two halves of the shape.");
}

void ZSignalGeneratorEditorAdvanced::AddHarmonicsPanel(ZControl& panel) {
    auto& grid = panel.AddLayout<ZLayoutGrid>(3);
    for (int n = 2; n < std::ssize(shown.harmonic); ++n) {
        const ZString number = ZString::FromInteger(n);
        const auto level = [n](Transforms& transforms) -> double& { return transforms.harmonic[n]; };
        const auto phase = [n](Transforms& transforms) -> double& { return transforms.harmonicPhase[n]; };
        panel.AddLabeledControl(number, AddSlider<ZValuePercents>(panel, number, -1, level));
        grid.AddControl(AddSlider<ZValueDegreesFrom01>(panel, number + "phase", 0, phase));
    }
}

ZEnvelopeEditorControl& ZSignalGeneratorEditorAdvanced::AddCurve(ZLayout& row, const Curve& curve) {
    auto& control = row.Add<ZEnvelopeEditorControl>(curve.id, &(generator.transforms.*curve.envelope),
                                                    &generator.lock.Get());
    control.SetControlType(ZControlType::Panel);
    control.minimalClientWidth = 350;  // for the title and all buttons
    control.SetCaption(ZTranslate(curve.title), ZCaptionType::Small);
    control.SetHelp(ZTranslate(curve.help));
    control.notifyEvent.AddHandler(this, [this] { Notify(); });

    ZAddCaptionSwitch(control, "Enabled", ZStdIcon::Enable, &(shown.*curve.enable))
        .onClick.AddHandler(this, [this, &curve] {
            UpdateTransformGraphs();
            WriteBack(curve.enable);
        });
    return control;
}

void ZSignalGeneratorEditorAdvanced::UpdateTransformGraphs() {
    for (size_t i = 0; i < curves.size(); ++i) {
        graphs[i]->childrenFollowEnabled = shown.*curves[i].enable;
        graphs[i]->UpdateLayout();
    }
}

void ZSignalGeneratorEditorAdvanced::Refresh() {
    {
        ZLockGuard guard(generator.lock.Get());
        shown = generator.transforms;
    }
    RefreshAll(sliders);
    UpdateTransformGraphs();
}

void ZSignalGeneratorEditorAdvanced::RestoreData() {
    ZLockGuard guard(generator.lock.Get());
    if (generator.loadCount == loadCount) generator.transforms = backup;
}
