#pragma once

namespace game {

// The places of a fighter that effects, texts and aims go by.
enum class GraphicsHeight { Feet = 0, Torso = 1, HpBar = 2, Head = 3, WeaponCenter = 4, CharacterCenter = 5 };

}  // namespace game
