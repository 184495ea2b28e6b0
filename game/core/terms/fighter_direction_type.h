#pragma once

namespace game {

// The four ways a fighter can face.
enum class FighterDirectionType { Down = 0, Right = 1, Up = 2, Left = 3 };

}  // namespace game
