#pragma once

#include <memory>

#include "core/list.h"
#include "core/threads/synchronizer.h"
#include "plugin/parameters/automation_adapter.h"

// All host parameters of a plug-in. They are numbered once, while the plug-in is built: by the sort keys of
// their adapters, then in the order in which these were added. Hosts store automation by these numbers.
//
// Behind these visible ones come those of temporary adapters, which are replaced while the plug-in runs. The
// visible part never changes, so any thread uses it without a lock. The places of the temporary part, and the
// list of adapters, are guarded by the plug-in's processing lock.
class ZParameterTable {
public:
    // A parameter: the adapter that serves it, and its index there.
    struct Place {
        ZAutomationAdapter* adapter = nullptr;
        int index = 0;
    };

    void Add(std::unique_ptr<ZAutomationAdapter> adapter);
    // Adds an adapter that outlives the table.
    void Add(ZAutomationAdapter& adapter) { adapters.Add(&adapter); }
    // Call it after the last adapter was added. Later calls number only temporary parameters.
    void Build();
    void RemoveTemporary();

    int GetCount() const { return visible.Count(); }
    int GetTotalCount() const { return totalCount; }
    // The adapter is null for an invalid index.
    Place Find(int index) const {
        const Entry* const entry = FindEntry(index);
        return entry ? entry->place : Place();
    }
    // The parameter's position when the table was built.
    double GetDefault(int index) const;
    const ZList<ZAutomationAdapter*>& GetAdapters() const { return adapters; }

    // The identifiers that controllers, modulators and presets store. An unknown one, from another version or
    // product, finds the most similar parameter, else the first.
    ZString GetID(int index) const;
    int FindByID(const ZString& id) const;

private:
    struct Entry {
        Place place;
        ZString id;
        double defaultValue;
    };

    const Entry* FindEntry(int index) const {
        if (index < GetCount()) return index >= 0 ? &visible[index] : nullptr;
        return index < totalCount ? &temporary[index - GetCount()] : nullptr;
    }
    void Number(ZAutomationAdapter& adapter);
    int FindExactly(const ZString& id) const;
    int FindMostSimilar(const ZString& id) const;

    ZList<ZAutomationAdapter*> adapters;
    ZList<std::unique_ptr<ZAutomationAdapter>> owned;
    ZList<Entry> visible;
    ZList<Entry> temporary;
    ZRelaxed<int> totalCount = 0;
    bool isBuilt = false;
    // Guards identifiers and defaults. It may be taken under any other lock, but no lock is taken under it.
    mutable ZLock entriesLock;
};
