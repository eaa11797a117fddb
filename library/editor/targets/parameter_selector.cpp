#include "editor/targets/parameter_selector.h"

#include "gui/dialogs/chooser.h"
#include "plugin/audio_plugin.h"

std::optional<int> SelectParameter(const ZAudioPlugin& plugin, ZControl& owner, int current) {
    ZStringListBoxWithTreeWindow chooser("ParameterSelector", ZTranslate("Select parameter"),
                                         ZTranslate("Global"));
    for (int index = 0; index < plugin.GetTotalParameterCount(); ++index)
        chooser.AddString(ZTranslate(plugin.GetParameterSection(index)), " - ",
                          ZTranslate(plugin.GetParameterNameWithoutSection(index)), index);
    chooser.SetSelectedValue(current);

    const ZControlPointer alive(&owner);
    if (chooser.ShowModal(&owner) != static_cast<int>(ZModalValue::OK) || !alive) return std::nullopt;
    return chooser.GetSelectedValue();
}
