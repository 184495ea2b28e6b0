#pragma once

namespace game {

enum class DamageType { Magical = 0, Physical = 1 };
// Damage that other damage caused must not cause more of the same.
enum class DamageChannel { BasicDamage = 0, RecursiveDamage = 1 };

}  // namespace game
