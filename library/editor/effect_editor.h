#pragma once

#include "editor/frame/editor_listener.h"
#include "plugin/effect.h"

class ZControl;

// The controls that an effect has beyond those of its records. The frame makes this object when the editor is
// first asked for; it outlives the controls, so they may show its members. It lives in a source file beside
// the effect's:
//
//     class WobbleEditor final : public ZEffectEditorT<ZWobbleAudioEffectPlugin> {
//         using ZEffectEditorT::ZEffectEditorT;
//         void CreateEditor(ZControl& userArea, ZControl*) override {
//             auto& shape = userArea.Add<ZSignalGeneratorEditor>("Shape", &effect.shape);
//             userArea.SetClientControl(&shape);
//             ConnectEditor(&effect.shape, shape);
//         }
//     };
//
//     std::unique_ptr<ZEffectEditor> ZCreateWobbleEditor(ZEditorFrame& frame) {
//         return std::make_unique<WobbleEditor>(frame);
//     }
//
// The effect has listed its shape in info.specialParameters, and the product's row in plugins/products.cmake
// ends with editor=ZCreateWobbleEditor. To follow the effect, override what ZEditorListener offers.
class ZEffectEditor : public ZEventTarget, public ZEditorListener {
public:
    explicit ZEffectEditor(ZEditorFrame& editorFrame);
    ~ZEffectEditor() override;

    // Called before a preset is loaded. An editor whose settings hold the user's own work, such as a text,
    // asks the user first, in a box over the window. Anything may be destroyed while the box is open.
    virtual bool MayLoadPreset(ZControl& /*window*/) { return true; }

protected:
    // Called once, and again after the effect has replaced its parameters. Without ZPluginInfo::SplitAreas
    // `rightArea` is null, and `userArea` also holds the records' controls.
    virtual void CreateEditor(ZControl& userArea, ZControl* rightArea) = 0;
    // Called before the controls are destroyed: when the plug-in ends, or the effect replaces its parameters.
    virtual void CloseEditor() {}
    // Called when a record was edited in the panel, or moved from elsewhere, such as by the host.
    virtual void OnRecordChanged(const ZPluginParameterInfo& /*record*/) {}

    // Call it when a control of the editor has changed a record: tells the effect, the panel and the host.
    void ReportEdit(const ZPluginParameterInfo& record);
    // Reports an edit of anything that is no record, such as a drawn curve: the effect is updated at once.
    void ReportEdit();
    // Connects a control with one of the effect's special parameters: edits are reported, and the host gets
    // the new values. The control is refreshed when the host moves the parameter or settings are replaced.
    void ConnectEditor(const ZPluginSpecialParameterInfo::Object& object, ZControl& control);

    ZAudioEffectPlugin& GetEffect() const;

private:
    class Connection;
    class RecordWatcher;
    intptr_t Dispatch(int message, const ZPluginMessageArguments& arguments);

    ZList<std::unique_ptr<ZEditorListener>> helpers;
};

template <typename Effect>
class ZEffectEditorT : public ZEffectEditor {
public:
    explicit ZEffectEditorT(ZEditorFrame& editorFrame)
        : ZEffectEditor(editorFrame), effect(static_cast<Effect&>(GetEffect())) {}

protected:
    Effect& effect;
};
