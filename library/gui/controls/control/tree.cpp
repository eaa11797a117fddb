#include <cassert>

#include "core/exception.h"
#include "gui/controls/control.h"
#include "gui/controls/layouts/layout.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/window/windows.h"

namespace {

ZString GenerateId() {
    static int64_t count = 0;
    return ZString::FromInteger(count++);
}

[[maybe_unused]] bool IsGUIThread() {
    return !ZWindows::Get() || ZWindows::Get()->GetSystem().IsGUIThread();
}

}  // namespace

ZControlLink::ZControlLink(ZControl* control) : target(control ? control->self : nullptr) {}

ZControl::ZControl(ZControl* parentControl, const ZString& controlId)
    : parent(parentControl),
      window(parent ? parent->window : this),
      id(controlId.IsEmpty() ? GenerateId() : controlId),
      isIdGenerated(controlId.IsEmpty()) {
    assert(IsGUIThread());
    if (parent) parent->children.Add(this);
}

ZControl::~ZControl() {
    assert(IsGUIThread());
    while (!ownedWindows.IsEmpty()) {
        ZControl& owned = *ownedWindows[0];
        owned.SetOwner(nullptr);
        owned.Close();
    }
    KillTimer();
    if (IsWindow() && IsSystemWindowVisible()) HideWindow();
    LeaveLinks();
    *self = nullptr;

    // Destroying the rest must not cause layouts.
    shown = false;
    RemoveLayouts();
    ReleaseOwnStyle();
    captionButtonList.Clear();
    while (!children.IsEmpty()) delete children[0];
    if (parent) std::erase(parent->children, this);

    if (owner) std::erase(owner->ownedWindows, this);
    if (!IsWindow()) return;
    if (ZGUIContext* const context = ZGUIContext::Get()) std::erase(context->controlWindows, this);
    if (ZWindowSystem* const system = FindSystem()) system->DestroyNativeWindow(*this);
}

void ZControl::LeaveLinks() {
    if (IsOnCapturePath()) DropCapture();
    if (IsOnFocusPath()) window->focusedControl = nullptr;
    RemoveWindowEventHandler();
    ZLayout::RemoveFromAll(this);
    for (ZControl* const member : GetCollapseGroup())
        if (member->collapseGroupNext == this) member->collapseGroupNext = collapseGroupNext;
    if (!parent) return;
    if (parent->hoverChild == this) parent->hoverChild = nullptr;
    if (parent->clientControl == this) parent->clientControl = nullptr;
}

void ZControl::SetId(const ZString& newId) {
    id = newId;
    isIdGenerated = false;
}

bool ZControl::DestroyChildren(int from) {
    SetClientControl(nullptr);
    RemoveLayouts();
    bool hadFocus = false;
    for (int i = std::max(from, 0); i < children.Count();) {
        if (children[i]->keepOnDestroyChildren) {
            ++i;
            continue;
        }
        hadFocus |= children[i]->IsOnFocusPath();
        delete children[i];
    }
    offsetX = offsetY = 0;
    return hadFocus;
}

void ZControl::RemoveLayouts() {
    while (!layouts.IsEmpty()) delete layouts.back();
}

ZControl* ZControl::ChildAt(int windowX, int windowY) const {
    for (ZControl* const child : children)
        if (child->visible && child->HitTest(windowX, windowY)) return child;
    return nullptr;
}

ZControl* ZControl::DeepestChildAt(int windowX, int windowY) {
    ZControl* const child = ChildAt(windowX, windowY);
    return child ? child->DeepestChildAt(windowX, windowY) : this;
}

ZWindowSystem* ZControl::FindSystem() const {
    return window->hasSystemWindow && ZWindows::Get() ? &ZWindows::Get()->GetSystem() : nullptr;
}

ZStyle* ZControl::FindStyle() const {
    if (window->style) return window->style;
    const ZGUIContext* const context = ZGUIContext::Get();
    return context ? context->defaultStyle.get() : nullptr;
}

ZStyle& ZControl::GetStyle() const {
    ZStyle* const found = FindStyle();
    if (!found) throw ZException("There is no style.", ZError::NotInitialized);
    return *found;
}

void ZControl::SetStyle(ZStyle* newStyle) {
    if (newStyle == FindStyle() || newStyle == window->style) return;
    window->ReleaseStyle();
    window->style = newStyle;
    if (FindStyle()) ResetDetectedMinimalSize();
}

void ZControl::InheritStyle(const ZControl& other) {
    SetStyle(other.window->style);
}

void ZControl::ReleaseStyle() {
    ReleaseOwnStyle();
    for (int i = 0; i < children.Count(); ++i) children[i]->ReleaseStyle();
}

void ZControl::ReleaseOwnStyle() {
    ZStyle* const preparer = FindStyle();
    if (!std::exchange(stylePrepared, false) || !preparer) return;
    preparer->GetRenderer().ReleaseControlBitmap(*this);
    preparer->ReleaseControl(*this);
}

int ZControl::ScaleX(int size) const {
    return GetStyle().ScaleX(size);
}

int ZControl::ScaleY(int size) const {
    return GetStyle().ScaleY(size);
}

ZString GetIdPath(const ZControl& control, int length) {
    const ZString above = control.parent ? GetIdPath(*control.parent, length) : ZString();
    const ZString own = length < 0 ? control.GetId() : control.GetId().SubString(0, length);
    return above.IsEmpty() || own.IsEmpty() ? above + own : above + "_" + own;
}

void RefreshAll(const ZControlList& controls) {
    for (ZControl* const control : controls) control->Refresh();
}

void SetEnabledAll(const ZControlList& controls, bool enabled) {
    for (ZControl* const control : controls) control->SetEnabled(enabled);
}
