#pragma once

#include <string>

namespace engine {

// A new random name that nothing else has, such as "3f2b8c1e-90aa-4f01-8f7d-5f5b7c0c1d2e". Never moves the
// dice.
std::string NewGuid();

}  // namespace engine
