#pragma once

#include "engine/drawing/sprite.h"
#include "game/combat/rarity.h"

// What things of a rarity stand on.
namespace game::RaritySprites {

engine::Ref<engine::Sprite> Background(RarityBaseEnum rarity);   // of a cell
engine::Ref<engine::Sprite> Banner(RarityBaseEnum rarity);       // of the panel that describes it
engine::Ref<engine::Sprite> TitleBanner(RarityBaseEnum rarity);  // of its name there

}  // namespace game::RaritySprites
