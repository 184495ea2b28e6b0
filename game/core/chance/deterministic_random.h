#pragma once

#include <array>
#include <limits>

#include "engine/fields.h"
#include "engine/random.h"
#include "game/core/tables/class_valued_enum.h"

namespace game {

enum class DeterministicRandomBaseType { Generation = 0, Loots = 1, Events = 3, Other = 4 };

// A stream of dice of its own: what is drawn elsewhere never shifts it, so that a run replays from its seed
// and a saved room comes out as it was. The streams borrow the global generator and leave it seeded from the
// clock.
class DeterministicRandom : public ClassValuedEnum<DeterministicRandom, DeterministicRandomBaseType> {
 public:
  static DeterministicRandom Generation, Loots, Events, Other;
  static const std::array<DeterministicRandom*, 4> All;

  DeterministicRandom(const DeterministicRandom&) = delete;
  DeterministicRandom& operator=(const DeterministicRandom&) = delete;

  // Both leave the global generator at the stream's beginning.
  void Initialize(int seed);
  void Initialize(const engine::Random::State& state);

  int RandomRange(int minInclusive, int maxExclusive);
  float RandomRange(float minInclusive, float maxInclusive);

  engine::Random::State State{1, 2, 3, 4};

 private:
  using ClassValuedEnum::ClassValuedEnum;
  template <class Number>
  Number Draw(Number min, Number max);
};

// Changes with every 100 ns of the player's clock.
int ClockSeed();

// From the stream, or without one from the global generator.
int RandomRange(int minInclusive, int maxExclusive, DeterministicRandom* stream = nullptr);
float RandomRange(float minInclusive, float maxInclusive, DeterministicRandom* stream = nullptr);

struct MinMaxValue {
  AUTHORED(engine::None, Min, Max)
  int Min = 0, Max = 0;

  // Both ends can be drawn, but for the greatest number of all.
  int RandomInBetween(DeterministicRandom* stream = nullptr) const {
    return RandomRange(Min, Max < std::numeric_limits<int>::max() ? Max + 1 : Max, stream);
  }
};

}  // namespace game
