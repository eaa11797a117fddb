#pragma once

#include "core/content/rect.h"
#include "core/list.h"
#include "core/object.h"

class ZControl;
class ZXMLItem;

enum class ZAxis { X, Y };

// The size that the layouts of a control need together. They add to it in the order in which they take their
// space: most of them a strip along one edge, which leaves the middle to the next.
struct ZLayoutTotals {
    ZVector2DT<int> outer;  // the thickness of all strips
    ZVector2DT<int> inner;  // what is still needed in the middle
    // The spacing between the middle and the strips next to it, which is left out when the middle is empty.
    ZVector2DT<int> gapBefore;  // left, top
    ZVector2DT<int> gapAfter;   // right, bottom

    ZVector2DT<int> GetGaps() const { return {gapBefore.x + gapAfter.x, gapBefore.y + gapAfter.y}; }
    void ClearGaps() { gapBefore = gapAfter = {}; }
};

// A control shares its client rectangle among its children through a list of layouts. Each places its
// controls in what the earlier ones have left and hands on the rest; the client control fills what remains.
// A layout belongs to the control that it is made for:
//
//     auto& top = window.AddLayout<ZLayoutTop>();
//     top.Add<ZStatic>("title", "Title");
//     top.AddControl(existing);
//
// ZLayout itself places nothing.
class ZLayout : public ZObject {
public:
    // Which size of its controls a layout counts with.
    enum class SizeComputer { Current, Minimal };

    // Becomes the last layout of the owner, which deletes it. Without an owner, it belongs to the caller.
    explicit ZLayout(ZControl* owner);
    ~ZLayout() override;
    ZLayout(const ZLayout&) = delete;
    ZLayout& operator=(const ZLayout&) = delete;

    // Makes a child of the owner and adds it; the arguments are those that follow the parent in its
    // constructor.
    template <typename Control, typename... Arguments>
    Control& Add(Arguments&&... arguments) {
        auto* control = new Control(ownerControl, std::forward<Arguments>(arguments)...);
        AddControl(control);
        return *control;
    }
    void AddControl(ZControl* control) { TakeControl(control); }
    void AddControl(ZControl& control) { TakeControl(&control); }
    // Throws for a control that the layout does not hold.
    void RemoveControl(ZControl* control) { DetachControl(control); }
    // For a control that is being destroyed: removes it also from layouts that it was in earlier.
    static void RemoveFromAll(ZControl* control);
    const ZList<ZControl*>& GetControls() const { return controls; }

    // Lets this layout take its space before all others of its owner.
    void MoveToFront();

    virtual void LoadFromXml(const ZXMLItem& element);
    // Reads the attributes that concern the layout from the element of a control that was just added.
    virtual void LoadControlAttributes(ZControl* control, const ZXMLItem& element);

    // Places the layout's controls in the rectangle and answers what is left of it.
    virtual ZRect Arrange(ZControl& owner, const ZRect& rect);
    virtual void ComputeMinimalSize(ZControl& owner, ZLayoutTotals& totals);
    void ComputeCurrentSize(ZControl&, ZLayoutTotals& totals) { ComputeSize(totals, SizeComputer::Current); }
    // The bits of ZControl::Direction in which the layout can use more space.
    virtual int GetAdaptDirections() const { return 0; }

    int space = 0;  // between neighbours, on top of the style's spacing
    // Unless negative, the layout borders of every control that is added from now on.
    int defaultBorderX = -1;
    int defaultBorderY = -1;

protected:
    // Finds the place for a control that is added.
    virtual void TakeControl(ZControl* control);
    void AttachControl(ZControl* control);
    virtual void DetachControl(ZControl* control);
    virtual void ComputeSize(ZLayoutTotals& totals, SizeComputer computer);
    // 0 while there are no controls.
    int GetSpacing() const;

    ZControl* ownerControl;
    ZList<ZControl*> controls;

private:
    friend class ZLayoutCorner;
    virtual void Forget(ZControl* control);
};
