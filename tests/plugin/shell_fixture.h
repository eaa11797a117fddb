#pragma once

#include <gtest/gtest.h>

#include <sstream>

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "plugin/shell/product_shell.h"
#include "tests/plugin/test_effect.h"
#include "tests/support/effect_fixture.h"

// The test effect inside a complete plug-in, driven as a host adapter drives it.
class ShellFixture {
public:
    explicit ShellFixture(int channels = 2, int blockSize = 1024, const ZProduct& testedProduct = product)
        : shell(testedProduct), effect(*latestEffect), channelCount(channels) {
        shell.SetSampleRate(48000);
        shell.SetBlockSize(blockSize);
        shell.SetChannelCounts(channels, channels);
        shell.InitProcessing();
    }

    int Find(const ZString& id) const {
        const int index = shell.FindParameterByID(id);
        EXPECT_EQ(shell.GetParameterID(index), id);
        return index;
    }
    void Set(const ZString& id, double value) { shell.SetParameter(Find(id), value); }
    double Get(const ZString& id) const { return shell.GetParameter(Find(id)); }

    // Block by block, each with arrays as hosts make them.
    Audio Process(const Audio& input, int blockSize = 512, bool inPlace = false, bool replacing = true) {
        Audio output =
            inPlace ? input : Audio(input.size(), Samples(input[0].size(), replacing ? 99.0f : 1.0f));
        const int count = int(input[0].size());
        for (int done = 0; done < count; done += blockSize) {
            const float* inputs[2 * ZPorts::PlacesPerBus] = {};
            float* outputs[ZPorts::PlacesPerBus] = {};
            for (size_t channel = 0; channel < input.size(); ++channel) {
                outputs[channel] = output[channel].data() + done;
                inputs[channel] = inPlace ? outputs[channel] : input[channel].data() + done;
            }
            const size_t before = AllocationCount();
            shell.ProcessAudio(inputs, outputs, std::min(blockSize, count - done), replacing);
            allocations += AllocationCount() - before;
        }
        return output;
    }
    // What the effect was given since the last call.
    std::vector<ZTestAudioEffectPlugin::Piece> TakePieces() {
        const auto begin = effect.pieces.begin();
        std::vector pieces(begin, begin + effect.pieceCount);
        effect.pieceCount = 0;
        return pieces;
    }

    // Line by line, so that tests show where states differ.
    std::vector<std::string> GetState() {
        ZXMLItem item("settings");
        shell.Store(ZStoreContext::Saving(item));
        ZMemoryStream stream;
        item.Save(stream, ZXMLFormat::Indented);
        std::istringstream text(std::string(reinterpret_cast<const char*>(stream.Data()), stream.GetSize()));
        std::vector<std::string> lines;
        for (std::string line; std::getline(text, line);) lines.push_back(line);
        return lines;
    }
    void ExpectState(const std::vector<std::string>& expected) {
        const std::vector<std::string> lines = GetState();
        ASSERT_EQ(lines.size(), expected.size());
        for (size_t i = 0; i < lines.size(); ++i) ASSERT_EQ(lines[i], expected[i]);
    }
    void Load(const std::vector<std::string>& lines) {
        std::string document;
        for (const std::string& line : lines) document += line + "\n";
        Load(document.c_str());
    }
    void Load(const char* document) {
        ZMemoryStream stream(document, int(std::strlen(document)));
        ZXMLItem item;
        item.Load(stream);
        shell.Store(ZStoreContext::Loading(item));
    }

private:
    static intptr_t Create(ZAudioEffectPlugin* effect, int message,
                           const ZPluginMessageArguments* arguments) {
        const intptr_t result = ZEffectInterface<ZTestAudioEffectPlugin>(effect, message, arguments);
        if (!effect) latestEffect = reinterpret_cast<ZTestAudioEffectPlugin*>(result);
        return result;
    }
    static inline ZTestAudioEffectPlugin* latestEffect = nullptr;

public:
    static constexpr ZProduct product = {
        "ZTest",
        0,
        "Fx|Tools",
        300,
        100,
        {},
        Create,
        {.midi = true, .presetSlots = true, .multiParameters = true, .upsampling = true, .sinc = true}};

    ZTarvickAudioEffectPlugin shell;
    ZTestAudioEffectPlugin& effect;
    size_t allocations = 0;

private:
    const int channelCount;
};
