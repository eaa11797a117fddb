#include "core/text/string.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/text/char_filter.h"
#include "core/text/string_list.h"
#include "tests/support/allocations.h"
#include "tests/support/print.h"

TEST(String, LiteralsAndCopiesAllocateNothing) {
    const size_t before = AllocationCount();
    const ZString literal("Gain");
    const ZString copy = literal;
    EXPECT_TRUE(copy.IsLiteral());
    EXPECT_TRUE(copy.CompareNoCase("gain") == 0);
    EXPECT_EQ(AllocationCount(), before);
}

TEST(String, EditsAreSeenByNoOtherCopy) {
    ZString edited = ZString(u"Drive");
    const ZString copy = edited;
    edited.AppendText(" 2");
    edited.Erase(0, 1);
    EXPECT_EQ(edited, "rive 2");
    EXPECT_EQ(copy, "Drive");

    ZString shortened = copy;
    shortened.Truncate(2);
    EXPECT_EQ(shortened, "Dr");
    EXPECT_EQ(copy, "Drive");
}

TEST(String, LiteralAndItsWidenedCopyAreEqual) {
    const ZString literal("caf\xE9");
    EXPECT_EQ(literal[3], 0xFFE9);
    EXPECT_EQ(ZString::Copy8Bit("caf\xE9"), literal);
    EXPECT_EQ(ZString::Copy8Bit("caf\xE9").CompareNoCase(literal), 0);
}

TEST(String, TakesItselfAsArgument) {
    for (const bool isLiteral : {true, false}) {
        const ZString start = isLiteral ? ZString("ab") : ZString(u"ab");
        ZString text = start;
        text = *&text;
        EXPECT_EQ(text, "ab");
        text = std::move(*&text);
        EXPECT_EQ(text, "ab");
        text.Append(text);
        EXPECT_EQ(text, "abab");
        text.Insert(1, text);
        EXPECT_EQ(text, "aababbab");
        text.AppendWide(text.Units() + 4, 4);
        EXPECT_EQ(text, "aababbabbbab");
        text.ReplaceNoCase("b", text);
        EXPECT_EQ(text.Length(), 5 + 7 * 12);
        EXPECT_EQ(start, "ab");
    }
}

TEST(String, AppendingManyCharactersCopiesRarely) {
    ZString text;
    const size_t before = AllocationCount();
    for (int i = 0; i < 100000; ++i) text.AppendChar(u'a');
    EXPECT_EQ(text.Length(), 100000);
    EXPECT_LT(AllocationCount() - before, 20u);
}

TEST(String, IsEditedInPlace) {
    const auto edit = [](const ZString& start, auto change) {
        ZString text = start;
        change(text);
        return text;
    };
    EXPECT_EQ(edit("abc", [](ZString& s) { s.Insert(99, "d"); }), "abcd");
    EXPECT_EQ(edit("abc", [](ZString& s) { s.InsertChar(-5, 'd'); }), "dabc");
    EXPECT_EQ(edit("abc", [](ZString& s) { s.Erase(1, 99); }), "a");
    EXPECT_EQ(edit("abc", [](ZString& s) { s.Erase(-1, 2); }), "abc");
    EXPECT_EQ(edit("a/b/", [](ZString& s) { EXPECT_EQ(s.ReplaceChar('/', "//"), 2); }), "a//b//");
    EXPECT_EQ(edit("xABxab", [](ZString& s) { EXPECT_EQ(s.ReplaceNoCase("ab", "abab"), 2); }), "xababxabab");
    EXPECT_EQ(edit("abc", [](ZString& s) { EXPECT_EQ(s.ReplaceNoCase("", "x"), 0); }), "abc");
    EXPECT_EQ(edit("  x \t", [](ZString& s) { s.TrimLeft(); }), "x \t");
    EXPECT_EQ(edit("  x \t", [](ZString& s) { s.TrimRight(); }), "  x");
    EXPECT_EQ(edit("  x \t", [](ZString& s) { s.TrimInPlace(); }), "x");
    EXPECT_EQ(edit(" \t", [](ZString& s) { s.TrimInPlace(); }), "");
    EXPECT_EQ(edit("a\tb\r\n\x01", [](ZString& s) { s.RemoveControlChars(); }), "a\tb\n");
    EXPECT_EQ(edit(" a b\n", [](ZString& s) { s.RemoveWhiteSpace(); }), "ab");
    EXPECT_EQ(edit("a\tb\n", [](ZString& s) { s.ControlCharsToBlanks(); }), "a b ");
    EXPECT_EQ(edit("-1,5 dB", [](ZString& s) { s.Filter(ZCharFilter::IntegerFilter); }), "-15");
    EXPECT_EQ(ZString(u"aZé").ToUpper(), u"AZé");
    EXPECT_EQ(ZString(u"aZÉ").ToLower(), u"azÉ");
}

TEST(String, FindsAndCutsOutParts) {
    const ZString text("Low Pass low");
    EXPECT_EQ(text.SubString(4, 4), "Pass");
    EXPECT_EQ(text.SubString(9), "low");
    EXPECT_EQ(text.SubString(-1, 3), "");
    EXPECT_EQ(text.SubString(12), "");
    EXPECT_EQ(text.FindChar('o', 2), 10);
    EXPECT_EQ(text.FindChar('L', -1), -1);
    EXPECT_EQ(text.FindChar('L', 1), -1);
    EXPECT_EQ(text.FindLastChar('o'), 10);
    EXPECT_EQ(text.FindLastChar('o', 9), 1);
    EXPECT_EQ(text.FindLastChar('o', -1), -1);
    EXPECT_EQ(text.FindNoCase("LOW", 1), 9);
    EXPECT_EQ(text.FindNoCase("lows"), -1);
    EXPECT_EQ(text.FindNoCase(""), -1);
    EXPECT_EQ(text.WordMatchScore("passive lo-fi"), 4 + 2 + 2);
}

TEST(String, ComparesWithoutCaseAndAccents) {
    struct Case {
        ZString left, right;
        int noCase, noAccent;
    };
    const Case cases[] = {
        {"Gain", "GAIN", 0, 'a' - 'A'},
        {u"Éclat", "eclat", 0, 'E' - 'e'},
        {u"ä", "a", 0, 0},
        {"abc", "abd", -1, -1},
        {"ab", "abc", -'c', -'c'},
        {"", "", 0, 0},
        {u"Łódź", "Lodz", 0x141 - 'l', 0x141 - 'L'},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(c.left.CompareNoCase(c.right), c.noCase) << testing::PrintToString(c.left);
        EXPECT_EQ(c.left.CompareNoAccent(c.right), c.noAccent) << testing::PrintToString(c.left);
    }
    EXPECT_EQ(ZString("abcX").CompareNoCase(0, "abcY", 0, 3), 0);
    EXPECT_EQ(ZString("x: Gain").CompareNoCase(3, "GAIN", 0, INT_MAX), 0);
    EXPECT_GT(ZString("ab").CompareNoCase(1, "ab", 9, INT_MAX), 0);
    EXPECT_EQ(ZString("Gain").HashNoCase(), ZString(u"gÄIN").HashNoCase());
    EXPECT_NE(ZString("Gain").HashNoCase(), ZString("Pan").HashNoCase());
}

TEST(String, SplitsAndJoins) {
    const struct {
        const char* text;
        ZStringList byChar, byText;
    } cases[] = {
        {"a,b,,c", {"a", "b", "", "c"}, {"a,b,,c"}},
        {",,a,", {"a"}, {",,a,"}},
        {",,", {}, {",,"}},
        {"xABy", {"xABy"}, {"x", "y"}},
        {"abxab", {"abxab"}, {"", "x"}},
        {"", {}, {}},
    };
    for (const auto& [text, byChar, byText] : cases) {
        ZStringList pieces, parts;
        ZString(text).SplitByChar(',', pieces);
        ZString(text).SplitByText("ab", parts);
        EXPECT_EQ(pieces, byChar) << text;
        EXPECT_EQ(parts, byText) << text;
    }
    EXPECT_EQ((ZStringList{"a", "", "b"}).Join(", "), "a, , b");
}

TEST(String, ListsSortAndFindByName) {
    ZStringList names{"b", u"É", "A", "d"};
    names.Sort();
    EXPECT_EQ(names, (ZStringList{"A", "b", "d", u"É"}));
    EXPECT_EQ(names.FindSorted("e"), 3);
    EXPECT_EQ(names.FindSorted("c"), -1);
    EXPECT_EQ(names.FindNoCase("B"), 1);
}

TEST(String, GivesItsBytes) {
    const auto bytes = [](const ZByteArrayRef& array) {
        return std::string(reinterpret_cast<const char*>(array.Data()), static_cast<size_t>(array.Size()));
    };
    using namespace std::string_literals;
    EXPECT_EQ(bytes(ZString("ab").To8Bit(true)), "ab\0"s);
    EXPECT_EQ(bytes(ZString(u"éŁ").To8Bit()), "eA");
    EXPECT_EQ(bytes(ZString("ab").ToUTF16()), "a\0b\0"s);
    EXPECT_EQ(bytes(ZString(u"a€").ToUTF16(true)), "a\0\xAC\x20\0\0"s);
    EXPECT_EQ(bytes(ZString(u"é").ToUTF8(true)), "\xC3\xA9\0"s);
    EXPECT_EQ(ZString::FromUTF8("caf\xC3\xA9").ToStdString(), "caf\xC3\xA9");
}

TEST(ByteArray, WritingMakesAPrivateCopy) {
    ZByteArrayRef bytes(2);
    std::memcpy(bytes.WritableData(), "ab", 2);
    ZByteArrayRef other = bytes;
    EXPECT_EQ(other.Data(), bytes.Data());
    other.WritableData()[0] = 'x';
    EXPECT_EQ(bytes.Data()[0], 'a');
    EXPECT_EQ(other.Data()[1], 'b');

    const char text[] = "borrowed";
    ZByteArrayRef borrowed = ZByteArrayRef::Borrow(text, 8);
    EXPECT_FALSE(borrowed.IsOwned());
    borrowed.Resize(3);
    borrowed.WritableData()[0] = 'B';
    EXPECT_TRUE(borrowed.IsOwned());
    EXPECT_EQ(std::memcmp(borrowed.Data(), "Bor", 3), 0);
    EXPECT_STREQ(text, "borrowed");
}

TEST(CharFilter, AcceptsItsClass) {
    using namespace ZCharFilter;
    const ZString sample(u"aG7-. _é");
    const auto keep = [&](const Interface& filter) {
        ZString text = sample;
        text.Filter(filter);
        return text;
    };
    EXPECT_EQ(keep(LettersFilter), "aG");
    EXPECT_EQ(keep(IntegerFilter), "7-");
    EXPECT_EQ(keep(AlphaStrictFilter), "aG7");
    EXPECT_EQ(keep(FloatFilter), "7-.");
    EXPECT_EQ(keep(AlphaFilter), "aG7-. ");
    EXPECT_EQ(keep(IntegerHexaFilter), "a7");
    EXPECT_EQ(keep(AllFilter), sample);
}
