#include "plugin/modulators/lfo.h"

#include <cmath>

#include "core/globals.h"
#include "core/scoped_value.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameter_adapters.h"
#include "plugin/parameters/special_parameters.h"
#include "values/store_context.h"

namespace {

constexpr double HighSpeedFactor = 10;
constexpr int DrawingsKey = 5;  // sorts the shape and the envelope among the host's parameters

}  // namespace

std::unique_ptr<ZModulator> ZCreateLFO(ZAudioPlugin& plugin, ZPlugin& effect, int number) {
    return std::make_unique<ZLFO>(plugin, effect, number);
}

ZLFO::ZLFO(ZAudioPlugin& owner, ZPlugin& ownersEffect, int number)
    : ZModulator(owner), effect(ownersEffect), title("LFO " + ZString::FromInteger(number + 1)) {
    // Left out when parameters are set at random: ZLFO::Randomize sets it, together with a target.
    enabled.SetSwitch("Enabled", "Enabled", {}, false).Without(ZPluginParameterInfo::Randomizable);
    frequency.SetFloat("Frequency", "Frequency", {}, 0.001, 1, 0.1, {}, &ZDisplayFrequency);
    envelope.adsr.lock.Use(*effect.lock);
}

void ZLFO::Register(ZParameterTable& table) {
    const auto add = [&](ZPluginParameterInfo& row) {
        table.Add(std::make_unique<ZParameterBaseCustom>(row, title));
    };
    const auto addSource = [&](const ZLFOSource& source) {
        for (const ZLFOSource::Row& row : source.GetRows()) add(*row.info);
    };
    const auto addDrawing = [&](std::unique_ptr<ZAutomationAdapter> adapter) {
        adapter->sectionText = title;
        adapter->sortKey = DrawingsKey;
        table.Add(std::move(adapter));
    };
    table.Add(std::make_unique<ZParameterBaseCustom>(enabled, title, [this] { OnSwitched(); }));
    ZParameterToEdit& target = GetTarget(0);
    for (ZPluginParameterInfo* row :
         {&target.value, &target.maxValue.SetSortKey(3), &target.range, &frequency})
        add(*row);
    addDrawing(std::make_unique<ZParameterSignalGenerator>(effect, "Shape", shape));
    addSource(follower);
    addSource(envelope);
    addDrawing(std::make_unique<ZParameterADSR>(effect, "Envelope", envelope.adsr));
    addSource(randomizer);
    addSource(pitch);
}

void ZLFO::Prepare(double rate) {
    sampleRate = rate;
    for (ZLFOSource* source : sources)
        if (source) source->Prepare(rate);
}

// ---- The targets

// Changes the modulator while its targets have their own values. No block runs, so this is not audible.
template <typename Change>
void ZLFO::WhileStopped(Change change) {
    ZLockGuard processingGuard(effect.lock);
    ZLockGuard guard(ZMultiParameterLock);
    ReturnTargets();
    change();
    BorrowTargets();
}

void ZLFO::SetEnabled(bool on) {
    WhileStopped([&] { enabled.Set(on); });
}

void ZLFO::InsertTarget(int position, int parameter) {
    WhileStopped([&] { ZModulator::InsertTarget(position, parameter); });
}

void ZLFO::SetTargetParameter(int target, int parameter) {
    WhileStopped([&] { ZModulator::SetTargetParameter(target, parameter); });
}

void ZLFO::RemoveTarget(int target) {
    WhileStopped([&] { ZModulator::RemoveTarget(target); });
}

void ZLFO::EnableTarget(int target, bool on) {
    WhileStopped([&] { ZModulator::EnableTarget(target, on); });
}

void ZLFO::StartLearning(bool clear) {
    WhileStopped([&] { ZModulator::StartLearning(clear); });
}

void ZLFO::StopLearning() {
    WhileStopped([&] { ZModulator::StopLearning(); });
}

void ZLFO::Paste(ZXMLItem& settings) {
    WhileStopped([&] {
        Store(ZStoreContext::Loading(settings));
        ForgetBackups();
    });
}

// Called for every value that the host sets, also for the same one again.
void ZLFO::OnSwitched() {
    ZLockGuard processingGuard(effect.lock);
    if (isReturning) return;
    if (enabled.IsOn()) return BorrowTargets();
    ReturnTargets();
    // Again, since the switch may be a target itself, which ReturnTargets has just moved.
    enabled.Set(false);
}

void ZLFO::BorrowTargets() {
    ZLockGuard guard(ZMultiParameterLock);
    if (!IsRunning()) return;
    for (int number = 0; number < GetTargetCount(); ++number) {
        ZParameterToEdit& target = GetTarget(number);
        if (!target.enabled || !target.HasParameter())
            target.valueBackup = -1;
        else if (target.valueBackup < 0)
            target.valueBackup = plugin.GetParameter(target.GetIndex());
    }
}

void ZLFO::ReturnTargets() {
    ZLockGuard guard(ZMultiParameterLock);
    const ZScopedValue returning(isReturning, true);
    for (int number = 0; number < GetTargetCount(); ++number) {
        ZParameterToEdit& target = GetTarget(number);
        if (const double value = std::exchange(target.valueBackup, -1); value >= 0)
            plugin.SetParameter(target.GetIndex(), value);
    }
}

void ZLFO::ForgetBackups() {
    ZLockGuard guard(ZMultiParameterLock);
    for (int number = 0; number < GetTargetCount(); ++number) GetTarget(number).valueBackup = -1;
}

void ZLFO::OnSettingsLoaded() {
    ZLockGuard guard(effect.lock);
    enabled.IsOn() ? BorrowTargets() : ForgetBackups();
}

// ---- The rest

void ZLFO::SetMode(ZLFOMode newMode) {
    ZLockGuard guard(effect.lock);
    if (newMode != mode) envelope.CloseGate();
    mode = newMode;
}

void ZLFO::SetEnvelopeMode(ZLFOEnvelopeMode newMode) {
    ZLockGuard guard(effect.lock);
    envelope.SetMode(newMode);
}

bool ZLFO::HasSideChain() const {
    const ZChannelLayout& channels = plugin.channels;
    return std::max(channels.GetConnectedInputs(), channels.GetConnectedOutputs()) > channels.channelsPerBus;
}

bool ZLFO::IsOwnAdapter(const ZAutomationAdapter& adapter) const {
    return adapter.sectionText == title;
}

void ZLFO::Process(const ZModulatorInput& input) {
    const double lfo = AdvanceShape(input);
    ZLFOSource* const source = sources[static_cast<int>(mode.Get())];
    const double value = source ? GetSourceValue(*source, input, lfo) : lfo;
    ApplyToTargets((value + 1) / 2);
}

double ZLFO::AdvanceShape(const ZModulatorInput& input) {
    double increment = frequency.value / sampleRate * (highSpeed ? HighSpeedFactor : 1);
    double hostPhase = phase;
    sync.ComputePhase(input.time, hostPhase, increment, sampleRate);
    // Where notes set the phase, the host only sets the speed.
    if (!reset.enabled) phase = hostPhase;
    shape.UpdatePostponed();
    const double value = shape.GetValueAt(phase);
    phase = std::fmod(phase + input.count * increment, 1);
    return value;
}

double ZLFO::GetSourceValue(ZLFOSource& source, const ZModulatorInput& input, double lfo) {
    const double level = source.Process(input, sideChain);
    const double value = source.project
                             ? shape.GetValueAt(source.intervalSize.value * level + source.phase.value)
                             : std::clamp(2 * level - 1, -1.0, 1.0);
    return value + source.lfoModulation.value * (lfo - value);
}

void ZLFO::ProcessNote(int channel, int note, double velocity, bool on) {
    envelope.ProcessNote(channel, note, on, mode == ZLFOMode::MIDIEnvelope);
    if (mode != ZLFOMode::Normal || !on || !enabled.IsOn() || !reset.enabled) return;
    const bool isMeant = (reset.channel == 0 || reset.channel == channel) && velocity >= reset.minVelocity &&
                         velocity <= reset.maxVelocity;
    if (isMeant) phase = reset.phase;
}

void ZLFO::Randomize(const ZParameterTable& table) {
    ZRandom& random = ZRandom::Global();
    const bool on = random.Next() & 1;
    enabled.Set(on);
    // The parameters have new random values already, so nothing is to be restored.
    ForgetBackups();
    if (!on) return;
    shape.shape = ZLastShape * random.NextUnit();
    shape.envelopeDepth = random.NextUnit();
    shape.stepDepth = std::pow(random.NextUnit(), 20);
    shape.UpdateTable();
    frequency.Set(frequency.minimum +
                  (frequency.maximum - frequency.minimum) * std::pow(random.NextUnit(), 2));
    if (!DrawTarget(table)) return enabled.Set(false);
    sync.enabled = random.Next() & 1;
    sync.Randomize();
}

bool ZLFO::DrawTarget(const ZParameterTable& table) {
    ZRandom& random = ZRandom::Global();
    ZLockGuard guard(ZMultiParameterLock);
    RemoveOtherTargets();
    for (int draw = 0; draw < 10; ++draw) {
        const ZAutomationAdapter& adapter = *table.GetAdapters()[random.Next() % table.GetAdapters().Count()];
        if (!adapter.IsRandomizable()) continue;
        ZParameterToEdit& target = GetTarget(0);
        target.SetParameter(adapter.firstIndex + random.Next() % adapter.count);
        target.valueBackup = random.NextUnit();
        target.value.Set(target.valueBackup);
        target.range.Set(random.NextUnit());
        return true;
    }
    return false;
}

void ZLFO::Store(const ZStoreContext& context) {
    ZLockGuard guard(effect.lock);
    bool on = enabled.IsOn();
    context.Value("Enabled", on, false);
    if (!context.IsSaving()) enabled.Set(on);
    context.Within(frequency.minimum, frequency.maximum)
        .Value("Frequency", frequency.value, frequency.defaultValue);
    context.Value("HiSpeed", highSpeed, false);
    ZLFOMode stored = mode;
    context.AlwaysValue("Mode", stored, ZLFOMode::Normal);
    context.Value("SideChain", sideChain, false);
    StoreTargets(context);
    reset.Store(context.Child("MIDIReset"));

    const ZStoreContext followerElement = context.Child("Envelope");
    // In former versions the follower was the only source, with a switch of its own.
    bool follows = false;
    if (followerElement.LoadValue("Enabled", follows))
        stored = follows ? ZLFOMode::Envelope : ZLFOMode::Normal;
    SetMode(stored);
    follower.Store(followerElement);
    envelope.adsr.Store(context.Child("MIDIEnvelope"));
    envelope.Store(context.Child("AudioEnvelope"));
    randomizer.Store(context.Child("Random"));
    pitch.Store(context.Child("Pitch"));

    shape.Store(context.Child("Signal"));
    sync.Store(context.Child("Sync"));
}

void ZLFO::Reset::Store(const ZStoreContext& context) {
    context.Value("Enabled", enabled, false);
    context.Within(0, 1).Value("MinVelocity", minVelocity, 0);
    context.Within(0, 1).Value("MaxVelocity", maxVelocity, 1);
    context.Within(0, 1).Value("Phase", phase, 0);
    context.Within(0, 16).Value("Channel", channel, 0);
}
