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

    // Asked before a preset is loaded. An editor whose settings are a work that the user cannot get back lets
    // him decide, in a box over the window; anything may be gone after that.
    virtual bool MayLoadPreset(ZControl& /*window*/) { return true; }

protected:
    // Once, and again after the effect has changed its parameters. Without ZPluginInfo::SplitAreas there is
    // no right area, and the user area is what the records' controls leave.
    virtual void CreateEditor(ZControl& userArea, ZControl* rightArea) = 0;
    // Before the controls are destroyed: when the plug-in ends, or the effect changes its parameters.
    virtual void CloseEditor() {}
    // A record was edited in the panel, or moved from elsewhere.
    virtual void OnRecordChanged(const ZPluginParameterInfo& /*record*/) {}

    // A control of the editor has changed a record: the effect, the panel and the host hear of it.
    void ReportEdit(const ZPluginParameterInfo& record);
    // Reports an edit of what is no record, such as a drawn curve: the effect is brought up to date at once.
    void ReportEdit();
    // Ties a control to one of the effect's special parameters. Its notifications are reported as edits and
    // send all of that to the host, and it is refreshed when the host moves it or the settings are replaced.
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
