#pragma once

#include <span>

#include "core/threads/synchronizer.h"
#include "gui/graphs/graph.h"

// Refers to a step sequence that its owner keeps.
struct ZStepSequence {
    static constexpr int MaxCount = 32;

    // A consistent copy of the sequence.
    struct Copy {
        int count;
        std::array<float, MaxCount> values;
        int loadCount;
    };
    Copy Read() const;
    // Does nothing when a state has been loaded since the copy was read.
    void Write(const Copy& copy) const;

    int& count;
    std::span<float, MaxCount> values;
    ZSynchronizer* lock = nullptr;
    const int* loadCount = nullptr;  // increases when a state replaces the steps
};

// Steps as bars from a base value, painted with the left button.
class ZBarGraph : public ZGraph {
public:
    explicit ZBarGraph(const ZStepSequence& sequence) : steps(sequence) {}

    void Draw(ZGraphEditor& editor, ZDrawer& drawer) override;
    bool OnEvent(ZGraphEditor& editor, const ZSystemEvent& event) override;

    const ZStepSequence steps;
    ZGraphRange range;
    double baseValue = 0;
    ZEvent<ZOnNotifyParams> changeEvent;  // posted

private:
    // The transform's x is the index of a step. Empty when the bars would be too narrow.
    std::optional<ZGraphTransform> GetBarTransform(const ZGraphEditor& editor, int count) const;

    int lastColumn = 0;
};
