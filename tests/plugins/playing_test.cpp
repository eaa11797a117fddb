#include <random>

#include "plugin/shell/morph.h"
#include "plugin/shell/product_shell.h"
#include "products.h"
#include "tests/support/effect_fixture.h"

namespace {

constexpr int Rate = 48000;
constexpr int BlockSize = 480;

// Plays a low tone through a product, as a host does. High frequencies in the output are clicks, or made by
// the product.
class PlayedTone {
public:
    explicit PlayedTone(const ZProduct& product) : shell(product) {
        shell.SetSampleRate(Rate);
        shell.SetBlockSize(BlockSize);
        shell.SetChannelCounts(2, 2);
        Start();
    }

    // As a host does when the song stops, and before an export.
    void Start() {
        shell.InitProcessing();
        sound.clear();
        played = 0;
    }

    void Set(const ZString& id, double position) {
        const int index = shell.FindParameterByID(id);
        if (shell.GetParameterID(index) == id) shell.SetParameter(index, position);
    }
    // As a click in the editor does.
    void SwitchOn(const ZString& id) {
        const auto& records = shell.GetEffect().info.parameters;
        for (int record = 0; record < records.Count(); ++record) {
            ZAutomationAdapter* const adapter = shell.GetAdapter(record);
            if (!adapter || adapter->GetParameterID(0) != id) continue;
            records[record]->Set(1);
            adapter->SendAllAutomation();
        }
    }

    // Every number stands for other settings, in which LFOs follow the song.
    void SetAll(unsigned number) {
        std::mt19937 random(number);
        for (int index = 0; index < shell.GetParameterCount(); ++index) {
            const double position = random() * 0x1p-32;
            const ZString id = shell.GetParameterID(index);
            if (id.FindNoCase("MultiParameter") >= 0) continue;
            shell.SetParameter(index, id.FindNoCase("Synchronization") == 0 ? 1 : position);
        }
    }

    // Long echoes and slow level detectors, in which a gap in the input is heard for a long time.
    void SetLongMemory() {
        Set("Delay (Delay)", 1);
        Set("Milliseconds (Delay)", 0.35);
        Set("Delay", 1);
        Set("Feedback", 0.5);
        Set("Threshold", 0.2);
        Set("Attack", 0.7);
    }

    // Answers the loudest high sound, in decibels below the tone.
    double Play(double seconds, int blockSize = BlockSize) {
        float peak = 0;
        for (int end = played + static_cast<int>(seconds * Rate); played < end; played += blockSize) {
            Samples input(blockSize);
            for (int i = 0; i < blockSize; ++i)
                input[i] = Level * std::sin(2 * std::numbers::pi * Frequency * (played + i) / Rate + 1);
            Audio output(2, input);
            const float* inputs[2 * ZPorts::PlacesPerBus] = {input.data(), input.data()};
            float* outputs[ZPorts::PlacesPerBus] = {output[0].data(), output[1].data()};
            const size_t before = AllocationCount();
            shell.SetHostTime({.tempo = 120, .position = 2.0 * played / Rate});
            shell.SetTransport(true, 0, 0);
            shell.ProcessAudio(inputs, outputs, blockSize, true);
            allocations += AllocationCount() - before;
            for (int channel : {0, 1}) {
                sound.insert(sound.end(), output[channel].begin(), output[channel].end());
                peak = std::max(peak, clicks[channel].Play(output[channel]));
            }
        }
        return 20 * std::log10(peak / Level + 1e-9);
    }

    ZTarvickAudioEffectPlugin shell;
    Samples sound;
    size_t allocations = 0;

private:
    static constexpr float Level = 0.25;
    // No small number of blocks is a whole number of periods, or frozen sound could go on without a click.
    static constexpr double Frequency = 211;

    ClickMeter clicks[2];
    int played = 0;
};

struct Change {
    const char* name;
    double loudest;  // decibels
    void (*make)(PlayedTone& product);
    void (*undo)(PlayedTone& product) = nullptr;
};
constexpr Change Changes[] = {
    {"bypass", -80, [](PlayedTone& product) { product.shell.SetBypass(true); },
     [](PlayedTone& product) { product.shell.SetBypass(false); }},
    {"slot", -50, [](PlayedTone& product) { product.shell.SwitchPreset(1); }},
    {"state", -50,
     [](PlayedTone& product) {
         ZXMLItem state("settings");
         product.shell.Store(ZStoreContext::Saving(state));
         product.shell.Store(ZStoreContext::Loading(state));
     }},
    {"channel mode", -50, [](PlayedTone& product) { product.shell.SetChannelMode(ZChannelMode::Left); }},
    {"up-sampling", -50, [](PlayedTone& product) { product.shell.SetUpsampling(2, true); }},
    {"sinc", -50, [](PlayedTone& product) { product.shell.SetSinc(true); }},
    {"phase difference", -60, [](PlayedTone& product) { product.Set("Phase difference", 0.1); },
     [](PlayedTone& product) { product.Set("Phase difference", 0.8); }},
    // Only the equalizer has these.
    {"band", -90, [](PlayedTone& product) { product.Set("Enable 2", 0); },
     [](PlayedTone& product) { product.Set("Enable 2", 1); }},
    {"type of a band", -90, [](PlayedTone& product) { product.Set("Type 2", 0.5); },
     [](PlayedTone& product) { product.Set("Type 2", 0.75); }},
};

class EveryProductPlays : public testing::TestWithParam<const ZProduct*> {
protected:
    static bool PlaysTheSameTwice() { return GetParam()->name != std::string_view("ZNoiseGenerator"); }
};

INSTANTIATE_TEST_SUITE_P(, EveryProductPlays, testing::ValuesIn(ZProducts),
                         [](const auto& info) { return info.param->name; });

TEST_P(EveryProductPlays, WithoutAClickWhenSomethingChanges) {
    for (const Change& change : Changes) {
        SCOPED_TRACE(change.name);
        PlayedTone product(*GetParam());
        product.Set("Enable 2", 1);
        product.Set("Gain 2", 0.75);
        product.SetLongMemory();
        product.Play(0.5);
        double own = product.Play(0.2);
        for (const auto make : {change.make, change.undo}) {
            if (!make) continue;
            make(product);
            const double click = product.Play(0.3);
            own = std::max(own, product.Play(0.2));
            EXPECT_LE(click, std::max(change.loudest, own + 3));
        }
        EXPECT_EQ(product.allocations, 0u);
    }
}

// Hosts cut their blocks where automation has a point, so a short one may follow a switch, and then a long
// one.
TEST_P(EveryProductPlays, OnWhenAShortBlockFollowsASwitch) {
    const auto play = [](const char* id, bool isClicked) {
        SCOPED_TRACE(testing::Message() << id << (isClicked ? " by the user" : " by the host"));
        PlayedTone product(*GetParam());
        product.shell.SetBlockSize(4096);
        product.shell.InitProcessing();
        product.Play(0.2);
        isClicked ? product.SwitchOn(id) : product.Set(id, 1);
        product.Play(0.001, 100);
        const size_t start = product.sound.size();
        product.Play(0.01, 4096);
        const auto isLoud = [](float sample) { return std::abs(sample) > 1e-3f; };
        EXPECT_GT(std::count_if(product.sound.begin() + start, product.sound.end(), isLoud), 2 * 3000);
    };
    for (const char* id : {"Invert left channel (Basic)", "Invert tremolo phase", "Mode", "Character",
                           "Enable (Oscillator 2)"})
        for (const bool isClicked : {false, true}) play(id, isClicked);
}

// Hosts may also repeat the automated value of a switch in every block, even a value between two steps.
TEST_P(EveryProductPlays, TheSameWhenASwitchIsRepeated) {
    if (!PlaysTheSameTwice()) return;
    const auto render = [&](bool isRepeated) {
        PlayedTone product(*GetParam());
        product.shell.SetBlockSize(4096);
        product.shell.InitProcessing();
        for (int block = 0; block < 8; ++block) {
            if (isRepeated || block == 0) product.Set("Mode", 0.4);
            for (const char* id : {"Depth", "Dry/wet", "Output gain"}) product.Set(id, 0.3 + 0.05 * block);
            product.Play(0.01, 4096);
        }
        return product.sound;
    };
    EXPECT_TRUE(render(true) == render(false));
}

// Notes cut a block into pieces.
TEST_P(EveryProductPlays, OnUndisturbedByNotesThatChangeNothing) {
    if (!PlaysTheSameTwice()) return;
    const auto render = [&](bool withNotes) {
        PlayedTone product(*GetParam());
        for (int block = 0; block < 8; ++block) {
            for (const char* id : {"Depth", "Dry/wet", "Output gain", "Wet"})
                product.Set(id, 0.3 + 0.05 * block);
            if (withNotes) product.shell.ProcessNote(BlockSize / 2, 0, 0, 72, 1, true);
            product.Play(0.01);
        }
        return product.sound;
    };
    const Samples expected = render(false), sound = render(true);
    for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(sound[i], expected[i], 1e-5) << i;
}

// Nothing is left of what it has played, and what was set meanwhile counts from the first sample on.
TEST_P(EveryProductPlays, LikeANewOneWhenItIsStartedAgain) {
    if (!PlaysTheSameTwice()) return;
    for (unsigned number = 0; number < 16; ++number) {
        SCOPED_TRACE(number);
        PlayedTone fresh(*GetParam()), used(*GetParam());
        fresh.SetAll(number);
        fresh.Start();
        fresh.Play(0.1);

        used.SetAll(number + 100);
        used.Start();
        used.Play(0.3);
        // After a jump in the song, some hosts set the automated values only with the first block.
        const bool isSetFirst = number % 2 == 0;
        if (isSetFirst) used.SetAll(number);
        used.Start();
        if (!isSetFirst) used.SetAll(number);
        used.Play(0.1);
        for (size_t i = 0; i < fresh.sound.size(); ++i) ASSERT_NEAR(used.sound[i], fresh.sound[i], 1e-4) << i;
    }
}

// After a bypass, an effect sounds as if it had not been bypassed.
TEST_P(EveryProductPlays, OnUnheardWhileItIsBypassed) {
    if (!PlaysTheSameTwice()) return;
    PlayedTone product(*GetParam()), undisturbed(*GetParam());
    const auto play = [&](double seconds) {
        product.Play(seconds);
        undisturbed.Play(seconds);
    };
    product.SetLongMemory();
    undisturbed.SetLongMemory();
    play(0.5);
    product.shell.SetBypass(true);
    play(0.3);
    product.shell.SetBypass(false);
    play(0.2);
    for (size_t i = product.sound.size() - Rate / 10; i < product.sound.size(); ++i)
        ASSERT_NEAR(product.sound[i], undisturbed.sound[i], 1e-4);
}

TEST_P(EveryProductPlays, TheMorphPadAsItPlaysAutomation) {
    if (!GetParam()->features.presetSlots || !PlaysTheSameTwice()) return;
    PlayedTone morphed(*GetParam()), automated(*GetParam());
    for (PlayedTone* product : {&morphed, &automated}) {
        product->shell.SwitchPreset(1);
        for (const char* id :
             {"Depth", "Dry/wet", "Gain", "Output gain", "Phase difference", "Pitch", "Volume (Basic)"})
            product->Set(id, 0.4);
        product->shell.SwitchPreset(0);
    }
    ZMorph pad(morphed.shell), unused(automated.shell);
    const auto play = [&] {
        for (PlayedTone* product : {&morphed, &automated}) product->Play(0.2);
        EXPECT_TRUE(morphed.sound == automated.sound);
    };
    play();
    pad.Blend(0.5, 0);
    for (int index = 0; index < automated.shell.GetParameterCount(); ++index)
        automated.shell.SetParameterIfChanged(index, morphed.shell.GetParameter(index));
    play();
}

TEST_P(EveryProductPlays, TheSameAgain) {
    if (!PlaysTheSameTwice()) return;
    const auto render = [&] {
        PlayedTone product(*GetParam());
        for (const Change& change : Changes) {
            change.make(product);
            product.Play(0.05);
        }
        return product.sound;
    };
    EXPECT_TRUE(render() == render());
}

}  // namespace
