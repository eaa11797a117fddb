#pragma once

#include <cstdint>
#include <memory>

#include "core/list.h"
#include "core/object.h"

constexpr uint32_t ZMakeTag(const char (&letters)[5]) {
    return static_cast<uint32_t>(letters[0] | letters[1] << 8 | letters[2] << 16 | letters[3] << 24);
}

// Attachments of an object, found by four-letter tags: plain numbers, or objects that are deleted with the
// table.
class ZTagTable {
public:
    // An earlier entry of the same tag takes precedence.
    void Add(uint32_t tag, intptr_t value) { entries.Add({tag, value, nullptr}); }
    void Add(uint32_t tag, std::unique_ptr<ZObject> object) { entries.Add({tag, 0, std::move(object)}); }
    void Remove(uint32_t tag) {
        const auto entry = std::ranges::find(entries, tag, &Entry::tag);
        if (entry != entries.end()) entries.erase(entry);
    }

    bool Contains(uint32_t tag) const { return Find(tag) != nullptr; }
    intptr_t GetValue(uint32_t tag, intptr_t defaultValue = 0) const {
        const Entry* entry = Find(tag);
        return entry ? entry->value : defaultValue;
    }
    // Null when there is none.
    ZObject* GetObject(uint32_t tag) const {
        const Entry* entry = Find(tag);
        return entry ? entry->object.get() : nullptr;
    }

private:
    struct Entry {
        uint32_t tag;
        intptr_t value;
        std::unique_ptr<ZObject> object;
    };
    const Entry* Find(uint32_t tag) const {
        const auto entry = std::ranges::find(entries, tag, &Entry::tag);
        return entry == entries.end() ? nullptr : &*entry;
    }

    ZList<Entry> entries;
};
