#pragma once

#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer_to_bitmap.h"
#include "tests/support/counter.h"
#include "tests/support/gui_fixture.h"

// A window with a graph editor whose graphs have 400 pixels from left to right and 200 from bottom to top.
template <typename Base>
struct GraphTestT : Base {
    void SetUp() override {
        Base::SetUp();
        window = std::make_unique<ZWindow>(nullptr, "graphs", "Graphs");
        editor = &window->Add<ZGraphEditor>("editor");
        window->SetClientControl(editor);
        window->ShowWindow();
        const ZRect area = editor->GetGraphArea();
        window->SetSize({window->width + 401 - area.Width(), window->height + 201 - area.Height()});
    }
    void TearDown() override {
        window.reset();
        Base::TearDown();
    }

    // Takes x and y as fractions of the graph area from its lower left corner, `right` and `down` in pixels.
    Spot At(double x, double y, int right = 0, int down = 0) const {
        const ZRect& area = editor->GetGraphArea();
        return {*editor, area.left + static_cast<int>(std::lround(400 * x)) + right,
                area.bottom - static_cast<int>(std::lround(200 * y)) + down};
    }
    ZColor GetPixel(Spot spot) const {
        return Photograph(*editor).Row(editor->originY + spot.local.y)[editor->originX + spot.local.x];
    }
    ZStdCursor GetCursor(Spot spot) const {
        ZCursor* own = nullptr;
        return editor->GetCursor(spot.local.x, spot.local.y, own);
    }

    std::unique_ptr<ZWindow> window;
    ZGraphEditor* editor = nullptr;
};
using GraphTest = GraphTestT<ControlTest>;
using GraphWindowTest = GraphTestT<WindowTest>;

// A lock that knows whether it is held.
struct WatchedLock : ZLock {
    int Acquire(int timeout) override {
        const int result = ZLock::Acquire(timeout);
        ++depth;
        return result;
    }
    void Release() override {
        --depth;
        ZLock::Release();
    }

    int depth = 0;
};

// The smallest rectangle around all pixels that differ.
inline ZRect FindDifference(const ZBitmap& a, const ZBitmap& b) {
    ZRect found;
    for (int y = 0; y < a.Height(); ++y)
        for (int x = 0; x < a.Width(); ++x)
            if (a.Row(y)[x] != b.Row(y)[x]) found = found.United({x, y, x, y});
    return found;
}

// Paints what is invalid, as the window system would. Answers whether there was anything to paint.
inline bool PaintPending(ZControl& window) {
    const ZBitmap blank(window.GetWidth(), window.GetHeight());
    ZBitmap surface = blank;
    ZDrawerToZBitmap drawer(surface);
    window.PreparePaint();
    window.PaintTree(drawer);
    return surface.Colors() != blank.Colors();
}

// Takes x and y as fractions of the graph area from its lower left corner.
inline Spot InGraph(ZGraphEditor& editor, double x, double y) {
    const ZGraph::Point pixel = editor.GetTransform().ToRounded({x, y});
    return {editor, pixel.x, pixel.y};
}
