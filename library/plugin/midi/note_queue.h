#pragma once

#include <algorithm>
#include <array>
#include <span>

// Queues notes, and movements of the pitch wheel, until they are played. It belongs to the audio thread and
// never allocates.
class ZNoteQueue {
public:
    static constexpr int Wheel = -1;  // in place of a note
    struct Event {
        int delta;
        double beats;
        int channel;
        int note;
        double value;  // velocity, or the position of the wheel
        bool on;
    };

    bool IsEmpty() const { return count == 0; }
    bool IsFull() const { return count == std::ssize(events); }

    // Sorts by time, since hosts may send the pitch wheel or another channel out of order. Events of the same
    // key keep their order: if a note ended before it began, it would sound for ever.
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

    // Takes the events up to this sample, and calls hear(event) for each.
    template <typename Hear>
    void TakeUntil(int sample, Hear hear) {
        while (count > 0 && events[0].delta <= sample) {
            const Event event = events[0];
            std::copy(events.begin() + 1, events.begin() + count, events.begin());
            --count;
            hear(event);
        }
    }
    // The block is over: events that still wait come before those of the next one.
    void EndBlock() {
        for (Event& event : std::span(events).first(count)) event.delta = 0;
    }

private:
    std::array<Event, 256> events;
    int count = 0;
};
