#pragma once

#include "core/threads/event.h"
#include "editor/frame/editor_listener.h"
#include "gui/raster/bitmap.h"

class ZColorBox;
class ZContainer;
class ZControl;
class ZLayoutSwitch;
class ZSelector;
class ZStatic;

// With a list of active presets the editor has a second, simple face to play from: the list, a knob or switch
// for each multiparameter that has a name, and meters. "Edit" turns from one face to the other.
class ZActivePresetsView final : public ZEventTarget, public ZEditorListener {
    ZLayoutSwitch& faces;

public:
    explicit ZActivePresetsView(ZEditorFrame& editorFrame);

    ZContainer& simpleFace;
    ZContainer& fullFace;  // which the frame fills
    // Shown beside the knobs, unless it is empty. A change takes effect when the simple face is shown again.
    ZBitmap picture;

private:
    void AddSelector();
    void AddMeters();
    void AddPicture();

    void OnActivePresetSelected();
    void OnSettingsReplaced() override;
    void ShowEditState();
    void BuildActivePresetControls();
    void MakeRoom();

    ZSelector* selector = nullptr;
    ZColorBox* pictureFrame = nullptr;
    ZStatic* pictureView = nullptr;
    ZContainer* editors = nullptr;
};
