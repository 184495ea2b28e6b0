#pragma once

namespace game {

// The pet that walks beside the player and fetches what lies on the floor.
class PetEntity {
 public:
  virtual ~PetEntity() = default;
};

}  // namespace game
