#pragma once

#include <gtest/gtest.h>

#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "gui/raster/drawer.h"
#include "gui/window/windows.h"
#include "tests/support/patience.h"

// A plain window without controls in it: one colour, and a square where the mouse was last pressed. It notes
// all that reaches it. A test may read the notes on any thread, and handle events by `onEvent`.
class TestControl : public ZWindowControl {
public:
    explicit TestControl(Point windowSize, ZColor windowColor = {40, 60, 90}, bool applicationWindow = false)
        : size(windowSize), color(windowColor) {
        GetSystem().CreateNativeWindow(*this, "Test", applicationWindow, {0, 0}, size);
    }
    ~TestControl() override { GetSystem().DestroyNativeWindow(*this); }

    static ZWindowSystem& GetSystem() { return ZWindows::Get()->GetSystem(); }

    void ShowWindow() {
        GetSystem().Show(*this);
        Invalidate();
    }
    int ShowModal(TestControl* owner) {
        modalResult = 0;
        GetSystem().SetOwner(*this, owner);
        if (owner) owner->dialog = this;
        ShowWindow();
        ActivateWindow();
        GetSystem().RunModalLoop(*this);
        if (owner) owner->dialog = nullptr;
        GetSystem().Hide(*this);
        if (owner) owner->ActivateWindow();
        return modalResult;
    }

    void Note(const std::string& text) {
        std::lock_guard guard(mutex);
        notes.push_back(text);
        changed.notify_all();
    }
    // Waits for a note, and returns all up to it. When it does not come, the test fails and gets all notes.
    std::vector<std::string> TakeNotes(const std::string& last) {
        std::unique_lock guard(mutex);
        EXPECT_TRUE(changed.wait_for(guard, Patience, [&] { return std::ranges::count(notes, last) > 0; }))
            << last;
        auto end = std::ranges::find(notes, last);
        if (end != notes.end()) ++end;
        const std::vector<std::string> taken(notes.begin(), end);
        notes.erase(notes.begin(), end);
        return taken;
    }
    bool HasNote(const std::string& text) {
        std::lock_guard guard(mutex);
        return std::ranges::count(notes, text) > 0;
    }

    ZWindowControl& GetWindow() override { return *this; }
    void OnTimer() override { Note("timer"); }
    WindowState GetWindowState() const override {
        return {.title = "Test",
                .size = size,
                .minimalSize = {20, 20},
                .maximalSize = {2000, 2000},
                .active = active,
                .closeOnDeactivate = isPopup,
                .activateOnMouseMove = isMenu,
                .acceptsDroppedFiles = true};
    }
    void ResizeTo(int width, int height) override {
        size = {width, height};
        Note("size " + std::to_string(width) + "x" + std::to_string(height));
        Invalidate();
    }
    void SetScreenPosition(Point) override {}

    bool DispatchEvent(const ZSystemEvent& event) override {
        if (event.type == ZSystemEvent::Activation) {
            active = event.activated;
            Note(active ? "active" : "inactive");
            if (!active && isPopup) GetSystem().EndModal(*this, 2);
            return true;
        }
        if (event.type == ZSystemEvent::MouseMove && !notesMoves) return true;
        if (event.type <= ZSystemEvent::MiddleDown) {
            mark = {event.x, event.y};
            Invalidate();
        }
        Note(Describe(event));
        return onEvent && onEvent(event);
    }
    bool AcceptsInput() const override { return !dialog; }
    bool TakesInputWhileInactive(Point) override { return false; }
    void PlaceCaret(Point) override {}
    void ActivateWindow() override {
        TestControl* front = this;
        while (front->dialog) front = front->dialog;
        GetSystem().Activate(*front);
    }
    void UpdateMouseCursor() override {}
    void OnCaptureLost() override { Note("capture lost"); }
    void OnMouseLeave() override { Note("mouse left"); }
    bool DispatchDroppedFiles(const ZStringList& paths) override {
        Note("files " + paths.Join("|").ToStdString());
        return true;
    }

    void Invalidate() override { GetSystem().InvalidateWindowRect(*this, {0, 0, size.x - 1, size.y - 1}); }
    void MarkAllDirty() override {}
    void PreparePaint() override {}
    void PaintTree(ZDrawer& drawer) override {
        drawer.FillRectangle({0, 0, size.x - 1, size.y - 1}, color, ZColorOp::Copy);
        drawer.FillRectangle({mark.x - 5, mark.y - 5, mark.x + 5, mark.y + 5}, {240, 200, 60},
                             ZColorOp::Copy);
    }

    // Whether the event counts as used.
    std::function<bool(const ZSystemEvent&)> onEvent;
    bool isPopup = false;  // ends when another window gets active
    bool isMenu = false;
    bool notesMoves = false;

private:
    static std::string Describe(const ZSystemEvent& event) {
        static constexpr const char* names[] = {
            "left down",    "right down",    "middle down", "left up", "right up", "middle up", "left double",
            "right double", "middle double", "move",        "wheel",   "",         "",          "key down",
            "key up",       "character"};
        std::string text = names[event.type];
        if (event.type == ZSystemEvent::Character)
            text += " " + ZString::FromChar(event.character).ToStdString();
        else if (event.type >= ZSystemEvent::KeyDown)
            text += " " + std::to_string(event.keyCode);
        else if (event.type == ZSystemEvent::MouseWheel)
            text += " " + std::to_string(event.wheelDelta);
        else
            text += " " + std::to_string(event.x) + "," + std::to_string(event.y);
        if (event.modifiers) text += " +" + ZString::FromInteger(event.modifiers, 16).ToStdString();
        return text;
    }

    Point size;
    ZColor color;
    Point mark{-100, -100};
    bool active = false;
    TestControl* dialog = nullptr;

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<std::string> notes;
};
