#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "plugin/editor.h"
#include "plugin/effect.h"
#include "plugin/modulators/modulator.h"

class ZControl;
class ZEditorFrame;
class ZEffectEditor;

// The window code that only some products carry; editor/effect_editor.h and editor/frame/editor_frame.h tell
// how it is written.
using ZEffectEditorMaker = std::unique_ptr<ZEffectEditor>(ZEditorFrame& frame);
using ZModulatorButtonsMaker = void(ZEditorFrame& frame, ZControl& container);

// What differs between the products of the family, apart from their effects. Each module has one such record,
// made from its row in plugins/products.cmake.
struct ZProduct {
    // The maker is the same for all. Host sessions, folders and clipboards know the products by these names.
    static constexpr const char* Maker = "Tarvick";
    static constexpr const char* Version = "5.06";
    // Begins the VST 3 class identifiers; the product's own follows.
    static constexpr std::array<uint32_t, 2> MakerIdentifier = {0xF80EA8FB, 0xE3266E36};

    // The rows of plugins/products.cmake name them in this order.
    struct Features {
        bool midi = false;
        bool sendsMIDI = false;
        bool presetSlots = false;    // with the preset bar
        bool channelModes = false;   // the button for them
        bool settingsItems = false;  // "Settings" and "MIDI settings" in the settings menu
        bool multiParameters = false;
        ZModulatorFactory modulators = nullptr;
        bool upsampling = false;
        bool randomButton = false;
        bool sinc = false;               // the setting for interpolation
        bool copyInputsInPlace = false;  // the effect writes output before it has read all input
        bool clipsOutput = false;        // up-sampled output stays within -1 to 1
        ZModulatorButtonsMaker* modulatorButtons = nullptr;
        ZEffectEditorMaker* editor = nullptr;  // the effect's own
    };

    const char* name;
    // Never changes, since hosts find the product in a project by it.
    uint32_t identifier;
    const char* vst3Category;
    // In pixels; a height of 0 is left to the layout.
    int editorWidth;
    int editorHeight;
    std::array<const char*, 4> colors;  // of a new style: red, green, blue, alpha
    ZEffectFactory createEffect;
    Features features;
    std::span<const uint8_t> resources{};
    ZEditorFactory createEditor = nullptr;
};
