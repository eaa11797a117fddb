#include "plugin/module.h"

#include <gtest/gtest.h>

#include "core/streams/file_stream.h"
#include "core/files/files.h"
#include "core/library_end.h"
#include "plugin/shell/product_shell.h"
#include "tests/plugin/shell_fixture.h"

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

// Older versions kept the folder directly in that of all programs.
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

}  // namespace
