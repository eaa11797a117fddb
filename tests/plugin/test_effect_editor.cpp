#include "editor/frame/editor_style.h"
#include "editor/hosting/editor_window.h"
#include "editor/hosting/hosted_editor.h"
#include "gui/raster/drawer.h"
#include "gui/window/clipboard.h"
#include "plugin/audio_plugin.h"

namespace {

// Shows the test effect's gain as the place of the last click. Keys do the rest:
// C copies the gain and V pastes it, D opens a dialog, and G makes the window larger.
class TestEditor : public ZEditorWindow {
public:
    explicit TestEditor(ZAudioPlugin& ownPlugin) : ZEditorWindow("Test", "Test"), plugin(ownPlugin) {
        captionType = ZCaptionType::None;
        autodetectMinimalSize = false;
        SetSize({300, 200});
    }

private:
    static constexpr int gain = 0;
    static constexpr const char* formatName = "ZTestGain";

    void DrawBackground(ZDrawer& drawer) override {
        drawer.FillRectangle(visibleRect, {40, 60, 90, 255}, ZColorOp::Copy);
    }
    bool OnEvent(const ZSystemEvent& event) override {
        if (event.type == ZSystemEvent::LeftDown) SetGain(event.x / 299.0);
        if (event.type != ZSystemEvent::KeyDown) return event.type <= ZSystemEvent::LeftUp;
        switch (event.keyCode) {
            case 'C':
                Copy();
                return true;
            case 'V':
                Paste();
                return true;
            case 'D':
                SetGain(ZWindow(this, "Dialog", "Dialog").ShowModal());
                return true;
            case 'G':
                Grow();
                return true;
            default:
                return false;
        }
    }

    void SetGain(double value) {
        plugin.SetParameter(gain, value);
        plugin.SendAutomation(gain, value);
    }
    void Copy() {
        const ZString value = ZString::FromDouble(plugin.GetParameter(gain));
        // So large that the clipboard passes it on in pieces.
        ZXMLItem item("Gain");
        item.SetAttribute("value", value);
        item.SetText(ZString().AppendRepeated('x', 1 << 20));
        ZClipboard::SetItem(ZClipboard::RegisterFormat(formatName), item);
    }
    void Paste() {
        ZXMLItem item;
        ZClipboard::GetItem(ZClipboard::RegisterFormat(formatName), item);
        if (item.GetText().Length() == 1 << 20) SetGain(item.GetAttribute("value").ToDouble());
    }
    void Grow() { SetSize({width + 50, height + 50}); }

    ZAudioPlugin& plugin;
};

}  // namespace

std::unique_ptr<ZPluginEditor> ZCreateTestEditor(ZAudioPlugin& plugin) {
    return std::make_unique<ZHostedEditor>(
        [&plugin] {
            InitializeZWindows(plugin.GetProduct());
            return std::make_unique<TestEditor>(plugin);
        },
        [&plugin](ZPluginEditor::Size size) { plugin.ChangeEditorSize(size.width, size.height); });
}
