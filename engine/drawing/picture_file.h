#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/drawing/picture.h"

namespace engine {

// A PNG or JPEG file from outside. Nothing for what is none, is broken, or has more pixels than allowed: that
// is known before it takes any memory.
std::optional<Picture> ReadPicture(std::span<const uint8_t> file, size_t mostPixels);

}  // namespace engine
