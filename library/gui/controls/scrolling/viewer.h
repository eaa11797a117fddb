#pragma once

#include "gui/controls/scrolling/scroller.h"

class ZStaticMultiLine;

// A text or document to be read: it wraps to the viewer's width and scrolls up and down.
class ZViewer : public ZScroller {
public:
    // With fitSize, it asks for about the screen's aspect ratio, and at most half its width and height.
    ZViewer(ZControl* parentControl, const ZString& controlId, const ZContent& content, bool fitSize);

    ZStaticMultiLine& text;

protected:
    Size GetScrolledSize(Size view) override;

private:
    Size ComputeReadableSize(const ZContent& content);
};
