#pragma once

#include "core/content/content.h"
#include "core/content/rect.h"
#include "core/tag_table.h"
#include "core/threads/event.h"
#include "values/value_ref.h"

class ZXMLItem;

// A small button or switch in the caption of a window or panel, beside the standard ones. This is not the
// control but its description: the captioned control owns it, and the style makes and places the button.
class ZCaptionButton : public ZEventTarget {
public:
    using ClickParams = ZOnItemParams<ZCaptionButton*>;

    ZCaptionButton(const ZString& name, const ZContent& face) : id(name), content(face) {}
    // A switch.
    ZCaptionButton(const ZString& name, const ZContent& face, const ZValueRef<bool>& switched)
        : id(name), content(face), state(switched), switchable(true) {}

    const ZString& GetHelp() const { return help; }
    // Stores the state of a switch in the attribute that its id names. False for a plain button.
    bool SaveState(ZXMLItem& item) const;
    void LoadState(const ZXMLItem& item);

    ZString id;
    ZContent content;
    ZContent switchedContent;
    ZString help;
    ZValueRef<bool> state;
    ZVector2DT<int> minimalSize;

    bool shown = true;
    bool enabled = true;
    bool switchable = false;
    bool unswitchable = true;  // a click switches it off again
    bool showSwitchedContent = false;
    bool gap = false;  // between it and the button to its right

    ZTagTable attachments;  // for the style
    ZEvent<ClickParams> onClick;
};
