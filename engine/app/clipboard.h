#pragma once

#include <string>

// What the player can paste elsewhere.
namespace engine::Clipboard {
void Copy(const std::string& text);
}  // namespace engine::Clipboard
