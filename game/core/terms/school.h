#pragma once

namespace game {

// The elements of the world. Saves and configs hold the numbers.
enum class School {
  Cosmos = 0,
  Combustion = 1,
  Light = 2,
  Sharpness = 3,
  Reinforcement = 4,
  Mist = 5,
  None = 6,
  Corrupted = 7,
  Water = 8,
  Ice = 9
};

}  // namespace game
