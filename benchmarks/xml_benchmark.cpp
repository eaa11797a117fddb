#include <libxml/parser.h>
#include <libxml/tree.h>
#include <malloc.h>

#include <climits>
#include <filesystem>

#include "benchmarks/unit.h"
#include "core/xml/xml_item.h"

// Reads and writes a document of 10 MB with the library's tree and with libxml2's. The column "ratio" says
// how many times as long ours takes, "memory" how many times as much its tree needs.
namespace {

struct Document {
    explicit Document(ZXMLFormat format) {
        ZXMLItem root("presets");
        for (int folder = 0; folder < 100; ++folder) {
            ZXMLItem* folderItem = root.AddSubItem("folder");
            folderItem->SetAttribute("name", "Folder " + ZString::FromInteger(folder));
            for (int preset = 0; preset < 100; ++preset) AddPreset(*folderItem, preset);
        }
        root.SaveToFile(ZString::FromUTF8(path), format);
    }
    ~Document() { std::filesystem::remove(path); }

    const std::string path = std::filesystem::temp_directory_path() / "xml_benchmark.xml";

private:
    static void AddPreset(ZXMLItem& folder, int number) {
        ZXMLItem* preset = folder.AddSubItem("preset");
        preset->SetAttribute("name", "Warm & wide " + ZString::FromInteger(number));
        preset->AddSubItem("description")
            ->SetText("Opens slowly, then follows the tempo of the song until the end.");
        ZXMLItem* settings = preset->AddSubItem("settings");
        for (int i = 0; i < 15; ++i)
            settings->SetDoubleAttribute("parameter" + ZString::FromInteger(i), (number * 31 + i) / 7.0);
        for (int band = 0; band < 6; ++band) {
            ZXMLItem* item = settings->AddSubItem("band");
            item->SetIntAttribute("type", band);
            item->SetDoubleAttribute("frequency", 100.0 * band + number);
            item->SetAttribute("enabled", "1");
        }
    }
};

template <typename Function>
double Time(Function&& function) {
    const double start = unit::ThreadSeconds();
    function();
    return unit::ThreadSeconds() - start;
}

double AllocatedBytes() {
    const struct mallinfo2 info = mallinfo2();
    return static_cast<double>(info.uordblks + info.hblkhd);
}

using XMLDocument = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

XMLDocument ReadOther(const std::string& path) {
    return {xmlReadFile(path.c_str(), nullptr, XML_PARSE_HUGE), &xmlFreeDoc};
}

template <typename Function>
double TakenMemory(Function&& load) {
    const double before = AllocatedBytes();
    const auto tree = load();
    return AllocatedBytes() - before;
}

void ReadDocument(benchmark::State& state, ZXMLFormat format) {
    // Fetching fresh pages from the system would outweigh the reading: the heap keeps what the first round
    // took.
    mallopt(M_TRIM_THRESHOLD, INT_MAX);
    const Document document(format);
    const auto loadOwn = [&] {
        auto item = std::make_unique<ZXMLItem>();
        item->LoadFromFile(ZString::FromUTF8(document.path));
        return item;
    };
    const auto loadOther = [&] { return ReadOther(document.path); };

    const double memory = TakenMemory(loadOwn) / TakenMemory(loadOther);
    double own = 0, other = 0;
    for (auto _ : state) {
        own += Time(loadOwn);
        other += Time(loadOther);
    }
    state.counters["ratio"] = own / other;
    state.counters["memory"] = memory;
}

void WriteDocument(benchmark::State& state, ZXMLFormat format) {
    const Document document(format);
    ZXMLItem item;
    item.LoadFromFile(ZString::FromUTF8(document.path));
    const XMLDocument otherItem = ReadOther(document.path);
    double own = 0, other = 0;
    for (auto _ : state) {
        own += Time([&] { item.SaveToFile(ZString::FromUTF8(document.path), format); });
        other += Time([&] { xmlSaveFile(document.path.c_str(), otherItem.get()); });
    }
    state.counters["ratio"] = own / other;
}

BENCHMARK_CAPTURE(ReadDocument, compact, ZXMLFormat::Compact)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReadDocument, indented, ZXMLFormat::Indented)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WriteDocument, compact, ZXMLFormat::Compact)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WriteDocument, indented, ZXMLFormat::Indented)->Unit(benchmark::kMillisecond);

}  // namespace
