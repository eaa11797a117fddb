// A style does not report a missing picture or glyph, so these tests look for them.

#include <ft2build.h>
#include FT_FREETYPE_H
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "core/files/resource_package.h"
#include "gui/raster/bitmap.h"
#include "skin/packs.h"
#include "tests/support/print.h"
#include "values/enums.h"

namespace {

class Pack : public ZResourcePackage {
public:
    explicit Pack(std::span<const uint8_t> bytes) {
        ZMemoryStream stream;
        stream.Attach(bytes.data(), static_cast<int>(bytes.size()));
        LoadFromMemory(stream);
    }

    ZBitmap GetPicture(const ZString& id) const {
        ZBitmap picture;
        if (HasResource(id)) picture.LoadFromResource(FindResource(id));
        return picture;
    }
    bool IsVisible(const ZString& id) const {
        return std::ranges::any_of(GetPicture(id).Colors(), [](ZColor pixel) { return pixel.alpha > 200; });
    }
    template <typename Enum>
    void ExpectAllVisible(const ZString& prefix, const ZString& suffix = {}) const {
        for (const char* name : ZEnumNames<Enum>) {
            const ZString id = prefix + name + suffix;
            EXPECT_TRUE(HasResource(id)) << id.ToStdString();
            EXPECT_EQ(IsVisible(id), id != "cursorhollow") << id.ToStdString();
        }
    }
    void ExpectNamedPicturesVisible(const ZXMLItem& element) const {
        for (const char* attribute : {"id", "iconon", "iconoff", "icongrayed"}) {
            const ZString id = element.GetAttribute(attribute);
            const bool namesPicture = element.GetName() == "image" || element.GetName() == "controlcheckbox";
            if (namesPicture && !id.IsEmpty()) EXPECT_TRUE(IsVisible(id)) << id.ToStdString();
        }
        for (int i = 0; i < element.GetSubItemCount(); ++i)
            ExpectNamedPicturesVisible(*element.GetSubItem(i));
    }
    void ExpectPictures(std::initializer_list<ZString> ids, int width, int height) const {
        for (const ZString& id : ids) {
            const ZBitmap picture = GetPicture(id);
            EXPECT_EQ(std::pair(picture.Width(), picture.Height()), std::pair(width, height))
                << id.ToStdString();
            EXPECT_TRUE(IsVisible(id)) << id.ToStdString();
        }
    }
};

TEST(Skin, HasEveryPicture) {
    Pack pack(zstyle());
    for (const char* suffix : {"", "2x"}) {
        pack.ExpectAllVisible<ZStdIcon>("icon", suffix);
        pack.ExpectAllVisible<ZStdBitmap>("bitmap", suffix);
    }
    pack.ExpectAllVisible<ZStdCursor>("cursor");
    pack.ExpectNamedPicturesVisible(pack.GetIndex());
}

TEST(Skin, CursorsPointWithAPixelOfTheirOwn) {
    const Pack pack(zstyle());
    for (const ZString name : ZEnumNames<ZStdCursor>) {
        if (name == "hollow") continue;
        const ZXMLItem& element = pack.FindResource("cursor" + name).GetElement();
        const auto read = [&](const char* key) {
            return static_cast<int>(element.GetAttribute(key).ToInt64());
        };
        EXPECT_EQ(pack.GetPicture("cursor" + name).Row(read("hoty"))[read("hotx")].alpha, 255)
            << name.ToStdString();
    }
}

TEST(Skin, ProductsHaveTheirPictures) {
    const Pack common(zpictures()), equalizer(zequalizerpictures());
    for (const Pack* pack : {&common, &equalizer}) {
        pack->ExpectPictures({"logo"}, 32, 32);
        pack->ExpectPictures({"MultiBandMute0", "MultiBandMute1", "MultiBandSolo0", "MultiBandSolo1",
                              "MultiBandBypass0", "MultiBandBypass1"},
                             11, 11);
    }
    for (const ZString type : {"Eqpeak", "Eqlowshelf", "Eqhighshelf", "Eqlowpass", "Eqhighpass", "Eqbandpass",
                               "Eqnotch", "Eqlowslope", "Eqhighslope"}) {
        equalizer.ExpectPictures({type}, 26, 16);
        equalizer.ExpectPictures({type + "2x"}, 52, 32);
    }
    equalizer.ExpectPictures({"Eqeqpoint"}, 21, 21);
    equalizer.ExpectPictures({"Eqeqpoint2x"}, 42, 42);
}

// Each character that stands in a string literal, with a file that has it.
using Characters = std::map<char16_t, std::string>;

void CollectLiterals(const ZString& line, const std::string& file, Characters& characters) {
    bool inLiteral = false;
    for (int i = 0; i < line.Length(); ++i) {
        char16_t character = line[i];
        if (!inLiteral && line.SubString(i, 2) == "//") return;
        if (character == '"') inLiteral = !inLiteral;
        if (character == '\\' && (line[++i] == 'u' || line[i] == 'x'))
            character = static_cast<char16_t>(line.SubString(i + 1, 4).ToInt64(16));
        if (inLiteral && character >= ' ') characters.emplace(character, file);
    }
}

Characters CollectOwnTexts() {
    Characters characters;
    for (const std::string folder : {SOURCE_FOLDER "/library", SOURCE_FOLDER "/plugins"}) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            // The lower layers have tables of characters and bytes of protocols, but no texts beyond ASCII.
            const std::string file = entry.path();
            if (!entry.is_regular_file() || file.starts_with(SOURCE_FOLDER "/library/core")) continue;
            std::ifstream source(file);
            for (std::string line; std::getline(source, line);)
                if (line.find('"') != line.npos) CollectLiterals(ZString::FromUTF8(line), file, characters);
        }
    }
    return characters;
}

TEST(Skin, FontsHaveEveryCharacterOfOurTexts) {
    Characters characters = CollectOwnTexts();
    ASSERT_GT(characters.size(), 80u);
    for (char16_t character = ' '; character <= '~'; ++character) characters.emplace(character, "ASCII");

    Pack pack(zstyle());
    FT_Library library;
    ASSERT_EQ(FT_Init_FreeType(&library), 0);
    for (const char* font : ZEnumNames<ZStdFont>) {
        const ZXMLItem* element = pack.GetIndex().GetRequiredSubItem("fonts")->GetRequiredSubItem(font);
        ZMemoryStream& file = pack.FindResource(element->GetAttribute("id")).AttachMemoryStream();
        FT_Face face;
        ASSERT_EQ(FT_New_Memory_Face(library, file.Data(), file.GetSize(), 0, &face), 0);
        for (const auto& [character, source] : characters)
            EXPECT_NE(FT_Get_Char_Index(face, character), 0u)
                << font << " lacks " << int{character} << " of " << source;
    }
    FT_Done_FreeType(library);
}

}  // namespace
