#include "host/plugin.h"

#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"

std::unique_ptr<ZHostedPlugin> ZLoadPlugin(const std::string& nameOrPath, ZPluginFormat format) {
    const std::filesystem::path path = ZFindModule(nameOrPath);
    if (format == ZPluginFormat::VST2) return std::make_unique<ZVST2Plugin>(path);
    return std::make_unique<ZVST3Plugin>(path);
}
