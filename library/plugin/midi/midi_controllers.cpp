#include "plugin/midi/midi_controllers.h"

#include <cmath>

#include "core/globals.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameter_link.h"
#include "values/store_context.h"

namespace {

constexpr double LowestFrequency = 20;
constexpr double HighestFrequency = 20000;
constexpr const char* DryWet = "Dry/wet";

bool Hears(int slotChannel, int channel) {
    return slotChannel == 0 || slotChannel == channel + 1;
}

// One element for each slot: "Controller0", "Controller1" …
template <typename Slots>
void StoreSlots(const ZAudioPlugin& plugin, const ZStoreContext& context, const ZString& name, Slots& slots) {
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i].Store(plugin, context.Child(name + ZString::FromInteger(static_cast<int>(i))));
}

}  // namespace

void ZControlledParameter::Set(const ZAudioPlugin& plugin, const ZString& newID) {
    id = newID;
    index = plugin.FindParameterByID(id);
}

void ZControlledParameter::Store(const ZAudioPlugin& plugin, const ZStoreContext& context) {
    context.AlwaysValue("ParameterName", id, {});
    if (!context.IsSaving()) Set(plugin, id);
}

void ZControlledParameter::Resolve(const ZAudioPlugin& plugin) {
    if (!id.IsEmpty()) Set(plugin, plugin.GetParameterID(plugin.FindParameterByID(id)));
}

void ZMIDIControllerSlot::Store(const ZAudioPlugin& plugin, const ZStoreContext& context) {
    context.Value("Enabled", enabled, false);
    parameter.Store(plugin, context);
    context.Value("Value", value, 0);
    context.Value("MaxValue", maxValue, 0);
    context.Value("Range", range, 1);
    context.Value("Channel", channel, 0);
    context.Value("Controller", controller, 1);
    int mode = static_cast<int>(rangeMode.Get());
    context.AlwaysValue("FullRange", mode, static_cast<int>(ZRangeMode::UpOnly));
    rangeMode = static_cast<ZRangeMode>(std::clamp(mode, 0, ZEnum<ZRangeMode>::Count - 1));
    context.Value("Invert", invert, false);
}

void ZNoteControllerSlot::Store(const ZAudioPlugin& plugin, const ZStoreContext& context) {
    context.Value("Enabled", enabled, false);
    parameter.Store(plugin, context);
    context.Value("Logarithmic", logarithmic, true);
    context.Value("Channel", channel, 0);
}

void ZMIDIControllers::OnController(int channel, int controller, double value) {
    movement = (channel + 1) << 8 | controller;
    for (const ZMIDIControllerSlot& slot : slots) {
        if (!slot.enabled || slot.controller != controller || !Hears(slot.channel, channel)) continue;
        plugin.LeadParameter(
            slot.parameter.GetIndex(),
            MapModulation(2 * value - 1, slot.value, slot.maxValue, slot.range, slot.rangeMode, slot.invert));
    }
}

std::optional<ZMIDIControllers::Movement> ZMIDIControllers::TakeMovement() {
    const int taken = movement.exchange(NoMovement);
    if (taken == NoMovement) return std::nullopt;
    return Movement{taken >> 8, taken & 0xFF};
}

void ZMIDIControllers::OnNote(int channel, int note, double pitchBend) {
    const double frequency = ZReferenceC * std::exp2((note + pitchBend - 60) / 12);
    for (const ZNoteControllerSlot& slot : noteSlots) {
        if (!slot.enabled || !Hears(slot.channel, channel)) continue;
        const double position =
            slot.logarithmic
                ? std::log(frequency / LowestFrequency) / std::log(HighestFrequency / LowestFrequency)
                : (frequency - LowestFrequency) / (HighestFrequency - LowestFrequency);
        plugin.LeadParameter(slot.parameter.GetIndex(), position);
    }
}

void ZMIDIControllers::Store(const ZStoreContext& context) {
    StoreSlots(plugin, context.Child("Controllers"), "Controller", slots);
    StoreSlots(plugin, context.Child("NoteControllers"), "NoteController", noteSlots);
}

bool ZMIDIControllers::AreAssignedIn(const ZXMLItem& settings) {
    const auto isAssigned = [](const ZXMLItem& slot) {
        const bool isUsual = slot.GetName() == "Controller0" &&
                             slot.GetAttribute("ParameterName") == DryWet &&
                             !slot.FindAttribute("Controller");
        return slot.GetAttribute("Enabled") == "1" && !isUsual;
    };
    for (const char* const name : {"Controllers", "NoteControllers"}) {
        const ZXMLItem* const list = settings.FindSubItem(name);
        for (int i = 0; list && i < list->GetSubItemCount(); ++i)
            if (isAssigned(*list->GetSubItem(i))) return true;
    }
    return false;
}

void ZMIDIControllers::ResolveParameters() {
    for (ZMIDIControllerSlot& slot : slots) slot.parameter.Resolve(plugin);
    for (ZNoteControllerSlot& slot : noteSlots) slot.parameter.Resolve(plugin);
}

void ZMIDIControllers::AssignDryWet() {
    const ZString id = DryWet;
    const int index = plugin.FindParameterByID(id);
    if (slots[0].enabled || !plugin.GetParameterID(index).EqualsNoCase(id)) return;
    ZMIDIControllerSlot& slot = slots[0];
    slot.parameter.Set(plugin, id);
    slot.value = 0;
    slot.maxValue = 1;
    slot.range = 1;
    slot.rangeMode = ZRangeMode::UpOnly;
    slot.invert = false;
    slot.channel = 0;
    slot.controller = 1;
    slot.enabled = true;
}

void ZMIDIControllers::AssignMultiParameter(ZMIDIControllerSlot& slot, int number) {
    slot.parameter.Set(plugin, "MultiParameter " + ZString::FromInteger(number));
    slot.value = 0;
    slot.maxValue = 1;
    slot.rangeMode = ZRangeMode::Interval;
    slot.enabled = true;
}
