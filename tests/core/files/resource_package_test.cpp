#include "core/files/resource_package.h"

#include <gtest/gtest.h>

#include "tests/support/thrown.h"

namespace {

// A pack by hand: the data part is "0123456789" and the zlib stream of "packed".
ZMemoryStream MakePack(const char* resources) {
    ZMemoryStream data;
    data.WriteText("0123456789");
    ZZLibStream deflated(data, true);
    deflated.WriteText("packed");
    deflated.Finish();

    const ZString index =
        ZString("<?xml version=\"1.0\" encoding=\"utf-8\"?><solution>") + resources + "</solution>";
    const uint32_t header[] = {0, static_cast<uint32_t>(index.Length()),
                               static_cast<uint32_t>(data.GetSize())};
    ZMemoryStream pack;
    pack.Write(header, sizeof header);
    pack.WriteText(index);
    pack.Write(data.Data(), static_cast<int>(data.GetSize()));
    pack.Seek(0, ZSeekOrigin::Start);
    return pack;
}

constexpr const char* Resources =
    "<resources>"
    "<resource id=\"Logo\" offset=\"2\" size=\"3\"/>"
    "<xresource id=\"zstyle\" filename=\"zstyle.zrf\"/>"
    "<resourceEq id=\"text\" offset=\"10\" size=\"14\" compressed=\"1\"/>"
    "<ResourceMultiBand id=\"raw\" offset=\"0\" size=\"1\" compressed=\"256\"/>"
    "</resources>";

ZString Read(ZResourcePackage& package, const ZString& id) {
    return package.FindResource(id).Open().ReadAllAsText(false);
}

void ExpectResources(ZResourcePackage& package) {
    EXPECT_EQ(Read(package, "LOGO"), "234");
    EXPECT_EQ(Read(package, "LOGO"), "234") << "each use begins at the start";
    EXPECT_EQ(Read(package, "text"), "packed");
    EXPECT_EQ(Read(package, "text"), "packed");
    EXPECT_EQ(Read(package, "raw"), "0");
    EXPECT_FALSE(package.HasResource("zstyle"));
    EXPECT_EQ(ThrownMessage([&] { package.FindResource("zstyle"); }),
              "Cannot find requested resource (zstyle).");
}

}  // namespace

TEST(ResourcePackage, ReadsPacksInPlaceFromStreamsAndSavedAnew) {
    ZMemoryStream pack = MakePack(Resources);
    ZResourcePackage package;
    package.LoadFromMemory(pack);
    ExpectResources(package);
    EXPECT_EQ(package.FindResource("logo").AttachMemoryStream().Data(), pack.GetCurrentPointer() + 2);
    EXPECT_EQ(ThrownMessage([&] { package.FindResource("text").AttachMemoryStream(); }),
              "Attempt to attach compressed resource using memory-stream.");

    ZMemoryStream saved;
    package.Save(saved);
    saved.Seek(0, ZSeekOrigin::Start);
    package.Load(saved);
    ExpectResources(package);

    ZMemoryStream empty = MakePack("");
    package.Load(empty);
    EXPECT_FALSE(package.HasResource("logo"));
}

TEST(ResourcePackage, KeepsBytesForWhoeverHoldsTheirOwner) {
    auto package = std::make_unique<ZResourcePackage>();
    ZMemoryStream pack = MakePack(Resources);
    package->Load(pack);
    ZResourceEntry& entry = package->FindResource("logo");
    const uint8_t* bytes = entry.AttachMemoryStream().Data();
    const ZByteArrayRef owner = entry.GetOwner();
    package.reset();
    EXPECT_EQ(bytes[0], '2');
}

TEST(ResourcePackage, RefusesDamagedPacks) {
    const struct {
        const char* resources;
        int cutOff;
        const char* message;
    } cases[] = {
        {"<resources><resource offset=\"0\" size=\"1\"/></resources>", 0,
         "Could not find required attribute (id)."},
        {"<resources><resource id=\"a\" size=\"1\"/></resources>", 0,
         "Could not find required attribute (offset)."},
        {"<resources><resource id=\"a\" offset=\"0\"/></resources>", 0,
         "Could not find required attribute (size)."},
        {"<resources><resource id=\"a\" offset=\"9\" size=\"99\"/></resources>", 0,
         "Could not read required data from stream."},
        {"<resources><resource id=\"a\" offset=\"-1\" size=\"1\"/></resources>", 0,
         "Could not read required data from stream."},
        {"", 1, "Could not read required data from stream."},
        {"", 30, "Could not read required data from stream."},
        {"", 75, "Could not read required data from stream."},
        {"", 100, "Could not read required data from stream."},
    };
    for (const auto& test : cases) {
        const ZMemoryStream pack = MakePack(test.resources);
        ZMemoryStream cut(pack.Data(),
                          std::max(0, static_cast<int>(ZMemoryStream(pack).GetSize()) - test.cutOff));
        ZResourcePackage package;
        EXPECT_EQ(ThrownMessage([&] { package.LoadFromMemory(cut); }), test.message) << test.resources;
        cut.Seek(0, ZSeekOrigin::Start);
        EXPECT_EQ(ThrownMessage([&] { package.Load(cut); }), test.message) << test.resources;
    }
}
