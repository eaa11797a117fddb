#include "host/wave_file.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

template <typename... Numbers>
std::string Bytes(Numbers... numbers) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
    return bytes;
}

// A header as recorders write it, with a chunk of odd length before the samples.
std::string MakeFile(uint16_t kind, uint16_t channels, uint16_t bits, const std::string& samples) {
    const std::string format = Bytes(kind, channels, uint32_t(48000), uint32_t(0), uint16_t(0), bits);
    return "RIFF" + Bytes(uint32_t(0)) + "WAVEfmt " + Bytes(uint32_t(format.size())) + format + "note" +
           Bytes(uint32_t(3)) + std::string(4, 'x') + "data" + Bytes(uint32_t(samples.size())) + samples;
}

class WaveFile : public testing::Test {
protected:
    ZWaveFile Load(const std::string& bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
        return ZWaveFile::Load(path);
    }
    const std::filesystem::path path = std::filesystem::temp_directory_path() / "test.wav";
};

TEST_F(WaveFile, ReadsAllKindsOfSamples) {
    struct {
        uint16_t kind, bits;
        std::string samples;
    } const cases[] = {
        {1, 8, Bytes(uint8_t(192), uint8_t(0))},
        {1, 16, Bytes(int16_t(0x4000), int16_t(-0x8000))},
        {1, 24, std::string("\0\0\x40\0\0\x80", 6)},
        {1, 32, Bytes(int32_t(0x40000000), INT32_MIN)},
        {3, 32, Bytes(0.5f, -1.0f)},
        {3, 64, Bytes(0.5, -1.0)},
    };
    for (const auto& row : cases) {
        const ZWaveFile wave = Load(MakeFile(row.kind, 2, row.bits, row.samples));
        EXPECT_EQ(wave.sampleRate, 48000);
        EXPECT_EQ(wave.channels, (ZAudio{{0.5f}, {-1.0f}})) << row.bits << " bits of kind " << row.kind;
    }
}

// A recording that was cut off is played as far as it goes.
TEST_F(WaveFile, SurvivesAnyFile) {
    const std::string file = MakeFile(1, 1, 16, Bytes(int16_t(1), int16_t(2)));
    EXPECT_EQ(Load(file.substr(0, file.size() - 1)).channels[0].size(), 1u);
    for (const std::string& broken :
         {std::string(), std::string("RIFF"), std::string(100, 'x'), file.substr(0, 20),
          MakeFile(2, 1, 4, "x"), MakeFile(1, 0, 16, "x"), MakeFile(1, 1, 0, "x")})
        EXPECT_THROW(Load(broken), std::runtime_error);
    EXPECT_THROW(ZWaveFile::Load("/nowhere.wav"), std::runtime_error);
}

TEST_F(WaveFile, ReadsWhatItWrites) {
    const ZWaveFile wave{44100, {{0.1f, 2.0f, -3.0f}, {1e-9f, 0, 1}}};
    wave.Save(path);
    const ZWaveFile read = ZWaveFile::Load(path);
    EXPECT_EQ(read.sampleRate, 44100);
    EXPECT_EQ(read.channels, wave.channels);
    EXPECT_THROW(wave.Save("/nowhere/test.wav"), std::runtime_error);
}

}  // namespace
