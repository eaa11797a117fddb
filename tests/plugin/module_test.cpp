#include "plugin/module.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/library_end.h"
#include "core/streams/file_stream.h"
#include "plugin/shell/product_shell.h"
#include "tests/plugin/shell_fixture.h"
#include "tests/support/empty_home.h"

namespace {

TEST(Module, LivesAsLongAsItsPlugins) {
    static int ends;
    ends = 0;
    EXPECT_EQ(ZModule::Get(), nullptr);
    for (int start = 1; start <= 2; ++start) {
        auto first = ZCreateProductShell(ShellFixture::product);
        auto second = ZCreateProductShell(ShellFixture::product);
        ZAtLibraryEnd([] { ++ends; });
        EXPECT_EQ(ZModule::Get()->GetName(), "Tarvick ZTest");
        first.reset();
        EXPECT_EQ(ends, start - 1);
        second.reset();
        EXPECT_EQ(ends, start);
        EXPECT_EQ(ZModule::Get(), nullptr);
    }
}

TEST(Module, WithoutAnEffectThereIsNoPlugin) {
    ZProduct product = ShellFixture::product;
    product.createEffect = nullptr;
    EXPECT_EQ(ZCreateProductShell(product), nullptr);
    product.createEffect = [](ZAudioEffectPlugin*, int, const ZPluginMessageArguments*) -> intptr_t {
        throw ZException("No effect.");
    };
    EXPECT_EQ(ZCreateProductShell(product), nullptr);
    EXPECT_EQ(ZModule::Get(), nullptr);
}

// Older versions kept a product's folder directly in the folder for all programs' data.
TEST(Module, MovesTheFolderOfAnOlderVersion) {
    const ZString userData = ZGetSystemPath(ZSystemPath::UserData);
    const auto store = [&](const char* folder, const char* file) {
        const ZString path = ZCombinePath(userData, folder);
        ZCreatePath(path);
        ZReplaceFile(ZCombinePath(path, file), "", 0);
    };
    store("ZOld", "style");
    const ZString folder = ZGetDataFolder("ZOld");
    EXPECT_EQ(folder, ZCombinePath(userData, "Tarvick/ZOld"));
    EXPECT_TRUE(ZFileExists(ZCombinePath(folder, "style")));

    store("ZOld", "presets");
    ZGetDataFolder("ZOld");
    EXPECT_TRUE(ZFileExists(ZCombinePath(folder, "style")));
    EXPECT_TRUE(ZFileExists(ZCombinePath(folder, "presets")));
    EXPECT_FALSE(ZFileExists(ZCombinePath(userData, "ZOld")));

    ZGetDataFolder("");
    EXPECT_TRUE(ZFileExists(folder));
}

TEST(Module, FindsServicesByName) {
    const ZModuleUse use(ShellFixture::product);
    ZModule& module = *ZModule::Get();
    EXPECT_EQ(module.CallService("zregisterALLplugins", {}), 0);
    EXPECT_EQ(module.CallService("Add", {}), -1);
    for (const char* name : {"Add", "ZWindowsCreateStyle"}) {
        module.SetService(name, [](ZModule&, const auto& arguments) { return arguments[0] + arguments[3]; });
        EXPECT_EQ(module.CallService(name, {1, 0, 0, 2}), 3);
    }
}

TEST(Module, BringsPresetsThatAFileReplaces) {
    const std::string document = R"(<presets><preset name="A"/><other/><Preset name="B"/></presets>)";
    ZXMLItem index("solution");
    ZXMLItem& resource = *index.AddSubItem("resources")->AddSubItem("resource");
    resource.SetAttribute("id", "zpresets");
    resource.SetAttribute("offset", "0");
    resource.SetAttribute("size", ZString::FromInteger(int(document.size())));
    ZMemoryStream pack;
    ZResourcePackage::Write(pack, index, document.data(), int(document.size()));
    ZProduct product = ShellFixture::product;
    product.resources = {static_cast<const uint8_t*>(pack.Data()), size_t(pack.GetSize())};

    const auto getNames = [&] {
        const auto plugin = ZCreateProductShell(product);
        ZString names;
        for (const ZXMLItem* preset : plugin->GetBuiltInPresets()) names += preset->GetAttribute("name");
        return names;
    };
    const EmptyHome home;
    EXPECT_EQ(getNames(), "AB");
    home.Write("ZTestpresets.xml", R"(<presets><preset name="C"/>)");
    EXPECT_EQ(getNames(), "AB");
    home.Write("ZTestpresets.xml", R"(<presets><preset name="C"/></presets>)");
    EXPECT_EQ(getNames(), "C");
}

}  // namespace
