#pragma once

#include "gui/controls/widgets/control_content.h"
#include "values/value_ref.h"

// A push button; a switch when it is switchable; one of several choices when it has a group value. It clicks
// when the mouse or Enter that pressed it is released, and posts clickEvent; a switch posts notifyEvent
// before that.
//
//     auto& bypass = row.Add<ZButton>("bypass", "Bypass");
//     bypass.switchable = true;
//     bypass.SetSwitchedSource(&effect.bypassed);
//     bypass.notifyEvent.AddHandler(this, &Editor::OnBypass);
class ZButton : public ZControlContent {
public:
    // Buttons with a standard caption and icon. All but Process end their dialog.
    enum class Standard { Ok, Cancel, Close, Yes, No, Process };

    ZButton(ZControl* parentControl, const ZString& controlId, const ZContent& face = "");
    // With a handler for clickEvent, in any form that ZEvent::AddHandler takes.
    template <typename Target, typename Handler>
    ZButton(ZControl* parentControl, const ZString& controlId, const ZContent& face, Target* target,
            Handler handler)
        : ZButton(parentControl, controlId, face) {
        clickEvent.AddHandler(target, handler);
    }
    ZButton(ZControl* parentControl, const ZString& controlId, Standard kind);
    ~ZButton() override;

    // The point is in the window's coordinates.
    virtual void Click(int windowX, int windowY);
    // Makes the button bold and lets it take each Enter that no other control of the window has used.
    void SetDefault();
    // Without its background it only shows a tint while it is hot or pressed.
    void SetButtonBackground(bool on);

    // Reading and setting the state never notifies.
    bool IsSwitched() const;
    void SetSwitched(bool on);
    // Binds the state to a variable, or sets it; {} makes it the button's own again.
    void SetSwitchedSource(const ZValueRef<bool>& source);
    void SetSwitchedContent(const ZContent& face);
    void HideSwitchedContent();

    // Makes it a switch that is on while the variable holds the value. The buttons of a group repaint each
    // other: pass any button that is already in the group.
    void SetGroupValue(const ZValueRef<int>& variable, int value, ZButton* groupMember = nullptr);
    void SetSwitchedValue(int value);
    // The value that switching off writes to the group's variable.
    void SetUnswitchedValue(int value);

    ZContent GetShownContent() override;
    void LoadFromXml(const ZXMLItem& item) override;
    uint8_t GetDrawState() const override;
    void DrawBackground(ZDrawer& drawer) override;
    bool OnEvent(const ZSystemEvent& event) override;
    bool OnWindowEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int, int, ZCursor*&) override { return ZStdCursor::Link; }
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    ZEvent<ZOnClickParams> clickEvent;
    ZModalValue modalValue = ZModalValue::None;         // with which a click ends the button's dialog
    ZStdColor backgroundColorIndex = ZStdColor::Shape;  // of the tint
    bool switchable = false;
    bool unswitchable = false;  // in a group: a click on the one that is on switches it off

protected:
    virtual void OnPress(int /*windowX*/, int /*windowY*/) {}
    virtual void OnRelease(int windowX, int windowY);
    virtual void OnKeyPress(int /*windowX*/, int /*windowY*/) {}
    virtual void OnKeyRelease(int windowX, int windowY) { Click(windowX, windowY); }
    // The press has ended without a release, for example because the button was hidden.
    virtual void OnPressCancelled() {}
    void OnContentChanged(ZContent& installed) override;

    bool pressedByMouse = false;
    bool pressedByKey = false;

private:
    bool OnEnterKey(const ZSystemEvent& event);
    // Answer whether the state has changed.
    bool SetPressedByMouse(bool isPressed);
    bool SetPressedByKey(bool isPressed);
    void LeaveGroup();

    ZContent switchedContent;
    ZValueRef<bool> switchedState;
    ZValueRef<int> groupValue;
    int switchedValue = 0;
    int unswitchedValue = -1;
    ZButton* nextInGroup = this;  // a ring
    bool showSwitchedContent = false;
    bool defaultButton = false;
};

// Clicks when it is pressed, and then faster and faster until it is released.
class ZRepeaterButton : public ZButton {
public:
    ZRepeaterButton(ZControl* parentControl, const ZString& controlId, const ZContent& face = "")
        : ZButton(parentControl, controlId, face) {}

    void OnTimer() override;

    int firstDelay = 200;  // milliseconds
    int minimumInterval = 40;

protected:
    void OnPress(int windowX, int windowY) override;
    void OnRelease(int, int) override { KillTimer(); }
    void OnKeyPress(int windowX, int windowY) override { OnPress(windowX, windowY); }
    void OnKeyRelease(int, int) override { KillTimer(); }
    void OnPressCancelled() override { KillTimer(); }

private:
    int currentInterval = 0;
};

// A large button with an icon, a bold title and a description; both are marked-up text.
class ZButtonWithInfo : public ZButton {
public:
    ZButtonWithInfo(ZControl* parentControl, const ZString& controlId, const ZString& title,
                    const ZString& description, std::optional<ZStdIcon> icon = {});
};
