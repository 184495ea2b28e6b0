#include "game/run_screens/rarity_pips.h"

#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/terms/color_themes.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RarityPips, Image);

void RarityPips::Show(RarityBaseEnum rarity) {
  auto& image = Get<Image>();
  bool hasRarity = rarity != RarityBaseEnum::None;
  Owner().SetActive(hasRarity);
  if (!hasRarity) return;
  image.Sprite = _sprites.at(static_cast<size_t>(OrderOf(rarity)));
  image.Color = Constants::ColorThemes().GetTextRarityColor(rarity);
}

}  // namespace game
