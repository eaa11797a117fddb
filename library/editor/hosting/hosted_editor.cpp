#include "editor/hosting/hosted_editor.h"

#include <iterator>

#include "core/scoped_value.h"
#include "editor/hosting/editor_window.h"
#include "gui/window/gui_thread.h"
#include "gui/window/windows.h"

namespace {

ZWindowSystem& GetSystem() {
    return ZWindows::Get()->GetSystem();
}

// Indexed by the virtual keys of the VST formats. Most keys beyond this table come as characters too.
constexpr uint8_t KeyCodes[] = {0,
                                ZKey::Backspace,
                                ZKey::Tab,
                                0,
                                ZKey::Enter,
                                0,
                                ZKey::Escape,
                                ZKey::Space,
                                ZKey::PageDown,
                                ZKey::End,
                                ZKey::Home,
                                ZKey::Left,
                                ZKey::Up,
                                ZKey::Right,
                                ZKey::Down,
                                ZKey::PageUp,
                                ZKey::PageDown,
                                0,
                                ZKey::Print,
                                ZKey::Enter,
                                0,
                                ZKey::Insert,
                                ZKey::Delete,
                                ZKey::Help};

uint8_t GetKeyCode(int virtualKey) {
    return virtualKey >= 0 && virtualKey < static_cast<int>(std::size(KeyCodes)) ? KeyCodes[virtualKey] : 0;
}

// Hosts send the unshifted character, of an American keyboard as it seems.
char16_t ApplyShift(char16_t character) {
    if ('a' <= character && character <= 'z') return static_cast<char16_t>(character - 'a' + 'A');
    if ('0' <= character && character <= '9') return static_cast<char16_t>(")!@#$%^&*("[character - '0']);
    return character;
}

// The key code of a letter or digit, or 0.
uint8_t GetKeyOfCharacter(char16_t character) {
    if ('a' <= character && character <= 'z') return static_cast<uint8_t>(character - 'a' + 'A');
    const bool isKey = ('A' <= character && character <= 'Z') || ('0' <= character && character <= '9');
    return isKey ? static_cast<uint8_t>(character) : 0;
}

}  // namespace

ZHostedEditor::ZHostedEditor(RootFactory rootFactory, SizeChange changeSize)
    : makeRoot(std::move(rootFactory)), tellHost(std::move(changeSize)) {}

ZHostedEditor::~ZHostedEditor() = default;

bool ZHostedEditor::Run(std::function<void()> body) {
    return ZGUIThread::Run(this, std::move(body));
}

bool ZHostedEditor::End(std::function<void()> body) {
    return ZGUIThread::RunClose(this, [this, body] {
        root.reset();
        body();
    });
}

bool ZHostedEditor::Prepare() {
    // If makeRoot opens a dialog, the host's call returns early, and the host may ask again meanwhile.
    if (root || isPreparing) return root != nullptr;
    const ZScopedValue preparing(isPreparing, true);
    ZBoundary("ZHostedEditor::Prepare", [this] { root = makeRoot(); });
    if (!root) return false;
    root->changeEditorSize = [this](ZControl::Size size) { ChangeEditorSize({size.x, size.y}); };
    root->closeDialogs = [this] {
        // The host may end the editor before this runs.
        ZGUIThread::PostClose(this, [window = ZControlPointer<>(root.get())] {
            if (window) window->CloseOwned();
        });
    };
    return true;
}

std::optional<ZPluginEditor::Size> ZHostedEditor::GetSize() {
    if (!ZGUIThread::Start()) return {};
    return ZGUIThread::Call(this, std::optional<Size>(), [this]() -> std::optional<Size> {
        if (!Prepare()) return {};
        constexpr int smallest = 4;
        if (!root->shown) root->LayoutWindow();
        const auto size = root->GetSize();
        return Size{size.x > smallest ? size.x : 0, size.y > smallest ? size.y : 0};
    });
}

std::optional<ZPluginEditor::Size> ZHostedEditor::GetMinimalSize() {
    return ZGUIThread::Call(this, std::optional<Size>(), [this]() -> std::optional<Size> {
        if (!root) return {};
        return Size{root->minimalWidth, root->minimalHeight};
    });
}

bool ZHostedEditor::Open(uintptr_t hostWindow) {
    if (!ZGUIThread::Start()) return false;
    return ZGUIThread::Call(this, true, [this, hostWindow] {
        SetOpen(Prepare() && hostWindow && root->SetSystemParent(hostWindow));
        if (isOpen) root->ShowWindow();
        return isOpen;
    });
}

void ZHostedEditor::SetOpen(bool open) {
    if (std::exchange(isOpen, open) != open) root->OnOpenChanged(open);
}

void ZHostedEditor::Close() {
    ZGUIThread::RunClose(this, [this] {
        if (!root) return;
        // Closed, not only hidden, or its menus and tool windows would come back at the next opening.
        root->Close();
        SetOpen(false);
        root->SetSystemParent(0);
    });
}

void ZHostedEditor::SetSize(Size size) {
    Run([this, size] {
        if (!root) return;
        const ZScopedValue resizing(isHostsSize, true);
        root->SetSize({std::max(size.width, root->minimalWidth), std::max(size.height, root->minimalHeight)});
    });
}

// Does not report a size that the host itself has set: hosts repeat old sizes, and the old and the new one
// would alternate for ever.
void ZHostedEditor::ChangeEditorSize(Size size) {
    if (isOpen && !isHostsSize && !GetSystem().IsResizedFromOutside(*root)) tellHost(size);
}

void ZHostedEditor::ResizeHostWindow(Size size) {
    ZGUIThread::Post(this, [this, size] {
        if (root && isOpen) GetSystem().ResizeHostWindow(*root, {size.width + 1, size.height + 1});
    });
}

bool ZHostedEditor::SendKey(Key key) {
    // The answer is true if the call returns early, because a dialog opens: the editor has used that key.
    return ZGUIThread::Call(this, true,
                            [this, key] { return root && root->AcceptsInput() && DispatchKey(key); });
}

bool ZHostedEditor::DispatchKey(Key key) {
    const uint8_t modifiers = GetSystem().GetModifiers();
    const auto position = GetSystem().GetMousePositionInWindow(*root);
    ZSystemEvent event{.x = position.x, .y = position.y, .modifiers = modifiers};
    const auto sendKey = [&](uint32_t code) {
        event.type = key.isDown ? ZSystemEvent::KeyDown : ZSystemEvent::KeyUp;
        event.keyCode = code;
        return code != 0 && root->DispatchEvent(event);
    };

    const uint8_t code = GetKeyCode(key.virtualKey);
    char16_t character = code == ZKey::Space ? u' ' : key.character;
    if (!character) return sendKey(code);
    if (modifiers & ZModifier::Shift) character = ApplyShift(character);
    bool isUsed = false;
    if (key.isDown) {
        event.type = ZSystemEvent::Character;
        event.character = character;
        isUsed = root->DispatchEvent(event);
        event.character = 0;
    }
    return sendKey(GetKeyOfCharacter(character)) || isUsed;
}
