#include "plugin/parameters/parameter_link.h"

#include <algorithm>
#include <cassert>
#include <cmath>

#include "core/globals.h"
#include "core/scoped_value.h"
#include "plugin/audio_plugin.h"
#include "values/format.h"
#include "values/store_context.h"

namespace {

const ZParameterToEdit& GetLink(const ZPluginParameterInfo& info) {
    return *static_cast<const ZParameterToEdit*>(info.textContext);
}
const ZParameterText LinkedParameterText = {
    [](const ZPluginParameterInfo& info, double position) { return GetLink(info).GetText(position); },
    [](const ZPluginParameterInfo& info, const ZString& text) { return GetLink(info).ReadText(text); },
};

// Follows links to a limited depth only, since they can form a cycle: a multiparameter can be its own target.
template <typename Follow, typename Fallback>
auto FollowLink(Follow follow, Fallback fallback) {
    static thread_local int depth = 0;
    if (depth > 4) return fallback();
    const ZScopedValue deeper(depth, depth + 1);
    return follow();
}

}  // namespace

double MapModulation(double modulation, double value, double maximum, double range, ZRangeMode mode,
                     bool invert) {
    // Drawn curves may overshoot their range.
    modulation = std::clamp(invert ? -modulation : modulation, -1.0, 1.0);
    const double way = (modulation + 1) / 2;
    const double half = range / 2;
    switch (mode) {
        case ZRangeMode::UpAndDown:
            return value + modulation * std::min({half, value, 1 - value});
        case ZRangeMode::FullRange:
            return std::max(half, std::min(value, 1 - half)) + modulation * half;
        case ZRangeMode::UpOnly:
            return value + way * std::min(range, 1 - value);
        case ZRangeMode::DownOnly:
            return value - way * std::min(value, range);
        case ZRangeMode::Interval:
            return value + (maximum - value) * way;
    }
    return value;
}

ZParameterToEdit::ZParameterToEdit(ZAudioPlugin& owner) : plugin(owner) {
    value.SetFloat("Value", "Value", {}, 0, 1, 0.5, {}, &LinkedParameterText);
    maxValue.SetFloat("MaxValue", "MaxValue", {}, 0, 1, 0.5, {}, &LinkedParameterText);
    range.SetFloat("Range", "Range", {}, 0, 1, 1, {}, &ZParameterTextPercents);
    value.textContext = maxValue.textContext = this;
    ResetShape();
}

void ZParameterToEdit::ResetShape() {
    shapeEnabled = false;
    shape = {};
    shape.AddEndPoints(0, 1);
    curve.Build(shape);
}

ZParameterToEdit& ZParameterToEdit::operator=(const ZParameterToEdit& other) {
    value.Set(other.value.value);
    maxValue.Set(other.maxValue.value);
    range.Set(other.range.value);
    rangeMode = other.rangeMode;
    invert = other.invert;
    useFirstRange = other.useFirstRange;
    enabled = other.enabled;
    shapeEnabled = other.shapeEnabled;
    valueBackup = other.valueBackup;
    index = other.index;
    id = other.id;
    shape = other.shape;
    curve = other.curve;
    learnedMinimum = other.learnedMinimum;
    learnedMaximum = other.learnedMaximum;
    placeholder = other.placeholder;
    return *this;
}

void ZParameterToEdit::SetParameter(int newIndex) {
    index = newIndex;
    id = plugin.GetParameterID(newIndex);
}

bool ZParameterToEdit::Resolve() {
    if (id.IsEmpty()) return true;
    index = plugin.FindParameterByID(id);
    // The search falls back on the most similar name, which may belong to any parameter.
    if (plugin.GetParameterID(index).EqualsNoCase(id)) return true;
    index = 0;
    id.Clear();
    valueBackup = -1;
    return false;
}

ZParameterToEdit::Options ZParameterToEdit::GetOptions() const {
    ZLockGuard guard(ZMultiParameterLock);
    return {rangeMode, invert, useFirstRange, enabled, shapeEnabled};
}

void ZParameterToEdit::SetOptions(const Options& options) {
    ZLockGuard guard(ZMultiParameterLock);
    rangeMode = options.rangeMode;
    invert = options.invert;
    useFirstRange = options.useFirstRange;
    enabled = options.enabled;
    shapeEnabled = options.shapeEnabled;
}

ZEnvelope ZParameterToEdit::GetShape() const {
    ZLockGuard guard(ZMultiParameterLock);
    return shape;
}

void ZParameterToEdit::SetShape(const ZEnvelope& newShape) {
    ZLockGuard guard(ZMultiParameterLock);
    shape = newShape;
    curve.Build(shape);
}

ZString ZParameterToEdit::GetText(double position) const {
    return FollowLink([&] { return plugin.GetParameterValueNameFrom01(index, position); },
                      [&] { return ZFormatPercents(position); });
}

std::optional<double> ZParameterToEdit::ReadText(const ZString& text) const {
    return FollowLink([&] { return plugin.ParseParameterValueName(index, text); },
                      [&] { return ZReadPercents(text); });
}

double ZParameterToEdit::Map(double input, const ZParameterToEdit& ranges) {
    if (shapeEnabled) {
        curve.Rewind(input);
        input = curve.GetValue(input);
    }
    return MapModulation(2 * input - 1, ranges.value.value, ranges.maxValue.value, ranges.range.value,
                         ranges.rangeMode, invert);
}

void ZParameterToEdit::Widen(double newValue) {
    if (!HasLearned()) {
        learnedMinimum = learnedMaximum = newValue;
        return;
    }
    if (newValue == learnedMinimum && newValue == learnedMaximum) return;
    learnedMinimum = std::min(learnedMinimum, newValue);
    learnedMaximum = std::max(learnedMaximum, newValue);
    rangeMode = ZRangeMode::Interval;
    value.Set(learnedMinimum);
    maxValue.Set(learnedMaximum);
    range.Set(learnedMaximum - learnedMinimum);
}

bool ZParameterToEdit::WasLearned() const {
    if (!HasParameter()) return false;
    if (learnedMaximum > learnedMinimum) return true;
    return !placeholder && (!HasLearned() || value.value != maxValue.value);
}

void ZParameterToEdit::ForgetLearned(bool asPlaceholder) {
    learnedMinimum = learnedMaximum = -1;
    placeholder = asPlaceholder;
}

void ZParameterToEdit::Store(const ZStoreContext& context) {
    context.Value("ParameterEnabled", enabled, true);
    context.AlwaysValue("ParameterName", id, {});
    context.Within(0, 1).Value("Value", value.value, 0.5);
    context.Within(0, 1).Value("MaxValue", maxValue.value, 1);
    context.Within(0, 1).Value("Range", range.value, 1);
    int mode = static_cast<int>(rangeMode);
    context.AlwaysValue("FullRange", mode, 0);
    context.Value("Invert", invert, false);
    context.Value("UseFirstRange", useFirstRange, false);
    context.Value("ValueBackup", valueBackup, -1);
    if (!context.IsSaving()) {
        index = plugin.FindParameterByID(id);
        rangeMode = static_cast<ZRangeMode>(std::clamp(mode, 0, ZEnum<ZRangeMode>::Count - 1));
    }
    if (!context.HasChild("Shape")) return ResetShape();
    context.Value("ShapeEnabled", shapeEnabled, false);
    shape.Store(context.Child("Shape"));
    if (!context.IsSaving()) curve.Build(shape);
}

ZParameterToEditContainer::ZParameterToEditContainer(ZAudioPlugin& owner) : plugin(owner) {
    targets.Add(std::make_shared<ZParameterToEdit>(plugin));
}

ZParameterToEdit& ZParameterToEditContainer::GetTarget(int target) const {
    ZLockGuard guard(ZMultiParameterLock);
    return *targets[target];
}

void ZParameterToEditContainer::InsertTarget(int position, int parameter) {
    assert(position > 0);
    auto target = std::make_shared<ZParameterToEdit>(plugin);
    target->SetParameter(parameter);
    ZLockGuard guard(ZMultiParameterLock);
    targets.insert(targets.begin() + position, std::move(target));
}

void ZParameterToEditContainer::SetTargetParameter(int target, int parameter) {
    ZLockGuard guard(ZMultiParameterLock);
    targets[target]->SetParameter(parameter);
}

void ZParameterToEditContainer::RemoveTarget(int target) {
    ZLockGuard guard(ZMultiParameterLock);
    if (targets.Count() > 1) EraseTarget(target);
}

void ZParameterToEditContainer::EnableTarget(int target, bool on) {
    ZLockGuard guard(ZMultiParameterLock);
    targets[target]->enabled = on;
}

void ZParameterToEditContainer::ResolveTargets() {
    ZLockGuard guard(ZMultiParameterLock);
    for (int target = targets.Count() - 1; target >= 0; --target)
        if (!targets[target]->Resolve() && targets.Count() > 1) EraseTarget(target);
}

void ZParameterToEditContainer::ApplyToTargets(double input) {
    ZLockGuard guard(ZMultiParameterLock);
    for (const auto& target : targets) {
        if (!target->enabled || !target->HasParameter()) continue;
        const double position = target->Map(input, target->useFirstRange ? *targets[0] : *target);
        MoveParameter(target->GetIndex(), position);
    }
}

void ZParameterToEditContainer::MoveParameter(int parameter, double position) {
    plugin.SetParameter(parameter, position);
}

void ZParameterToEditContainer::StartLearning(bool clear) {
    ZLockGuard guard(ZMultiParameterLock);
    if (clear) targets.Truncate(1);
    for (const auto& target : targets) target->ForgetLearned(clear);
    learning = true;
}

void ZParameterToEditContainer::RecordParameterChange(int parameter, double value) {
    if (!learning) return;
    ZLockGuard guard(ZMultiParameterLock);
    auto found = std::ranges::find_if(targets, [parameter](const auto& target) {
        return target->GetIndex() == parameter && target->HasParameter();
    });
    if (found == targets.end()) {
        targets.Add(std::make_shared<ZParameterToEdit>(plugin));
        found = targets.end() - 1;
        (*found)->SetParameter(parameter);
    }
    (*found)->Widen(value);
}

void ZParameterToEditContainer::StopLearning() {
    ZLockGuard guard(ZMultiParameterLock);
    learning = false;
    for (int target = 0; target < targets.Count();) {
        if (targets[target]->WasLearned()) {
            targets[target++]->enabled = true;
        } else if (targets.Count() > 1) {
            EraseTarget(target);
        } else {
            // An empty target stays enabled, so that the parameter that it gets later is moved.
            targets[target]->enabled = !targets[target]->HasParameter();
            ++target;
        }
    }
}

void ZParameterToEditContainer::EraseTarget(int target) {
    if (target == 0) *targets[0] = *targets[1];
    targets.RemoveAt(std::max(target, 1));
}

void ZParameterToEditContainer::StoreTargets(const ZStoreContext& context) {
    ZLockGuard guard(ZMultiParameterLock);
    if (context.IsSaving()) {
        for (const auto& target : targets)
            target->Store(ZStoreContext::Saving(*context.GetItem().AddSubItem("Parameter")));
        return;
    }
    learning = false;
    targets.Truncate(1);
    ZXmlChildIterator elements(context.GetItem(), "Parameter");
    ZXMLItem* element = elements.Next();
    // A single target was once stored in the element itself.
    targets[0]->Store(element ? ZStoreContext::Loading(*element) : context);
    while (element && (element = elements.Next())) {
        targets.Add(std::make_shared<ZParameterToEdit>(plugin));
        targets[targets.Count() - 1]->Store(ZStoreContext::Loading(*element));
    }
}
