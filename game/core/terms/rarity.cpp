#include "game/core/terms/rarity.h"

#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/enum_names.h"

namespace game {

constexpr Rarity Rarity::Common{RarityBaseEnum::Common, 0};
constexpr Rarity Rarity::Rare{RarityBaseEnum::Rare, 1};
constexpr Rarity Rarity::Epic{RarityBaseEnum::Epic, 2};
constexpr Rarity Rarity::Legendary{RarityBaseEnum::Legendary, 3};
constexpr Rarity Rarity::Mythic{RarityBaseEnum::Mythic, 4};
constexpr Rarity Rarity::None{RarityBaseEnum::None, 5};
constexpr std::array<const Rarity*, 6> Rarity::All{&Common, &Rare, &Epic, &Legendary, &Mythic, &None};

namespace {
engine::Ref<engine::Sprite> Named(const char* kind, const Rarity& rarity) {
  return engine::Assets::Current().Load<engine::Sprite>(
      fmt::format("UIv2_Background_{}_{}_{}", kind, rarity.Order + 1, engine::NameOf(rarity.BaseValue())));
}
}  // namespace

engine::Ref<engine::Sprite> Rarity::Background() const { return Named("ItemSlot", *this); }
engine::Ref<engine::Sprite> Rarity::Banner() const { return Named("ItemBanner", *this); }
engine::Ref<engine::Sprite> Rarity::TitleBanner() const { return Named("TitleBanner", *this); }

}  // namespace game
