#pragma once

#include <filesystem>

#include "host/plugin.h"

// A sound as it lies in a WAV file.
struct ZWaveFile {
    int sampleRate = 0;
    ZAudio channels;

    // Whole numbers of 8 to 32 bits and floating-point numbers. Throws std::runtime_error with the reason.
    static ZWaveFile Load(const std::filesystem::path& path);
    // As 32-bit floating-point numbers, so that nothing is clipped.
    void Save(const std::filesystem::path& path) const;
};
