// What the editors of the finished modules cost while audio runs, on a display of their own. Each product
// gets fresh processes, so that its editor is the first one. Names of products as arguments choose among
// them.
//
// Each time is the fastest of several tries, since other programs disturb some. Beside it stands the
// processor time of the module's threads, which they disturb less. Beside the editor's share of a core at
// rest stands that of a bare thread that only wakes as often as an editor's timer: in a virtual machine that
// alone may cost more than the limit.

#include <malloc.h>
#include <sys/mman.h>
#include <sys/resource.h>

#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>

#include "host/test_signal.h"
#include "host/window/editor_window.h"
#include "product_names.h"
#include "tests/support/allocations.h"
#include "tests/support/empty_home.h"
#include "tests/support/screen.h"

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Point = ZVector2DT<int>;

// ---- What is measured

// Positions are those in an editor of its initial size. A product without a row gets no clicks or drags.
struct Product {
    std::string name;
    std::optional<Point> slider;  // where possible, a slider that also changes a graph
    std::optional<Point> spectrumButton, sonogramButton;
    std::optional<Point> bandPoint;
    Point bandFrequency;  // the band's frequency slider: follows the point, but not the spectrum
};

const Product Products[] = {
    {"ZEqualizer", {{300, 72}}, {{158, 122}}, {{224, 122}}, {{279, 241}}, {140, 541}},
    {"ZAnalyzer", {{400, 74}}, {}, {{102, 129}}},
    {"ZOscillator", {{234, 243}}},
    {"ZNoiseGenerator", {{290, 71}}},
    {"ZFlanger", {{234, 396}}},
    {"ZCompressor", {{293, 176}}},
    {"ZVibrato", {{231, 275}}},
    {"ZFreqShifter", {{231, 275}}},
    {"ZPhaser", {{231, 275}}},
    {"ZRingModulator", {{147, 227}}},
    {"ZTremolo", {{234, 199}}},
    {"ZAutopan", {{240, 179}}},
    {"ZStereoExpander", {{307, 46}}},
    {"ZAutoPitch", {{165, 73}}},
    {"ZUtility", {{252, 96}}},
    {"ZLimiter", {{163, 124}}},
    {"ZWaveShaper", {{309, 46}}},
};

Product FindProduct(const std::string& name) {
    const auto* const row = std::ranges::find(Products, name, &Product::name);
    return row == std::end(Products) ? Product{name} : *row;
}

// In milliseconds.
struct Cost {
    double time = NAN, processor = NAN;
};

Cost GetLeast(Cost a, Cost b) {
    return {std::fmin(a.time, b.time), std::fmin(a.processor, b.processor)};
}

// Figures that do not apply to a product stay NaN.
struct Figures {
    Cost first, again, slider, bandPoint;
    double atRest = NAN, bare = NAN, withMusic = NAN, withSonogram = NAN;
    // Resident memory, including the module's code: while music plays, and at the end of all measurements.
    double added = NAN, addedAtEnd = NAN;
    double growth = NAN;  // of the heap in a hundred openings
    double allocations = NAN, longestWait = NAN;
};

struct Column {
    const char *title, *unit;
    int decimals;
    double limit;
    double (*get)(const Figures&);
};

const Column Columns[] = {
    {"open", "ms", 1, 60, [](const Figures& f) { return f.first.time; }},
    {"(cpu)", "ms", 1, NAN, [](const Figures& f) { return f.first.processor; }},
    {"again", "ms", 1, 15, [](const Figures& f) { return f.again.time; }},
    {"(cpu)", "ms", 1, NAN, [](const Figures& f) { return f.again.processor; }},
    {"rest", "%", 2, 0.2, [](const Figures& f) { return f.atRest; }},
    {"(bare)", "%", 2, NAN, [](const Figures& f) { return f.bare; }},
    {"music", "%", 2, 3, [](const Figures& f) { return f.withMusic; }},
    {"sono", "%", 2, 5, [](const Figures& f) { return f.withSonogram; }},
    {"slider", "ms", 1, 10, [](const Figures& f) { return f.slider.time; }},
    {"(cpu)", "ms", 1, NAN, [](const Figures& f) { return f.slider.processor; }},
    {"band", "ms", 1, 10, [](const Figures& f) { return f.bandPoint.time; }},
    {"(cpu)", "ms", 1, NAN, [](const Figures& f) { return f.bandPoint.processor; }},
    {"added", "MB", 1, 15, [](const Figures& f) { return f.added; }},
    {"(end)", "MB", 1, NAN, [](const Figures& f) { return f.addedAtEnd; }},
    {"growth", "MB", 2, 0, [](const Figures& f) { return f.growth; }},
    {"allocs", "", 0, 0, [](const Figures& f) { return f.allocations; }},
    {"wait", "ms", 2, NAN, [](const Figures& f) { return f.longestWait; }},
};

// ---- Instruments

double ToMilliseconds(Clock::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

// For any thread of this process. The clock's number is computed as pthread_getcpuclockid does it.
double GetProcessorMilliseconds(pid_t thread) {
    constexpr unsigned exactClockOfThread = 6;
    timespec time{};
    clock_gettime(static_cast<clockid_t>(~static_cast<unsigned>(thread) << 3 | exactClockOfThread), &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

double GetResidentMegabytes() {
    double pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * getpagesize() * 1e-6;
}

double GetAllocatedMegabytes() {
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) * 1e-6;
}

// The voluntary context switches of the calling thread: how often it had to wait for something.
long CountWaits() {
    rusage usage;
    getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_nvcsw;
}

// In percent of a core.
double MeasureBareShare(Clock::duration time) {
    constexpr auto tick = 50ms;
    const double before = GetProcessorMilliseconds(gettid());
    for (auto left = time; left > 0ms; left -= tick) std::this_thread::sleep_for(tick);
    return 100 * (GetProcessorMilliseconds(gettid()) - before) / ToMilliseconds(time);
}

// An audio thread at the pace of a sound card. It records the allocations and waits of its blocks.
class Player {
public:
    explicit Player(ZHostedPlugin& hostedPlugin) : plugin(hostedPlugin) {
        plugin.Start(SampleRate, BlockSize);
        thread = std::jthread([this](std::stop_token stop) { Play(stop); });
        id.wait(0);
    }
    ~Player() {
        thread = {};
        plugin.Stop();
    }

    std::atomic<pid_t> id = 0;
    std::atomic<bool> playsMusic = false;
    std::atomic<size_t> allocations = 0;
    // The whole time of the longest block that had to wait, in milliseconds.
    std::atomic<double> longestWait = 0;

private:
    static constexpr int SampleRate = 48000, BlockSize = 480;

    void Play(std::stop_token stop) {
        const ZAudio music = ZMakeTestSignal("loop", SampleRate, 2);
        const std::vector<float> silence(BlockSize);
        ZAudio output(plugin.GetOutputCount(), silence);
        std::vector<const float*> inputs(plugin.GetInputCount(), silence.data());
        std::vector<float*> outputs;
        for (std::vector<float>& channel : output) outputs.push_back(channel.data());
        id = gettid();
        id.notify_one();

        auto due = Clock::now();
        for (size_t start = 0; !stop.stop_requested(); start = (start + BlockSize) % music[0].size()) {
            for (int channel = 0; channel < plugin.GetMainInputCount(); ++channel)
                inputs[channel] = playsMusic ? &music[channel % 2][start] : silence.data();
            ProcessBlock(inputs.data(), outputs.data());
            std::this_thread::sleep_until(due += 1000ms * BlockSize / SampleRate);
        }
    }

    void ProcessBlock(const float* const* inputs, float* const* outputs) {
        const size_t allocationsBefore = AllocationCount();
        const long waitsBefore = CountWaits();
        const auto start = Clock::now();
        plugin.Process(inputs, outputs, BlockSize);
        const double time = ToMilliseconds(Clock::now() - start);
        if (CountWaits() != waitsBefore) longestWait = std::max<double>(longestWait, time);
        allocations += AllocationCount() - allocationsBefore;
    }

    ZHostedPlugin& plugin;
    std::jthread thread;
};

// Operates and times the editor of a product in a host.
class Bench {
public:
    explicit Bench(const Product& product)
        : plugin(ZLoadPlugin(product.name, ZPluginFormat::VST2)), player(*plugin) {
        xcb_change_window_attributes(connection, connection.GetRoot(), XCB_CW_BACK_PIXEL, &Desktop);
        xcb_clear_area(connection, false, connection.GetRoot(), 0, 0, 0, 0);
        MoveTo({ScreenSide - 1, ScreenSide - 1});
        connection.Synchronize();
    }

    // From the host's request for the editor's size until the picture's last pixel has covered the desktop.
    Cost Open() {
        return Measure([this] {
            const auto size = plugin->GetEditorSize().value();
            window.emplace(*plugin);
            WaitUntil("the editor shows", [&] {
                return TestScreen::GetPixel(connection, size.width - 1, size.height - 1) != Desktop;
            });
        });
    }

    void Close() { window.reset(); }

    // In percent of a core.
    double MeasureShare(Clock::duration time = 1s) {
        Pass(200ms);
        const Cost cost = Measure([&] { Pass(time); });
        return 100 * cost.processor / cost.time;
    }

    void Click(Point point) {
        MoveTo(point);
        Inject(XCB_BUTTON_PRESS, XCB_BUTTON_INDEX_1);
        Inject(XCB_BUTTON_RELEASE, XCB_BUTTON_INDEX_1);
    }

    // The slowest step of a drag, from the move of the mouse until the picture changes around a point.
    Cost Drag(Point grip, Point watched) {
        // No position repeats within a round: an editor that lags behind might still show it.
        constexpr int steps[] = {10, 20, 25, 15, 5, 0};
        MoveTo(grip);
        Inject(XCB_BUTTON_PRESS, XCB_BUTTON_INDEX_1);
        Pass(100ms);
        std::array<Cost, std::size(steps)> fastest;
        for (int round = 0; round < 5; ++round) {
            for (size_t i = 0; i < fastest.size(); ++i) {
                const auto before = GetRowAround(watched);
                const Cost step = Measure([&] {
                    MoveTo({grip.x + steps[i], grip.y});
                    WaitUntil("the drag shows", [&] { return GetRowAround(watched) != before; });
                });
                fastest[i] = GetLeast(fastest[i], step);
                Pass(8ms);
            }
        }
        Inject(XCB_BUTTON_RELEASE, XCB_BUTTON_INDEX_1);
        return {std::ranges::max(fastest, {}, &Cost::time).time,
                std::ranges::max(fastest, {}, &Cost::processor).processor};
    }

    static constexpr int ScreenSide = 1000;

    const std::unique_ptr<ZHostedPlugin> plugin;
    Player player;

private:
    static constexpr uint32_t Desktop = 0xFE01FD;

    Cost Measure(const std::function<void()>& work) const {
        const double before = GetModuleMilliseconds();
        const auto start = Clock::now();
        work();
        return {ToMilliseconds(Clock::now() - start), GetModuleMilliseconds() - before};
    }

    // All threads but the host's two are the module's.
    double GetModuleMilliseconds() const {
        double sum = 0;
        for (const auto& entry : std::filesystem::directory_iterator("/proc/self/task")) {
            const pid_t thread = std::stoi(entry.path().filename());
            if (thread != gettid() && thread != player.id) sum += GetProcessorMilliseconds(thread);
        }
        return sum;
    }

    void Pass(Clock::duration time) {
        for (const auto end = Clock::now() + time; Clock::now() < end;) {
            window->Serve();
            std::this_thread::sleep_until(std::min(end, Clock::now() + 20ms));
        }
    }

    static void WaitUntil(const std::string& what, const std::function<bool()>& condition) {
        for (const auto end = Clock::now() + 5s; !condition(); std::this_thread::sleep_for(100us))
            if (Clock::now() > end) throw std::runtime_error("Waited in vain until " + what + ".");
    }

    std::vector<uint8_t> GetRowAround(Point point) const {
        constexpr int reach = 40;
        const auto image = connection.Ask(
            xcb_get_image_reply, xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, connection.GetRoot(),
                                               static_cast<int16_t>(point.x - reach),
                                               static_cast<int16_t>(point.y), 2 * reach, 1, UINT32_MAX));
        const uint8_t* const bytes = xcb_get_image_data(image.get());
        return {bytes, bytes + xcb_get_image_data_length(image.get())};
    }

    void MoveTo(Point point) const { Inject(XCB_MOTION_NOTIFY, 0, point); }
    void Inject(uint8_t type, uint8_t detail, Point point = {}) const {
        TestScreen::Inject(connection, type, detail, point);
        xcb_flush(connection);
    }

    const ZConnection connection;
    std::optional<ZHostWindow> window;
};

// ---- Measuring

void MeasureFirstOpening(const Product& product, Figures& figures) {
    Bench bench(product);
    bench.player.playsMusic = true;
    figures.first = GetLeast(figures.first, bench.Open());
    bench.Close();
    figures.again = GetLeast(figures.again, bench.Open());
}

void MeasureUse(const Product& product, Figures& figures) {
    Bench bench(product);
    const double residentBefore = GetResidentMegabytes();
    bench.Open();
    // Five seconds, since the share is so small that other programs would distort a shorter measurement.
    figures.atRest = bench.MeasureShare(5s);
    figures.bare = MeasureBareShare(500ms);

    bench.player.playsMusic = true;
    if (product.spectrumButton) bench.Click(*product.spectrumButton);
    figures.withMusic = bench.MeasureShare();
    figures.added = GetResidentMegabytes() - residentBefore;
    if (product.sonogramButton) {
        bench.Click(*product.sonogramButton);
        figures.withSonogram = bench.MeasureShare();
    }
    if (product.slider) figures.slider = bench.Drag(*product.slider, *product.slider);
    if (product.bandPoint) figures.bandPoint = bench.Drag(*product.bandPoint, product.bandFrequency);

    bench.Close();
    const double allocatedBefore = GetAllocatedMegabytes();
    for (int i = 0; i < 100; ++i) {
        bench.Open();
        bench.Close();
    }
    figures.growth = GetAllocatedMegabytes() - allocatedBefore;
    figures.addedAtEnd = GetResidentMegabytes() - residentBefore;
    figures.allocations = static_cast<double>(bench.player.allocations);
    figures.longestWait = bench.player.longestWait;
}

// The figures must lie in shared memory. Answers whether the process has succeeded.
bool RunInFreshProcess(void (*measure)(const Product&, Figures&), const Product& product, Figures& figures) {
    fflush(stdout);
    const pid_t process = fork();
    if (process == 0) {
        try {
            measure(product, figures);
            _exit(EXIT_SUCCESS);
        } catch (const std::exception& failure) {
            fprintf(stderr, "%s\n", failure.what());
            _exit(EXIT_FAILURE);
        }
    }
    int status = -1;
    if (process > 0) waitpid(process, &status, 0);
    return status == 0;
}

std::optional<Figures> MeasureProduct(const Product& product) {
    static void* const shared =
        mmap(nullptr, sizeof(Figures), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Figures& figures = *new (shared) Figures;
    for (int attempt = 0; attempt < 3; ++attempt)
        if (!RunInFreshProcess(MeasureFirstOpening, product, figures)) return {};
    if (!RunInFreshProcess(MeasureUse, product, figures)) return {};
    return figures;
}

// ---- The table

void PrintTexts(const char* Column::*text) {
    printf("%16s", "");
    for (const Column& column : Columns) printf("%6s ", column.*text);
    puts("");
}

// Marks a figure with "!" if its rounded value is above the limit.
void PrintRow(const std::string& name, const std::function<double(const Column&)>& getFigure) {
    printf("%-16s", name.c_str());
    for (const Column& column : Columns) {
        const double scale = std::pow(10, column.decimals);
        const double figure = std::round(getFigure(column) * scale) / scale;
        if (std::isnan(figure))
            printf("%7s", "");
        else
            printf("%6.*f%c", column.decimals, figure, figure > column.limit ? '!' : ' ');
    }
    puts("");
}

}  // namespace

int main(int argc, char** argv) {
    const std::vector<std::string> chosen(argv + 1, argv + argc);
    // EmptyHome restores the variable, so it must exist.
    setenv("XDG_CONFIG_HOME", "", false);
    // Shared by all tries: the first editor that a user ever opens stores a setting and waits for the disk.
    const EmptyHome home;
    const std::string side = std::to_string(Bench::ScreenSide);
    const TestScreen screen(false, side + "x" + side + "x24");

    PrintTexts(&Column::title);
    PrintTexts(&Column::unit);
    std::vector<Figures> all;
    for (const std::string& name : ZProductNames) {
        if (!chosen.empty() && std::ranges::count(chosen, name) == 0) continue;
        const Product product = FindProduct(name);
        const std::optional<Figures> figures = MeasureProduct(product);
        if (!figures) {
            fprintf(stderr, "%s could not be measured.\n", product.name.c_str());
            return EXIT_FAILURE;
        }
        all.push_back(*figures);
        PrintRow(product.name, [&](const Column& column) { return column.get(*figures); });
    }
    PrintRow("worst", [&](const Column& column) {
        double worst = NAN;
        for (const Figures& figures : all) worst = std::fmax(worst, column.get(figures));
        return worst;
    });
    PrintRow("limit", [](const Column& column) { return column.limit; });
}
