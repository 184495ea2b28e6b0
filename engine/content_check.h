#pragma once

#include <string>
#include <vector>

namespace engine {

// Loads all content that the current Assets know, and tells every mistake with its place: what can't be read,
// what leads nowhere, and what each type finds wrong with itself.
std::vector<std::string> FindContentMistakes();

}  // namespace engine
