#pragma once

#include <array>
#include <chrono>

#include "gui/controls/window.h"

class ZProgressBar;

// Shows the progress of a long operation that runs on the GUI thread: a text and a bar for each of its nested
// stages, the time that it takes, and optionally "Cancel". It blocks its owner.
//
//     ZProgressWindow progress("Importing...", this, 0, files.Count());
//     progress.ShowImmediately();
//     for (const ZString& file : files) {
//         Import(file);
//         progress.AddProgress(1);
//     }
//
// Updates also handle events of all windows and calls of the host: hold no lock, and check afterwards what
// still exists. They throw once the user has cancelled the operation or the editor closes.
class ZProgressWindow : public ZWindow {
public:
    static constexpr int MaxRows = 4;

    // All rows run from the minimum to the maximum. An empty title gives the default title.
    ZProgressWindow(const ZContent& info, ZControl* ownerControl, double minimum, double maximum,
                    double initial = 0, bool cancellable = true, int rowCount = 1, const ZString& title = {});
    ~ZProgressWindow() override;

    // Row 0 is the outermost. A change resets the rows below it; setting the minimum also restarts the time.
    void SetProgress(double value, int row = 0);
    void AddProgress(double delta, int row = 0);
    void SetInfoText(const ZContent& info, int row = 0);
    // Shown beside the times.
    void SetCustomStatistics(const ZString& text);
    void SetRowCount(int count);
    void CheckCancelled() const;

    uint8_t GetAdaptDirections() override { return 0; }
    void OnTimer() override { UpdateStatistics(); }

protected:
    using Clock = std::chrono::steady_clock;
    virtual Clock::time_point GetTime() const { return Clock::now(); }

private:
    struct Row {
        ZStatic* info = nullptr;
        ZProgressBar* bar = nullptr;
        double value = 0;  // the bar adds the progress of the row below it
    };

    void AddTitle();
    void AddCancelButton(bool isVisible);
    void AddStatistics();
    void AddRows(double minimum, double maximum);
    void UpdateBars();
    void UpdateStatistics();
    void KeepAlive();
    void OnCancelClick();

    std::array<Row, MaxRows> rows;
    int shownRows = 1;
    ZStatic* statistics = nullptr;
    ZStatic* customStatistics = nullptr;
    Clock::time_point startTime = Clock::now();
    Clock::time_point nextRefresh;
    bool cancelled = false;
};
