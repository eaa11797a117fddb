#include <gtest/gtest.h>

#include <span>

#include "core/files/resource_package.h"
#include "gui/raster/bitmap.h"

std::span<const uint8_t> test_resources();

TEST(PackResources, PutsFilesIntoTheProgram) {
    const auto bytes = test_resources();
    ZMemoryStream pack(bytes.data(), static_cast<int>(bytes.size()));
    ZResourcePackage package;
    package.LoadFromMemory(pack);

    for (const char* id : {"picture", "smaller"}) {
        ZBitmap picture;
        picture.LoadFromResource(package.FindResource(id));
        ASSERT_EQ(picture.Width(), 2);
        ASSERT_EQ(picture.Height(), 3);
        EXPECT_EQ(picture.Row(0)[0], ZColor(255, 0, 0)) << id;
        EXPECT_EQ(picture.Row(2)[1], ZColor(5, 6, 7, 8)) << id;
    }
    ZResourceEntry& notes = package.FindResource("notes");
    EXPECT_EQ(notes.Open().ReadAllAsText(false), "Notes\n");
    EXPECT_EQ(notes.GetElement().GetAttribute("language"), "en");
}
