#pragma once

#include <algorithm>

#include "core/list.h"

// A first-in, first-out queue of samples; used as a delay, it always holds as many as the delay is long. A
// queue that does not exceed its former lengths allocates nothing.
//
// A delay line that is written in place derives from it: `start` is then where its oldest sample lies.
template <typename T>
class ZArrayQueue {
public:
    int Count() const { return samples.Count(); }
    // All samples, in order after Linearize.
    T* Data() { return samples.data(); }
    const T* Data() const { return samples.data(); }

    // Makes room, so that the queue can grow to this count without allocating.
    void Reserve(int count) { samples.reserve(static_cast<size_t>(std::max(count, 0))); }

    // Moves the oldest sample to index 0.
    void Linearize() {
        std::rotate(samples.begin(), samples.begin() + start, samples.end());
        start = 0;
    }
    void Write(const T* newSamples, int count) {
        Linearize();
        samples.insert(samples.end(), newSamples, newSamples + count);
    }
    // Writes one value `count` times.
    void WriteValue(const T* value, int count) {
        Linearize();
        samples.insert(samples.end(), static_cast<size_t>(count), *value);
    }
    void Read(T* buffer, int count) {
        if (count > Count()) throw ZException("Not enough data in the queue.");
        Linearize();
        std::copy_n(samples.data(), count, buffer);
        Drop(count);
    }
    // Forgets the oldest samples.
    void Drop(int count) {
        Linearize();
        samples.erase(samples.begin(), samples.begin() + std::min(count, Count()));
    }

protected:
    ZList<T> samples;
    int start = 0;
};
