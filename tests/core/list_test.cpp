#include "core/list.h"

#include <gtest/gtest.h>

#include "core/tag_table.h"
#include "core/xml/xml_item.h"

TEST(List, GrowsExactlyThenByPowersOfTwo) {
    ZList<int> list;
    for (const size_t capacity : {1, 2, 4, 4, 8, 8, 8, 8, 16}) {
        list.Add(list.IsEmpty() ? 0 : list[0]);
        EXPECT_EQ(list.capacity(), capacity);
    }
}

TEST(List, ChecksItsIndices) {
    ZList<int> list = {1, 2, 3};
    EXPECT_EQ(list.InsertAt(-5, 0), 0);
    EXPECT_EQ(list.InsertAt(50, 4), 4);
    EXPECT_THROW(list.RemoveAt(-1), ZException);
    EXPECT_THROW(list.RemoveAt(5), ZException);
    list.Truncate(9);
    EXPECT_EQ(list, (ZList<int>{0, 1, 2, 3, 4}));
    EXPECT_EQ(list.TakeAt(1), 1);
    list.Truncate(-1);
    EXPECT_TRUE(list.IsEmpty());
}

TEST(List, MovesEverythingToAnother) {
    ZList<int> source = {4, 3}, target;
    source.MoveAppend(target);
    EXPECT_TRUE(source.IsEmpty());
    source = {2, 1};
    source.MoveAppend(target);
    target.MoveAppend(target);
    EXPECT_TRUE(source.IsEmpty());
    target.Reverse();
    EXPECT_EQ(target, (ZList<int>{1, 2, 3, 4}));
}

TEST(List, FindsTheFirstOfAName) {
    const ZList<ZAttribute> values = {{"Pan", "1"}, {"Gain", "2"}, {"gain", "3"}};
    EXPECT_EQ(values.FindByName("GAIN", &ZAttribute::name), 1);
    EXPECT_EQ(values.FindByName("Gai", &ZAttribute::name), -1);
}

TEST(List, SortsAndFindsInItsOrder) {
    const auto compare = [](int a, int b) { return a - b; };
    ZList<int> list = {9, 1, 7, 3};
    list.Sort(1, 2, compare);
    list.Sort(2, 1, compare);
    EXPECT_EQ(list, (ZList<int>{9, 1, 7, 3}));
    list.Sort(1, 3, compare);
    EXPECT_EQ(list, (ZList<int>{9, 1, 3, 7}));
    list.Sort(compare);
    EXPECT_EQ(list.InsertSorted(5, compare), 2);
    EXPECT_EQ(list, (ZList<int>{1, 3, 5, 7, 9}));
    for (int i = 0; i < list.Count(); ++i) {
        EXPECT_EQ(list.FindSorted(list[i], compare), i);
        EXPECT_EQ(list.FindSorted(list[i] + 1, compare), -1);
    }
    EXPECT_EQ(list.FindSorted(2, 1, 5, compare), -1);
}

TEST(TagTable, KeepsTheFirstEntryOfATagInFront) {
    struct Counted : ZObject {
        explicit Counted(int& deletions) : count(deletions) {}
        ~Counted() override { ++count; }
        int& count;
    };
    int deletions = 0;
    {
        ZTagTable table;
        table.Add(1, std::make_unique<Counted>(deletions));
        ZObject* first = table.GetObject(1);
        table.Add(1, std::make_unique<Counted>(deletions));
        table.Add(2, 7);
        EXPECT_EQ(table.GetObject(1), first);
        EXPECT_EQ(table.GetValue(2), 7);
        EXPECT_EQ(table.GetValue(3, -1), -1);
        table.Remove(1);
        EXPECT_EQ(deletions, 1);
        EXPECT_TRUE(table.Contains(1));
    }
    EXPECT_EQ(deletions, 2);
}
