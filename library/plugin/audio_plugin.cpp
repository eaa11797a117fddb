#include "plugin/audio_plugin.h"

#include <cmath>
#include <utility>

#include "dsp/fade.h"
#include "plugin/audio/flush_to_zero.h"
#include "plugin/audio_plugin_adapter.h"
#include "plugin/parameters/host_names.h"
#include "values/rounding.h"

namespace {

// Rounds to a whole beat, since hosts are a little off. Some report the start of the next bar.
double FindBar(const ZHostTimeInfo& time) {
    if (!std::isfinite(time.barPosition)) return -1;
    if (time.signatureNumerator <= 0 || time.signatureDenominator <= 0) return time.barPosition;
    const int beatsPerQuarter = std::max(1, time.signatureDenominator / 4);
    const double bar = ZRoundHalfUp(beatsPerQuarter * time.barPosition) / beatsPerQuarter;
    return bar > time.position ? bar - 4.0 * time.signatureNumerator / time.signatureDenominator : bar;
}

constexpr double SmallestJump = 2;  // quarter notes

}  // namespace

template <typename Result, typename Question>
Result ZAudioPlugin::Ask(const char* label, int index, Question question) const {
    return ZBoundary(label, Result(), [&]() -> Result {
        ZLockGuard guard(index < GetParameterCount() ? nullptr : &processingLock);
        const auto [adapter, local] = parameters.Find(index);
        return adapter ? question(*adapter, local) : Result();
    });
}

void ZAudioPlugin::DestroyTemporaryAutomationAdapters() {
    parameters.RemoveTemporary();
    interpolation.Build(parameters);
}

void ZAudioPlugin::RebuildParameterTable() {
    parameters.Build();
    for (ZAutomationAdapter* adapter : parameters.GetAdapters())
        if (!adapter->plugin) adapter->plugin = this;
    interpolation.Build(parameters);
}

bool ZAudioPlugin::SetSampleRate(double rate) {
    const int rounded = ZTruncate<int>(ZRoundHalfUp(rate));
    if (rounded <= 100 || rounded > 10'000'000) return false;
    hostSampleRate = rounded;
    return true;
}

void ZAudioPlugin::SetBlockSize(int samples) {
    blockSize = std::clamp(samples, 16, 8192);
}

void ZAudioPlugin::SetChannelCounts(int inputs, int outputs) {
    if (channels.SetConnected(inputs, outputs)) InitProcessing();
}

ZBlockPath::Settings ZAudioPlugin::GetPathSettings() const {
    return {.sampleRate = hostSampleRate,
            .longestBlock = blockSize,
            .copyInputsInPlace = product.features.copyInputsInPlace,
            .clipLevel = product.features.clipsOutput ? 1.0 : -1.0};
}

void ZAudioPlugin::InitProcessing() {
    ZBoundary("ZAudioPlugin::InitProcessing", [&] {
        const int latencyBefore = totalLatency;
        {
            // In a suspension the settings are being replaced: the old sound fades out and the new one in.
            // Otherwise the host starts the processing.
            if (IsSuspended())
                cutFade.Cut();
            else
                BeginAnew();
            const Suspension suspension(*this);
            ZLockGuard stateGuard(stateLock);
            ZLockGuard processingGuard(processingLock);
            const ZBlockPath::Settings settings = GetPathSettings();
            processingSampleRate = settings.sampleRate * settings.upsampling;
            path.Prepare(channels, settings);
            // Values that were set until now apply from the first sample on, without a fade.
            isSwitched = false;
            switchRest = 0;
            isFirstPiece = true;
            path.SetLatency(PrepareEffect(channels.GetProcessingChannelCount(), processingSampleRate));
            totalLatency = path.GetLatency();
        }
        if (hostAdapter && totalLatency != latencyBefore) hostAdapter->PrepareProcessing();
    });
}

ZAudioPlugin::Suspension::~Suspension() {
    --plugin.processingSuspended;
    plugin.SetHeldParameters();
}

bool ZAudioPlugin::LockProcessing(std::optional<ZLockGuard>& guard) {
    // A thread that holds the lock for long suspends the processing first: any other wait is short.
    if (processingLock.Acquire(0) != 0) {
        if (IsSuspended()) return false;
        processingLock.Acquire();
    }
    guard.emplace(processingLock, std::adopt_lock);
    return true;
}

void ZAudioPlugin::SetHeldParameters() {
    if (heldParameters.IsEmpty() || AreSettingsChanging()) return;
    ZLockGuard guard(processingLock);
    heldParameters.TakeAll([this](int index, double value) { SetParameter(index, value); });
}

void ZAudioPlugin::ProcessAudio(const float* const* inputs, float* const* outputs, int count,
                                bool replacing) {
    if (!outputs || !outputs[0] || count <= 0) return;
    songClock.Advance(count * hostTime.tempo / (hostSampleRate * 60.0));
    nextSample = hostTime.samplePosition + count;
    ZBoundary("ZAudioPlugin::ProcessAudio", [&] {
        AwaitChanges(count);
        std::optional<ZLockGuard> guard;
        // Asked again under the lock: a suspension may have begun since the first check.
        if (IsSuspended() || !LockProcessing(guard) || IsSuspended()) {
            EndBlock();
            if (!replacing) return;
            cutFade.Follow(true);
            Silence(outputs, count);
            return FadeCuts(outputs, count);
        }
        SetHeldParameters();
        // Only with `replacing`: otherwise the outputs hold other sound too, which must not be faded.
        if (replacing && cutFade.Follow(false)) path.FadeInputsIn();

        const ZFlushToZero flushToZero;
        const int longest = path.GetLongestBlock();
        for (int offset = 0; offset < count; offset += longest)
            ProcessPart(inputs, outputs, offset, std::min(count - offset, longest), replacing);
        EndBlock();
        if (replacing) FadeCuts(outputs, count);
    });
}

void ZAudioPlugin::FadeCuts(float* const* outputs, int count) {
    int noteStart = std::exchange(firstNote, ZCutFade::NoNote);
    // A note that some hosts place behind the end of the block is played at its end. Up-sampling delays input
    // and output, half of the latency each; a note only gets the second half.
    if (noteStart < ZCutFade::NoNote) noteStart = std::min(noteStart, count) + totalLatency / 2;
    cutFade.Process({outputs, channels.GetGivenOutputs(), count, noteStart}, hostSampleRate, totalLatency);
}

void ZAudioPlugin::Silence(float* const* outputs, int count) const {
    for (int channel = 0; channel < channels.GetGivenOutputs(); ++channel)
        if (outputs[channel]) std::fill_n(outputs[channel], count, 0.0f);
}

void ZAudioPlugin::ProcessPart(const float* const* inputs, float* const* outputs, int offset, int count,
                               bool replacing) {
    partStart = offset;
    ZPorts ports = path.Connect(inputs, outputs, offset);
    limits = PreProcess(ports, count);
    path.Process(ports, count, bypassed, replacing, *this);
    PostProcess(ports, count);
}

void ZAudioPlugin::ProcessBlock(ZPorts& ports, int count) {
    int longest = std::min({limits.longest, FollowSwitches(count), count});
    bool interpolating = false;
    if (isFirstPiece || count <= limits.whileRamping) {
        interpolation.Synchronize();
    } else if (interpolation.Prepare(count)) {
        interpolating = true;
        longest = std::min(longest, limits.whileRamping);
        Update();
    }
    ProcessPieces(ports, count, longest, interpolating);
    if (!interpolating) return;
    interpolation.Finish();
    Update();
}

// When a switch has moved, effects fade out and change between two pieces of a block (ZQuietSwitch). So even
// long blocks are cut into pieces then. Answers how long these may be.
int ZAudioPlugin::FollowSwitches(int count) {
    constexpr double seconds = 1.6 * ZFadeSeconds;
    const int length = static_cast<int>(seconds * processingSampleRate) + 1;
    if (isSwitched && isSwitched.exchange(false)) switchRest = length;
    if (switchRest <= 0) return count;
    const int rest = std::exchange(switchRest, switchRest - count);
    return std::max(rest, length / 4);
}

// Cuts the block into pieces, between which parameter ramps, switches and modulators advance.
void ZAudioPlugin::ProcessPieces(ZPorts& ports, int count, int longest, bool interpolating) {
    const double blockPosition = hostTime.position;
    const double beatsPerSample = hostTime.tempo / (processingSampleRate * 60.0);
    // The host reports one position for its whole block, and this may be a later part of the block.
    const double samplesBefore = static_cast<double>(partStart) * path.GetUpsampling();
    for (int done = 0; done < count;) {
        // Pieces of nearly equal length, since effects ramp over one piece: a much shorter one would click.
        const int rest = count - done;
        const int length = rest / ((rest + longest - 1) / longest);
        pieceStart = done;
        if (needsHostTime && blockPosition >= 0)
            hostTime.position = blockPosition + (samplesBefore + done) * beatsPerSample;
        Process(ports.inputs.data(), ports.outputs.data(), length);
        isFirstPiece = false;
        done += length;
        if (done == count) break;
        ports.Advance(length);
        if (interpolating) {
            interpolation.Advance(length);
            Update();
        }
    }
    if (pieceStart > 0) ports.Advance(-pieceStart);
    pieceStart = NoPiece;
    hostTime.position = blockPosition;
}

void ZAudioPlugin::SetHostTime(const ZHostTimeInfo& time) {
    const double lastTempo = hostTime.tempo;
    const ZHostTransport transport = hostTime.transport;
    hostTime = time;
    hostTime.transport = transport;
    if (!(time.tempo > 0 && std::isfinite(time.tempo))) hostTime.tempo = lastTempo;
    if (!std::isfinite(time.position)) hostTime.position = -1;
    hostTime.barPosition = FindBar(hostTime);
}

void ZAudioPlugin::SetTransport(bool isPlaying, double cycleStart, double cycleEnd) {
    ZHostTransport& transport = hostTime.transport;
    const bool hasCycle = std::isfinite(cycleEnd - cycleStart) && cycleEnd > cycleStart;
    transport.cycleStart = hasCycle ? cycleStart : -1;
    transport.cycleEnd = hasCycle ? cycleEnd : -1;

    const bool wasPlaying = transport.isPlaying;
    transport.hasJumped = isPlaying && std::abs(hostTime.position - lastPlayedPosition) > SmallestJump;
    // A start at another position counts as a jump first, and as playing only from the next block on.
    if (!transport.hasJumped) transport.isPlaying = isPlaying;
    transport.hasChanged = transport.isPlaying != wasPlaying;
    if (isPlaying) lastPlayedPosition = hostTime.position;
    transport.isContinuous = std::abs(hostTime.samplePosition - nextSample) < 1;
    hostTime.position = songClock.Follow(hostTime.position, isPlaying, hasCycle ? cycleEnd - cycleStart : 0);
}

double ZAudioPlugin::GetBeats(int delta) const {
    return hostTime.position + delta * hostTime.tempo / (processingSampleRate * 60.0);
}

void ZAudioPlugin::SetParameter(int index, double value) {
    ZBoundary("ZAudioPlugin::SetParameter", [&] {
        std::optional<ZLockGuard> guard;
        const bool isVisible = index < GetParameterCount();
        // No value is held for a temporary parameter: another parameter may have its index afterwards.
        if (!isVisible && !LockProcessing(guard)) return;
        const auto [adapter, local] = parameters.Find(index);
        if (!adapter || std::isnan(value)) return;
        value = std::clamp(value, 0.0, 1.0);
        if (isVisible && adapter->TakesProcessingLock()) {
            if (!LockProcessing(guard)) return heldParameters.Hold(index, value);
            heldParameters.Drop(index);
        }
        interpolation.OnWritten(index);
        const double before = adapter->GetParameter(local);
        adapter->SetParameter(local, value, ZAutomationAdapter::Follow);
        // Compares the stepped values, since hosts may repeat a value between two steps in every block.
        if (adapter->GetParameter(local) != before && HasSteps(index)) isSwitched = true;
    });
}

void ZAudioPlugin::SetParameterIfChanged(int index, double value) {
    const bool isVisible = index >= 0 && index < GetParameterCount();
    if (isVisible && AreSettingsChanging()) return heldParameters.Hold(index, value);
    if (std::abs(GetParameter(index) - value) > 1e-6) SetParameter(index, value);
}

void ZAudioPlugin::LeadParameter(int index, double value) {
    SetParameter(index, value);
    if (hostAdapter) hostAdapter->ParameterLed(index);
}

double ZAudioPlugin::GetParameter(int index) const {
    // Some settings of former versions lie outside what their parameters reach today.
    return Ask<double>("ZAudioPlugin::GetParameter", index, [&](auto& adapter, int local) {
        const auto held = index < GetParameterCount() ? heldParameters.Find(index) : std::nullopt;
        return held.value_or(std::clamp(adapter.GetParameter(local), 0.0, 1.0));
    });
}

ZPluginParameterInfo::Type ZAudioPlugin::GetParameterType(int index) const {
    return Ask<ZPluginParameterInfo::Type>(
        "ZAudioPlugin::GetParameterType", index,
        [](auto& adapter, int local) { return adapter.GetParameterType(local); });
}

ZString ZAudioPlugin::GetParameterName(int index) const {
    return Ask<ZString>("ZAudioPlugin::GetParameterName", index, [](auto& adapter, int local) {
        const ZString section = ZJoinNames(adapter.nameText, adapter.GetParameterSection(local));
        const ZString name = adapter.GetParameterName(local);
        return section.IsEmpty() ? name : section + " " + name;
    });
}

ZString ZAudioPlugin::GetParameterSection(int index) const {
    return Ask<ZString>("ZAudioPlugin::GetParameterSection", index, [](auto& adapter, int local) {
        return ZJoinNames(adapter.nameText, adapter.GetParameterSection(local));
    });
}

ZString ZAudioPlugin::GetParameterNameWithoutSection(int index) const {
    return Ask<ZString>("ZAudioPlugin::GetParameterNameWithoutSection", index, [](auto& adapter, int local) {
        return adapter.GetParameterNameWithoutSection(local);
    });
}

ZStringList ZAudioPlugin::GetShortParameterNames(int longest) const {
    ZStringList names;
    for (int index = 0; index < GetParameterCount(); ++index) names.Add(GetParameterID(index));
    return ZShortenNames(names, longest);
}

ZStringList ZAudioPlugin::GetParameterTitles() const {
    ZStringList titles, names;
    for (int index = 0; index < GetParameterCount(); ++index) {
        titles.Add(GetParameterNameWithoutSection(index));
        names.Add(GetParameterID(index));
    }
    return ZChooseNames(titles, names);
}

ZString ZAudioPlugin::GetParameterUnitsName(int index) const {
    return Ask<ZString>("ZAudioPlugin::GetParameterUnitsName", index,
                        [](auto& adapter, int local) { return adapter.GetParameterUnitsName(local); });
}

ZString ZAudioPlugin::GetParameterValueName(int index) const {
    return Ask<ZString>("ZAudioPlugin::GetParameterValueName", index,
                        [](auto& adapter, int local) { return adapter.GetParameterValueName(local); });
}

ZString ZAudioPlugin::GetParameterValueNameFrom01(int index, double value) const {
    if (std::isnan(value)) return {};
    return Ask<ZString>("ZAudioPlugin::GetParameterValueNameFrom01", index,
                        [value](auto& adapter, int local) {
                            return adapter.GetParameterValueNameFrom01(local, std::clamp(value, 0.0, 1.0));
                        });
}

std::optional<double> ZAudioPlugin::ParseParameterValueName(int index, const ZString& text) const {
    using Position = std::optional<double>;
    return Ask<Position>("ZAudioPlugin::ParseParameterValueName", index,
                         [&text](auto& adapter, int local) -> Position {
                             const Position value = adapter.ParseParameterValueName(local, text);
                             if (!value || std::isnan(*value)) return std::nullopt;
                             return std::clamp(*value, 0.0, 1.0);
                         });
}

bool ZAudioPlugin::IsHostOffline() const {
    return hostAdapter && hostAdapter->IsOffline();
}

void ZAudioPlugin::SendAutomation(int index, double value) {
    // Set here too, since the value may have been changed without SetParameter.
    if (HasSteps(index)) isSwitched = true;
    if (hostAdapter) hostAdapter->SendAutomation(index, value);
}

void ZAudioPlugin::SendSwitch(int index, bool isOn) {
    if (hostAdapter) hostAdapter->ShowSwitching(index);
    SendAutomation(index, isOn);
}

void ZAudioPlugin::SendAllParametersToHost() {
    if (hostAdapter) hostAdapter->SettingsReplaced();
}

void ZAudioPlugin::ForgetAutomation() {
    if (hostAdapter) hostAdapter->ForgetAutomation();
}

void ZAudioPlugin::GenerateMIDIEvent(int delta, const Message& message) {
    if (!hostAdapter || !product.features.sendsMIDI) return;
    if (pieceStart != NoPiece) delta = GetHostPosition(delta);
    hostAdapter->GenerateMIDIEvent(delta, message);
}

void ZAudioPlugin::ChangeEditorSize(int width, int height) {
    if (hostAdapter) hostAdapter->ChangeEditorSize(width, height);
}

void ZAudioPlugin::SendBypass() {
    if (hostAdapter) hostAdapter->SendBypassAutomation(bypassed);
}

void ZAudioPlugin::EndEdits() {
    if (hostAdapter) hostAdapter->EndEdits();
}

void ZAudioPlugin::SendStateChange() {
    if (hostAdapter) hostAdapter->StateChanged();
}
