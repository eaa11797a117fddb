#include "gui/graphs/meters/peak_meter.h"

#include <cmath>

#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/static.h"
#include "gui/graphs/axes/static_axis.h"
#include "gui/graphs/meters/channel_meters.h"
#include "gui/lists/menu/menu.h"

namespace {

constexpr int RefreshInterval = 50;  // milliseconds
constexpr int ValueWidth = 32;

void SetUpValueRow(ZControl& row) {
    row.font = ZStdFont::Small;
    row.minimalClientHeight = 16;
}

// An invisible row, as high as the button that shows a value, including its frame.
class ValuePlaceholder : public ZStatic {
public:
    explicit ValuePlaceholder(ZControl* panel) : ZStatic(panel, "Content", " ") {
        controlType = ZControlType::Button;
        SetUpValueRow(*this);
    }
    void DrawBackground(ZDrawer&) override {}
};

// Has the same rows above and below its marks as an Item, so that the marks line up with the bars.
class AxisPanel : public ZContainer {
public:
    AxisPanel(ZControl* panel, std::shared_ptr<ZAxisRenderer> renderer, bool mirrored, bool ticks,
              int labelWidth)
        : ZContainer(panel, {}) {
        AddLayout<ZLayoutTop>().Add<ZStatic>("name", "").minimalClientWidth = labelWidth;
        AddLayout<ZLayoutBottom>().Add<ValuePlaceholder>();

        auto& axis = Add<ZStaticAxis>("dB", std::move(renderer));
        axis.flipSide = mirrored;
        axis.drawTicks = ticks;
        SetClientControl(&axis);
    }
};

}  // namespace

ZPeakMeter::Item::Item(ZControl* parentControl, const ZString& name, int barCount)
    : ZContainer(parentControl, {}) {
    useParentHelp = true;
    const ZContent centredName(name, ZTextLayoutBits::Centre | ZTextLayoutBits::VerticalCentre);
    if (!name.IsEmpty()) AddLayout<ZLayoutTop>().Add<ZStatic>("name", centredName, true);

    valueButton = &AddLayout<ZLayoutBottom>().Add<ZButton>("Content", " ", this, [this] {
        ResetMaximum();
        UpdateDisplay();
    });
    SetUpValueRow(*valueButton);
    valueButton->useParentHelp = true;
    valueButton->minimalClientWidth = ValueWidth;
    valueButton->mouseEvents[RightClick].AddHandler(this, &Item::ShowMenu);

    auto& columns = AddLayout<ZLayoutHorizontal>();
    for (int i = 0; i < barCount; ++i) {
        bars.Add(&columns.Add<ZBarMeter>("Channel" + ZString::FromInteger(i)));
        bars.back()->useParentHelp = true;
        bars.back()->mouseEvents[RightClick].AddHandler(this, &Item::ShowMenu);
    }
}

void ZPeakMeter::Item::UpdateDisplay() {
    UpdateRanges();
    for (ZBarMeter* bar : bars)
        if (bar->visible) bar->Refresh();
    const ZString text = FormatValue();
    if (text != valueButton->GetContent().GetText()) valueButton->SetContent(text);
}

void ZPeakMeter::Item::ShowMenu() {
    ZMenu menu;
    BuildMenu(menu);
    const ZControlPointer alive(this);
    if (menu.GetItemCount() > 0 && menu.Choose(this) && alive) OnMenuChoice(menu.chosenValue);
}

ZPeakMeter::ZPeakMeter(ZControl* parentControl, const ZString& controlId, ZMeterChannels& shownChannels)
    : ZControl(parentControl, controlId), channels(shownChannels) {
    controlType = ZControlType::NoBackground;
    layoutRatioX = 0;
    tabStop = false;
    SetTimer(RefreshInterval);
}

ZPeakMeter::~ZPeakMeter() {
    channels.isShown = false;
}

ZPeakMeter::Item& ZPeakMeter::CreatePeakMeter(const ZString& name, ZMeterLevels& levels) {
    return CreateItem<ZLevelMeter>(name, channels, levels);
}

ZPeakMeter::Item& ZPeakMeter::CreateGainReductionMeter(const ZString& name, ZGainReductionLevels& levels,
                                                       ZStdColor color) {
    return CreateItem<ZGainReductionMeter>(name, channels, levels, color,
                                           [](double gain) { return std::sqrt(gain); });
}

ZPeakMeter::Item& ZPeakMeter::CreateGainReductionMeterLogarithmic(const ZString& name,
                                                                  ZGainReductionLevels& levels,
                                                                  double bottomdB, ZStdColor color) {
    return CreateItem<ZGainReductionMeter>(name, channels, levels, color, [bottomdB](double gain) {
        return ZGraphRange().Clamp(1 - 20 * std::log10(gain) / bottomdB);
    });
}

ZControl& ZPeakMeter::CreateAxisdB(bool mirrored, bool ticks) {
    return Place(Add<AxisPanel>(std::make_shared<ZAxisRendererVolumedB>(), mirrored, ticks, ValueWidth));
}

ZControl& ZPeakMeter::CreateAxisdBLogarithmic(double minimum, double maximum, bool mirrored, bool ticks,
                                              int step, bool withUnit) {
    if (step <= 0) step = ZTruncate<int>(ZRoundHalfUp((maximum - minimum) / 4));
    auto renderer = std::make_shared<ZAxisRendererVolumedBValues>(minimum, maximum, step, withUnit);
    return Place(Add<AxisPanel>(std::move(renderer), mirrored, ticks, withUnit ? ValueWidth : 21));
}

void ZPeakMeter::TakeItem(Item& item) {
    items.Add(&item);
    Place(item);
    item.UpdateDisplay();
}

ZControl& ZPeakMeter::Place(ZControl& child) {
    if (layouts.IsEmpty()) AddLayout<ZLayoutHorizontal>();
    layouts.back()->AddControl(child);
    return child;
}

void ZPeakMeter::Refresh() {
    for (Item* item : items)
        if (item) item->UpdateDisplay();
}

void ZPeakMeter::OnTimer() {
    channels.isShown = IsShown();
    if (channels.isShown) Refresh();
}
