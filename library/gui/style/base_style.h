#pragma once

#include <functional>
#include <span>

#include "gui/controls/style.h"
#include "gui/style/definition/definition.h"

// The part of a style that does not depend on how it draws: its pack of resources, the user's colours and
// size, the tables read from both, and the geometry that follows from borders and captions.
//
// The user's choices are written into the pack's definition, and LoadDefinition makes everything anew from
// there. When that fails, the style stays as it was.
class ZBaseStyle : public ZStyle {
public:
    // Keeps the present pack if the new one cannot be read.
    void LoadResources(ZStream& stream) override;
    void SaveResources(ZStream& stream) override { GetResources().Save(stream); }
    // Throws when no pack has been loaded yet.
    ZResourcePackage& GetResources() const;
    // Loads the built-in pack.
    void LoadStylePack();
    ZString GetDataPath() const override;

    void LoadSettings(const ZXMLItem& settings) override;
    // Loads the built-in pack with the settings' colours and size, even if they name a style file.
    virtual void LoadBuiltIn(const ZXMLItem& settings);
    void StoreSettings(ZXMLItem& settings) override;
    const ZMainColors& GetMainColors() const { return definition.mainColors; }
    // Takes effect with LoadDefinition, as all settings do.
    void SetMainColors(const ZMainColors& colors);
    double GetResizeX() const { return definition.resizeX; }
    double GetResizeY() const { return definition.resizeY; }
    void LoadDefinition() override;
    // Calls a function that loads resources or settings, and then LoadDefinition. When either throws, the
    // style keeps the pack that it had.
    virtual void Change(const std::function<void()>& load);
    // Call it after LoadDefinition: all windows of this style compute their sizes again and repaint.
    void RelayoutWindows() const;
    bool ShowConfiguration(ZControl* owner) override { return showConfiguration && showConfiguration(owner); }

    ZBitmap* GetIcon(ZStdIcon icon) override { return &definition.icons[icon]; }
    ZBitmap* GetBitmap(ZStdBitmap bitmap) override { return &definition.bitmaps[bitmap]; }
    ZFont* GetFont(ZStdFont font) override { return &definition.fonts[font]; }
    ZCursor* GetCursor(ZStdCursor cursor) override { return definition.cursors[cursor].get(); }
    ZColor GetStateColor(ZStdColor color, const ZControl* control, uint8_t state) const override;
    int GetMetric(ZStdMetric metric) const override { return definition.metrics[metric]; }
    uint8_t GetTextShadowAlpha(const ZControl& control) const override;
    int ScaleX(int size) const override;
    int ScaleY(int size) const override;

    Point GetDefaultSize(const ZControl& control) const override;
    Point GetMinimalContentSize(const ZControl& control) const override;
    Point ContentToControlSize(const ZControl& control, Point content) const override;
    int AddFrameSize(const ZControl& control, bool vertical, int size) const override;
    int RemoveFrameSize(const ZControl& control, bool vertical, int size) const override;
    void GetFrameRects(const ZControl& control, ZRect& frame, ZRect& content) const override;
    void AdjustRectForCaption(const ZControl& control, ZRect& rect) const override;
    bool HitTest(const ZControl& control, int x, int y) const override;
    bool IsInCaption(const ZControl& control, int x, int y) const override;
    void UpdateInversion(ZControl& control) override;

    // Where the content of a captioned control begins.
    virtual int GetCaptionHeight(ZControlType type, ZCaptionType captionType,
                                 bool withoutTopBorder) const = 0;
    // From a control's edge to its content.
    virtual Point GetBorderSize(ZControlType type) const = 0;

    // Opens the window for ShowConfiguration. Set by a higher layer, to which that window belongs.
    std::function<bool(ZControl* owner)> showConfiguration;
    ZString dataPath;  // empty for the usual folder

protected:
    // The pack's bytes must outlive the style.
    ZBaseStyle(std::span<const uint8_t> builtInPack, std::unique_ptr<ZRenderer> controlRenderer)
        : ZStyle(std::move(controlRenderer)), builtIn(builtInPack) {}

    // The last step of LoadDefinition that may fail: reads what the style draws with, and may raise sizes.
    virtual void LoadElements(ZStyleDefinition& newDefinition) = 0;

    ZStyleDefinition definition;

private:
    Point GetFrameBorder(const ZControl& control) const;

    std::span<const uint8_t> builtIn;
    std::shared_ptr<ZResourcePackage> resources;
};
