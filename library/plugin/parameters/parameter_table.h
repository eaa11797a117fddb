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
    // A parameter: who serves it, and its index there.
    struct Place {
        ZAutomationAdapter* adapter = nullptr;
        int index = 0;
    };

    void Add(std::unique_ptr<ZAutomationAdapter> adapter);
    // Adds an adapter that outlives the table.
    void Add(ZAutomationAdapter& adapter) { adapters.Add(&adapter); }
    // After the last adapter was added. Later calls number temporary ones only.
    void Build();
    void RemoveTemporary();

    int GetCount() const { return visible.Count(); }
    int GetTotalCount() const { return totalCount; }
    // Without adapter for an index that no parameter has.
    Place Find(int index) const {
        const Entry* const entry = FindEntry(index);
        return entry ? entry->place : Place();
    }
    // Where the parameter stood when the table was built.
    double GetDefault(int index) const;
    const ZList<ZAutomationAdapter*>& GetAdapters() const { return adapters; }

    // What controllers, modulators and presets store. An identifier that no parameter has, from another
    // version or product, finds the most similar one, else the first.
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
    // For identifiers and defaults, which are asked for under any other lock. Nothing is taken under it.
    mutable ZLock entriesLock;
};
