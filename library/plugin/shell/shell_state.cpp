// What the shell stores.

#include "plugin/shell/configuration.h"
#include "plugin/shell/shell.h"
#include "values/store_context.h"

// A load that fails keeps what it has read until then. A save that fails throws, since an incomplete state
// must not reach the project.
bool ZAudioEffectPluginToAudioPluginAdapter::Exchange(const ZStoreContext& context,
                                                      const std::function<void()>& body) {
    if (context.IsSaving()) {
        ZLockGuard guard(stateLock);
        body();
        return true;
    }
    const Suspension suspension(*this);
    const bool isComplete = ZBoundary("ZAudioEffectPluginToAudioPluginAdapter::Store", false, [&] {
        ZLockGuard guard(stateLock);
        body();
        return true;
    });
    InitProcessing();
    return isComplete;
}

bool ZAudioEffectPluginToAudioPluginAdapter::Store(const ZStoreContext& context) {
    const bool isComplete = Exchange(context, [&] {
        StoreState(context);
        StoreProduct(context);
    });
    if (!context.IsSaving()) NotifySettingsReplaced();
    return isComplete;
}

void ZAudioEffectPluginToAudioPluginAdapter::StoreSettings(const ZStoreContext& context) {
    Exchange(context, [&] { ExchangeSettings(context); });
    if (context.IsSaving()) return;
    SendAllParametersToHost();
    NotifySettingsReplaced();
}

void ZAudioEffectPluginToAudioPluginAdapter::StoreState(const ZStoreContext& context) {
    context.AlwaysValue("Version", version, FirstVersion);
    ExchangeSettings(context);

    // A choice of quality, as up-sampling is: it stays when another slot or preset is loaded.
    if (GetProduct().features.sinc) context.AlwaysValue("Sinc", sinc, false);
    context.Value("ChannelMode", channels.mode);
    bool surround = false;
    if (context.LoadValue("EnableSurroundProcessing", surround))
        channels.mode = surround ? ZChannelMode::Surround : ZChannelMode::LeftAndRight;
    if (channels.mode == ZChannelMode::Surround && channels.channelsPerBus <= 2)
        channels.mode = ZChannelMode::LeftAndRight;

    bool bypassed = IsBypassed();
    context.Value("Bypass", bypassed, false);
    // During a save the host may have switched the bypass meanwhile.
    if (!context.IsSaving()) SetBypass(bypassed);
    context.Value("MaxLFOBlockSize", maxLFOBlockSize, DefaultLFOBlockSize);
    if (maxLFOBlockSize < 1) maxLFOBlockSize = DefaultLFOBlockSize;
}

void ZAudioEffectPluginToAudioPluginAdapter::ExchangeSettings(const ZStoreContext& context) {
    ZLockGuard stateGuard(stateLock);
    // Blocks wait for the processing lock, also while the host saves: under it, long lists are only copied.
    ZPostponedWriting lists;
    {
        ZLockGuard processingGuard(processingLock);
        ExchangeGuardedSettings(context);
    }
    lists.Finish();
}

void ZAudioEffectPluginToAudioPluginAdapter::ExchangeGuardedSettings(const ZStoreContext& context) {
    ZXMLItem& item = context.GetItem();
    if (context.IsSaving()) {
        item.DeleteSubItems();
        effect->StoreSettings(item);
    } else {
        effect->LoadSettings(item);
    }

    if (!modulators.IsEmpty()) {
        const ZStoreContext element = context.Child("LFOs");
        for (int number = 0; number < modulators.Count(); ++number)
            modulators[number]->Store(element.Child("LFO" + ZString::FromInteger(number)));
    }
    controllers.Store(context);
    if (!multiParameters.IsEmpty()) {
        const ZStoreContext element = context.Child("MultiParameters");
        for (int number = 0; number < multiParameters.Count(); ++number)
            multiParameters[number]->Store(element.Child("MultiParameter" + ZString::FromInteger(number)));
    }
    if (!context.IsSaving())
        for (const auto& modulator : modulators) modulator->OnSettingsLoaded();
    activePresets.Store(context);
    context.Value("CurrentPresetIndex", currentPresetIndex);
}

void ZAudioEffectPluginToAudioPluginAdapter::LoadActivePreset() {
    ZXMLItem settings;
    const bool found =
        ZBoundary("LoadActivePreset", false, [&] { return activePresets.GetCurrentSettings(settings); });
    if (!found) return;
    const ZStoreContext context = ZStoreContext::Loading(settings);
    Exchange(context, [&] {
        // The loaded settings contain an older choice of the active preset.
        const int current = activePresets.current;
        ExchangeSettings(context);
        activePresets.current = current;
        activePresets.editing = false;
        if (!multiParameters.IsEmpty()) controllers.AssignMultiParameters(multiParameters);
    });
    SendAllParametersToHost();
    NotifySettingsReplaced();
}

bool ZAudioEffectPluginToAudioPluginAdapter::LoadDefaultSettings() {
    return ZBoundary("ZAudioPlugin::LoadDefaultSettings", false, [&] {
        ZXMLItem settings;
        if (!ZGlobalConfiguration(GetProduct().name).LoadDefaultSettings(settings)) return false;
        // Defaults that were stored during a bypass would make every new instance start bypassed.
        settings.RemoveAttribute("Bypass");
        Store(ZStoreContext::Loading(settings));
        return true;
    });
}

void ZAudioEffectPluginToAudioPluginAdapter::SetDefaultSettingsToCurrent() {
    ZXMLItem settings("Settings");
    Store(ZStoreContext::Saving(settings));
    ZGlobalConfiguration(GetProduct().name).SetDefaultSettings(settings);
}
