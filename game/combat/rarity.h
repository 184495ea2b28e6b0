#pragma once

namespace game {

// As saves and configs hold it.
enum class RarityBaseEnum { Common = 0, Rare = 1, Epic = 2, None = 3, Legendary = 5, Mythic = 6 };

// From the most common one up; what has none comes last.
constexpr int OrderOf(RarityBaseEnum rarity) {
  switch (rarity) {
    case RarityBaseEnum::Common:
      return 0;
    case RarityBaseEnum::Rare:
      return 1;
    case RarityBaseEnum::Epic:
      return 2;
    case RarityBaseEnum::Legendary:
      return 3;
    case RarityBaseEnum::Mythic:
      return 4;
    default:
      return 5;
  }
}

}  // namespace game
