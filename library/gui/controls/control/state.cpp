#include "core/files/files.h"
#include "core/files/path.h"
#include "gui/controls/control.h"
#include "gui/controls/markup/attributes.h"
#include "gui/controls/widgets/caption_button.h"
#include "gui/window/gui_context.h"

namespace {

bool IsElementName(const ZString& text) {
    for (int i = 0; i < text.Length(); ++i) {
        const char16_t next = text[i];
        const bool isLetter = ('a' <= (next | 0x20) && (next | 0x20) <= 'z') || next == '_' || next >= 0xC0;
        const bool mayFollow = ('0' <= next && next <= '9') || next == '-' || next == '.';
        if (!isLetter && !(i > 0 && mayFollow)) return false;
    }
    return !text.IsEmpty();
}

// A generated id would name another control in the next run.
bool IsSaved(const ZControl& child) {
    return child.enableSaveState && !child.HasGeneratedId() && IsElementName(child.GetId());
}

int ReadInt(const ZXMLItem& item, const ZString& name, int absent) {
    return ZFindAttribute<int>(item, name).value_or(absent);
}

// Layouts add ratios up, and a huge one from a damaged file would overflow the sum, so it is left out.
void ReadRatio(const ZXMLItem& item, const ZString& name, int& ratio) {
    constexpr int largest = 1'000'000;
    if (const int saved = ReadInt(item, name, ratio); 0 <= saved && saved <= largest) ratio = saved;
}

// One axis of a saved place, moved and cut to lie between two edges. False when it is nowhere near them.
bool FitIntoArea(int& position, int& size, int low, int high) {
    const int room = high - low + 1;
    if (size < 1 || position < -room || int64_t{position} + size - 1 >= int64_t{2} * room + std::max(low, 0))
        return false;
    position = std::max(std::min(position, high - size + 1), low);
    size = std::min(size, room);
    return true;
}

}  // namespace

bool ZControl::SaveState(ZXMLItem& item) {
    const bool savesPlace = IsWindow() && saveWindowPosSize;
    bool hasSaved = collapsable || layoutSaveRatio || savesPlace;
    if (collapsable) item.SetIntAttribute("collapsed", collapsed);
    if (layoutSaveRatio) {
        item.SetIntAttribute("layoutratiox", layoutRatioX);
        item.SetIntAttribute("layoutratioy", layoutRatioY);
    }
    if (savesPlace) SavePlace(item);
    if (!saveSubControlState) return hasSaved;

    for (const auto& button : captionButtonList) hasSaved |= button->SaveState(item);
    for (ZControl* const child : children) {
        if (!IsSaved(*child)) continue;
        ZXMLItem& element = *item.AddSubItem(child->id);
        if (child->SaveState(element))
            hasSaved = true;
        else
            element.Remove();
    }
    return hasSaved;
}

void ZControl::LoadState(const ZXMLItem& item) {
    if (collapsable) SetCollapsed(ReadInt(item, "collapsed", 0));
    if (layoutSaveRatio) {
        ReadRatio(item, "layoutratiox", layoutRatioX);
        ReadRatio(item, "layoutratioy", layoutRatioY);
    }
    if (IsWindow() && saveWindowPosSize) LoadPlace(item);
    if (!saveSubControlState) return;

    for (const auto& button : captionButtonList) button->LoadState(item);
    for (int i = 0; i < children.Count(); ++i) {
        const ZXMLItem* const element = IsSaved(*children[i]) ? item.FindSubItem(children[i]->id) : nullptr;
        if (element) children[i]->LoadState(*element);
    }
}

void ZControl::SavePlace(ZXMLItem& item) {
    if (IsMaximized()) return item.SetIntAttribute("maximized", 1);
    if (IsSystemWindowVisible()) SyncFromSystemWindow(false);
    item.RemoveAttribute("maximized");
    item.SetIntAttribute("windowposx", x);
    item.SetIntAttribute("windowposy", y);
    item.SetIntAttribute("windowsizex", width);
    item.SetIntAttribute("windowsizey", height);
}

void ZControl::LoadPlace(const ZXMLItem& item) {
    if (ReadInt(item, "maximized", 0)) {
        MoveToScreenCenter();  // a maximised window fills the monitor on which it is
        Maximize();
        positionRestored = true;
        return;
    }
    Point position{ReadInt(item, "windowposx", INT_MAX), ReadInt(item, "windowposy", y)};
    Size size{ReadInt(item, "windowsizex", width), ReadInt(item, "windowsizey", height)};
    if (position.x == INT_MAX) return;
    const ZRect area = GetWorkAreaAt(&position);
    if (!FitIntoArea(position.x, size.x, area.left, area.right) ||
        !FitIntoArea(position.y, size.y, area.top, area.bottom))
        return;
    // If the window was closed beside another editor, on another monitor, it is centred instead.
    positionRestored = !owner || area == GetWorkArea(owner);
    if (positionRestored) MoveSystemWindow(position);
    UpdateCollapsedSize();
    SetSize(size);
}

ZString ZControl::StateFilePath() const {
    const ZGUIContext* const context = ZGUIContext::Get();
    if (!context || context->stateFolder.IsEmpty()) return {};
    if (window->isIdGenerated || window->id.FindChar('/') >= 0 || window->id.FindChar('\\') >= 0) return {};
    return ZCombinePath(context->stateFolder, window->id + ".winstate");
}

void ZControl::SaveStateToFile() {
    const ZString path = StateFilePath();
    if (path.IsEmpty()) return;
    ZBoundary("ZControl::SaveStateToFile", [&] {
        ZXMLItem root("ControlState");
        SaveState(root);
        ZCreatePath(ZGUIContext::Get()->stateFolder);
        root.SaveToFile(path, ZXMLFormat::Indented);
    });
}

void ZControl::LoadStateFromFile() {
    const ZString path = StateFilePath();
    if (path.IsEmpty() || !ZFileExists(path)) return;
    ZBoundary("ZControl::LoadStateFromFile", [&] {
        ZXMLItem root;
        root.LoadFromFile(path);
        LoadState(root);
    });
}
