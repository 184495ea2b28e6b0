#pragma once

#include <array>
#include <cstdint>

namespace engine {

// The one generator that the game's rules draw from. Its whole state is four words, so that a run's dice can
// be stored in a save and thrown again.
class Random {
 public:
  using State = std::array<uint32_t, 4>;

  static void Seed(int32_t seed);
  static const State& CurrentState() { return _state; }
  static void SetState(const State& state);

  static int Range(int min, int end);        // end itself is never drawn; min when there is no room
  static float Range(float min, float max);  // both ends can be drawn

 private:
  static inline State _state{1, 2, 3, 4};
  static uint32_t Next();
};

}  // namespace engine
