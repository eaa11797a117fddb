#pragma once

#include "core/text/string_list.h"
#include "gui/style/base_style.h"
#include "gui/style/definition/elements.h"

// The style of all our windows: every part of a control is a texture that a skin describes. The skin is a
// style file which the user has chosen by name, or else the pack that is built into the module.
class ZTexturedStyle : public ZBaseStyle {
public:
    // Draws nothing before LoadDefinition. The pack's bytes must outlive the style.
    explicit ZTexturedStyle(std::span<const uint8_t> builtInPack);

    ZStyleInfo GetInfo() const override;
    ZString GetDataPath() const override;
    // Also loads the style that the settings name; if GetStyleNames lacks it, the file "Default", else the
    // first file, else the built-in pack. A file that cannot be read throws and changes nothing.
    void LoadSettings(const ZXMLItem& settings) override;
    void StoreSettings(ZXMLItem& settings) override;
    void LoadBuiltIn(const ZXMLItem& settings) override;
    void Change(const std::function<void()>& load) override;
    const ZString& GetStyleName() const { return styleName; }
    // The names of the files in the data folder, sorted. "Default" is always among them: without such a file
    // it is the built-in pack.
    ZStringList GetStyleNames() const;

    int GetCaptionHeight(ZControlType type, ZCaptionType captionType, bool withoutTopBorder) const override;
    Point GetBorderSize(ZControlType type) const override;
    Point GetCaptionSize(const ZControl& control) const override;
    void AdjustRectForCaption(const ZControl& control, ZRect& rect) const override;
    void GetFrameRects(const ZControl& control, ZRect& frame, ZRect& content) const override;
    void AdjustClientRect(const ZControl& control, ZRect& rect) const override;
    void UpdateInversion(ZControl& control) override;
    void ReleaseControl(ZControl& control) override;

    double GetTrackerValueAt(const ZControl& tracker, int x) const override;
    ZRect GetTrackerValueButtonRect(const ZControl& tracker) const override;
    Point GetRotatorCenter(const ZControl& rotator) const override;
    double GetRotatorValueAt(const ZControl& rotator, int x, int y) const override;
    ZVector2DT<double> GetRotatorDirection(const ZControl& rotator, double value) const override;
    void OnScrollBarEvent(ZScrollBar& bar, const ZSystemEvent& event) override;
    ZStdCursor GetScrollBarCursor(const ZScrollBar& bar, int x, int y) const override;

    void DrawBackground(ZControl& control, ZDrawer& drawer) override;
    void DrawCheckIcon(ZDrawer& drawer, int checkState, const ZRect& rect) override;
    void DrawListItem(const ZControl& control, ZDrawer& drawer, const ZRect& rect, int itemFlags,
                      bool selector) override;
    void DrawTreeExpander(ZDrawer& drawer, const ZRect& rect, Point cross, bool expanded) override;
    void DrawTreeLine(ZDrawer& drawer, Point from, Point to) override;
    void DrawTabItem(ZDrawer& drawer, const ZRect& rect, bool selected) override;
    void DrawMenuBarItem(ZDrawer& drawer, const ZRect& rect, bool selected, bool enabled) override;
    void DrawSplitter(ZDrawer& drawer, const ZRect& rect, int orientation, bool pressed) override;

private:
    void LoadElements(ZStyleDefinition& newDefinition) override;
    ZStringList GetStyleFiles() const;

    const ZStyleElements::Caption* GetCaption(const ZControl& control) const;
    const ZStyleElements::ScrollBar& GetScrollBarElement(const ZControl& bar) const;
    // Null when the control has none or is too narrow for it.
    static const ZTexture* GetValueButton(const ZStyleElements::Bar& bar, const ZControl& control);

    void DrawFrame(ZControl& control, ZDrawer& drawer);
    void DrawCaption(const ZControl& control, const ZStyleElements::Caption& caption, ZDrawer& drawer);
    void DrawCheckBox(ZControl& control, ZDrawer& drawer) const;
    void DrawTracker(ZControl& control, ZDrawer& drawer) const;
    // The selector reaches from `start` to `end`, where 0 to 1 is the whole bar.
    static void DrawBar(const ZStyleElements::Bar& bar, const ZControl& control, ZDrawer& drawer,
                        double start, double end);
    void DrawRotator(ZControl& control, ZDrawer& drawer) const;
    void DrawScrollBar(ZControl& control, ZDrawer& drawer) const;

    ZStyleElements elements;
    ZString styleName;
};

// Creates a style that is ready to draw, whatever the settings hold. `colors` are used where the settings
// have none, and the built-in pack if their style file cannot be read. Without settings no file is read.
std::unique_ptr<ZTexturedStyle> ZCreateTexturedStyle(std::span<const uint8_t> builtInPack,
                                                     const ZMainColors& colors,
                                                     const ZXMLItem* settings = nullptr);
