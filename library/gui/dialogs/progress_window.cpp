#include "gui/dialogs/progress_window.h"

#include <cassert>

#include "core/date_time.h"
#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/values/progress_bar.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/panel.h"
#include "gui/controls/widgets/panel_gradient.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/window/windows.h"

namespace {

constexpr auto RefreshInterval = std::chrono::milliseconds(100);

bool IsEditorClosing() {
    ZWindows* const windows = ZWindows::Get();
    return windows && windows->GetSystem().IsEnding();
}

}  // namespace

ZProgressWindow::ZProgressWindow(const ZContent& info, ZControl* ownerControl, double minimum, double maximum,
                                 double initial, bool cancellable, int rowCount, const ZString& title)
    : ZWindow(ownerControl, {}, ZTitleOr(title, "Wait please...")) {
    SetCaptionButtons(MinimizeButton);
    SetCaptionType(ZCaptionType::None);
    windowBorder = true;
    moveByCaptionOnly = false;
    autoSaveState = false;
    // Only the operation ends the window.
    closeOnEscape = closeOnDeactivate = false;

    AddTitle();
    AddLayout<ZLayoutOccupyBorder>(8, 8, 8, 8);
    AddCancelButton(cancellable);
    AddStatistics();
    AddRows(minimum, maximum);

    rows[0].info->SetContent(info);
    rows[0].value = initial;
    SetRowCount(rowCount);
    SetTimer(1000);
}

ZProgressWindow::~ZProgressWindow() {
    // Makes the owner the active window again.
    CloseNonModal();
}

void ZProgressWindow::AddTitle() {
    ZContent title(caption);
    title.Edit().SetBorders(8, 8);
    auto& band = AddLayout<ZLayoutTop>().Add<ZPanelGradient>("gradient", title);
    band.SetFont(ZStdFont::Large3);
    band.topShade = band.bottomShade = {ZStdColor::Dark, 0.75f};
}

void ZProgressWindow::AddCancelButton(bool isVisible) {
    const ZContent face(ZTranslate("Cancel"), ZStdIcon::Cancel);
    AddLayout<ZLayoutBottom>()
        .Add<ZButton>("cancel", face, this, &ZProgressWindow::OnCancelClick)
        .SetVisible(isVisible);
}

void ZProgressWindow::AddStatistics() {
    auto& container = AddLayout<ZLayoutBottom>().Add<ZContainer>("StatisticsContainer");
    container.AddLayout<ZLayoutLeft>().Add<ZStatic>("image", ZStdBitmap::Notice);
    auto& texts = container.AddLayout<ZLayoutHorizontal>();
    statistics = &texts.Add<ZStatic>("Statistics", "", true);
    statistics->minimalClientWidth = 250;
    customStatistics = &texts.Add<ZStatic>("CustomStatistics", "", true);
}

void ZProgressWindow::AddRows(double minimum, double maximum) {
    auto& column = AddLayout<ZLayoutVertical>();
    for (Row& row : rows) {
        row.info = &column.Add<ZStatic>("info", "", true);
        row.info->layoutBorderX = row.info->layoutBorderY = 10;
        row.info->minimalClientHeight = 40;
        row.bar = &column.Add<ZProgressBar>("progress", minimum, maximum);
        row.bar->layoutBorderX = row.bar->layoutBorderY = 3;
        row.value = minimum;
    }
}

void ZProgressWindow::SetProgress(double value, int row) {
    assert(0 <= row && row < MaxRows);
    CheckCancelled();
    const ZProgressBar& bar = *rows[row].bar;
    value = std::max(bar.minimum, std::min(value, bar.maximum));
    if (value == bar.minimum) startTime = GetTime();
    if (value == rows[row].value) return;

    rows[row].value = value;
    for (int inner = row + 1; inner < shownRows; ++inner) rows[inner].value = bar.minimum;
    UpdateBars();
    if (GetTime() >= nextRefresh) KeepAlive();
}

void ZProgressWindow::AddProgress(double delta, int row) {
    assert(0 <= row && row < MaxRows);
    SetProgress(rows[row].value + delta, row);
}

void ZProgressWindow::SetInfoText(const ZContent& info, int row) {
    assert(0 <= row && row < MaxRows);
    CheckCancelled();
    rows[row].info->SetContent(info);
    KeepAlive();
}

void ZProgressWindow::SetCustomStatistics(const ZString& text) {
    customStatistics->SetContent(text);
}

void ZProgressWindow::SetRowCount(int count) {
    shownRows = std::clamp(count, 1, MaxRows);
    for (int row = 0; row < MaxRows; ++row) {
        rows[row].info->SetVisible(row < shownRows);
        rows[row].bar->SetVisible(row < shownRows);
    }
    UpdateBars();
    ResetDetectedMinimalSize();
}

void ZProgressWindow::CheckCancelled() const {
    if (cancelled || IsEditorClosing()) throw ZException(ZTranslate("Processing has been cancelled."));
}

void ZProgressWindow::UpdateBars() {
    double innerProgress = 0;
    for (int row = shownRows - 1; row >= 0; --row) {
        rows[row].bar->SetPosition(rows[row].value + innerProgress);
        innerProgress = rows[row].bar->GetProgress();
    }
    UpdateStatistics();
}

void ZProgressWindow::UpdateStatistics() {
    const double progress = std::clamp(rows[0].bar->GetProgress(), 0.0, 1.0);
    const int64_t elapsed = std::chrono::floor<std::chrono::seconds>(GetTime() - startTime).count();
    ZString estimated, remaining;
    if (progress > 1e-8) {
        const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / progress);
        estimated = ZFormatDuration(total);
        remaining = ZFormatDuration(total - elapsed);
    }
    statistics->SetContent(ZFormat(ZTranslate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
                                   ZFormatDuration(elapsed), estimated, remaining));
}

void ZProgressWindow::KeepAlive() {
    nextRefresh = GetTime() + RefreshInterval;
    UpdateWindow();
    ProcessMessages();
}

void ZProgressWindow::OnCancelClick() {
    const ZControlPointer alive(this);
    if (ZAskYesNoQuestion(ZTranslate("Are you sure you want to cancel the operation?"), this, false) && alive)
        cancelled = true;
}
