#pragma once

#include <algorithm>
#include <span>

#include "plugin/midi/midi_processor.h"

// The MIDI messages that a plug-in sends during one block, in the order of their times, as hosts want them.
// It belongs to the audio thread and never allocates: what does not fit is lost.
class ZMIDIQueue {
public:
    static constexpr int Capacity = 512;
    struct Event {
        int delta;
        ZMIDIProcessorBase::Message message;
    };

    void Add(int delta, const ZMIDIProcessorBase::Message& message) {
        if (count == Capacity) return;
        int place = count++;
        for (; place > 0 && events[place - 1].delta > delta; --place) events[place] = events[place - 1];
        events[place] = {delta, message};
    }

    // Empties the queue. All times then lie in a block of that length. The span is valid until the next Add.
    std::span<const Event> Take(int blockLength) {
        const std::span taken = std::span(events).first(count);
        count = 0;
        for (Event& event : taken) event.delta = std::max(std::min(event.delta, blockLength - 1), 0);
        return taken;
    }

private:
    std::array<Event, Capacity> events;
    int count = 0;
};
