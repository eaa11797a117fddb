#include "plugin/shell/shell.h"

#include "core/files/files.h"
#include "dsp/vector.h"
#include "plugin/parameters/parameter_adapters.h"
#include "plugin/parameters/special_parameters.h"
#include "plugin/shell/configuration.h"

namespace {

const ZHostTimeInfo UnknownTime;

}  // namespace

ZAudioEffectPluginToAudioPluginAdapter::ZAudioEffectPluginToAudioPluginAdapter(const ZProduct& product)
    : ZAudioPlugin(product) {
    ConnectEffect();
    BuildParameterTable();
    ConnectEffectHost();
    controllers.AssignDryWet();
    // Without a home folder there is no list.
    ZBoundary("LoadActivePresetsFile", [&] {
        const ZString folder = ZGetSystemPath(ZSystemPath::UserData);
        activePresets.Load(ZCombinePath(folder, ZString(product.name) + "presets.active"));
        LoadBuiltInPresets(ZCombinePath(folder, ZString(product.name) + "presets.xml"));
    });
}

ZAudioEffectPluginToAudioPluginAdapter::~ZAudioEffectPluginToAudioPluginAdapter() {
    // The effect is destroyed after most of the shell, which it must not call any more.
    effectHost->notifications = {};
}

void ZAudioEffectPluginToAudioPluginAdapter::ConnectEffect() {
    const auto result = ZPluginSystem::CreatePlugin(GetProduct().createEffect, GetProduct().name, effectHost);
    if (result != ZPluginSystem::Result::Created) throw ZException("Error creating plugin.");
    effect = &effectHost->GetEffect();

    ZPluginInfo& info = effect->info;
    effect->lock = &processingLock;
    info.displayState = &displayState;
    if (GetProduct().features.sinc) effect->sinc = &sinc;
    if (info.midiReceiver) AddListener(*info.midiReceiver);
    needsHostTime = (info.flags & ZPluginInfo::NeedsHostTime) || GetProduct().features.modulators;
    meters.hasReduction = info.flags & ZPluginInfo::GainReductionMeter;

    const bool surround =
        ZBoundary("IsSurroundEnabled", false, [] { return ZPluginConfiguration().IsSurroundEnabled(); });
    channels.Build(std::min(info.inputBusCount, info.maximumInputBusCount), surround);
}

void ZAudioEffectPluginToAudioPluginAdapter::ConnectEffectHost() {
    auto& notifications = effectHost->notifications;
    notifications[ZPluginMessage::BlockLengthChanged] = [this] { ReadMaximumBlockLength(); };
    ReadMaximumBlockLength();
    if (!HasDynamicParameters()) return;
    notifications[ZPluginMessage::ParametersWillChange] = [this] { RemoveEffectParameters(); };
    notifications[ZPluginMessage::ParametersChanged] = [this] { RebuildParameters(); };
    notifications[ZPluginMessage::ObjectsChanged] = [this] {
        ZLockGuard guard(processingLock);
        for (ZAutomationAdapter* adapter : GetAdapters()) NeedUpdateEditor(*adapter);
    };
}

// A group's record names the section of the records that follow.
void ZAudioEffectPluginToAudioPluginAdapter::AddEffectParameters() {
    using Info = ZPluginParameterInfo;
    ZString section;
    recordAdapters.assign(effect->info.parameters.Count(), nullptr);
    for (int index = 0; index < effect->info.parameters.Count(); ++index) {
        const Info& info = *effect->info.parameters[index];
        if (info.Has(Info::EndsGroup)) section.Clear();
        if (!info.Has(Info::HostParameter)) continue;
        if (info.type == Info::Type::Button) throw ZException("Invalid plugin parameter type.");
        if (info.type == Info::Type::Group) section = info.name;
        if (info.type == Info::Type::None || !info.IsNumber()) continue;
        auto adapter = std::make_unique<ZParameterBase>(*effect, index, section);
        adapter->temporary = HasDynamicParameters();
        recordAdapters[index] = adapter.get();
        parameters.Add(std::move(adapter));
    }
    for (const ZPluginSpecialParameterInfo& special : effect->info.specialParameters)
        specialAdapters.Add(&AddSpecialParameter(special));
}

void ZAudioEffectPluginToAudioPluginAdapter::BuildParameterTable() {
    AddEffectParameters();
    if (GetProduct().features.multiParameters) {
        for (int number = 0; number < MultiParameterCount; ++number) {
            multiParameters.Add(std::make_unique<ZMultiParameter>(*this, processingLock, number,
                                                                  multiParameterModes[number]));
            multiParameters[number]->Register(parameters);
        }
    }
    if (const ZModulatorFactory create = GetProduct().features.modulators) {
        for (int number = 0; number < ModulatorCount; ++number) {
            modulators.Add(create(*this, *effect, number));
            modulators[number]->Register(parameters);
        }
    }
    RebuildParameterTable();
    heldParameters.Resize(parameters.GetCount());
}

void ZAudioEffectPluginToAudioPluginAdapter::RemoveEffectParameters() {
    ZBoundary("ZAudioPlugin::DestroyTemporaryAutomationAdapters", [this] {
        if (ZShellListener* const editor = listener) editor->OnParametersWillChange();
    });
    const Suspension suspension(*this);
    ZLockGuard guard(processingLock);
    recordAdapters.Clear();
    specialAdapters.Clear();
    DestroyTemporaryAutomationAdapters();
}

void ZAudioEffectPluginToAudioPluginAdapter::RebuildParameters() {
    const Suspension suspension(*this);
    RemoveEffectParameters();
    ZLockGuard guard(processingLock);
    // The parameters before a faulty record still work.
    ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::RebuildParameters", [this] { AddEffectParameters(); });
    RebuildParameterTable();
    for (const auto& multiParameter : multiParameters) multiParameter->ResolveTargets();
    for (const auto& modulator : modulators) modulator->ResolveTargets();
    controllers.ResolveParameters();
}

ZAutomationAdapter& ZAudioEffectPluginToAudioPluginAdapter::AddSpecialParameter(
    const ZPluginSpecialParameterInfo& special) {
    const auto prepare = [&](ZAutomationAdapter& adapter) {
        adapter.temporary = HasDynamicParameters();
        adapter.sectionText = special.section;
        adapter.sortKey = special.sortKey;
    };
    if (const auto* ready = std::get_if<ZAutomationAdapter*>(&special.object)) {
        prepare(**ready);
        parameters.Add(**ready);
        return **ready;
    }
    std::unique_ptr<ZAutomationAdapter> adapter;
    if (const auto* generator = std::get_if<ZSignalGenerator*>(&special.object))
        adapter = std::make_unique<ZParameterSignalGenerator>(*effect, special.name, **generator);
    else
        adapter = std::make_unique<ZParameterADSR>(*effect, special.name, *std::get<ZADSR*>(special.object));
    ZAutomationAdapter& added = *adapter;
    prepare(added);
    parameters.Add(std::move(adapter));
    return added;
}

ZAutomationAdapter* ZAudioEffectPluginToAudioPluginAdapter::FindAdapter(
    const ZPluginSpecialParameterInfo::Object& object) const {
    for (int index = 0; index < specialAdapters.Count(); ++index)
        if (effect->info.specialParameters[index].object == object) return specialAdapters[index];
    return nullptr;
}

int ZAudioEffectPluginToAudioPluginAdapter::FindRecord(const ZAutomationAdapter& adapter) const {
    const auto found = std::ranges::find(recordAdapters, &adapter);
    return found == recordAdapters.end() ? -1 : static_cast<int>(found - recordAdapters.begin());
}

void ZAudioEffectPluginToAudioPluginAdapter::SetListener(ZShellListener* newListener) {
    ZLockGuard guard(stateLock);
    listener = newListener;
}

void ZAudioEffectPluginToAudioPluginAdapter::NotifySettingsReplaced() {
    if (ZShellListener* const editor = listener)
        ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::ActualiseAfterLoading",
                  [editor] { editor->OnSettingsReplaced(); });
}

void ZAudioEffectPluginToAudioPluginAdapter::BeginAnew() {
    ZAudioPlugin::BeginAnew();
    // Some hosts call this on their audio thread, which must not wait for settings that are being loaded.
    std::optional<ZLockGuard> guard;
    if (modulators.IsEmpty() || !LockProcessing(guard)) return;
    for (const auto& modulator : modulators) modulator->Forget();
}

void ZAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
    ZAudioPlugin::InitProcessing();
    ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::InitProcessing",
              [this] { effect->OnProcessingInitialized(); });
}

int ZAudioEffectPluginToAudioPluginAdapter::PrepareEffect(int channelCount, int rate) {
    effect->Prepare(channelCount, rate);
    effect->Update();
    for (const auto& multiParameter : multiParameters) multiParameter->sampleRate = rate;
    for (const auto& modulator : modulators) modulator->Prepare(rate);
    meters.Prepare(channelCount, GetPathSettings().sampleRate);
    return effect->GetLatency();
}

ZAudioPlugin::PieceLimits ZAudioEffectPluginToAudioPluginAdapter::PreProcess(const ZPorts& ports, int count) {
    meters.MeasureInput(ports, count);
    if ((!heldControllers.IsEmpty() || !heldNotes.IsEmpty()) && !AreSettingsChanging()) FollowHeldMIDI();
    PieceLimits limits{maximumBlockLength, maxLFOBlockSize};
    if (HasSwitches())
        for (const auto& multiParameter : multiParameters)
            if (multiParameter->FollowValue()) limits.longest = std::min(limits.longest, limits.whileRamping);
    for (const auto& modulator : modulators)
        if (modulator->IsRunning()) limits.longest = std::min(limits.longest, limits.whileRamping);
    if (!comingNotes.IsEmpty()) limits.longest = std::min(limits.longest, limits.whileRamping);
    return limits;
}

void ZAudioEffectPluginToAudioPluginAdapter::Process(const float* const* inputs, float* const* outputs,
                                                     int count) {
    ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::Process", [&] {
        PrepareForProcessing(inputs, count);
        effect->UpdateIfNeeded();
        // Parameters begin at the values that modulators have just set, without a ramp.
        if (isFirstPiece) effect->SynchronizeParameterValues();
        effect->Process(needsHostTime ? hostTime : UnknownTime, inputs, outputs, count);
        // NaN or infinity must not reach the host: filters of later effects would keep them for ever.
        const int channelCount = channels.GetProcessingChannelCount();
        for (int channel = 0; channel < channelCount; ++channel) ZSilenceInvalid(outputs[channel], count);
        AfterProcess(outputs, count);
    });
}

// Everything that moves parameters while the audio runs.
void ZAudioEffectPluginToAudioPluginAdapter::PrepareForProcessing(const float* const* inputs, int count) {
    HearNotesUntil(GetHostPosition(count - 1));
    bool anyMoved = false;
    if (HasSwitches()) {
        for (const auto& multiParameter : multiParameters) {
            if (!multiParameter->FollowValue()) continue;
            multiParameter->AdvanceSwitch(count);
            anyMoved = true;
        }
    }
    for (const auto& modulator : modulators) {
        if (!modulator->IsRunning()) continue;
        modulator->Process(
            {hostTime, inputs, channels.GetInputBusCount(), channels.GetProcessingChannelCount(), count});
        anyMoved = true;
    }
    if (anyMoved) interpolation.AcceptWritten();
}

bool ZAudioEffectPluginToAudioPluginAdapter::SkipBlock(int count) {
    if (effect->GetTailSize() != 0 || !effect->IsSilent()) return false;
    effect->ProcessSilence(count);
    return true;
}

void ZAudioEffectPluginToAudioPluginAdapter::PostProcess(const ZPorts& ports, int count) {
    meters.MeasureOutput(ports, displayState, count);
    displayState.ResetFactors();
}

void ZAudioEffectPluginToAudioPluginAdapter::SendAutomation(int index, double value) {
    ZAudioPlugin::SendAutomation(index, value);
    for (const auto& multiParameter : multiParameters) multiParameter->RecordParameterChange(index, value);
    for (const auto& modulator : modulators) modulator->RecordParameterChange(index, value);
}

void ZAudioEffectPluginToAudioPluginAdapter::ProcessNote(int delta, double beats, int channel, int note,
                                                         double velocity, bool on) {
    const Note played = {delta, beats, channel, note, velocity, on};
    if (AreSettingsChanging() && !heldNotes.IsFull()) return heldNotes.Add(played);
    FollowHeldMIDI();
    PlayNote(played);
}

void ZAudioEffectPluginToAudioPluginAdapter::PlayNote(const Note& played) {
    AwaitNote(played);
    if (played.on) controllers.OnNote(played.channel, played.note, pitchBend);
}

void ZAudioEffectPluginToAudioPluginAdapter::AwaitNote(const Note& played) {
    if (modulators.IsEmpty() || (played.delta <= 0 && comingNotes.IsEmpty())) return HearNote(played);
    if (comingNotes.IsFull()) HearAllNotes();
    comingNotes.Add(played);
}

void ZAudioEffectPluginToAudioPluginAdapter::HearNote(const Note& heard) {
    const auto [delta, beats, channel, note, value, on] = heard;
    if (note == ZNoteQueue::Wheel) return ZAudioPlugin::ProcessPitchBend(delta, beats, channel, value);
    ZAudioPlugin::ProcessNote(delta, beats, channel, note, value, on);
    // Within a block the lock is held already, so all its notes are played even if settings begin to change.
    std::optional<ZLockGuard> guard;
    if (modulators.IsEmpty() || !LockProcessing(guard)) return;
    if (on && !IsBypassed()) BeginNote(delta);
    for (const auto& modulator : modulators) modulator->ProcessNote(channel + 1, note, value, on);
}

void ZAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(int delta, double beats, int channel, int note,
                                                               double value) {
    ZAudioPlugin::ProcessAftertouch(delta, beats, channel, note, value);
    FollowController(channel, ZMIDIControllerSlot::Aftertouch, value);
}

void ZAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(int delta, double beats, int channel,
                                                              double value) {
    FollowController(channel, ZMIDIControllerSlot::PitchBend, (value + 1) / 2);
    AwaitNote({delta, beats, channel, ZNoteQueue::Wheel, value, false});
    pitchBend = value;  // for the notes that come next
}

bool ZAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(int delta, double beats, int channel,
                                                                   int controller, double value) {
    ZAudioPlugin::ProcessMIDIController(delta, beats, channel, controller, value);
    FollowController(channel, controller, value);
    return true;
}

// While settings are being replaced, the musician means the new ones: the controller is held for them.
void ZAudioEffectPluginToAudioPluginAdapter::FollowController(int channel, int controller, double value) {
    if (AreSettingsChanging()) return heldControllers.Hold(channel * ControllerCount + controller, value);
    FollowHeldMIDI();
    controllers.OnController(channel, controller, value);
}

void ZAudioEffectPluginToAudioPluginAdapter::FollowHeldMIDI() {
    heldControllers.TakeAll([this](int index, double value) {
        controllers.OnController(index / ControllerCount, index % ControllerCount, value);
    });
    heldNotes.TakeUntil(INT_MAX, [this](const Note& held) { PlayNote(held); });
}

void ZAudioEffectPluginToAudioPluginAdapter::SetChannelMode(ZChannelMode mode) {
    const Suspension suspension(*this);
    {
        // A block that still runs has buffers for the channels of the old mode only.
        ZLockGuard guard(processingLock);
        channels.mode = mode;
    }
    InitProcessing();
    SendStateChange();
}

void ZAudioEffectPluginToAudioPluginAdapter::SetSinc(bool on) {
    const Suspension suspension(*this);
    sinc = on;
    InitProcessing();
    SendStateChange();
}

void ZAudioEffectPluginToAudioPluginAdapter::SetMaxLFOBlockSize(int samples) {
    maxLFOBlockSize = samples;
    SendStateChange();
}

void ZAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount) {
    {
        // The effect is not told of the new values, so no block may run until the effect is prepared again.
        const Suspension suspension(*this);
        RandomizeParameters(amount);
        InitProcessing();
    }
    SendAllParametersToHost();
    NotifySettingsReplaced();
}

void ZAudioEffectPluginToAudioPluginAdapter::RandomizeParameters(double amount) {
    ZLockGuard stateGuard(stateLock);
    ZLockGuard processingGuard(processingLock);
    for (ZAutomationAdapter* adapter : parameters.GetAdapters())
        ZBoundary("ZAudioPlugin::AutomationAdapter::Randomize", [&] { adapter->Randomize(amount); });
    if (amount >= 1)
        for (const auto& modulator : modulators) modulator->Randomize(parameters);
}
