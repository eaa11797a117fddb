#include "host/wave_file.h"

#include <cstring>
#include <fstream>
#include <span>
#include <stdexcept>

namespace {

constexpr uint16_t WholeNumbers = 1;
constexpr uint16_t FloatingPoint = 3;
constexpr uint16_t Extensible = 0xFFFE;  // the actual format stands later in the chunk

using Bytes = std::span<const uint8_t>;

// WAV files and this machine are both little-endian.
template <typename Number>
Number Read(Bytes bytes, size_t offset) {
    Number number{};
    if (offset + sizeof number <= bytes.size()) std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

// The contents of the first chunk of that name. They are shorter than announced if the file is cut off.
Bytes FindChunk(Bytes file, const char* name) {
    for (size_t offset = 12; offset + 8 <= file.size();) {
        const size_t size = Read<uint32_t>(file, offset + 4);
        const Bytes contents = file.subspan(offset + 8);
        if (std::memcmp(&file[offset], name, 4) == 0) return contents.first(std::min(size, contents.size()));
        offset += 8 + size + size % 2;
    }
    return {};
}

struct Format {
    explicit Format(Bytes chunk)
        : kind(Read<uint16_t>(chunk, 0)),
          channels(Read<uint16_t>(chunk, 2)),
          rate(Read<uint32_t>(chunk, 4)),
          bits(Read<uint16_t>(chunk, 14)) {
        if (kind == Extensible) kind = Read<uint16_t>(chunk, 24);
    }

    bool IsKnown() const {
        if (channels == 0 || rate == 0) return false;
        if (kind == FloatingPoint) return bits == 32 || bits == 64;
        return kind == WholeNumbers && bits >= 8 && bits <= 32 && bits % 8 == 0;
    }

    float ReadSample(Bytes data, size_t offset) const {
        if (kind == FloatingPoint)
            return bits == 32 ? Read<float>(data, offset) : float(Read<double>(data, offset));
        if (bits == 8) return (data[offset] - 128) / 128.0f;
        // The sample's bytes become the upper bytes of a 32-bit integer.
        int32_t number = 0;
        std::memcpy(reinterpret_cast<char*>(&number) + 4 - bits / 8, &data[offset], bits / 8);
        return static_cast<float>(number) * 0x1p-31f;
    }

    uint16_t kind;
    uint16_t channels;
    uint32_t rate;
    uint16_t bits;
};

std::vector<uint8_t> ReadFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(stream), {}};
    if (!stream.is_open() || stream.bad()) throw std::runtime_error("Cannot read " + path.string());
    return bytes;
}

}  // namespace

ZWaveFile ZWaveFile::Load(const std::filesystem::path& path) {
    const std::vector<uint8_t> bytes = ReadFile(path);
    const Bytes file = bytes;
    if (file.size() < 12 || std::memcmp(&file[0], "RIFF", 4) != 0 || std::memcmp(&file[8], "WAVE", 4) != 0)
        throw std::runtime_error("This is no WAV file: " + path.string());
    const Format format(FindChunk(file, "fmt "));
    if (!format.IsKnown())
        throw std::runtime_error("The samples of this WAV file are of an unknown kind: " + path.string());

    const Bytes data = FindChunk(file, "data");
    const size_t sampleSize = format.bits / 8;
    const size_t count = data.size() / (sampleSize * format.channels);
    ZWaveFile wave{static_cast<int>(format.rate), ZAudio(format.channels, std::vector<float>(count))};
    size_t offset = 0;
    for (size_t i = 0; i < count; ++i)
        for (std::vector<float>& channel : wave.channels) {
            channel[i] = format.ReadSample(data, offset);
            offset += sampleSize;
        }
    return wave;
}

void ZWaveFile::Save(const std::filesystem::path& path) const {
    const size_t count = channels.empty() ? 0 : channels[0].size();
    const size_t frameSize = channels.size() * sizeof(float);
    const size_t size = count * frameSize;
    if (size > UINT32_MAX - 64) throw std::runtime_error("This is too long for a WAV file: " + path.string());

    std::ofstream stream(path, std::ios::binary);
    const auto write = [&stream](const auto& value) {
        stream.write(reinterpret_cast<const char*>(&value), sizeof value);
    };
    stream.write("RIFF", 4);
    write(static_cast<uint32_t>(36 + size));
    stream.write("WAVEfmt ", 8);
    write(uint32_t{16});
    write(FloatingPoint);
    write(static_cast<uint16_t>(channels.size()));
    write(static_cast<uint32_t>(sampleRate));
    write(static_cast<uint32_t>(sampleRate * frameSize));
    write(static_cast<uint16_t>(frameSize));
    write(uint16_t{32});
    stream.write("data", 4);
    write(static_cast<uint32_t>(size));
    for (size_t i = 0; i < count; ++i)
        for (const std::vector<float>& channel : channels) write(channel[i]);
    stream.close();
    if (!stream) throw std::runtime_error("Cannot write " + path.string());
}
