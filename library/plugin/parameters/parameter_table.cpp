#include "plugin/parameters/parameter_table.h"

#include <algorithm>

void ZParameterTable::Add(std::unique_ptr<ZAutomationAdapter> adapter) {
    Add(*adapter);
    owned.Add(std::move(adapter));
}

void ZParameterTable::Build() {
    adapters.Sort([](const ZAutomationAdapter* a, const ZAutomationAdapter* b) {
        if (a->temporary != b->temporary) return a->temporary ? 1 : -1;
        return a->sortKey < b->sortKey ? -1 : int{a->sortKey > b->sortKey};
    });
    for (ZAutomationAdapter* adapter : adapters)
        if (adapter->temporary || !isBuilt) Number(*adapter);
    isBuilt = true;
}

void ZParameterTable::Number(ZAutomationAdapter& adapter) {
    adapter.firstIndex = totalCount;
    for (int index = 0; index < adapter.count; ++index) {
        const double value = std::clamp(adapter.GetParameter(index), 0.0, 1.0);
        ZString id = adapter.GetParameterID(index);
        if (!adapter.nameText.IsEmpty()) id = adapter.nameText + " " + id;

        ZLockGuard guard(entriesLock);
        // Of two parameters with one name only the first would be found again.
        while (FindExactly(id) >= 0) id += " 2";
        (adapter.temporary ? temporary : visible).Add({{&adapter, index}, id, value});
        totalCount = totalCount + 1;
    }
}

void ZParameterTable::RemoveTemporary() {
    {
        ZLockGuard guard(entriesLock);
        totalCount = GetCount();
        temporary.Clear();
    }
    const auto isTemporary = [](const auto& adapter) { return adapter->temporary; };
    std::erase_if(adapters, isTemporary);
    std::erase_if(owned, isTemporary);
}

double ZParameterTable::GetDefault(int index) const {
    ZLockGuard guard(entriesLock);
    const Entry* const entry = FindEntry(index);
    return entry ? entry->defaultValue : 0;
}

ZString ZParameterTable::GetID(int index) const {
    ZLockGuard guard(entriesLock);
    const Entry* const entry = FindEntry(index);
    return entry ? entry->id : ZString();
}

int ZParameterTable::FindByID(const ZString& id) const {
    if (id.IsEmpty()) return 0;
    ZLockGuard guard(entriesLock);
    int index = FindExactly(id);
    // Former versions left out the band's name when there was only one.
    if (index < 0) index = FindExactly("Band 1 " + id);
    return index < 0 ? FindMostSimilar(id) : index;
}

int ZParameterTable::FindExactly(const ZString& id) const {
    for (int index = 0; index < totalCount; ++index)
        if (FindEntry(index)->id.EqualsNoCase(id)) return index;
    return -1;
}

int ZParameterTable::FindMostSimilar(const ZString& id) const {
    int best = 0;
    int bestScore = 0;
    for (int index = 1; index < totalCount; ++index) {
        const int score = id.WordMatchScore(FindEntry(index)->id);
        if (score <= bestScore) continue;
        best = index;
        bestScore = score;
    }
    return best;
}
