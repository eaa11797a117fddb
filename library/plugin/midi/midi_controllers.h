#pragma once

#include <array>
#include <optional>

#include "core/text/string.h"
#include "core/threads/relaxed.h"
#include "values/enums.h"

class ZAudioPlugin;
class ZStoreContext;
class ZXMLItem;

// The parameter of a controller slot, by its index for the audio thread and by its identifier for the state.
class ZControlledParameter {
public:
    void Set(const ZAudioPlugin& plugin, const ZString& newID);
    void Store(const ZAudioPlugin& plugin, const ZStoreContext& context);
    void Resolve(const ZAudioPlugin& plugin);
    int GetIndex() const { return index; }

private:
    ZRelaxed<int> index = 0;
    ZString id;
};

// Lets a MIDI controller, aftertouch or the pitch bend drive a parameter.
struct ZMIDIControllerSlot {
    static constexpr int Aftertouch = 128;
    static constexpr int PitchBend = 129;

    void Store(const ZAudioPlugin& plugin, const ZStoreContext& context);

    ZRelaxed<bool> enabled = false;
    ZControlledParameter parameter;
    ZRelaxed<double> value = 0;
    ZRelaxed<double> maxValue = 0;
    ZRelaxed<double> range = 1;
    ZRelaxed<ZRangeMode> rangeMode = ZRangeMode::UpOnly;
    ZRelaxed<bool> invert = false;
    ZRelaxed<int> channel = 0;  // 1 to 16, 0 = any
    ZRelaxed<int> controller = 1;
};

// Lets the notes that are played drive a parameter, which gets their frequency between 20 Hz and 20 kHz.
struct ZNoteControllerSlot {
    void Store(const ZAudioPlugin& plugin, const ZStoreContext& context);

    ZRelaxed<bool> enabled = false;
    ZControlledParameter parameter;
    ZRelaxed<bool> logarithmic = true;
    ZRelaxed<int> channel = 0;
};

// What a musician has assigned to controllers and keys. Channels count from 0 here.
class ZMIDIControllers {
public:
    explicit ZMIDIControllers(ZAudioPlugin& owner) : plugin(owner) {}

    void OnController(int channel, int controller, double value);
    void OnNote(int channel, int note, double pitchBend);
    void Store(const ZStoreContext& context);
    // Whether stored settings assign any controller or notes, apart from the default that AssignDryWet sets.
    static bool AreAssignedIn(const ZXMLItem& settings);
    // Call it after parameters were replaced: each slot finds its parameter again, or the most similar one.
    void ResolveParameters();

    // The latest controller that has moved since the last call, numbered as in a slot, for "Learn".
    struct Movement {
        int channel;
        int controller;
    };
    std::optional<Movement> TakeMovement();

    // Controller 1, the modulation wheel, drives "Dry/wet" where there is one and the first slot is free.
    void AssignDryWet();
    // The first slot drives the first multiparameter; controllers 21, 22 … drive those that have a name.
    template <typename MultiParameters>
    void AssignMultiParameters(const MultiParameters& multiParameters);

    std::array<ZMIDIControllerSlot, 16> slots;
    std::array<ZNoteControllerSlot, 4> noteSlots;

private:
    void AssignMultiParameter(ZMIDIControllerSlot& slot, int number);

    ZAudioPlugin& plugin;
    std::atomic<int> movement = NoMovement;
    static constexpr int NoMovement = -1;
};

template <typename MultiParameters>
void ZMIDIControllers::AssignMultiParameters(const MultiParameters& multiParameters) {
    AssignMultiParameter(slots[0], 1);
    int next = 1;
    int number = 0;
    for (const auto& multiParameter : multiParameters) {
        ++number;
        if (multiParameter->name.IsEmpty()) continue;
        AssignMultiParameter(slots[next], number);
        slots[next].controller = 20 + next;
        ++next;
    }
}
