#pragma once

#include "gui/controls/control.h"

class ZButton;
class ZScrollBar;

// A scroll bar for real numbers, with buttons that zoom: it chooses the part of a range that a graph shows,
// from the position to the position plus the page. That part never leaves the range. notifyEvent reports what
// the user changes, and what code changes with `notify`.
class ZZoomer : public ZControl {
public:
    enum Buttons : uint8_t { ZoomInButton = 1, ZoomOutButton = 2, ZoomDefaultButton = 4, AllButtons = 7 };

    // For markup: LoadFromXml creates the bar and the buttons.
    explicit ZZoomer(ZControl* parentControl, const ZString& controlId = {});
    ZZoomer(ZControl* parentControl, const ZString& controlId, Direction orientation, double first,
            double last, uint8_t buttons, double smallestPage);

    double GetMinimum() const { return minimum; }
    double GetMaximum() const { return maximum; }
    double GetPosition() const { return position; }
    double GetPage() const { return page; }
    void SetRange(double first, double last, double start, double length, bool notify = false);
    void SetPosition(double start, bool notify = false);
    void SetPage(double length, bool notify = false);

    // Zooming keeps the centre of the page in its place. The fraction is that of the whole range.
    void SetZoom(double fraction, bool notify);
    void ZoomIn(bool notify) { ZoomInAt(GetCentre(), notify); }
    void ZoomOut(bool notify) { ZoomOutAt(GetCentre(), notify); }
    // Zooming at a point keeps the point in its place.
    void ZoomInAt(double point, bool notify) { ZoomAt(point, zoomFactor, notify); }
    void ZoomOutAt(double point, bool notify) { ZoomAt(point, 1 / zoomFactor, notify); }
    void ZoomDefault(bool notify);
    // Call this after changing one of the fields.
    void UpdateScrollBar(bool notify);

    void LoadFromXml(const ZXMLItem& item) override;
    void DescribeUsage(ZXMLItem& item) override;
    bool SaveState(ZXMLItem& item) override;
    void LoadState(const ZXMLItem& item) override;

    double minimalPage = 0.1;
    double zoomFactor = 0.5;     // zooming in multiplies the page by this
    double stepFraction = 0.15;  // one step of the scroll bar, as a fraction of the page
    // Variables of the owner that receive the ends of the page.
    double* startTarget = nullptr;
    double* endTarget = nullptr;
    ZControlPointer<> repaintTarget;  // is repainted with each notification

    ZScrollBar* scrollBar = nullptr;
    ZButton* zoomInButton = nullptr;
    ZButton* zoomOutButton = nullptr;
    ZButton* zoomDefaultButton = nullptr;

private:
    double GetCentre() const { return position + page / 2; }
    void ZoomAt(double point, double factor, bool notify);
    void CreateChildren(Direction orientation, uint8_t buttons);
    ZButton& CreateButton(const ZString& buttonId, ZStdIcon icon, void (ZZoomer::*zoom)(bool));
    void OnScroll();

    double minimum = 0;
    double maximum = 1;
    double position = 0;
    double page = 1;
};
