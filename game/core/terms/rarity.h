#pragma once

#include <array>
#include <compare>

#include "engine/object.h"
#include "game/core/tables/class_valued_enum.h"

namespace engine {
class Sprite;
}

namespace game {

// As saves and configs hold it.
enum class RarityBaseEnum { Common = 0, Rare = 1, Epic = 2, None = 3, Legendary = 5, Mythic = 6 };

// From the most common one up; what has none comes last.
class Rarity : public ClassValuedEnum<Rarity, RarityBaseEnum> {
 public:
  static const Rarity Common, Rare, Epic, Legendary, Mythic, None;
  static const std::array<const Rarity*, 6> All;

  const int Order;
  friend std::strong_ordering operator<=>(const Rarity& a, const Rarity& b) { return a.Order <=> b.Order; }

  engine::Ref<engine::Sprite> Background() const;   // of a cell
  engine::Ref<engine::Sprite> Banner() const;       // of the panel that describes a thing
  engine::Ref<engine::Sprite> TitleBanner() const;  // of its name there

 private:
  constexpr Rarity(RarityBaseEnum value, int order) : ClassValuedEnum(value), Order(order) {}
};

inline int OrderOf(RarityBaseEnum rarity) { return Rarity::GetFromBaseEnumValue(rarity).Order; }

}  // namespace game
