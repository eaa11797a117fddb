#include "core/content/content.h"

#include <gtest/gtest.h>

#include "tests/support/print.h"

namespace {
struct Part : ZContentPart {
    explicit Part(int& partCount) : count(partCount) { ++count; }
    ~Part() override { --count; }
    std::unique_ptr<ZContentPart> Clone() const override { return std::make_unique<Part>(count); }
    int& count;
};
}  // namespace

TEST(Content, ChangesShowInOneHandleOnly) {
    const ZContent original("Ok", ZStdIcon::Ok, ZContentData::Arrangement::ImageBelow);
    ZContent changed = original;
    EXPECT_EQ(&changed.Data(), &original.Data());
    changed.Edit().SetText("Cancel");
    EXPECT_EQ(changed.GetText(), "Cancel");
    EXPECT_EQ(original.GetText(), "Ok");
    EXPECT_EQ(changed.Data().imageIndex, 29);
    EXPECT_EQ(changed.Data().arrangement, ZContentData::Arrangement::ImageBelow);

    const ZContentData* const own = &changed.Data();
    EXPECT_EQ(&changed.Edit(), own);
}

TEST(Content, OwnedPartsAreCopiedAndDeleted) {
    int parts = 0;
    {
        ZContent original;
        original.Edit().SetRichText(std::make_unique<Part>(parts));
        ZContent copy = original;
        EXPECT_EQ(parts, 1);
        copy.Edit().textAlpha = 100;
        EXPECT_EQ(parts, 2);
        copy.Edit().Reset();
        EXPECT_EQ(parts, 1);
        EXPECT_FALSE(original.IsEmpty());
        EXPECT_TRUE(copy.IsEmpty());
    }
    EXPECT_EQ(parts, 0);
}

TEST(Content, ResetKeepsColourBordersAndAlignment) {
    ZContentData data;
    data.SetText("x");
    data.SetBorders(1, 2);
    data.alignment = 8;
    data.textColor = ZColor(1, 2, 3);
    data.font = 3;
    data.Reset();
    EXPECT_EQ(data.kind, ZContentData::ExplicitBorders);
    EXPECT_EQ(data.borderY, 2);
    EXPECT_EQ(data.alignment, 8);
    EXPECT_EQ(data.textColor, ZColor(1, 2, 3));
    EXPECT_EQ(data.font, -1);
    EXPECT_EQ(data.text, "");
}

TEST(Content, IsEmptyWithoutAnythingToShow) {
    EXPECT_TRUE(ZContent().IsEmpty());
    EXPECT_TRUE(ZContent("").IsEmpty());
    EXPECT_FALSE(ZContent("a").IsEmpty());
    EXPECT_FALSE(ZContent(ZStdIcon::Left, 0).IsEmpty());
    ZContent computed("ignored");
    computed.Edit().textCallback = [](const ZContent&) { return ZString(); };
    EXPECT_TRUE(computed.IsEmpty());
}
