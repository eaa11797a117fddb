#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "core/streams/file_stream.h"
#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

bool Load(ZXMLItem& item, const std::string& document) {
    ZMemoryStream stream(document.data(), static_cast<int>(document.size()));
    return item.Load(stream);
}

// The saved document without its declaration.
std::string Save(const ZXMLItem& item, ZXMLFormat format) {
    ZMemoryStream stream;
    item.Save(stream, format);
    const std::string document(reinterpret_cast<const char*>(stream.Data()),
                               static_cast<size_t>(stream.GetSize()));
    const std::string declaration = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
    EXPECT_EQ(document.substr(0, declaration.size()), declaration);
    return document.substr(declaration.size());
}

TEST(XMLParser, UnderstandsTheDialect) {
    const struct {
        const char* document;
        const char* compact;
    } cases[] = {
        {"<a x=\"1 &amp; 2\">b \n\t  c</a>", "<a x=\"1 &amp; 2\">b c</a>\n"},
        {"<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<!DOCTYPE a>\n<!-- <no/> --><a/>", "<a/>\n"},
        {"<a>&LT;&#10;&#13;&nbsp;&amp</a>", "<a>&lt;&#10;&amp;#13;&amp;nbsp;&amp;</a>\n"},
        {"<a>1<!-- 2 -->3<b/>4<![CDATA[ <x> &amp; ]]></a>", "<a>1 3 4 &lt;x&gt; &amp;amp;<b/>\n</a>\n"},
        {"<a x=\"one\ntwo  three\" y=bare z=\"\"/>", "<a x=\"onetwo  three\" y=\"bare\" z=\"\"/>\n"},
        {"<a c=\"1\" B=\"2\" \xC3\xA1=\"3\" b=\"4\"/>", "<a \xC3\xA1=\"3\" b=\"4\" B=\"2\" c=\"1\"/>\n"},
        {"< a ><b>text", "<a><b>text</b>\n</a>\n"},
        {"<a><B></b></A> rest <", "<a><B/>\n</a>\n"},
        {"<a x='1'/>", "<a x=\"&apos;1&apos;\"/>\n"},
        {"<?xml encoding=\"windows-1250\"?>\n<a>\xB3</a>", "<a>\xC5\x82</a>\n"},
        {"<?xml version='1.0' encoding='windows-1250'?>\n<a>\xB3</a>", "<a>\xC5\x82</a>\n"},
    };
    for (const auto& test : cases) {
        ZXMLItem item;
        EXPECT_TRUE(Load(item, test.document));
        EXPECT_EQ(Save(item, ZXMLFormat::Compact), test.compact) << test.document;
    }
}

TEST(XMLParser, SaysWhatIsWrong) {
    const struct {
        const char* document;
        const char* message;
    } cases[] = {
        {"<!-- only -->", "The XML does not contain any elements."},
        {"text<a/>", "Text outside of any element."},
        {"<a></a x>", "Invalid file contents. Invalid closing element syntax."},
        {"<a></b>", "Invalid file contents. Invalid closing element name."},
        {"</a>", "Invalid file contents. Invalid closing element name."},
        {"<a><", "Invalid file contents. No element name found."},
        {"<a/b>", "Invalid file contents. Invalid element finishing sequence."},
        {"<a !>", "Invalid file contents. Special character found where attribute expected."},
        {"<?xml ? ?>", "Invalid file contents. Invalid special element sequence."},
        {"<a x>", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a x", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a x=\"1", "Invalid file contents. No ending delimiter found."},
        {"<a><!-- x ", "Invalid file contents. No ending delimiter found."},
        {"<a><![CDATA[ x ", "Invalid file contents. No ending delimiter found."},
        {"<!DOCTYPE", "Invalid file contents. No ending delimiter found."},
    };
    for (const auto& test : cases) {
        ZXMLItem item;
        EXPECT_EQ(ThrownMessage([&] { Load(item, test.document); }), test.message) << test.document;
    }
    ZXMLItem item;
    EXPECT_FALSE(Load(item, " \n "));
}

TEST(XMLParser, LimitsTheDepth) {
    const auto nested = [](int depth) {
        std::string document;
        for (int i = 0; i < depth; ++i) document += "<a>";
        return document;
    };
    ZXMLItem item;
    EXPECT_TRUE(Load(item, nested(1000)));
    EXPECT_EQ(ThrownMessage([&] { Load(item, nested(1001)); }),
              "Invalid file contents. The elements are nested too deeply.");
}

TEST(XMLWriter, WritesBothForms) {
    ZXMLItem root("r");
    root.SetText("t");
    ZXMLItem* item = root.AddSubItem("s");
    item->SetAttribute("k", "v");
    item->AddSubItem("u");
    EXPECT_EQ(Save(root, ZXMLFormat::Indented), "<r>\n\tt\n\t<s k=\"v\">\n\t\t<u/>\n\t</s>\n</r>\n");
    EXPECT_EQ(Save(root, ZXMLFormat::Compact), "<r>t<s k=\"v\"><u/></s>\n</r>\n");

    ZXMLItem text("r");
    ZString words;
    for (int i = 0; i < 13; ++i) words.Append("123456789 ");
    text.SetText(words.Trim());
    EXPECT_EQ(Save(text, ZXMLFormat::Indented),
              "<r>\n\t123456789 123456789 123456789 123456789 123456789 123456789 123456789\n"
              "\t123456789 123456789 123456789 123456789 123456789 123456789\n</r>\n");
    ZXMLItem again;
    Load(again, Save(text, ZXMLFormat::Indented));
    EXPECT_EQ(again.GetText(), text.GetText());

    root.AddSubItem("");
    EXPECT_EQ(ThrownMessage([&] { Save(root, ZXMLFormat::Compact); }), "XML entity cannot have empty name.");
}

TEST(XMLItem, ReadsBackWhatItSaved) {
    ZXMLItem root("settings");
    root.SetAttribute("name", u"<\u0141\u00F3d\u017A> & \"\n'");
    root.AddSubItem("text")->SetText(u"\u017Elu\u0165ou\u010Dk\u00FD");
    for (int i = 0; i < 2000; ++i) root.AddSubItem("preset")->SetIntAttribute("value", i);
    const std::string expected = Save(root, ZXMLFormat::Compact);

    for (const char* encoding : {"utf-8", "utf-16", "windows-1250"}) {
        ZMemoryStream plain, compressed;
        root.Save(plain, ZXMLFormat::Indented, encoding);
        root.SaveCompressed(compressed, encoding);
        EXPECT_LT(compressed.GetSize() * 4, plain.GetSize());
        for (ZMemoryStream* stream : {&plain, &compressed}) {
            stream->Seek(0, ZSeekOrigin::Start);
            ZXMLItem item;
            item.LoadCompressed(*stream);
            EXPECT_EQ(Save(item, ZXMLFormat::Compact), expected) << encoding;
        }
    }
}

// Deleting one UTF-16 unit of an emoji leaves half of a surrogate pair behind.
TEST(XMLItem, HalfACharacterBreaksNoDocument) {
    ZXMLItem root("preset"), item;
    root.SetAttribute("name", u"Lead \xD83C");
    EXPECT_TRUE(Load(item, Save(root, ZXMLFormat::Compact)));
    EXPECT_EQ(item.GetAttribute("name"), "Lead ");
}

TEST(XMLItem, LeavesTheOldFileWhenItCannotBeSaved) {
    const std::string path = (std::filesystem::temp_directory_path() / "old.xml").string();
    const ZString name = ZString::FromUTF8(path);
    ZXMLItem root("a");
    root.SaveToFile(name, ZXMLFormat::Indented);
    root.AddSubItem("");
    EXPECT_ANY_THROW(root.SaveToFile(name, ZXMLFormat::Indented));
    EXPECT_ANY_THROW(root.SaveCompressedToFile(name));
    ZXMLItem loaded;
    loaded.LoadFromFile(name);
    EXPECT_EQ(loaded.GetName(), "a");
    std::filesystem::remove(path);
}

TEST(XMLItem, CarriesBinaryDataInItsText) {
    ZMemoryStream source;
    source.Write("\x01\x02\xFF", 3);
    ZXMLItem item("data");
    item.SetTextFromStream(source, false);
    EXPECT_EQ(item.GetText(), "0102FF");
    for (const bool compressed : {false, true}) {
        item.SetTextFromStream(source, compressed);
        ZMemoryStream target;
        target.Write("head", 4);
        item.GetTextToStream(target, compressed);
        EXPECT_EQ(target.GetPosition(), 4);
        EXPECT_EQ(target.ReadAllAsHex(false), "0102FF");
    }

    ZXMLItem preset("preset"), packed("packed"), unpacked;
    preset.SetAttribute("name", "x");
    packed.SetTextFromItem(preset, true);
    ZMemoryStream document;
    packed.GetTextToStream(document, true);
    unpacked.Load(document);
    EXPECT_EQ(unpacked.GetRequiredAttribute("name"), "x");
}

TEST(XMLItem, FindsAttributesWithoutCaseAndAccents) {
    ZXMLItem item("item");
    for (const char* name : {"b", "A", "Etat", "c"}) item.SetAttribute(name, name);
    item.SetAttribute(u"\u00C9tat", "new");
    item.SetDoubleAttribute("double", 0.5);
    item.SetAttributeFloat("float", 0.5f);
    EXPECT_EQ(Save(item, ZXMLFormat::Compact),
              "<item A=\"A\" b=\"b\" c=\"c\" double=\"0.500000000000\" Etat=\"new\" float=\"0.500000\"/>\n");
    EXPECT_EQ(item.GetAttribute("a"), "A");
    EXPECT_EQ(item.GetAttribute("z", "default"), "default");
    EXPECT_EQ(ThrownMessage([&] { item.GetRequiredAttribute("z"); }),
              "Could not find required attribute (z).");
}

TEST(XMLItem, RemembersWhatItFoundWhileItChanges) {
    ZXMLItem item("item");
    item.SetAttribute("m", "found");
    ASSERT_TRUE(item.HasAttribute("M"));
    item.SetAttribute("a", "");
    item.SetAttribute("z", "");
    EXPECT_EQ(item.GetCachedAttribute(), "found");
    item.RemoveAttribute("a");
    EXPECT_EQ(item.GetCachedAttribute(), "found");
    item.RemoveAttribute("m");
    EXPECT_ANY_THROW(item.GetCachedAttribute());

    item.AddSubItem("sub");
    ASSERT_TRUE(item.HasSubItem("SUB"));
    item.GetCachedSubItem()->Remove();
    EXPECT_ANY_THROW(item.GetCachedSubItem());
    EXPECT_EQ(item.GetOrAddSubItem("sub"), item.GetOrAddSubItem("Sub"));
    EXPECT_TRUE(item.HasSubItem("sub"));
    EXPECT_FALSE(item.HasSubItem("other"));
    EXPECT_ANY_THROW(item.GetCachedSubItem());
}

std::string Names(ZXMLItem& root) {
    std::string names;
    for (ZXmlTreeIterator walk(root); const ZXMLItem* item = walk.Next();)
        names += item->GetName().ToStdString() + " ";
    return names;
}

TEST(XMLItem, WalksAndPrunesTheTree) {
    ZXMLItem root;
    Load(root, "<r><a><a1/><a2/></a><b/><A/></r>");
    EXPECT_EQ(Names(root), "a a1 a2 b A ");
    ZXmlChildIterator children(root, "a");
    EXPECT_EQ(children.Next(), root.GetSubItem(0));
    EXPECT_EQ(children.Next(), root.GetSubItem(2));
    EXPECT_EQ(children.Next(), nullptr);
    EXPECT_EQ(ThrownMessage([&] { children.GetItem(); }), "XML item iterator has not been initialized.");

    ZXmlTreeIterator walk(root);
    EXPECT_EQ(walk.GetItem(), &root);
    EXPECT_ANY_THROW(walk.RemoveCurrent());
    while (const ZXMLItem* item = walk.Next())
        if (item->GetName() == "a1" || item->GetName() == "b") walk.RemoveCurrent();
    EXPECT_EQ(Names(root), "a a2 A ");
    EXPECT_EQ(root.GetSubItem(0)->GetNext(), root.GetSubItem(1));
    EXPECT_EQ(root.GetSubItem(1)->GetPrevious(), root.GetSubItem(0));
}

TEST(XMLItem, BecomesACopyOfAnyOther) {
    ZXMLItem root;
    Load(root, "<r><a x=\"1\">t<b/></a><c/></r>");
    root.GetSubItem(0)->Attach(std::make_unique<ZObject>());
    ZXMLItem copy;
    copy.Assign(root);
    EXPECT_EQ(Save(copy, ZXMLFormat::Compact), Save(root, ZXMLFormat::Compact));
    EXPECT_EQ(copy.GetSubItem(0)->GetAttached(), nullptr);
    EXPECT_EQ(copy.GetSubItem(0)->GetNext(), copy.GetSubItem(1));

    copy.GetSubItem(1)->Assign(copy);
    EXPECT_EQ(Names(copy), "a b r a b c ");
    copy.Assign(*copy.GetSubItem(0));
    EXPECT_EQ(Save(copy, ZXMLFormat::Compact), "<a x=\"1\">t<b/>\n</a>\n");
    EXPECT_EQ(copy.GetSubItem(0)->GetParent(), &copy);
}

TEST(XMLItem, AddsCopiesOfOtherSubItems) {
    ZXMLItem root;
    Load(root, "<r><a><b/></a><c/></r>");
    ZXMLItem* item = root.GetSubItem(0);
    item->CopySubItems(root);
    EXPECT_EQ(Names(root), "a b a b c c ");
    EXPECT_EQ(item->GetSubItem(0)->GetNext(), item->GetSubItem(1));
    EXPECT_EQ(item->GetSubItem(1)->GetPrevious(), item->GetSubItem(0));
    EXPECT_EQ(item->GetSubItem(2)->GetParent(), item);
}

// An item of a larger tree can be replaced by a document.
TEST(XMLItem, LoadsIntoASubItem) {
    ZXMLItem root("root");
    ZXMLItem* item = root.AddSubItem("old");
    EXPECT_TRUE(Load(*item, "<new><a/></new><b/>"));
    EXPECT_EQ(Names(root), "new a ");
}

}  // namespace
