#pragma once

#include <atomic>
#include <cmath>
#include <optional>
#include <vector>

// Numbered values that cannot take effect just now: the newest of each waits here until it is taken. All but
// Resize is lock-free, never allocates and may be called on any thread.
class ZHeldValues {
public:
    explicit ZHeldValues(int count = 0) : places(count) {}
    void Resize(int count) { places = std::vector<Place>(count); }

    void Hold(int index, double value) {
        places[index].value = value;
        isAnyHeld = true;
    }
    void Drop(int index) { places[index].value = None; }
    std::optional<double> Find(int index) const {
        const double value = places[index].value;
        return std::isnan(value) ? std::nullopt : std::optional(value);
    }
    bool IsEmpty() const { return !isAnyHeld; }

    // Calls take(index, value) for each held value, in the order of the indices.
    template <typename Take>
    void TakeAll(Take take) {
        if (IsEmpty() || !isAnyHeld.exchange(false)) return;
        for (int index = 0; index < static_cast<int>(places.size()); ++index) {
            if (!Find(index)) continue;
            if (const double value = places[index].value.exchange(None); !std::isnan(value))
                take(index, value);
        }
    }

private:
    static constexpr double None = NAN;
    struct Place {
        std::atomic<double> value = None;
    };

    std::vector<Place> places;
    std::atomic<bool> isAnyHeld = false;
};
