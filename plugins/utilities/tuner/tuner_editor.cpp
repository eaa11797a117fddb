#include "core/text/formatter.h"
#include "editor/effect_editor.h"
#include "gui/graphs/meters/tuning_display.h"
#include "plugins/utilities/tuner/tuner.h"

namespace {

class TunerEditor final : public ZEffectEditorT<ZTunerAudioEffectPlugin> {
public:
    using ZEffectEditorT::ZEffectEditorT;

private:
    void CreateEditor(ZControl& userArea, ZControl*) override {
        display = &userArea.Add<ZTuningDisplay>(ZControl::Size{300, 160});
        userArea.SetClientControl(display);
    }

    void OnTick() override {
        const auto& [note, cents, frequency] = effect.reading;
        if (note.IsEmpty()) return;
        display->ShowMarkup(
            ZFormat("<tr height=8></tr><center><l4>{0}</l4><tr height=6></tr>{3}<p>"
                    "<tr><td width=50%><l1> {1+} cents</l1></td><td width=50%><l1>{2.1} Hz</l1></td></tr>"
                    "<tr height=8></tr><p>... {4}",
                    note, cents, frequency, ZTuningDisplay::FormatBar(ZTuningDisplay::Bar::Input, cents, 32),
                    effect.latestNotes.Join(" ")));
    }

    ZTuningDisplay* display = nullptr;
};

}  // namespace

std::unique_ptr<ZEffectEditor> ZCreateTunerEditor(ZEditorFrame& frame) {
    return std::make_unique<TunerEditor>(frame);
}
