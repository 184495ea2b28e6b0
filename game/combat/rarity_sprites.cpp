#include "game/combat/rarity_sprites.h"

#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/enum_names.h"

namespace game {

namespace {
engine::Ref<engine::Sprite> Named(const char* kind, RarityBaseEnum rarity) {
  auto key = fmt::format("UIv2_Background_{}_{}_{}", kind, OrderOf(rarity) + 1, engine::NameOf(rarity));
  return engine::Assets::Current().Load<engine::Sprite>(key);
}
}  // namespace

engine::Ref<engine::Sprite> RaritySprites::Background(RarityBaseEnum rarity) {
  return Named("ItemSlot", rarity);
}
engine::Ref<engine::Sprite> RaritySprites::Banner(RarityBaseEnum rarity) {
  return Named("ItemBanner", rarity);
}
engine::Ref<engine::Sprite> RaritySprites::TitleBanner(RarityBaseEnum rarity) {
  return Named("TitleBanner", rarity);
}

}  // namespace game
