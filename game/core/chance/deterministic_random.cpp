#include "game/core/chance/deterministic_random.h"

#include "engine/clock.h"

namespace game {

using engine::Random;

constinit DeterministicRandom DeterministicRandom::Generation{DeterministicRandomBaseType::Generation};
constinit DeterministicRandom DeterministicRandom::Loots{DeterministicRandomBaseType::Loots};
constinit DeterministicRandom DeterministicRandom::Events{DeterministicRandomBaseType::Events};
constinit DeterministicRandom DeterministicRandom::Other{DeterministicRandomBaseType::Other};
constinit const std::array<DeterministicRandom*, 4> DeterministicRandom::All{&Generation, &Loots, &Events,
                                                                             &Other};

void DeterministicRandom::Initialize(int seed) {
  Random::Seed(seed);
  State = Random::CurrentState();
}

void DeterministicRandom::Initialize(const Random::State& state) {
  Random::SetState(state);
  State = Random::CurrentState();
}

template <class Number>
Number DeterministicRandom::Draw(Number min, Number max) {
  Random::SetState(State);
  Number drawn = Random::Range(min, max);
  State = Random::CurrentState();
  Random::Seed(ClockSeed());
  return drawn;
}

int DeterministicRandom::RandomRange(int minInclusive, int maxExclusive) {
  return Draw(minInclusive, maxExclusive);
}

float DeterministicRandom::RandomRange(float minInclusive, float maxInclusive) {
  return Draw(minInclusive, maxInclusive);
}

int ClockSeed() { return static_cast<int>(engine::GameClock.LocalNow().Ticks()); }

int RandomRange(int minInclusive, int maxExclusive, DeterministicRandom* stream) {
  return stream ? stream->RandomRange(minInclusive, maxExclusive) : Random::Range(minInclusive, maxExclusive);
}

float RandomRange(float minInclusive, float maxInclusive, DeterministicRandom* stream) {
  return stream ? stream->RandomRange(minInclusive, maxInclusive) : Random::Range(minInclusive, maxInclusive);
}

}  // namespace game
