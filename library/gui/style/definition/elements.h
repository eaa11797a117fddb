#pragma once

#include "gui/style/definition/texture.h"

// The textures and numbers of every kind of control, as the elements of a definition give them.
struct ZStyleElements {
    struct Caption {
        ZTexture texture;
        ZColor textColor{255, 255, 255};
        ZColorOp textOp = ZColorOp::Alphablend;
        ZStdFont font = ZStdFont::Normal;
        int height = 0;
        int topBorder = 0;          // added to the height, except in a window's border
        int imageHeight = 0;        // the texture may cover this much of the control's top
        ZRect margins{0, 0, 0, 0};  // around text and buttons, within the image height
        int textOffset = 0;
        bool backgroundBelow = false;  // the frame's image begins under the caption, not behind it
        bool centerText = true;
    };
    struct Frame {
        ZTexture image;
        std::array<Caption, 3> captions;  // small, normal, large
    };
    struct Button {
        ZTexture image;
        ZVector2DT<int> contentMove;  // while it is pressed
    };
    struct Check {
        ZTexture image, on, off, grayed;
    };
    struct Bar {
        ZTexture image, selector;
        std::optional<ZTexture> valueButton;
        bool selectorOverlay = false;  // the image is drawn under the selector too
        int borderSize = 0;
    };
    struct Rotator {
        ZTexture image, selector;
        int valueHeight = 0;          // kept free under the knob
        double baseAngle = 0.785398;  // half the gap at the bottom
        double selectorRatio = 0.5;
    };
    struct ScrollBar {
        ZTexture image, locator;
        int arrowSize = 0;
    };
    struct Items {
        ZTexture image, item, selectedItem;
    };
    struct CheckIcons {
        ZBitmap on, off, grayed;
        uint8_t alpha = 255;
    };
    struct Selection {
        ZTexture selector, selectedItem;
    };
    struct Tree {
        ZColor lineColor{0, 0, 0, 0xA0};
        ZColor fillColor{0xC0, 0xC0, 0xC0, 0xC0};
        int crossOffset = 3;
    };
    struct Splitter {
        ZTexture vertical, horizontal;
    };

    ZStyleElements() = default;
    // Throws when something required is missing, and names it.
    ZStyleElements(ZResourcePackage& pack, const ZStyleDefinition& definition);

    // Raises the sizes of the control types, so that no control is smaller than its texture.
    void RegisterSizes(ZStyleDefinition& definition) const;
    // Null where a type of control has no such thing.
    const ZTexture* GetImage(ZControlType type) const;
    const Frame* GetFrame(ZControlType type) const;
    const Caption* GetCaption(ZControlType type, ZCaptionType captionType) const;

    Frame window, panel, control, edit, menu;
    Button button, captionButton;
    Check checkBox, radioButton;
    Bar tracker, progressBar;
    Rotator rotator;
    ScrollBar hScrollBar, vScrollBar;
    Items tabSet, menuBar;
    CheckIcons checkIcons;
    Selection listSelection, menuSelection;
    Tree tree;
    Splitter splitter;
};
