#pragma once

#include <cstdint>
#include <span>

// The resource packs that the build makes of this folder, for ZResourcePackage::LoadFromMemory. Each is a
// library of the same name.

// The built-in style: its definition, pictures and fonts.
std::span<const uint8_t> zstyle();
// The small pictures of a product. The equalizer's pack holds its own ones as well.
std::span<const uint8_t> zpictures();
std::span<const uint8_t> zequalizerpictures();
