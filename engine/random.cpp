#include "engine/random.h"

#include <bit>

namespace engine {

void Random::Seed(int32_t seed) {
  // Spreads neighbouring seeds far apart (splitmix64).
  State state;
  uint64_t spread = static_cast<uint32_t>(seed);
  for (auto& word : state) {
    spread += 0x9e3779b97f4a7c15;
    uint64_t mixed = spread;
    mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
    mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
    word = static_cast<uint32_t>((mixed ^ (mixed >> 31)) >> 32);
  }
  SetState(state);
}

// Four zeros, as a damaged save may hold them, would stay zeros for ever.
void Random::SetState(const State& state) { _state = state == State{} ? State{1, 2, 3, 4} : state; }

uint32_t Random::Next() {  // xoshiro128**
  auto& [a, b, c, d] = _state;
  uint32_t result = std::rotl(b * 5, 7) * 9, shifted = b << 9;
  c ^= a;
  d ^= b;
  b ^= c;
  a ^= d;
  c ^= shifted;
  d = std::rotl(d, 11);
  return result;
}

int Random::Range(int min, int end) {
  if (end <= min) return min;
  uint64_t size = static_cast<uint64_t>(static_cast<int64_t>(end) - min);
  return static_cast<int>(min + static_cast<int64_t>(Next() * size >> 32));
}

float Random::Range(float min, float max) {
  constexpr uint32_t Steps = (1u << 24) - 1;  // what a float tells apart
  float part = static_cast<float>(Next() >> 8) / static_cast<float>(Steps);
  return part == 1 ? max : min + (max - min) * part;
}

}  // namespace engine
