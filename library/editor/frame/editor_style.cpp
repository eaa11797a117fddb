#include "editor/frame/editor_style.h"

#include "core/files/files.h"
#include "core/xml/xml_item.h"
#include "gui/appearance/textured_style_configuration.h"
#include "gui/help/context_help.h"
#include "gui/help/documentation.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/window/gui_context.h"
#include "plugin/module.h"
#include "skin/packs.h"

namespace {

ZString GetStyleFile() {
    return ZCombinePath(ZModule::Get()->GetDataPath(), "Style.cfg");
}

std::unique_ptr<ZStyle> CreateStyle(const ZProduct& product) {
    ZMainColors colors;
    std::ranges::transform(product.colors, colors.begin(), ZColor::ParseHex);
    ZXMLItem settings;
    ZBoundary("ZAudioPluginVSTAdapter::InitializeZWindows", [&] {
        // Loaded separately, so that nothing of a damaged file is used.
        ZXMLItem stored;
        stored.LoadFromFile(GetStyleFile());
        settings.Assign(stored);
    });
    auto style = ZCreateTexturedStyle(zstyle(), colors, &settings);
    ZInstallStyleConfiguration(*style);
    return style;
}

}  // namespace

void InitializeZWindows(const ZProduct& product) {
    ZGUIContext& context = *ZGUIContext::Get();
    if (context.defaultStyle) return;
    context.defaultStyle = CreateStyle(product);
    context.stateFolder =
        ZBoundary("ZModule::GetDataPath", ZString(), [] { return ZModule::Get()->GetDataPath(); });
    ZInstallQuestionBox(context);
    context.showHelp = ZShowContextHelp;
    context.generateDocumentation = [](ZControl& control) {
        ZAskToGenerateDocumentation(control, ZModule::Get()->GetName());
    };
}

void ZSaveStyleSettings(ZStyle& style) {
    ZXMLItem settings("StyleConfiguration");
    style.StoreSettings(settings);
    settings.SaveToFile(GetStyleFile(), ZXMLFormat::Compact);
}
