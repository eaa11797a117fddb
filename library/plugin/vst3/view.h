#pragma once

#include <atomic>

#include "plugin/editor.h"
#include "plugin/vst3/interface.h"

namespace Vst3 {

class ZAudioPluginVST3Adapter;
class ZHostBell;

// The plug-in's window as a VST 3 host holds it. It lives as long as the host wants, and keeps the plug-in
// alive.
class ZEditorView final : public IPlugView {
public:
    // Begins with one reference, which the caller holds.
    explicit ZEditorView(ZAudioPluginVST3Adapter& plugin);

    // Asks the host to call the plug-in, which has something to tell. Callable from any thread.
    void WakeHost();
    // Asks the host to resize the window.
    void ChangeSize(int width, int height);

    // FUnknown
    Result queryInterface(const Identifier& iid, void** object) override;
    uint32_t addRef() override { return ++references; }
    uint32_t release() override;

    // IPlugView
    Result isPlatformTypeSupported(const char* type) override;
    Result attached(void* parent, const char* type) override;
    Result removed() override;
    Result onWheel(float) override { return kResultFalse; }
    Result onKeyDown(char16_t key, int16_t keyCode, int16_t) override { return SendKey(key, keyCode, true); }
    Result onKeyUp(char16_t key, int16_t keyCode, int16_t) override { return SendKey(key, keyCode, false); }
    Result getSize(ViewRect* size) override;
    Result onSize(ViewRect* newSize) override;
    Result onFocus(uint8_t) override { return kResultFalse; }
    Result setFrame(IPlugFrame* newFrame) override;
    Result canResize() override { return kResultTrue; }
    Result checkSizeConstraint(ViewRect* rect) override;

private:
    ~ZEditorView();
    Result SendKey(char16_t key, int16_t keyCode, bool isDown);
    void StopBell();

    std::atomic<uint32_t> references = 1;
    ZAudioPluginVST3Adapter& adapter;
    ZPluginEditor& editor;
    IPlugFrame* frame = nullptr;
    IRunLoop* runLoop = nullptr;  // with a reference, while the window is attached
    ZHostBell* bell;              // with a reference
};

}  // namespace Vst3
