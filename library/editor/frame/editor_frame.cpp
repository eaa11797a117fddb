#include "editor/frame/editor_frame.h"

#include "editor/effect_editor.h"
#include "editor/frame/active_presets_view.h"
#include "editor/frame/editor_bar.h"
#include "editor/frame/editor_caption.h"
#include "editor/frame/editor_presets.h"
#include "editor/frame/editor_style.h"
#include "editor/frame/shell_parameters.h"
#include "editor/multi_parameters/multi_parameter_buttons.h"
#include "editor/settings/channel_mode_button.h"
#include "editor/settings/settings_menu.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/style.h"
#include "gui/inputs/boxes/failure.h"
#include "gui/window/windows.h"
#include "plugin/shell/configuration.h"

namespace {

bool HoldsMouse(const ZControl* control) {
    return control->HasCapture() || std::ranges::any_of(control->children, HoldsMouse);
}

}  // namespace

std::unique_ptr<ZEditorFrame> ZEditorFrame::Create(ZTarvickAudioEffectPlugin& shell) {
    InitializeZWindows(shell.GetProduct());
    // Built outside the constructor, so that the destructor also takes down a tree that is half done.
    std::unique_ptr<ZEditorFrame> frame(new ZEditorFrame(shell));
    frame->BuildEditor();
    frame->PrepareEditorWindow();
    return frame;
}

ZEditorFrame::ZEditorFrame(ZTarvickAudioEffectPlugin& productShell)
    : ZEditorWindow(ZModule::Get()->GetName(), productShell.GetProduct().name), shell(productShell) {
    presetRequestEvent.AddHandler(this, [this] { shell.SwitchToRequestedPreset(); });
    shell.SetListener(this);
}

// Destroys the controls first: they may be listeners themselves, and may show what the parts own.
ZEditorFrame::~ZEditorFrame() {
    shell.SetListener(nullptr);
    if (IsSystemWindowVisible()) HideWindow();
    shown = false;
    if (panel) panel->SetPlugin(nullptr);
    DestroyChildren();
    while (!parts.IsEmpty()) parts.pop_back();
    // A posted preset request is lost with the frame, and MIDI controllers are held until the switch is done.
    shell.SwitchToRequestedPreset();
}

void ZEditorFrame::BuildEditor() {
    minimalClientWidth = shell.GetProduct().editorWidth;
    minimalClientHeight = shell.GetProduct().editorHeight;
    // Throws without a home folder. The online exchange of presets is off then.
    ZBoundary("ZEditorFrame::BuildEditor", [] { ZPluginConfiguration().IntroduceOnlineExchange(); });

    // The caption's buttons stand in the order in which the parts add them.
    AddPart<ZEditorPresets>();
    ZControl& content = CreateContent();
    AddPart<ZEditorCaption>();
    if (GetFeatures().channelModes) AddPart<ZChannelModeButton>();
    AddPart<ZSettingsMenu>();
    CreateParameterArea(content);
    if (GetFeatures().upsampling || GetFeatures().presetSlots) {
        auto& bottom = AddLayout<ZLayoutBottom>();
        bottom.Add<ZEditorBar>(*this);
        bottom.MoveToFront();
    }
}

ZControl& ZEditorFrame::CreateContent() {
    if (shell.activePresets.GetCount() == 0) return *this;
    return AddPart<ZActivePresetsView>().fullFace;
}

void ZEditorFrame::CreateParameterArea(ZControl& content) {
    content.AddLayout<ZLayoutTop>().Add<ZContainer>("UserControls");
    auto& area = content.Add<ZContainer>("PluginParametersContainer");
    content.SetClientControl(&area);

    panel = &area.Add<PluginParametersExt>(*this);
    area.SetClientControl(panel);
    if (GetFeatures().editor) parts.Add(GetFeatures().editor(*this));
    panel->SetPlugin(&shell.GetEffectHost());

    if (!shell.multiParameters.IsEmpty())
        CreateMultiParameterButtons(*this,
                                    area.AddLayout<ZLayoutBottom>().Add<ZContainer>("MultiParameters"));
    if (GetFeatures().modulatorButtons) {
        auto& lowest = area.AddLayout<ZLayoutBottom>();
        lowest.MoveToFront();
        GetFeatures().modulatorButtons(*this, lowest.Add<ZContainer>("LFOs"));
    }
}

void ZEditorFrame::PrepareEditorWindow() {
    LayoutWindow();
    const Size stored = ZBoundary("ZAudioPlugin::GetDefaultSize", Size(), [this] {
        return ZGlobalConfiguration(shell.GetProduct().name).GetDefaultSize();
    });
    if (stored.x <= 0) return;
    // It may have been stored on a larger screen than the one on which the user works now.
    const Point mouse = GetScreenCursorPosition();
    const ZRect screen = GetWorkAreaAt(&mouse);
    SetSize({std::max(std::min(stored.x, screen.Width()), minimalWidth),
             std::max(std::min(stored.y, screen.Height()), minimalHeight)});
}

// Goes through a copy, since a listener may destroy others, or create new ones.
template <typename Message>
void ZEditorFrame::TellListeners(Message message) {
    for (ZEditorListener* listener : ZList<ZEditorListener*>(listeners))
        if (std::ranges::find(listeners, listener) != listeners.end()) message(*listener);
}

void ZEditorFrame::OnOpenChanged(bool isOpen) {
    TellListeners([isOpen](ZEditorListener& listener) { listener.OnOpenChanged(isOpen); });
    if (!isOpen) {
        shell.EndEdits();
        return KillTimer();
    }
    SetTimer(TickInterval);
    // The first picture shows what has moved while the editor was closed.
    OnTimer();
}

void ZEditorFrame::OnTimer() {
    for (ZAutomationAdapter* adapter : shell.GetAdapters())
        if (adapter->editorUpdateWanted.exchange(false))
            TellListeners([adapter](ZEditorListener& listener) { listener.OnParametersMoved(*adapter); });
    ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::ProcessUpdate",
              [this] { shell.GetEffect().ProcessUpdate(); });
    if (isPanelEmptied) OnSettingsReplaced();
    TellListeners([](ZEditorListener& listener) { listener.OnTick(); });
    // An edit lasts while the mouse is held in any window, for instance on the morphing pad.
    const ZWindows* const windows = ZWindows::Get();
    if (!windows || !windows->GetSystem().IsMouseHeld()) shell.EndEdits();
    if (closeDialogs && !AcceptsInput() && IsClosedByHost()) closeDialogs();
}

bool ZEditorFrame::IsClosedByHost() const {
    const ZWindows* const windows = ZWindows::Get();
    return windows && windows->GetSystem().IsClosedByHost(*this);
}

void ZEditorFrame::OnSettingsReplaced() {
    // Ends a drag, which would otherwise write into settings that the user has not seen yet.
    if (panel && HoldsMouse(panel)) ReleaseMouse();
    if (std::exchange(isPanelEmptied, false)) panel->SetPlugin(&shell.GetEffectHost());
    TellListeners([](ZEditorListener& listener) { listener.OnSettingsReplaced(); });
}

// Called during a load or a tick. OnSettingsReplaced fills the panel again afterwards.
void ZEditorFrame::OnParametersWillChange() {
    if (!panel) return;
    panel->SetPlugin(nullptr);
    isPanelEmptied = true;
}

void ZEditorFrame::OnPresetRequested() {
    Post(presetRequestEvent);
}

void ZEditorFrame::OnEditStyle() {
    GetStyle().ShowConfiguration(this);
    OnWindowSizeChanged(GetSize());
    ZRunAndTellFailure(*this, [this] { ZSaveStyleSettings(GetStyle()); });
}
