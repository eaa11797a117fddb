#include "plugin/audio/host_sync.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/globals.h"
#include "values/store_context.h"

namespace {

constexpr const char* NoteLengths[] = {"128",    "64",     "32",      "16",     "8",     "4",
                                       "2",      "1",      "1 / 2",   "1 / 4",  "1 / 8", "1 / 16",
                                       "1 / 32", "1 / 64", "1 / 128", "1 / 256"};
constexpr int LengthCount = 15;
constexpr int WholeNote = 7;
constexpr int DefaultLength = 9;
constexpr double DefaultPhase = 0.25;

constexpr const char* TypeNames[] = {"Straight", "Triplets", "Dotted"};
constexpr double TypeFactors[] = {1, 1.5, 4.0 / 3};

constexpr double SecondsPerMinute = 60;
constexpr double QuartersPerWholeNote = 4;

}  // namespace

ZAudioPluginHostSync::ZAudioPluginHostSync(const ZString& keySuffix, LengthNames names) {
    enable.SetByteFlag(
        "Synchronization",
        "<name>Synchronization panel</name> contains parameters for synchronization to the host.", false,
        "sync" + keySuffix, &enabled);
    enable.columns = 3;
    length.SetEnum("Length", "synclength__" + keySuffix,
                   "<name>Length</name> defines note length, therefore speed or delay.",
                   std::span(NoteLengths).subspan(names == LengthNames::HalfPeriod ? 1 : 0, LengthCount),
                   DefaultLength);
    type.SetEnum("Type", "synctype" + keySuffix,
                 "<name>Type</name> defines note type, such as straight notes or triplets. A triplet lasts "
                 "2/3 of a straight note, a dotted one 3/4.",
                 TypeNames, 0);
    phase.SetFloat("Phase", "syncphase" + keySuffix,
                   "<name>Phase</name> defines phase offset of the synchronization to the host.", 0, 1,
                   DefaultPhase, "", &ZDisplayDegrees);
    UpdateRateFactor();
}

ZAudioPluginHostSync& ZAudioPluginHostSync::operator=(const ZAudioPluginHostSync& other) {
    enabled = other.enabled;
    length.Set(other.length.value);
    type.Set(other.type.value);
    phase.Set(other.phase.value);
    UpdateRateFactor();
    return *this;
}

void ZAudioPluginHostSync::UpdateRateFactor() {
    rateFactor = std::ldexp(TypeFactors[type.GetIndex()], length.GetIndex() - WholeNote);
}

void ZAudioPluginHostSync::ComputePhase(const ZHostTimeInfo& time, double& runningPhase, double& increment,
                                        double sampleRate) const {
    if (!enabled || !(time.tempo >= 0)) return;
    increment = time.tempo / (sampleRate * SecondsPerMinute * QuartersPerWholeNote) * rateFactor;
    if (!(time.position >= 0)) return;
    const double periods = time.position * rateFactor / QuartersPerWholeNote + phase.Get();
    runningPhase = periods - std::floor(periods);
}

int ZAudioPluginHostSync::GetSyncLength(const ZHostTimeInfo& time, double sampleRate) const {
    if (!enabled || !(time.tempo > 0)) return 0;
    const double samples = sampleRate * SecondsPerMinute * QuartersPerWholeNote / (time.tempo * rateFactor);
    return static_cast<int>(std::min<double>(samples, std::numeric_limits<int>::max()));
}

void ZAudioPluginHostSync::SetIndex(ZPluginParameterInfo& row, int storedIndex, int offset) {
    row.Set(std::clamp(static_cast<double>(storedIndex) + offset, row.minimum, row.maximum));
}

void ZAudioPluginHostSync::LoadLegacyLength(const ZStoreContext& context) {
    // The tables of former versions began with shorter notes, so their indices are shifted.
    int index = 0;
    if (context.LoadValue("parametersynclength", index)) SetIndex(length, index, 4);
    if (context.LoadValue("parametersynclength_", index)) SetIndex(length, index, 3);
}

void ZAudioPluginHostSync::Store(const ZStoreContext& context) {
    int lengthIndex = length.GetIndex() - WholeNote;
    int typeIndex = type.GetIndex();
    context.Value("Enabled", enabled, false);
    context.AlwaysValue("Length", lengthIndex, 0);
    context.Value("Type", typeIndex, 0);
    context.Within(phase.minimum, phase.maximum).Value("Phase", phase.value, DefaultPhase);
    if (context.IsSaving()) return;
    SetIndex(length, lengthIndex, WholeNote);
    SetIndex(type, typeIndex, 0);
    UpdateRateFactor();
}

void ZAudioPluginHostSync::Randomize() {
    ZRandom& random = ZRandom::Global();
    length.Set(random.Next() % LengthCount);
    type.Set(random.Next() % std::size(TypeNames));
    phase.Set(random.NextUnit());
    UpdateRateFactor();
}
