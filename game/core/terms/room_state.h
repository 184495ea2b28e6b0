#pragma once

namespace game {

// Saves hold the numbers.
enum class RoomState { Ongoing = 0, Cleared = 1 };

}  // namespace game
