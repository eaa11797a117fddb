#include "plugin/modulators/lfo_source.h"

#include "values/store_context.h"

void ZLFOSource::Add(ZPluginParameterInfo& row, int sortKey, double whenMissing) {
    row.SetSortKey(sortKey);
    rows.Add({&row, whenMissing});
}

void ZLFOSource::AddModulation(const char* source, int sortKey) {
    lfoModulation.SetFloat(ZString(source) + " LFO modulation", "LFOModulation", {}, 0, 1, 0, {},
                           &ZParameterTextPercents);
    Add(lfoModulation, sortKey);
}

void ZLFOSource::AddProjection(const char* source, int sortKey) {
    phase.SetFloat(ZString(source) + " phase", "PhaseShift", {}, 0, 1, 0.75, {}, &ZDisplayDegrees);
    intervalSize.SetFloat(ZString(source) + " interval size", "IntervalSize", {}, 0, 2, 0.5, {},
                          &ZDisplayDegrees);
    Add(phase, sortKey);
    Add(intervalSize, sortKey);
}

void ZLFOSource::Store(const ZStoreContext& context) {
    for (const auto& [info, whenMissing] : rows) {
        const ZStoreContext limited = context.Within(info->minimum, std::max(info->maximum, whenMissing));
        if (info->type == ZPluginParameterInfo::Type::Integer) {
            int number = info->GetIndex();
            limited.Value(info->key, number, static_cast<int>(whenMissing));
            if (!context.IsSaving()) info->Set(number);
        } else {
            limited.Value(info->key, info->value, whenMissing);
        }
    }
    if (CanProject()) context.Value("Project", project, true);
}
