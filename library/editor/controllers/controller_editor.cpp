#include "editor/controllers/controller_editor.h"

#include "editor/frame/editor_frame.h"
#include "editor/frame/settings_watch.h"
#include "editor/targets/parameter_position.h"
#include "editor/targets/parameter_selector.h"
#include "editor/targets/target_help.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/controls/widgets/forms.h"
#include "gui/controls/widgets/static.h"
#include "gui/inputs/values/switcher.h"
#include "gui/inputs/values/tracker.h"
#include "values/store_context.h"
#include "values/unit_values.h"
#include "values/value_enum.h"
#include "values/value_list.h"

namespace {

struct Column {
    const char* title;
    const char* help;
    int share = 0;  // of the width; 0 = as narrow as it can be
};

constexpr Column Enable{"Enable", "<name>Enable</name> enables or disables the controller."};
constexpr Column Parameter{"Parameter", ZTargetHelp::Parameter, 184};
constexpr Column Channel{"Channel", "<name>Channel</name> defines controller MIDI channel.", 80};

constexpr Column ControllerColumns[] = {
    Enable,
    Parameter,
    {"Learn", "<name>Learn</name> enables or disables MIDI learn."},
    Channel,
    {"Controller", "<name>Controller</name> defines source controller.", 216},
    {"Value", ZTargetHelp::Value, 118},
    {"MaxValue",
     "<name>MaxValue</name> defines maximum value in case <reference>interval mode</reference> is used.",
     118},
    {"Depth", ZTargetHelp::Depth, 70},
    {"Range mode", ZTargetHelp::RangeMode, 120},
    {"Invert", ZTargetHelp::Invert},
};

constexpr Column NoteColumns[] = {
    Enable,
    Parameter,
    Channel,
    {"Logarithmic",
     "<name>Logarithmic</name> defines if a logarithmic scale is used, which is common for oscillator "
     "frequencies, but may not be useful for general parameters."},
};

ZString GetRowId(const char* name, int row) {
    return name + ZString::FromInteger(row);
}

// A panel with its row of titles, which also carry the help of their columns.
ZLayout& AddTable(ZLayout& layout, const char* name, const char* help, std::span<const Column> columns) {
    ZPanel& panel = ZAddPanel(layout, name, name, help, ZCaptionType::Normal);
    auto& grid = panel.AddLayout<ZLayoutGrid>(static_cast<int>(columns.size()));
    for (const Column& column : columns)
        grid.Add<ZStatic>(column.title, ZTranslate(column.title)).SetHelp(ZTranslate(column.help));
    return grid;
}

void SizeColumns(ZLayout& grid, std::span<const Column> columns) {
    size_t cell = 0;
    for (ZControl* control : grid.GetControls()) {
        const bool isTitle = cell < columns.size();
        const int share = columns[cell++ % columns.size()].share;
        control->layoutPlacement = ZAlignment::Center;
        control->layoutRatioX = isTitle ? 0 : share;
    }
}

// A check box without room for a label, so that its mark is centred below the column's title.
void AddSwitch(ZLayout& grid, const ZString& id, ZRelaxed<bool>& variable) {
    auto& box = grid.Add<ZCheckBox>(id, "", &variable);
    box.shrinkToMinimal = true;
    box.minimalClientHeight = 20;
}

// Binds the variable after the construction, which would clamp a setting that a state has left out of range.
void AddChoice(ZLayout& grid, const ZString& id, ZRelaxed<int>& variable, int defaultIndex,
               const ZStringList& names) {
    auto choice = std::make_unique<ZValueList>(defaultIndex, names);
    choice->Bind(&variable);
    grid.Add<ZSwitcher>(id, std::move(choice));
}

void AddDepth(ZLayout& grid, const ZString& id, ZRelaxed<double>& variable) {
    auto depth = std::make_unique<ZValuePercents>(1.0, 0, 1);
    depth->reference = &variable;
    grid.Add<ZTracker>(id, std::move(depth));
}

void AddRangeMode(ZLayout& grid, ZRelaxed<ZRangeMode>& variable) {
    auto mode = std::make_unique<ZValueEnum<ZRangeMode>>(&variable);
    mode->defaultIndex = static_cast<int>(ZRangeMode::UpOnly);
    grid.Add<ZSwitcher>("RangeMode", std::move(mode));
}

}  // namespace

ControllerEditor::ControllerEditor(ZEditorFrame& editorFrame)
    : ZShellDialog(editorFrame, "ControllerEditor", ZTranslate("Controllers")),
      controllers(shell.controllers),
      presets(ZString(shell.GetProduct().name) + "Controllers", *this) {
    minimalClientWidth = 1080;  // for the longest names, and for values with their units
    presets.AddPresetButtons(*this);
    AddControllers(AddLayout<ZLayoutTop>());
    AddNotes(AddLayout<ZLayoutTop>());
    ShowSlots();
}

void ControllerEditor::Run() {
    const auto slotsBefore = controllers.slots;
    const auto noteSlotsBefore = controllers.noteSlots;
    const ZSettingsWatch watch(frame, [this](const ZStoreContext& context) { controllers.Store(context); });
    if (RunDialog() == End::Cancel) {
        controllers.slots = slotsBefore;
        controllers.noteSlots = noteSlotsBefore;
    }
    watch.TellHost();
}

void ControllerEditor::AddControllers(ZLayout& layout) {
    ZLayout& grid =
        AddTable(layout, "Controllers",
                 "<name>Controllers panel</name> contains settings of MIDI controllers.", ControllerColumns);
    for (int row = 0; row < std::ssize(controllers.slots); ++row) AddControllerRow(grid, row);
    SizeColumns(grid, ControllerColumns);
}

void ControllerEditor::AddNotes(ZLayout& layout) {
    ZLayout& grid = AddTable(layout, "Notes",
                             "<name>Notes panel</name> contains settings of MIDI note controllers, which let "
                             "you control parameters using MIDI keys.",
                             NoteColumns);
    for (int row = 0; row < std::ssize(controllers.noteSlots); ++row) AddNoteRow(grid, row);
    SizeColumns(grid, NoteColumns);
}

void ControllerEditor::AddControllerRow(ZLayout& grid, int row) {
    ZMIDIControllerSlot& slot = controllers.slots[row];
    AddSwitch(grid, GetRowId("Enable", row), slot.enabled);
    AddParameterButton(grid, row, slot.parameter);
    AddLearnButton(grid, row, slot);
    AddChoice(grid, GetRowId("Channel", row), slot.channel, 0, channelNames);
    AddChoice(grid, GetRowId("Controller", row), slot.controller, 1, controllerNames);
    AddPosition(grid, GetRowId("Value", row), slot.value);
    AddPosition(grid, GetRowId("MaxValue", row), slot.maxValue);
    AddDepth(grid, GetRowId("Depth", row), slot.range);
    AddRangeMode(grid, slot.rangeMode);
    AddSwitch(grid, "Invert", slot.invert);
}

void ControllerEditor::AddNoteRow(ZLayout& grid, int row) {
    ZNoteControllerSlot& slot = controllers.noteSlots[row];
    AddSwitch(grid, GetRowId("Enable", row), slot.enabled);
    AddParameterButton(grid, row, slot.parameter);
    AddChoice(grid, GetRowId("Channel", row), slot.channel, 0, channelNames);
    AddSwitch(grid, GetRowId("Logarithmic", row), slot.logarithmic);
}

void ControllerEditor::AddParameterButton(ZLayout& grid, int row, ZControlledParameter& parameter) {
    auto& button = grid.Add<ZButton>(GetRowId("Parameter", row));
    button.clickEvent.AddHandler(this, [this, &parameter] { OnChooseParameter(parameter); });
    assignments.push_back({parameter, button});
}

void ControllerEditor::AddLearnButton(ZLayout& grid, int row, ZMIDIControllerSlot& slot) {
    auto& button = grid.Add<ZButton>(GetRowId("Learn", row), ZTranslate("Learn"));
    button.switchable = true;
    // Forgets the controller that has moved before the click.
    button.clickEvent.AddHandler(this, [this] { controllers.TakeMovement(); });
    learners.push_back({slot, button});
}

// Adds a slider for a position, shown in the units of the row's parameter.
void ControllerEditor::AddPosition(ZLayout& grid, const ZString& controlId, ZRelaxed<double>& variable) {
    auto position = std::make_unique<ZParameterPosition>(0.0, shell);
    position->reference = &variable;
    assignments.back().positions.Add(position.get());
    grid.Add<ZTracker>(controlId, std::move(position));
}

// Names the parameter that a slot really drives: the first one if none was assigned, and the most similar one
// if its own is missing in this version.
void ControllerEditor::ShowSlots() {
    constexpr uint8_t oneLine = ZTextLayoutBits::SingleLine | ZTextLayoutBits::VerticalCentre;
    for (const Assignment& assignment : assignments) {
        const int parameter = assignment.parameter.GetIndex();
        assignment.button.SetContent(ZContent(shell.GetParameterID(parameter), oneLine));
        for (ZParameterPosition* position : assignment.positions) position->parameter = parameter;
    }
    UpdateLayout();
}

void ControllerEditor::OnChooseParameter(ZControlledParameter& parameter) {
    const std::optional<int> chosen = SelectParameter(shell, *this, parameter.GetIndex());
    if (!chosen || WereSettingsReplaced()) return;
    parameter.Set(shell, shell.GetParameterID(*chosen));
    ShowSlots();
}

void ControllerEditor::OnTick() {
    const auto movement = controllers.TakeMovement();
    if (!movement || WereSettingsReplaced()) return;
    bool hasLearned = false;
    for (const auto& [slot, button] : learners) {
        if (!button.IsSwitched()) continue;
        hasLearned |= slot.channel != movement->channel || slot.controller != movement->controller;
        slot.channel = movement->channel;
        slot.controller = movement->controller;
    }
    if (hasLearned) ShowSlots();
}

bool ControllerEditor::StorePreset(ZXMLItem& preset, int presetCount, ZControl& presetWindow,
                                   bool replacing) {
    if (!ZPresetManagerBase::AskNewPresetName(preset, presetCount, presetWindow, replacing)) return false;
    preset.DeleteSubItems();
    controllers.Store(ZStoreContext::Saving(preset));
    return true;
}

bool ControllerEditor::LoadPreset(ZXMLItem& preset, ZControl&) {
    controllers.Store(ZStoreContext::Loading(preset));
    ShowSlots();
    return true;
}
