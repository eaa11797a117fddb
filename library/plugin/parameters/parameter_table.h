#pragma once

#include <memory>

#include "core/list.h"
#include "plugin/parameters/automation_adapter.h"

// All host parameters of a plug-in. They are numbered once, while the plug-in is built: by the sort keys of
// their adapters, then in the order in which these were added. Hosts store automation by these numbers.
class ZParameterTable {
public:
    // A parameter: who serves it, and its index there.
    struct Place {
        ZAutomationAdapter* adapter = nullptr;
        int index = 0;
    };

    void Add(std::unique_ptr<ZAutomationAdapter> adapter);
    // One that outlives the table.
    void Add(ZAutomationAdapter& adapter) { adapters.Add(&adapter); }
    // After the last adapter was added.
    void Build();

    int GetCount() const { return places.Count(); }
    // Without adapter for an index that no parameter has.
    Place Find(int index) const { return index >= 0 && index < GetCount() ? places[index] : Place(); }
    // Where the parameter stood when the table was built.
    double GetDefault(int index) const { return Find(index).adapter ? defaults[index] : 0; }
    const ZList<ZAutomationAdapter*>& GetAdapters() const { return adapters; }

    // What controllers, modulators and presets store. An identifier that no parameter has, from another
    // version or product, finds the most similar one, else the first.
    ZString GetID(int index) const;
    int FindByID(const ZString& id) const;

private:
    int FindExactly(const ZString& id) const;
    int FindMostSimilar(const ZString& id) const;

    ZList<ZAutomationAdapter*> adapters;
    ZList<std::unique_ptr<ZAutomationAdapter>> owned;
    ZList<Place> places;
    ZList<ZString> ids;
    ZList<double> defaults;
};
