#pragma once

#include "gui/controls/values/item_picker.h"
#include "gui/controls/values/value_handle.h"

// A few items in equal cells, side by side or stacked, of which the user picks one. They are added one by
// one, or they are the choices of a value, which then follows the selection.
//
//     auto& scale = panel.Add<ZSelector>("ScaleType");
//     scale.AddItems({"Chromatic", "Major", "Minor"});
//     scale.SetSelected(&effect.scaleType);
class ZSelector : public ZItemPicker {
public:
    explicit ZSelector(ZControl* parentControl, const ZString& controlId = {}, ZValueHandle choices = {});

    void AddItem(ZContent content);
    void AddItems(std::initializer_list<ZContent> contents);
    // Replaces all items.
    void SetValue(ZValueHandle choices);

    int GetItemCount() const override { return items.Count(); }
    ZRect GetItemRect(int index) const override;
    Size ComputeContentSize() override;
    void UpdatePlacement() override;
    void Draw(ZDrawer& drawer) override;
    void Refresh() override;
    ZStdCursor GetCursor(int, int, ZCursor*&) override { return ZStdCursor::Link; }

    bool vertical = false;
    bool gradientBar = false;   // under the selected item; the hovered one is not marked then
    bool alwaysTinted = false;  // not only while it has the focus

private:
    void OnSelected() override;
    void DrawItem(ZDrawer& drawer, int index, bool isSelected, ZColor color);

    ZList<ZContent> items;
    ZValueHandle value;
};
