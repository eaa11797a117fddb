#include "plugin/effect.h"

#include <algorithm>
#include <cmath>

#include "core/xml/xml_item.h"
#include "dsp/curves/signal_generator.h"
#include "dsp/pan.h"
#include "dsp/vector.h"
#include "values/store_context.h"

namespace {

template <typename T>
T* GetPointer(intptr_t value) {
    return reinterpret_cast<T*>(value);
}

double GetGain(const ZPluginParameterInfo& level, double value) {
    return level.text ? level.text->gain(value) : std::pow(10, 0.05 * value);
}

bool IsUnity(double gain) {
    return std::abs(gain - 1) < 1e-50;
}

}  // namespace

void ZPluginDisplayState::RollOver() {
    for (Counter& counter : counters) {
        if (counter.count < counter.maximum) counter.flag = false;
        counter.previousValue = counter.value;
        counter.count = 0;
    }
}

intptr_t ZSendPluginMessage(const ZPluginLink& link, int message, const ZPluginMessageArguments& arguments) {
    return link.callback ? link.callback(link.context, message, arguments) : -1;
}

ZPlugin::~ZPlugin() = default;

intptr_t ZPlugin::Dispatch(int message, const ZPluginMessageArguments& arguments) {
    const auto& values = arguments.values;
    const int index = static_cast<int>(values[0]);
    switch (message) {
        case ZPluginMessage::AttachHost:
            AttachHost({reinterpret_cast<ZPluginLink::Callback>(values[1]), GetPointer<void>(values[0])});
            return reinterpret_cast<intptr_t>(this);
        case ZPluginMessage::Close:
            // Waits for any thread that still uses the effect.
            { ZLockGuard guard(lock); }
            delete this;
            return 0;
        case ZPluginMessage::GetInfo:
            return reinterpret_cast<intptr_t>(&info);
        case ZPluginMessage::Initialize:
            Initialize();
            return 0;
        case ZPluginMessage::ParameterChanged:
            OnParameterChange(index);
            if (index < 0 || index >= info.parameters.Count() ||
                info.parameters[index]->Has(ZPluginParameterInfo::NeedsUpdate))
                Update();
            return 0;
        case ZPluginMessage::StoreSettings:
            StoreSettings(*GetPointer<ZXMLItem>(values[0]));
            return 0;
        case ZPluginMessage::LoadSettings:
            LoadSettings(*GetPointer<ZXMLItem>(values[0]));
            return 0;
        case ZPluginMessage::Randomize:
            Randomize(*GetPointer<const double>(values[0]));
            return 0;
        case ZPluginMessage::ExtensionNotify:
            ExtensionNotify();
            return 0;
        case ZPluginMessage::ExtensionQuery:
            return ExtensionQuery(values[0]);
        case ZPluginMessage::ExtensionCommand:
            return ExtensionCommand(values[0], values[1]);
        default:
            return -1;
    }
}

void ZPlugin::UpdateMovedShapes() {
    if (!(info.flags & ZPluginInfo::ShapesMoved)) return;
    info.flags.ClearBits(ZPluginInfo::ShapesMoved);
    for (const ZPluginSpecialParameterInfo& special : info.specialParameters)
        if (const auto* generator = std::get_if<ZSignalGenerator*>(&special.object))
            (*generator)->UpdatePostponed();
}

void ZPlugin::UpdateIfNeeded() {
    if (!(info.flags & (ZPluginInfo::UpdatePending | ZPluginInfo::ShapesMoved))) return;
    UpdateMovedShapes();
    if (!(info.flags & ZPluginInfo::UpdatePending)) return;
    // Cleared first, so that a change during the update requests another one.
    info.flags.ClearBits(ZPluginInfo::UpdatePending);
    Update();
}

void ZPlugin::SynchronizeParameterValues() {
    for (ZPluginParameterInfo* parameter : info.parameters) parameter->processingValue = parameter->value;
}

void ZPlugin::StoreSettings(ZXMLItem& item) {
    for (const ZPluginParameterInfo* parameter : info.parameters) parameter->Store(item);
    ZStoreContext context = ZStoreContext::Saving(item);
    SerializeSettings(context);
}

void ZPlugin::LoadSettings(ZXMLItem& item) {
    for (ZPluginParameterInfo* parameter : info.parameters) parameter->Load(item);
    ZStoreContext context = ZStoreContext::Loading(item);
    SerializeSettings(context);
    OnSettingsLoaded();
    Update();
    SynchronizeParameterValues();
}

void ZPlugin::Randomize(double amount) {
    for (ZPluginParameterInfo* parameter : info.parameters)
        if (parameter->Has(ZPluginParameterInfo::Randomizable)) parameter->Randomize(amount);
    Update();
    SynchronizeParameterValues();
}

void ZPlugin::SetParameterEnabled(ZPluginParameterInfo& parameter, bool enabled) {
    if (parameter.Has(ZPluginParameterInfo::Enabled) == enabled) return;
    if (enabled)
        parameter.With(ZPluginParameterInfo::Enabled);
    else
        parameter.Without(ZPluginParameterInfo::Enabled);
    SendToHost(ZPluginMessage::EnabledChanged);
}

intptr_t ZAudioEffectPlugin::Dispatch(int message, const ZPluginMessageArguments& arguments) {
    const auto& values = arguments.values;
    switch (message) {
        case ZPluginMessage::Prepare:
            Prepare(static_cast<int>(values[0]), static_cast<int>(values[1]));
            Update();
            SynchronizeParameterValues();
            return prepareResult;
        case ZPluginMessage::Process:
            Process(*GetPointer<const ZHostTimeInfo>(values[0]), GetPointer<const float* const>(values[1]),
                    GetPointer<float* const>(values[2]), static_cast<int>(values[3]));
            return 0;
        case ZPluginMessage::IsSilent:
            return IsSilent();
        case ZPluginMessage::GetLatency:
            return GetLatency();
        case ZPluginMessage::ProcessSilence:
            ProcessSilence(static_cast<int>(values[0]));
            return 0;
        case ZPluginMessage::GetTailSize:
            return GetTailSize();
        case ZPluginMessage::ProcessUpdate:
            ProcessUpdate();
            return 0;
        case ZPluginMessage::ProcessingInitialized:
            OnProcessingInitialized();
            return 0;
        default:
            return ZPlugin::Dispatch(message, arguments);
    }
}

ZPluginParameterInfo::Ramp ZAudioEffectPlugin::ComputeGainRamp(ZPluginParameterInfo& level, int count,
                                                               double factor) {
    const auto [start, step, moving] = level.PrepareRamp(count);
    const double startGain = GetGain(level, start) * factor;
    if (!moving) return {startGain, 0, false};
    return {startGain, (GetGain(level, level.processingValue) * factor - startGain) / count, true};
}

void ZAudioEffectPlugin::ApplyGain(ZPluginParameterInfo& level, float* const* channels, int count,
                                   double factor) {
    MixGain(level, channels, channels, count, factor, false);
}

void ZAudioEffectPlugin::MixGain(ZPluginParameterInfo& level, const float* const* inputs,
                                 float* const* outputs, int count, double factor, bool add) {
    const Ramp gain = ComputeGainRamp(level, count, factor);
    if (!gain.moving && !add && IsUnity(gain.start)) return CopyInputToOutput(inputs, outputs, count);

    const auto start = static_cast<float>(gain.start);
    const auto step = static_cast<float>(gain.step);
    for (int channel = 0; channel < channelCount; ++channel) {
        const float* input = inputs[channel];
        float* output = outputs[channel];
        if (gain.moving)
            (add ? ZVectorMultiplyRampAdd : ZVectorMultiplyRamp)(output, input, count, start, step);
        else
            (add ? ZVectorMultiplyAdd : ZVectorScaleCopy)(output, input, count, start);
    }
}

void ZAudioEffectPlugin::ApplyGainAndPan(ZPluginParameterInfo& level, ZPluginParameterInfo& panorama,
                                         const float* const* inputs, float* const* outputs, int count,
                                         double factor, double panoramaOffset, bool add) {
    if (channelCount != 2) return MixGain(level, inputs, outputs, count, factor, add);
    const Ramp move = panorama.PrepareRamp(count);
    const double first = std::clamp(move.start + panoramaOffset, -1.0, 1.0);
    if (!move.moving && first == 0) return MixGain(level, inputs, outputs, count, factor, add);

    const Ramp gain = ComputeGainRamp(level, count, factor);
    const auto start = static_cast<float>(gain.start), position = static_cast<float>(first);
    if (!move.moving && !gain.moving)
        return (add ? ZApplyPanConstantAdd : ZApplyPanConstant)(outputs[0], outputs[1], inputs[0], inputs[1],
                                                                count, start, position);

    const double last = std::clamp(panorama.processingValue + panoramaOffset, -1.0, 1.0);
    const ZPanRamp ramp{start, static_cast<float>(gain.step), position,
                        static_cast<float>((last - first) / count)};
    (add ? ZApplyPanRampAdd : ZApplyPanRamp)(outputs[0], outputs[1], inputs[0], inputs[1], count, ramp);
}

void ZAudioEffectPlugin::CopyInputToOutput(const float* const* inputs, float* const* outputs, int count) {
    for (int channel = 0; channel < channelCount; ++channel)
        if (inputs[channel] != outputs[channel]) std::copy_n(inputs[channel], count, outputs[channel]);
}
