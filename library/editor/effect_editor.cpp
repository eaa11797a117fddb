#include "editor/effect_editor.h"

#include "editor/frame/editor_frame.h"
#include "editor/panel/plugin_parameters.h"

// Tells the editor which records have changed. It is a listener of its own, so that an editor can override
// the functions of ZEditorListener without calling a base.
class ZEffectEditor::RecordWatcher final : public ZEventTarget, public ZEditorListener {
public:
    explicit RecordWatcher(ZEffectEditor& effectEditor)
        : ZEditorListener(effectEditor.frame), editor(effectEditor) {
        frame.GetPanel().onParameterChange.AddHandler(
            this, [this](ZOnPluginParameterChangeParams& change) { Tell(change.index); });
    }

private:
    void OnParametersMoved(const ZAutomationAdapter& adapter) override { Tell(shell.FindRecord(adapter)); }
    void Tell(int index) {
        if (index >= 0) editor.OnRecordChanged(*shell.GetEffect().info.parameters[index]);
    }

    ZEffectEditor& editor;
};

// Connects a control with a special parameter.
class ZEffectEditor::Connection final : public ZEventTarget, public ZEditorListener {
public:
    Connection(ZEditorFrame& editorFrame, ZAutomationAdapter& shownAdapter, ZControl& showing)
        : ZEditorListener(editorFrame), adapter(shownAdapter), control(&showing) {
        showing.notifyEvent.AddHandler(this, [this] { adapter.SendAllAutomation(); });
    }

private:
    void OnParametersMoved(const ZAutomationAdapter& moved) override {
        if (&moved == &adapter) OnSettingsReplaced();
    }
    void OnSettingsReplaced() override {
        if (control) control->Refresh();
    }

    ZAutomationAdapter& adapter;
    const ZControlPointer<> control;
};

ZEffectEditor::ZEffectEditor(ZEditorFrame& editorFrame) : ZEditorListener(editorFrame) {
    helpers.Add(std::make_unique<RecordWatcher>(*this));
    const auto receive = [](void* editor, int message, const ZPluginMessageArguments& arguments) {
        return static_cast<ZEffectEditor*>(editor)->Dispatch(message, arguments);
    };
    shell.GetEffectHost().editor = {receive, this};
}

ZEffectEditor::~ZEffectEditor() {
    shell.GetEffectHost().editor = {};
}

intptr_t ZEffectEditor::Dispatch(int message, const ZPluginMessageArguments& arguments) {
    const auto getArea = [&](int index) { return reinterpret_cast<ZControl*>(arguments.values[index]); };
    if (message == ZPluginMessage::CreateEditor) {
        CreateEditor(*getArea(0), getArea(1));
    } else {
        CloseEditor();
        // A connection refers to a control and an adapter, which may both be destroyed after this.
        std::erase_if(helpers, [](const auto& helper) { return dynamic_cast<Connection*>(helper.get()); });
    }
    return 0;
}

ZAudioEffectPlugin& ZEffectEditor::GetEffect() const {
    return shell.GetEffect();
}

void ZEffectEditor::ReportEdit(const ZPluginParameterInfo& record) {
    const auto& records = GetEffect().info.parameters;
    const auto index = static_cast<int>(std::ranges::find(records, &record) - records.begin());
    frame.GetPanel().RefreshParameterControl(index);
    frame.GetPanel().ReportEdit(index);
}

void ZEffectEditor::ReportEdit() {
    shell.GetEffectHost().Dispatch(ZPluginMessage::Edited, {});
    shell.GetEffectHost().Send(ZPluginMessage::ParameterChanged, {{-1}});
    shell.SendStateChange();
}

void ZEffectEditor::ConnectEditor(const ZPluginSpecialParameterInfo::Object& object, ZControl& control) {
    ZAutomationAdapter* const adapter = shell.FindAdapter(object);
    if (!adapter) throw ZException("The effect has no such special parameter.");
    control.notifyEvent.AddHandler(this, [this] { ReportEdit(); });
    helpers.Add(std::make_unique<Connection>(frame, *adapter, control));
}
