#pragma once

#include <algorithm>
#include <array>
#include <span>

// Notes, and movements of the pitch wheel, until they are heard. It belongs to the audio thread and never
// allocates.
class ZNoteQueue {
public:
    static constexpr int Wheel = -1;  // in place of a note
    struct Event {
        int delta;
        double beats;
        int channel;
        int note;
        double value;  // how hard it is played, or where the wheel stands
        bool on;
    };

    bool IsEmpty() const { return count == 0; }
    bool IsFull() const { return count == std::ssize(events); }

    // Hosts may tell of the wheel, or of another keyboard, first or last. Only what one key does keeps its
    // order, or a note might sound for ever.
    void Add(Event event) {
        int place = count++;
        for (; place > 0 && events[place - 1].delta > event.delta; --place) {
            const Event& later = events[place - 1];
            if (later.note == event.note && later.channel == event.channel) {
                event.delta = later.delta;
                break;
            }
            events[place] = later;
        }
        events[place] = event;
    }

    // Calls hear(event) for those up to this sample.
    template <typename Hear>
    void TakeUntil(int sample, Hear hear) {
        while (count > 0 && events[0].delta <= sample) {
            const Event event = events[0];
            std::copy(events.begin() + 1, events.begin() + count, events.begin());
            --count;
            hear(event);
        }
    }
    // The block is over: what still waits comes before all that the next one brings.
    void EndBlock() {
        for (Event& event : std::span(events).first(count)) event.delta = 0;
    }

private:
    std::array<Event, 256> events;
    int count = 0;
};
