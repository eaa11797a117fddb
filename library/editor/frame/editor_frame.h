#pragma once

#include "editor/frame/editor_listener.h"
#include "editor/hosting/editor_window.h"
#include "plugin/shell/product_shell.h"

class ZPluginParameters;

// The window of a plug-in: the caption, the parameter panel with the effect's own controls, the rows of
// multiparameters and modulators, and the bar. It is built when the host first asks for it and lasts until
// the plug-in ends.
//
// The frame only arranges its parts and keeps them informed. Each part is a ZEditorListener, which uses the
// shell's public operations on the GUI thread.
class ZEditorFrame final : public ZEditorWindow, private ZShellListener {
public:
    static constexpr int TickInterval = 50;  // milliseconds

    // Complete and laid out. When it throws, nothing is left of it.
    static std::unique_ptr<ZEditorFrame> Create(ZTarvickAudioEffectPlugin& shell);
    ~ZEditorFrame() override;

    // Makes a listener that is no control and lasts as long as the frame. The arguments are those that follow
    // the frame in its constructor.
    template <typename Part, typename... Arguments>
    Part& AddPart(Arguments&&... arguments) {
        parts.Add(std::make_unique<Part>(*this, std::forward<Arguments>(arguments)...));
        return static_cast<Part&>(*parts.back());
    }
    // The first listener of that class, or null.
    template <typename Part>
    Part* FindPart() const {
        for (ZEditorListener* listener : listeners)
            if (auto* part = dynamic_cast<Part*>(listener)) return part;
        return nullptr;
    }

    const ZProduct::Features& GetFeatures() const { return shell.GetProduct().features; }
    ZPluginParameters& GetPanel() const { return *panel; }

    // Makes every part show the present settings. The shell calls it after loads; call it, too, after setting
    // many values without notifying.
    void OnSettingsReplaced() override;
    // Lets the user choose colours and size, and keeps them for the product.
    void OnEditStyle();

    // The host has hidden the editor and kept it, as some hosts do when the user closes it.
    bool IsClosedByHost() const;

    void OnOpenChanged(bool isOpen) override;
    void OnTimer() override;

    ZTarvickAudioEffectPlugin& shell;

private:
    friend class ZEditorListener;
    explicit ZEditorFrame(ZTarvickAudioEffectPlugin& productShell);

    void BuildEditor();
    ZControl& CreateContent();
    void CreateParameterArea(ZControl& content);
    void PrepareEditorWindow();

    void OnPresetRequested() override;
    void OnParametersWillChange() override;
    template <typename Message>
    void TellListeners(Message message);

    ZList<ZEditorListener*> listeners;
    ZList<std::unique_ptr<ZEditorListener>> parts;
    ZPluginParameters* panel = nullptr;
    bool isPanelEmptied = false;  // for the effect's new parameters
    ZEvent<ZOnNotifyParams> presetRequestEvent;
};
