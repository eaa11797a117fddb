#include "editor/hosted_editor.h"
#include "gui/window/clipboard.h"
#include "plugin/audio_plugin.h"
#include "tests/support/test_control.h"

namespace {

// Shows the test effect's gain as the place of the last click. Keys do the rest:
// C copies the gain and V pastes it, D opens a dialog, and G makes the window larger.
class TestEditor : public TestControl {
public:
    TestEditor(ZAudioPlugin& ownPlugin, ZHostedEditor& hostedEditor)
        : TestControl({300, 200}), plugin(ownPlugin), editor(hostedEditor) {
        onEvent = [this](const ZSystemEvent& event) { return OnEvent(event); };
    }

    void ResizeTo(int width, int height) override {
        TestControl::ResizeTo(width, height);
        editor.ChangeEditorSize({width, height});
    }

private:
    static constexpr int gain = 0;
    static constexpr const char* formatName = "ZTestGain";

    bool OnEvent(const ZSystemEvent& event) {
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
                SetGain(TestControl({100, 80}, {200, 30, 30}, true).ShowModal(this));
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
        // As large as data that travel in pieces.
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
    void Grow() {
        const auto size = GetWindowState().size;
        GetSystem().SetWindowSize(*this, {size.x + 50, size.y + 50});
    }

    ZAudioPlugin& plugin;
    ZHostedEditor& editor;
};

}  // namespace

std::unique_ptr<ZPluginEditor> ZCreateEditor(ZAudioPlugin& plugin) {
    return std::make_unique<ZHostedEditor>(
        [&plugin](ZHostedEditor& editor) { return std::make_unique<TestEditor>(plugin, editor); },
        [&plugin](ZPluginEditor::Size size) { plugin.ChangeEditorSize(size.width, size.height); });
}
