#include "plugin/parameters/parameter_table.h"

#include <algorithm>

void ZParameterTable::Add(std::unique_ptr<ZAutomationAdapter> adapter) {
    Add(*adapter);
    owned.Add(std::move(adapter));
}

void ZParameterTable::Build() {
    adapters.Sort([](const ZAutomationAdapter* a, const ZAutomationAdapter* b) {
        return a->sortKey < b->sortKey ? -1 : a->sortKey > b->sortKey;
    });
    places.Clear();
    ids.Clear();
    defaults.Clear();
    for (ZAutomationAdapter* adapter : adapters) {
        adapter->firstIndex = places.Count();
        for (int index = 0; index < adapter->count; ++index) {
            places.Add({adapter, index});
            defaults.Add(std::clamp(adapter->GetParameter(index), 0.0, 1.0));
            ZString id = adapter->GetParameterID(index);
            if (!adapter->nameText.IsEmpty()) id = adapter->nameText + " " + id;
            // Of two parameters with one name only the first would be found again.
            while (FindExactly(id) >= 0) id += " 2";
            ids.Add(id);
        }
    }
}

ZString ZParameterTable::GetID(int index) const {
    return index >= 0 && index < ids.Count() ? ids[index] : ZString();
}

int ZParameterTable::FindByID(const ZString& id) const {
    if (id.IsEmpty()) return 0;
    int index = FindExactly(id);
    // Former versions knew the parameters of the only band without its name.
    if (index < 0) index = FindExactly("Band 1 " + id);
    return index < 0 ? FindMostSimilar(id) : index;
}

int ZParameterTable::FindExactly(const ZString& id) const {
    const auto found =
        std::ranges::find_if(ids, [&](const ZString& other) { return other.EqualsNoCase(id); });
    return found == ids.end() ? -1 : static_cast<int>(found - ids.begin());
}

int ZParameterTable::FindMostSimilar(const ZString& id) const {
    int best = 0;
    int bestScore = 0;
    for (int index = 1; index < ids.Count(); ++index) {
        const int score = id.WordMatchScore(ids[index]);
        if (score <= bestScore) continue;
        best = index;
        bestScore = score;
    }
    return best;
}
