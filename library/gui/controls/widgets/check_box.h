#pragma once

#include "gui/controls/widgets/control_content.h"
#include "values/value_ref.h"

class ZCheckBoxGroup;

// A mark with a content to its right. A press or Enter toggles it and posts notifyEvent. The state is stored
// in the box, or in a variable elsewhere:
//
//     panel.Add<ZCheckBox>("sync", "Synchronize", &effect.synchronized);
class ZCheckBox : public ZControlContent {
public:
    // Shown in place of the style's mark, if there is a bitmap. It is not owned.
    struct StateImage {
        const ZBitmap* bitmap = nullptr;
        uint8_t opacity = 255;
    };

    ZCheckBox(ZControl* parentControl, const ZString& controlId, const ZContent& label = "",
              const ZValueRef<bool>& check = {});
    ~ZCheckBox() override;

    ZCheckBoxState GetState() const;
    bool IsChecked() const { return GetState() != ZCheckBoxState::Off; }
    // Binds the state to a variable, or sets it; {} makes it the box's own again. Never notifies.
    void SetCheck(const ZValueRef<bool>& check);
    // The same for a state that may also be Grayed.
    void SetState(const ZValueRef<ZCheckBoxState>& check);
    // Goes on to the next state and notifies, as a click does.
    void Toggle();

    ZCheckBoxGroup* GetGroup() const { return group; }
    const StateImage& GetStateImage(ZCheckBoxState check) const;
    void SetStateImage(ZCheckBoxState check, const StateImage& image);

    void LoadFromXml(const ZXMLItem& item) override;
    Size ComputeContentSize() override;
    int ComputePlasticSize(bool widthFromHeight, int size) override;
    void AdjustContentRects(ZRect& ownBounds, ZRect& client) override;
    bool OnEvent(const ZSystemEvent& event) override;
    ZStdCursor GetCursor(int, int, ZCursor*&) override { return ZStdCursor::Link; }
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    bool threeState = false;
    ZCheckBoxState defaultCheck;  // when a saved state has no "check"

private:
    friend class ZCheckBoxGroup;
    // Answers whether the state has changed.
    bool Write(ZCheckBoxState check);
    void OnStateChanged();
    int GetMarkWidth() const;

    ZValueRef<ZCheckBoxState> state;
    ZValueRef<bool> boundSwitch;  // replaces `state` while it refers to a variable
    ZCheckBoxGroup* group = nullptr;
    std::array<StateImage, 3> stateImages;
};

// With a bold title and a description; both are marked-up text.
class ZCheckBoxWithInfo : public ZCheckBox {
public:
    ZCheckBoxWithInfo(ZControl* parentControl, const ZString& controlId, const ZString& title,
                      const ZString& description, const ZValueRef<bool>& check = {});
};

// Makes radio buttons of check boxes: the one that is changed is set, the others are cleared. It does not own
// them; group and boxes may be destroyed in any order.
class ZCheckBoxGroup {
public:
    ZCheckBoxGroup() = default;
    ~ZCheckBoxGroup();
    ZCheckBoxGroup(const ZCheckBoxGroup&) = delete;
    ZCheckBoxGroup& operator=(const ZCheckBoxGroup&) = delete;

    // The box is cleared when another one is set already.
    void Add(ZCheckBox& box);
    // Null clears all.
    void Select(ZCheckBox* box);
    // The one that is set, or null.
    ZCheckBox* GetCurrent() const;
    // In the order of adding; -1 when none is set.
    int GetCurrentIndex() const;

private:
    friend class ZCheckBox;
    ZList<ZCheckBox*> members;
};
