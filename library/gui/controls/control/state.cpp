#include "core/files/files.h"
#include "core/files/path.h"
#include "core/xml/xml_item.h"
#include "gui/controls/control.h"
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
    return static_cast<int>(item.GetAttribute(name, ZString::FromInteger(absent)).ToInt64());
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
    bool hasSaved = collapsable || savesPlace;
    if (collapsable) item.SetIntAttribute("collapsed", collapsed);
    if (savesPlace) SavePlace(item);
    if (!saveSubControlState) return hasSaved;

    for (const auto& button : captionButtonList) button->SaveState(item);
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
    MoveSystemWindow(position);
    UpdateCollapsedSize();
    SetSize(size);
    positionRestored = true;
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
