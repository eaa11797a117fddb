#pragma once

#include <functional>

#include "gui/controls/control.h"
#include "gui/graphs/graph_transform.h"
#include "plugins/equalizer/equalizer.h"

// The editor's copy of the bands, to which its controls are bound: while a block is processed, the effect's
// own bands hold the steps of a ramp. Every edit goes through here: under the lock to the effect, to its
// filters and to the host, then back to all controls that show the band.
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
    // For a caller that holds the lock. It has to call Refresh after releasing it.
    void ChangeLocked(int index, const std::function<void(Band&)>& change);
    // Connects a control that is bound to this field of the copy. Only this field is written: the host may be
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
    // Called, under the lock, when the user has changed a setting that is no host parameter.
    std::function<void()> onHiddenEdit = [] {};

private:
    std::array<Band, Count> shown;
    std::array<Band, Count> announced;  // as last reported by changeEvent; controls write into `shown`
};
