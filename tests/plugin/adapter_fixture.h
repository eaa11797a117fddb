#pragma once

#include "plugin/editor.h"
#include "tests/plugin/shell_fixture.h"

struct EditorWithoutWindow : ZPluginEditor {
    static std::unique_ptr<ZPluginEditor> Create(ZAudioPlugin&) {
        return std::make_unique<EditorWithoutWindow>();
    }
    std::optional<Size> GetSize() override { return {}; }
    std::optional<Size> GetMinimalSize() override { return {}; }
    bool Open(uintptr_t) override { return isOpen = true; }
    void Close() override { isOpen = false; }
    void SetSize(Size) override {}
    void ResizeHostWindow(Size) override {}
    bool SendKey(Key key) override { return key.character != 0; }
    bool Run(std::function<void()> body) override {
        body();
        return true;
    }
    bool End(std::function<void()> body) override { return Run(body); }

    bool isOpen = false;
};

// The test effect in its shell, for an adapter to show to a host; the adapter owns the shell.
class AdaptedPlugin {
public:
    // Without inputs it is a generator.
    explicit AdaptedPlugin(int inputBuses = 2, ZEditorFactory createEditor = nullptr,
                           bool sendsMIDI = false) {
        product.features.sendsMIDI = sendsMIDI;
        product.createEditor = createEditor;
        inputBusCount = inputBuses;
        owner = ZCreateProductShell(product);
        shell = owner.get();
        effect = latestEffect;
    }
    std::unique_ptr<ZAudioPlugin> Give() { return std::move(owner); }

    // As a change of settings inside the plug-in does it.
    void ChangeLatency(int latency) {
        effect->latency = latency;
        shell->InitProcessing();
    }

    ZAudioPlugin* shell;
    ZTestAudioEffectPlugin* effect;

private:
    static intptr_t Create(ZAudioEffectPlugin* effect, int message,
                           const ZPluginMessageArguments* arguments) {
        const intptr_t result = ZEffectInterface<ZTestAudioEffectPlugin>(effect, message, arguments);
        if (!effect) {
            latestEffect = reinterpret_cast<ZTestAudioEffectPlugin*>(result);
            latestEffect->info.inputBusCount = latestEffect->info.maximumInputBusCount = inputBusCount;
        }
        return result;
    }
    static inline ZProduct product = {
        "ZTest", 0x5A655072, "Fx|Tools", 300,
        100,     {},         Create,     {.midi = true, .presetSlots = true, .multiParameters = true}};
    static inline ZTestAudioEffectPlugin* latestEffect = nullptr;
    static inline int inputBusCount = 0;

    std::unique_ptr<ZAudioPlugin> owner;
};
