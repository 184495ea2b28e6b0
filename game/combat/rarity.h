#pragma once

namespace game {

// As saves and configs hold it.
enum class RarityBaseEnum { Common = 0, Rare = 1, Epic = 2, None = 3, Legendary = 5, Mythic = 6 };

}  // namespace game
