#include "gui/richtext/stml_parser.h"

#include <algorithm>

#include "core/xml/markup_parser.h"
#include "gui/richtext/stml_paragraph.h"
#include "gui/richtext/stml_table.h"

namespace {

using Alignment = ZSTMLParagraph::Alignment;

// The attributes of a tag. Each way of reading leaves its target alone when the attribute is absent.
class Attributes {
public:
    explicit Attributes(const ZList<ZAttribute>& attributes) : list(attributes) {}

    const ZString* Find(const char* name) const {
        const int index = list.FindByName(name, &ZAttribute::name);
        return index < 0 ? nullptr : &list[index].value;
    }
    template <typename T>
    void Read(const char* name, T& target) const {
        if (const ZString* text = Find(name)) target = Parse<T>(*text);
    }
    // Parses the text as another type than the target's. A narrower one keeps only the low bits of a number.
    template <typename Narrow, typename T>
    void ReadAs(const char* name, T& target) const {
        if (const ZString* text = Find(name)) target = Parse<Narrow>(*text);
    }
    void ReadHex(const char* name, uint8_t& target) const {
        if (const ZString* text = Find(name)) target = static_cast<uint8_t>(text->ToInt64(16));
    }

private:
    template <typename T>
    static T Parse(const ZString& text) {
        if constexpr (std::is_enum_v<T>)
            return ZEnum<T>::Parse(text);
        else if constexpr (std::is_same_v<T, int>)
            return static_cast<int>(std::clamp<int64_t>(text.ToInt64(), -Largest, Largest));
        else if constexpr (std::is_integral_v<T>)
            return static_cast<T>(text.ToInt64());
        else if constexpr (std::is_same_v<T, double>)
            return text.ToDouble();
        else if constexpr (std::is_same_v<T, ZColor>)
            return ZColor::ParseHex(text);
        else
            return ParseSize(text);
    }
    static ZSTMLSize ParseSize(const ZString& text) {
        if (text.IsEmpty()) return {};
        if (text[0] < '0' || text[0] > '9') return {ZSTMLSize::Metric, 0, Parse<ZStdMetric>(text)};
        return {text.FindChar('%') < 0 ? ZSTMLSize::Pixels : ZSTMLSize::Percent, Parse<int>(text)};
    }

    // Larger than any real size, but its multiples still fit into an int.
    static constexpr int64_t Largest = 30000;

    const ZList<ZAttribute>& list;
};

void ReadFill(const Attributes& attributes, ZSTMLBackground& background) {
    attributes.Read("invert", background.invert);
    attributes.ReadHex("fillalpha", background.fillAlpha);
    attributes.Read("fill", background.fill);
}

void ReadBorder(const Attributes& attributes, ZSTMLBackground& background) {
    attributes.ReadAs<int16_t>("border", background.border);
    attributes.ReadHex("borderalpha", background.borderAlpha);
}

void ReadPlace(const Attributes& attributes, ZSTMLObject& object) {
    attributes.Read("width", object.width);
    attributes.Read("height", object.height);
    attributes.Read("align", object.align);
    attributes.Read("valign", object.valign);
}

struct Tag {
    const ZString& name;
    const ZList<ZAttribute>& attributes;
    bool closing;
};

// Tags that only differ in a number.
struct NumberedTag {
    const char* name;
    int number;
};

template <typename T>
constexpr NumberedTag Numbered(const char* name, T value) {
    return {name, static_cast<int>(value)};
}

constexpr NumberedTag FontTags[] = {Numbered("b", ZStdFont::Bold),    Numbered("i", ZStdFont::Italic),
                                    Numbered("s", ZStdFont::Small),   Numbered("l1", ZStdFont::Large1),
                                    Numbered("l2", ZStdFont::Large2), Numbered("l3", ZStdFont::Large3),
                                    Numbered("l4", ZStdFont::Large4), Numbered("normal", ZStdFont::Normal)};
constexpr NumberedTag ColorTags[] = {
    Numbered("cd", ZStdColor::Text),      Numbered("cred", ZStdColor::Red),
    Numbered("cgreen", ZStdColor::Green), Numbered("cblue", ZStdColor::Blue),
    Numbered("clight", ZStdColor::Light), Numbered("cdark", ZStdColor::Dark)};
constexpr NumberedTag AlignmentTags[] = {
    Numbered("left", Alignment::Left), Numbered("center", Alignment::Center),
    Numbered("right", Alignment::Right), Numbered("justify", Alignment::Justify)};

template <typename Entry, size_t Count>
const Entry* FindTag(const Entry (&table)[Count], const ZString& name) {
    const Entry* found =
        std::ranges::find_if(table, [&](const Entry& tag) { return name.EqualsNoCase(tag.name); });
    return found == std::end(table) ? nullptr : found;
}

class Parser : public ZMLParser {
public:
    Parser(ZSTMLContainer& target, bool singleLines) : document(target), singleLine(singleLines) {}

private:
    struct TagRecord {
        ZString name;
        ZList<ZAttribute> attributes;
        bool closing;
    };
    struct TagSet {
        ZString name;
        std::vector<TagRecord> tags;
        bool replaying = false;
    };

    bool OnElement(const ZString& name, ZList<ZAttribute>& attributes, bool closing) override {
        if (name.EqualsNoCase("tagset")) {
            recording = !closing;
            const ZString* setName = Attributes(attributes).Find("name");
            if (recording) tagSets.push_back({setName ? *setName : ZString()});
        } else if (recording) {
            tagSets.back().tags.push_back({name, attributes, closing});
        } else {
            Apply({name, attributes, closing});
        }
        return false;
    }

    bool OnText(const ZString& text) override {
        if (!container) return false;
        if (!paragraph) NewParagraph();
        ZString& runText = paragraph->runs.back().text;
        const bool isFirst = paragraph->runs.size() == 1 && runText.IsEmpty();
        runText += text;
        if (isFirst) runText.TrimLeft();
        return false;
    }

    void Apply(const Tag& tag) {
        if (!ApplyStyle(tag) && !ApplyStructure(tag)) Replay(tag);
    }

    bool ApplyStyle(const Tag& tag) {
        const auto change = [&](std::vector<int>& stack, int number) {
            if (!tag.closing)
                stack.push_back(number);
            else if (!stack.empty())
                stack.pop_back();
        };
        if (const NumberedTag* font = FindTag(FontTags, tag.name))
            change(fonts, font->number);
        else if (const NumberedTag* color = FindTag(ColorTags, tag.name))
            change(colors, color->number);
        else if (tag.name.EqualsNoCase("ci"))
            inversionDepth += tag.closing ? -1 : 1;
        else
            return false;
        if (container) StartRun();
        return true;
    }

    bool ApplyStructure(const Tag& tag) {
        struct Structure {
            const char* name;
            void (Parser::*open)(const Attributes&);
            void (Parser::*close)();
            bool needsContainer = true;
        };
        static constexpr Structure Structures[] = {
            {"p", &Parser::OpenParagraph, &Parser::CloseParagraph},
            {"tr", &Parser::OpenRow, &Parser::CloseRow},
            {"td", &Parser::OpenCell, &Parser::CloseCell, false},
            {"li", &Parser::OpenListItem, &Parser::CloseRow},
            {"img", &Parser::AddImage},
            {"hline", &Parser::AddLine},
            {"rectangle", &Parser::AddRectangle},
            {"indicator", &Parser::AddIndicator},
        };
        const NumberedTag* aligned = FindTag(AlignmentTags, tag.name);
        if (aligned && !tag.closing) alignment = static_cast<Alignment>(aligned->number);

        const Structure* structure = FindTag(Structures, aligned ? ZString("p") : tag.name);
        if (!structure || (tag.closing && !structure->close)) return false;
        if (tag.closing)
            (this->*structure->close)();
        else if (container || !structure->needsContainer)
            (this->*structure->open)(Attributes(tag.attributes));
        return true;
    }

    // No recorded tag is a "tagset", so the list of sets does not change during the loop.
    void Replay(const Tag& tag) {
        for (TagSet& set : tagSets) {
            if (set.replaying || !set.name.EqualsNoCase(tag.name)) continue;
            set.replaying = true;
            if (tag.closing) {
                for (auto record = set.tags.rbegin(); record != set.tags.rend(); ++record)
                    if (!record->closing) Apply({record->name, record->attributes, true});
            } else {
                for (const TagRecord& record : set.tags)
                    Apply({record.name, record.attributes, record.closing});
            }
            set.replaying = false;
        }
    }

    void NewParagraph() {
        paragraph = &container->Add<ZSTMLParagraph>();
        paragraph->alignment = alignment;
        paragraph->singleLine = singleLine;
        StartRun();
    }

    // A run that is still empty takes the new style itself.
    void StartRun() {
        if (!paragraph) return NewParagraph();
        if (paragraph->runs.back().Length() > 0) paragraph->runs.emplace_back();
        ZSTMLRun& run = paragraph->runs.back();
        run.font = fonts.empty() ? -1 : fonts.back();
        run.color = colors.empty() ? -1 : colors.back();
        run.inverted = inversionDepth > 0;
    }

    void Enter(ZSTMLContainer* next) {
        container = next;
        paragraph = nullptr;
    }

    void OpenParagraph(const Attributes& attributes) {
        NewParagraph();
        attributes.ReadAs<uint8_t>("singleline", paragraph->singleLine);
        ReadFill(attributes, paragraph->background);
    }

    void CloseParagraph() { paragraph = nullptr; }

    void OpenRow(const Attributes& attributes) {
        ZSTMLTableRow& row = *rows.emplace_back(&container->Add<ZSTMLTableRow>());
        attributes.Read("height", row.height);
        attributes.ReadAs<int16_t>("padding", row.padding);
        attributes.ReadAs<int16_t>("cellspaces", row.cellSpaces);
        ReadBorder(attributes, row.background);
        Enter(nullptr);
    }

    // A nested row stands in the last cell of the row around it.
    void CloseRow() {
        if (rows.empty()) return;
        rows.pop_back();
        Enter(rows.empty() ? &document : &rows.back()->cells.back().items);
    }

    void OpenCell(const Attributes& attributes) {
        if (rows.empty()) return;
        ZSTMLTableCell& cell = rows.back()->cells.emplace_back();
        attributes.Read("width", cell.widthSpecification);
        attributes.Read("valign", cell.valign);
        attributes.ReadAs<int16_t>("padding", cell.padding);
        attributes.ReadAs<uint8_t>("autosize", cell.autosize);
        ReadBorder(attributes, cell.background);
        ReadFill(attributes, cell.background);
        Enter(&cell.items);
    }

    void CloseCell() {
        if (!rows.empty()) Enter(nullptr);
    }

    void OpenListItem(const Attributes& attributes) {
        int size = 2;
        attributes.Read("size", size);
        std::vector<ZSTMLTableCell>& cells = rows.emplace_back(&container->Add<ZSTMLTableRow>())->cells;
        cells.resize(2);
        cells[0].autosize = true;
        cells[0].valign = ZVerticalObjectLayout::Center;
        cells[0].items.Add<ZSTMLImage>().source = size == 1   ? ZStdIcon::Bullet1
                                                  : size == 2 ? ZStdIcon::Bullet2
                                                              : ZStdIcon::Bullet3;
        Enter(&cells[1].items);
    }

    void AddImage(const Attributes& attributes) {
        StartRun();
        ZSTMLImage& image = paragraph->runs.back().image.emplace();
        ReadPlace(attributes, image);
        if (const ZString* id = attributes.Find("id")) image.source = ZSTML::GetImageKey(*id);
        if (const ZString* key = attributes.Find("number")) image.source = static_cast<int>(key->ToInt64());
        attributes.ReadAs<ZStdIcon>("icon", image.source);
        attributes.ReadAs<ZStdBitmap>("bitmap", image.source);
        StartRun();
    }

    void AddLine(const Attributes& attributes) {
        auto& line = container->Add<ZSTMLLine>();
        ReadPlace(attributes, line);
        attributes.Read("size", line.size);
        attributes.Read("color", line.color);
        attributes.Read("alpha", line.alpha);
        attributes.Read("hspace", line.hspace);
        attributes.Read("vspace", line.vspace);
        paragraph = nullptr;
    }

    // Text after a rectangle or an indicator goes on in the paragraph before it.
    void AddRectangle(const Attributes& attributes) {
        auto& rectangle = container->Add<ZSTMLRectangle>();
        ReadPlace(attributes, rectangle);
        attributes.Read("color", rectangle.color);
        attributes.Read("bordercolor", rectangle.borderColor);
    }

    void AddIndicator(const Attributes& attributes) {
        auto& indicator = container->Add<ZSTMLIndicator>();
        ReadPlace(attributes, indicator);
        attributes.Read("color", indicator.color);
        attributes.Read("bordercolor", indicator.borderColor);
        attributes.Read("value", indicator.value);
        attributes.Read("min", indicator.minimum);
        attributes.Read("max", indicator.maximum);
        attributes.Read("middle", indicator.middle);
    }

    ZSTMLContainer& document;
    const bool singleLine;
    Alignment alignment = Alignment::Justify;
    std::vector<int> fonts;
    std::vector<int> colors;
    int inversionDepth = 0;
    ZSTMLContainer* container = &document;  // null between the cells of a row, where everything is dropped
    ZSTMLParagraph* paragraph = nullptr;
    std::vector<ZSTMLTableRow*> rows;  // the open ones, the innermost last
    std::vector<TagSet> tagSets;
    bool recording = false;  // tags go into the last set
};

}  // namespace

void ZParseSTML(const ZString& markup, ZSTMLContainer& document, bool singleLine) {
    ZMarkupTokenizer tokenizer(markup);
    Parser(document, singleLine).Parse(tokenizer);
}
