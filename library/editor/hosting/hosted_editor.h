#pragma once

#include "plugin/editor.h"

class ZEditorWindow;

// An editor's window inside the host's. The window is made on the GUI thread when the host first asks for it,
// and lives until the plug-in ends; opening and closing only attach and detach it.
class ZHostedEditor final : public ZPluginEditor {
public:
    // Makes the window with all that is in it, in the size that it wants to have. When it throws, the
    // next opening tries again.
    using RootFactory = std::function<std::unique_ptr<ZEditorWindow>()>;
    // Asks the host for another size.
    using SizeChange = std::function<void(Size size)>;

    ZHostedEditor(RootFactory rootFactory, SizeChange changeSize);
    ~ZHostedEditor() override;

    std::optional<Size> GetSize() override;
    std::optional<Size> GetMinimalSize() override;
    bool Open(uintptr_t hostWindow) override;
    void Close() override;
    void SetSize(Size size) override;
    void ResizeHostWindow(Size size) override;
    bool SendKey(Key key) override;
    bool Run(std::function<void()> body) override;
    bool End(std::function<void()> body) override;

private:
    // Called on the GUI thread.
    bool Prepare();
    void SetOpen(bool open);
    void ChangeEditorSize(Size size);
    bool DispatchKey(Key key);

    const RootFactory makeRoot;
    const SizeChange tellHost;
    std::unique_ptr<ZEditorWindow> root;
    bool isPreparing = false;
    bool isOpen = false;
    bool isHostsSize = false;
};
