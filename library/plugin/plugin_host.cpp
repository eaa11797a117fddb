#include "plugin/plugin_host.h"

ZPluginHost::~ZPluginHost() {
    if (effect) Send(ZPluginMessage::Close);
}

bool ZPluginHost::Connect() {
    const ZPluginLink::Callback receive = [](void* host, int message,
                                             const ZPluginMessageArguments& arguments) {
        return static_cast<ZPluginHost*>(host)->Dispatch(message, arguments);
    };
    // The factory makes the effect when it is called without one.
    effect = reinterpret_cast<ZAudioEffectPlugin*>(
        Send(ZPluginMessage::AttachHost,
             {{reinterpret_cast<intptr_t>(this), reinterpret_cast<intptr_t>(receive)}}));
    return effect != nullptr;
}

bool ZPluginHost::Describe() {
    info = reinterpret_cast<ZPluginInfo*>(Send(ZPluginMessage::GetInfo));
    if (info) MakeChangeMarks();
    return info != nullptr;
}

// Under the lock, since the audio thread may be setting a mark.
void ZPluginHost::MakeChangeMarks() {
    ZLockGuard guard(effect->lock);
    changeMarks = std::vector<std::atomic<bool>>(info->parameters.Count() + 1);
}

intptr_t ZPluginHost::Send(int message, const ZPluginMessageArguments& arguments) {
    if (message == ZPluginMessage::CreateEditor || message == ZPluginMessage::CloseEditor)
        return ZSendPluginMessage(editor, message, arguments);
    return factory(effect, message, &arguments);
}

intptr_t ZPluginHost::Dispatch(int message, const ZPluginMessageArguments& arguments) {
    if (message < 0 || message > ZPluginMessage::LastToHost) return -1;
    const intptr_t value = arguments.values[0];
    switch (message) {
        case ZPluginMessage::Request:
            if (onRequest) onRequest(value);
            return 0;
        case ZPluginMessage::RecordChanged:
            NotifyParameterChanged(static_cast<int>(value));
            if (onRecordChanged) onRecordChanged(static_cast<int>(value));
            return 0;
        case ZPluginMessage::EnabledChanged:
            NotifyRefreshAll();
            break;
        case ZPluginMessage::ParametersChanged:
            MakeChangeMarks();
            break;
    }
    if (notifications[message]) notifications[message]();
    return 0;
}

void ZPluginHost::NotifyParameterChanged(int index) {
    if (HasChangeMark(index)) GetChangeMark(index) = true;
}

ZPluginSystem::Result ZPluginSystem::CreatePlugin(ZEffectFactory factory, const ZString& name,
                                                  std::unique_ptr<ZAudioEffectPluginHost>& host) {
    if (!factory) return Result::NoFactory;
    std::unique_ptr<ZAudioEffectPluginHost> created(new ZAudioEffectPluginHost(factory, name));
    if (!created->Connect()) return Result::NotConnected;
    if (!created->Describe()) return Result::NoDescription;
    created->Send(ZPluginMessage::Initialize);
    host = std::move(created);
    return Result::Created;
}
