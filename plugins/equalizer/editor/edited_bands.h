#pragma once

#include <functional>

#include "gui/controls/control.h"
#include "gui/graphs/graph_transform.h"
#include "plugins/equalizer/equalizer.h"

// The bands as all parts of the editor see them. While a block is processed the effect's own hold the steps
// of a ramp, so controls are bound to a copy, and every edit goes through here: under the lock to the effect,
// to its filters and to the host, then back to whatever shows the band.
class ZEditedBands {
public:
    using Band = ZEqualizerBase::BandPoint;
    static constexpr int Count = ZEqualizerBase::BandCount;
    static constexpr ZGraphRanges Ranges = {{ZEqualizerBase::MinFrequency, ZEqualizerBase::MaxFrequency},
                                            {-ZEqualizerBase::MaxGain, ZEqualizerBase::MaxGain}};

    explicit ZEditedBands(ZEqualizerAudioEffectPlugin& equalizer);

    // A band of the copy.
    Band& operator[](int index) { return shown[index]; }

    void Change(int index, const std::function<void(Band&)>& change);
    // Changes a band for a caller who holds the lock, and calls Refresh without it.
    void ChangeLocked(int index, const std::function<void(Band&)>& change);
    // For a control that is bound to that field of the copy. Only this field is written: the host may be
    // moving the others.
    template <typename Field>
    void Connect(ZControl& control, int index, Field field) {
        control.notifyEvent.AddHandler(&control, [this, index, field] {
            Change(index, [&](Band& band) { std::invoke(field, band) = std::invoke(field, shown[index]); });
        });
    }
    // Takes over what has changed in the effect.
    void Refresh();

    ZEqualizerAudioEffectPlugin& effect;
    ZEvent<ZOnItemParams<int>> changeEvent;  // fired for each band that is to be shown anew
    // The user has changed what no parameter shows. Under the lock.
    std::function<void()> onHiddenEdit = [] {};

private:
    std::array<Band, Count> shown;
    std::array<Band, Count> announced;  // controls write into the other one
};
