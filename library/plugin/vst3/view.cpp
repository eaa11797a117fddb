#include "plugin/vst3/view.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "plugin/vst3/adapter.h"

namespace Vst3 {

// Lets the plug-in wake its host: the host's run loop watches the descriptor and calls back on its own
// thread. Hosts may keep this object, and even call it, after they were told to unregister it.
class ZHostBell final : public IEventHandler, public ITimerHandler {
public:
    explicit ZHostBell(ZAudioPluginVST3Adapter& plugin)
        : adapter(&plugin), descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

    void Ring() const { eventfd_write(descriptor, 1); }
    void Start(IRunLoop& loop) {
        constexpr int period = 100;  // for hosts that watch no descriptors
        isOn = true;
        loop.registerEventHandler(this, descriptor);
        loop.registerTimer(this, period);
    }
    void Stop(IRunLoop& loop) {
        isOn = false;
        loop.unregisterEventHandler(this);
        loop.unregisterTimer(this);
    }

    Result queryInterface(const Identifier& iid, void** object) override {
        *object = nullptr;
        if (iid == IEventHandler::Id || iid == FUnknown::Id) *object = static_cast<IEventHandler*>(this);
        if (iid == ITimerHandler::Id) *object = static_cast<ITimerHandler*>(this);
        if (!*object) return kNoInterface;
        addRef();
        return kResultOk;
    }
    uint32_t addRef() override { return ++references; }
    uint32_t release() override {
        const uint32_t left = --references;
        if (left == 0) delete this;
        return left;
    }

    void onFDIsSet(int32_t) override {
        eventfd_t count;
        eventfd_read(descriptor, &count);
        onTimer();
    }
    void onTimer() override {
        if (isOn) adapter->TellHost();
    }

private:
    ~ZHostBell() { close(descriptor); }

    ZAudioPluginVST3Adapter* const adapter;  // valid while isOn is true
    const int descriptor;
    std::atomic<bool> isOn = false;
    std::atomic<uint32_t> references = 1;
};

ZEditorView::ZEditorView(ZAudioPluginVST3Adapter& plugin)
    : adapter(plugin), editor(*plugin.GetEditor()), bell(new ZHostBell(plugin)) {
    adapter.addRef();
}

ZEditorView::~ZEditorView() {
    adapter.ForgetView(this);
    StopBell();
    bell->release();
    adapter.release();
}

void ZEditorView::WakeHost() {
    bell->Ring();
}

void ZEditorView::ChangeSize(int width, int height) {
    ViewRect rect{0, 0, width, height};
    if (frame) frame->resizeView(this, &rect);
}

Result ZEditorView::queryInterface(const Identifier& iid, void** object) {
    const bool isKnown = iid == IPlugView::Id || iid == FUnknown::Id;
    *object = isKnown ? this : nullptr;
    if (!isKnown) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32_t ZEditorView::release() {
    const uint32_t left = --references;
    if (left == 0) delete this;
    return left;
}

Result ZEditorView::isPlatformTypeSupported(const char* type) {
    return type && std::strcmp(type, X11Window) == 0 ? kResultTrue : kResultFalse;
}

Result ZEditorView::attached(void* parent, const char*) {
    adapter.SetView(this);
    void* found = nullptr;
    if (!runLoop && frame && frame->queryInterface(IRunLoop::Id, &found) == kResultOk && found) {
        runLoop = static_cast<IRunLoop*>(found);
        bell->Start(*runLoop);
    }
    return ZBoundary("ZAudioPluginVST3Adapter::ZEditor::attached", kResultFalse, [&] {
        return editor.Open(reinterpret_cast<uintptr_t>(parent)) ? kResultTrue : kResultFalse;
    });
}

void ZEditorView::StopBell() {
    if (IRunLoop* const loop = std::exchange(runLoop, nullptr)) {
        bell->Stop(*loop);
        loop->release();
    }
}

Result ZEditorView::removed() {
    StopBell();
    // The window may be another view's by now.
    if (!adapter.IsAttached(this)) return kResultOk;
    ZBoundary("ZAudioPluginVST3Adapter::ZEditor::removed", [this] { editor.Close(); });
    adapter.TellHostEverything();
    adapter.ForgetView(this);
    return kResultOk;
}

Result ZEditorView::SendKey(char16_t key, int16_t keyCode, bool isDown) {
    const char* const label =
        isDown ? "ZAudioPluginVST3Adapter::ZEditor::onKeyDown" : "ZAudioPluginVST3Adapter::ZEditor::onKeyUp";
    return ZBoundary(label, kResultFalse, [&] {
        return editor.SendKey({keyCode, key, isDown}) ? kResultTrue : kResultFalse;
    });
}

Result ZEditorView::getSize(ViewRect* size) {
    const auto answer = ZBoundary("ZAudioPluginVST3Adapter::ZEditor::ZEditor",
                                  std::optional<ZPluginEditor::Size>(), [this] { return editor.GetSize(); });
    if (!answer) return kResultFalse;
    *size = {0, 0, answer->width, answer->height};
    return kResultTrue;
}

Result ZEditorView::onSize(ViewRect* newSize) {
    ZBoundary("ZAudioPluginVST3Adapter::ZEditor::ZEditor", [&] {
        editor.SetSize({newSize->right - newSize->left, newSize->bottom - newSize->top});
    });
    return kResultOk;
}

Result ZEditorView::setFrame(IPlugFrame* newFrame) {
    if (!newFrame) StopBell();
    frame = newFrame;
    return kResultOk;
}

Result ZEditorView::checkSizeConstraint(ViewRect* rect) {
    const auto minimum =
        ZBoundary("ZAudioPluginVST3Adapter::ZEditor::checkSizeConstraint",
                  std::optional<ZPluginEditor::Size>(), [this] { return editor.GetMinimalSize(); });
    if (!minimum) return kResultFalse;
    rect->right = std::max(rect->right, rect->left + minimum->width);
    rect->bottom = std::max(rect->bottom, rect->top + minimum->height);
    return kResultTrue;
}

}  // namespace Vst3
