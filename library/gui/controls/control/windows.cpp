#include "gui/window/windows.h"

#include "core/scoped_value.h"
#include "gui/controls/control.h"
#include "gui/raster/alpha_mask.h"

namespace {

// Works on a copy of the list, since the action may close or delete any of the owned windows.
void ForEachOwned(const ZControl& window, void (*action)(ZControl&)) {
    const ZList<ZControlPointer<>> owned(window.ownedWindows.begin(), window.ownedWindows.end());
    for (ZControl* const next : owned)
        if (next) action(*next);
}

// A dialog that ends because the user has gone elsewhere must not take the keyboard focus back.
void ReturnToOwner(const ZControl& dialog, const ZWindowSystem* system) {
    if (system && !system->HasUserLeft(dialog)) dialog.owner->ActivateWindow();
}

}  // namespace

void ZControl::InitWindow(ZControl* ownerControl, const ZString& title, bool ordinary, Point position,
                          Size size) {
    assert(IsWindow());
    if (ownerControl && ownerControl->window->style) InheritStyle(*ownerControl);
    dragMovable = resizableX = resizableY = true;
    tabStop = ownedWindow = false;
    if (controlType == ZControlType::Empty || controlType == ZControlType::NoBackground ||
        controlType == ZControlType::Control)
        controlType = ZControlType::Window;
    if (captionType == ZCaptionType::None) captionType = ZCaptionType::Large;
    caption = title;
    x = position.x;
    y = position.y;
    width = std::max(ScaleX(size.x), 1);
    height = std::max(ScaleY(size.y), 1);

    if (ZWindows* const windows = ZWindows::Get()) {
        windows->GetSystem().CreateNativeWindow(*this, title, ordinary, position, {width, height});
        hasSystemWindow = true;
    }
    if (ZGUIContext* const context = ZGUIContext::Get()) context->controlWindows.Add(this);
    SetOwner(ownerControl);
    AddWindowEventHandler();
}

ZControl::WindowState ZControl::GetWindowState() const {
    constexpr int largest = 32000;
    const Size least = collapsed ? GetSize() : Size{minimalWidth, minimalHeight};
    const auto most = [&](bool isResizable, int fixed, int maximal) {
        return isResizable && !collapsed ? std::min(maximal, largest) : fixed;
    };
    return {.title = caption,
            .size = GetSize(),
            .minimalSize = least,
            .maximalSize = {most(resizableX, std::max(least.x, GetWidth()), maximalWidth),
                            most(resizableY, std::max(least.y, GetHeight()), maximalHeight)},
            .active = active,
            .closeOnDeactivate = closeOnDeactivate,
            .activateOnMouseMove = activateOnMouseMove,
            .acceptsDroppedFiles = acceptsDroppedFiles};
}

void ZControl::SetOwner(ZControl* control) {
    ZControl* const newOwner = control && control->window != this ? control->window : nullptr;
    if (newOwner == owner) return;
    if (owner) std::erase(owner->ownedWindows, this);
    owner = newOwner;
    if (ZWindowSystem* const system = FindSystem()) system->SetOwner(*this, owner);
    if (!owner) return;
    owner->ownedWindows.Add(this);
    InheritStyle(*owner);
}

bool ZControl::SetSystemParent(uintptr_t hostWindow) {
    ZWindowSystem* const system = FindSystem();
    const bool isDone = system && system->SetHostParent(*window, static_cast<xcb_window_t>(hostWindow));
    window->embedded = isDone && hostWindow;
    return isDone;
}

void ZControl::LayoutWindow() {
    shown = false;
    const bool readsState = autoSaveState && !std::exchange(stateLoaded, true);
    if (readsState) LoadStateFromFile();
    UpdateCollapsedSize();
    if (!std::exchange(adaptedSizesDone, true)) ComputeAdaptedSizes();
    if (autodetectMinimalSize && !minimalSizeDetected) {
        ApplyDefaultSizes();
        ComputeMinimalSizes();
        minimalSizeDetected = true;
        const uint8_t directions = GetAdaptDirections();
        resizableX = directions & Horizontal;
        resizableY = directions & Vertical;
        if (ZWindowSystem* const system = FindSystem()) system->UpdateSizeLimits(*this);
    }
    shown = true;

    if (ZWindowSystem* const system = FindSystem(); system && !backgroundBitmap) {
        ZAlphaMask shape;
        GetStyle().GetWindowShape(*this, shape);
        if (shape.Width() > 0) system->SetWindowShape(*this, shape);
    }
    PlaceRecursive();
    // A window that appears maximised is centred when it is restored.
    if (!IsMaximized() && std::exchange(moveToScreenCenter, false) && !(readsState && positionRestored))
        MoveToScreenCenter();
    Invalidate();
    UpdateMouseCursor();
}

void ZControl::ShowWindow() {
    showWithOwner = visible = true;
    LayoutWindow();
    if (!focusedControl)
        if (ZControl* const first = NextFocusable(); first != this) first->SetFocus();
    if (ZWindowSystem* const system = FindSystem()) {
        system->SetWindowSize(*this, GetSize());
        system->Show(*this);
    }
    ForEachOwned(*this, [](ZControl& owned) {
        if (owned.showWithOwner) owned.ShowWindow();
    });
}

void ZControl::HideWindow() {
    ownedWindow = false;
    const bool isAccepted = modalResult == 0 || modalResult == static_cast<int>(ZModalValue::OK);
    if (shown && visible && autoSaveState && (!saveOnlyOnAccept || isAccepted)) SaveStateToFile();
    ForEachOwned(*this, [](ZControl& owned) { owned.HideWindow(); });
    ReleaseMouse();
    if (mouseInside) OnMouseLeave();
    if (ZWindowSystem* const system = FindSystem()) {
        // The user could not end a hidden dialog, so its loop ends here.
        system->LeaveModalLoop(*this);
        if (system->IsVisible(*this) || system->IsMinimized(*this)) system->Hide(*this);
    }
    visible = false;
}

void ZControl::BeginDialog(ZControl* ownerControl, bool isModeless) {
    SetOwner(ownerControl);
    ownedWindow = true;
    modeless = isModeless;
    modalResult = 0;
    // The focus goes back and forth while a window appears, which must not close it.
    const ZScopedValue appearing(closeOnDeactivate, false);
    ShowWindow();
    ActivateWindow();
}

int ZControl::ShowModal(ZControl* ownerControl) {
    ZWindowSystem* const system = FindSystem();
    modalResult = 0;
    if (system && system->IsEnding()) return 0;

    const ZControlPointer alive(this);
    BeginDialog(ownerControl, false);
    runsModalLoop = true;
    ZGUIContext::Get()->RunModalLoop(*this);
    if (!alive) return 0;

    runsModalLoop = showWithOwner = false;
    HideWindow();
    if (owner) {
        owner->modalResult = 0;
        ReturnToOwner(*this, system);
    }
    return modalResult;
}

void ZControl::Show(ZControl* ownerControl) {
    BeginDialog(ownerControl, true);
}

void ZControl::ShowImmediately() {
    Show();
    UpdateWindow();
}

void ZControl::EndModal(int result) {
    if (!IsWindow()) return window->EndModal(result);
    if (!runsModalLoop && (!ownedWindow || modeless)) {
        if (ownedWindow) modalResult = result;
        return CloseNonModal();
    }
    ZWindowSystem* const system = FindSystem();
    if (!system) {
        if (modalResult == 0) modalResult = result;
        return;
    }
    system->EndModal(*this, result);
    // Dialogs whose loops run inside this one's must end first, but the user cannot end what is out of sight.
    ZWindowControl* inner = system->FindDialogInside(*this);
    for (; inner && system->IsOutOfSight(*inner); inner = system->FindDialogInside(*this)) {
        system->EndModal(*inner, static_cast<int>(ZModalValue::Cancel));
        system->LeaveModalLoop(*inner);
    }
    // A dialog that remains has to be ended by the user: show it if the user is still here.
    if (inner && active) system->Activate(*inner);
    system->LeaveModalLoop(*this);
}

void ZControl::CloseOwned() {
    ForEachOwned(*window, [](ZControl& owned) { owned.Close(); });
}

void ZControl::Close() {
    CloseOwned();
    EndModal(ZModalValue::Cancel);
}

void ZControl::CloseNonModal() {
    if (!IsWindow()) return window->CloseNonModal();
    CloseOwned();
    showWithOwner = false;
    if (!shown || !visible) return;
    HideWindow();
    if (owner) ReturnToOwner(*this, FindSystem());
    closeEvent.Fire({nullptr, this});
}

bool ZControl::QueryClose() {
    const ZGUIContext* const context = ZGUIContext::Get();
    if (!confirmClose || !context || !context->askQuestion) return true;
    return context->askQuestion(ZTranslate("Are you sure you want to close the application?"), *this);
}

void ZControl::RequestClose() {
    const ZControlPointer closing = window;
    if (closing->QueryClose() && closing) closing->Close();
}

void ZControl::ActivateWindow() {
    ZControl* const dialog = FindBlockingDialog();
    ZControl& front = dialog ? *dialog : *window;
    if (ZWindowSystem* const system = front.FindSystem(); system && front.IsSystemWindowVisible())
        system->Activate(front);
}

bool ZControl::AcceptsInput() const {
    return !IsWindow() || !FindBlockingDialog();
}

// Searches the owned windows, and those that they own, for a visible dialog.
ZControl* ZControl::FindShownDialog() const {
    for (ZControl* const owned : ownedWindows) {
        if (owned->ownedWindow && owned->IsShown()) return owned;
        if (ZControl* const dialog = owned->FindShownDialog()) return dialog;
    }
    return nullptr;
}

// A window that is no dialog is blocked together with its owner.
ZControl* ZControl::FindBlockingDialog() const {
    const ZControl* base = window;
    while (!base->ownedWindow && base->owner) base = base->owner;
    ZControl* innermost = nullptr;
    while (ZControl* const dialog = base->FindShownDialog()) base = innermost = dialog;
    return innermost;
}

bool ZControl::IsSystemWindowVisible() const {
    const ZWindowSystem* const system = FindSystem();
    return system ? system->IsVisible(*window) : window->shown && window->visible && window->showWithOwner;
}

bool ZControl::IsNotEmbedded() const {
    if (window->embedded) return false;
    return !window->ownedWindow || !window->owner || window->owner->IsNotEmbedded();
}

int ZControl::ProcessMessages() {
    if (ZWindows* const windows = ZWindows::Get()) return windows->GetSystem().ProcessMessages();
    GetEventProcessor().ExecutePending();
    return 0;
}
