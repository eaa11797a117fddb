#include "plugin/shell/product_shell.h"

#include <thread>

#include "values/store_context.h"

ZTarvickAudioEffectPlugin::ZTarvickAudioEffectPlugin(const ZProduct& product)
    : ZAudioEffectPluginToAudioPluginAdapter(product) {
    if (!LoadDefaultSettings()) LoadActivePreset();
    InitProcessing();
    if (!product.features.presetSlots) return;

    currentSlot = 0;  // the default settings may have been stored while another slot was current
    StoreSettings(ZStoreContext::Saving(slots[0]));
    for (int slot = 1; slot < SlotCount; ++slot) slots[slot].Assign(slots[0]);
    switchTask.emplace([this] { FollowProgramChange(); });
}

// An editor reads texts and names without a lock, so it does the switch on its own thread. The lock keeps an
// editor from being built meanwhile.
void ZTarvickAudioEffectPlugin::FollowProgramChange() {
    ZLockGuard guard(stateLock);
    if (ZShellListener* const editor = listener)
        editor->OnPresetRequested();
    else
        SwitchToRequestedPreset();
}

void ZTarvickAudioEffectPlugin::ProcessProgramChange(int delta, double beats, int channel, int program) {
    ZAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(delta, beats, channel, program);
    if (!switchTask) return;
    if (program % SlotCount != currentSlot) OutdateNotes();
    requestTime = std::chrono::steady_clock::now();
    requestedSlot = program % SlotCount;
    switchTask->Request();
}

// In an export, blocks wait until the slot is switched, since the export could be over before. In live
// playback they do not. This is the only case in which a block waits for the work of another thread.
void ZTarvickAudioEffectPlugin::AwaitChanges(int count) {
    if (requestedSlot != NoSlot) {
        const auto patience = requestTime + std::chrono::seconds(1);
        const bool mayWait = IsHostOffline() || RunsAhead();
        while (mayWait && requestedSlot != NoSlot && std::chrono::steady_clock::now() < patience)
            std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    playedSinceLook += count;
    // Measures the lead over real time for the next program change. Seldom, since reading a clock is slow.
    if (playedSinceLook > SamplesPerLook) MeasureLead();
}

void ZTarvickAudioEffectPlugin::MeasureLead() {
    const auto now = std::chrono::steady_clock::now();
    const std::chrono::duration<double> passed = now - std::exchange(lookTime, now);
    const double played =
        static_cast<double>(std::exchange(playedSinceLook, 0)) / GetPathSettings().sampleRate;
    // Sound cards deviate from real time by less than this. So live playback builds up no lead, and soon
    // loses the one that it gets when blocks catch up after a delay.
    constexpr double SlowestExport = 1.05;
    secondsAhead = std::clamp(secondsAhead + played / SlowestExport - passed.count(), 0.0, 1.0);
}

// Whether more was played than real time allows, as in an export that the host does not report. Up to one
// block ahead is normal, since hosts cut blocks into pieces that follow each other at once.
bool ZTarvickAudioEffectPlugin::RunsAhead() {
    constexpr double Tolerance = 0.01;  // seconds
    const ZBlockPath::Settings settings = GetPathSettings();
    MeasureLead();
    return secondsAhead > Tolerance + static_cast<double>(settings.longestBlock) / settings.sampleRate;
}

void ZTarvickAudioEffectPlugin::SwitchToRequestedPreset() {
    int slot = requestedSlot;
    if (slot == NoSlot) return;
    ZBoundary("ZTarvickAudioEffectPlugin::SwitchPreset", [&] { SwitchPreset(slot); });
    // Unless another slot has been requested meanwhile.
    requestedSlot.compare_exchange_strong(slot, NoSlot);
    SetHeldParameters();
}

void ZTarvickAudioEffectPlugin::SwitchPreset(int slot) {
    if (slot == currentSlot) return;
    {
        const Suspension suspension(*this);
        ExchangeSlots(slot);
        InitProcessing();
    }
    SendAllParametersToHost();
    NotifySettingsReplaced();
}

void ZTarvickAudioEffectPlugin::ExchangeSlots(int slot) {
    ZLockGuard guard(stateLock);
    ZXMLItem settings;
    ExchangeSettings(ZStoreContext::Saving(settings));
    slots[currentSlot].Assign(settings);
    previousSlot = currentSlot.Get();
    currentSlot = slot;
    ExchangeSettings(ZStoreContext::Loading(slots[slot]));
}

void ZTarvickAudioEffectPlugin::SetUpsampling(int factor, bool highQuality) {
    const Suspension suspension(*this);
    upsampling = std::clamp(factor, 1, MaxUpsampling);
    highQualityUpsampling = highQuality;
    InitProcessing();
    SendStateChange();
}

ZBlockPath::Settings ZTarvickAudioEffectPlugin::GetPathSettings() const {
    ZBlockPath::Settings settings = ZAudioEffectPluginToAudioPluginAdapter::GetPathSettings();
    settings.upsampling = upsampling;
    settings.highQualityUpsampling = highQualityUpsampling;
    return settings;
}

void ZTarvickAudioEffectPlugin::StoreProduct(const ZStoreContext& context) {
    const ZProduct::Features& features = GetProduct().features;
    if (features.upsampling) {
        context.Within(1, MaxUpsampling).Value("upsampling", upsampling);
        context.AlwaysValue("hqupsampling", highQualityUpsampling, true);
    }
    if (features.presetSlots) StorePresetSlots(context);
}

void ZTarvickAudioEffectPlugin::StorePresetSlots(const ZStoreContext& context) {
    int index = currentSlot;
    context.Value("PresetIndex", index);
    if (index >= 0 && index < SlotCount) currentSlot = index;
    if (!context.IsSaving()) requestedSlot = NoSlot;
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (slot == currentSlot) continue;
        const ZString name = "Preset" + ZString::FromInteger(slot);
        if (!context.HasChild(name)) continue;
        ZXMLItem& stored = context.Child(name).GetItem();
        if (context.IsSaving()) {
            stored.Assign(slots[slot]);
            stored.SetName(name);
        } else {
            slots[slot].Assign(stored);
        }
    }
}

std::unique_ptr<ZAudioPlugin> ZCreateProductShell(const ZProduct& product) {
    return ZBoundary("ZCreateProductShell", std::unique_ptr<ZAudioPlugin>(),
                     [&]() -> std::unique_ptr<ZAudioPlugin> {
                         return std::make_unique<ZTarvickAudioEffectPlugin>(product);
                     });
}
