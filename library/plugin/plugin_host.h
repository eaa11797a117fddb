#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "plugin/effect.h"

// The shell's end of the link to its effect. It owns the effect and carries the numbered messages between the
// effect, the shell and the editor. Audio does not come this way: the shell calls the effect directly.
class ZPluginHost {
public:
    virtual ~ZPluginHost();
    ZPluginHost(const ZPluginHost&) = delete;
    ZPluginHost& operator=(const ZPluginHost&) = delete;

    const ZString& GetName() const { return name; }
    ZPluginInfo& GetInfo() const { return *info; }
    // Messages about controls go to the effect's own editor, all others to the effect.
    intptr_t Send(int message, const ZPluginMessageArguments& arguments = {});
    // Receives the effect's messages, on any thread.
    intptr_t Dispatch(int message, const ZPluginMessageArguments& arguments);

    // The messages for the parameter panel mostly come from the audio thread, so they only leave a mark.
    void NotifyRefreshAll() { isRefreshWanted = true; }
    // A negative index stands for the panel's layout.
    void NotifyParameterChanged(int index);
    // For the panel: whether the effect has sent such a message since the last call.
    bool TakeRefreshAll() { return isRefreshWanted.exchange(false); }
    bool TakeParameterChange(int index) {
        return HasChangeMark(index) && GetChangeMark(index).exchange(false);
    }

    // Handlers of the effect's messages, called on the thread that sends them. `notifications` is indexed by
    // the message. Set them before the effect runs.
    std::function<void(intptr_t value)> onRequest;
    std::function<void(int index)> onRecordChanged;
    std::array<std::function<void()>, ZPluginMessage::LastToHost + 1> notifications;
    // Empty while the effect has no editor of its own. For the GUI thread.
    ZPluginLink editor;

protected:
    ZPluginHost(ZEffectFactory effectFactory, const ZString& effectName)
        : factory(effectFactory), name(effectName) {}

private:
    friend class ZPluginSystem;
    bool Connect();
    bool Describe();
    void MakeChangeMarks();
    bool HasChangeMark(int index) const { return index < std::ssize(changeMarks) - 1; }
    std::atomic<bool>& GetChangeMark(int index) { return changeMarks[std::max(index, -1) + 1]; }

    const ZEffectFactory factory;
    const ZString name;
    ZAudioEffectPlugin* effect = nullptr;
    ZPluginInfo* info = nullptr;
    std::atomic<bool> isRefreshWanted = false;
    std::vector<std::atomic<bool>> changeMarks;
};

class ZAudioEffectPluginHost final : public ZPluginHost {
public:
    ZAudioEffectPlugin& GetEffect() {
        return *reinterpret_cast<ZAudioEffectPlugin*>(Send(ZPluginMessage::GetEffect));
    }

private:
    friend class ZPluginSystem;
    ZAudioEffectPluginHost(ZEffectFactory effectFactory, const ZString& effectName)
        : ZPluginHost(effectFactory, effectName) {}
};

// Makes effects from their factories.
class ZPluginSystem {
public:
    enum class Result { Created = 0, NoFactory = 4, NotConnected = 5, NoDescription = 6 };

    // The effect is connected, has described itself and is initialized. After a failure `host` is as it was.
    static Result CreatePlugin(ZEffectFactory factory, const ZString& name,
                               std::unique_ptr<ZAudioEffectPluginHost>& host);
};
