#include "game/pets_and_trees/battle_pet_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/progression/gear_items.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using engine::FunctionRef;

REGISTER_TYPE(BattlePetConfig);
REGISTER_TYPE(BattlePetsDataTable);
REGISTER_TYPE(PetsConfig);

void BattlePetConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  StatusCore::CheckThatItLasts(_statusBonus, tell);
  if (!_specificCurrency) tell("it has no treats of its own");
  if (!_weeklyPetShards || !_petShardsBoughtWithNeutralShards) tell("nobody sells its treats");
  if (!_statusBonus.HasKey()) return;
  auto tokens = _statusBonus->DescriptionSubTokens(nullptr);
  if (!Contains(tokens, "petEffectValue", &DescriptionToken::TokenName))
    tell(_statusBonus.Key() + " has no token petEffectValue for its description");
}

int PetsMainAttributeProgression::ValueAt(int level) const {
  int value = StartingValue;
  for (int i = 0; i < level; ++i) value += IncreasePerStep.at(static_cast<size_t>(i / LevelsPerStep));
  return value;
}

void PetsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  const auto& gains = MainAttributeProgression;
  if (BattlePetSlotLevelUpsCostConfig && std::ssize(gains.IncreasePerStep) * gains.LevelsPerStep <
                                             BattlePetSlotLevelUpsCostConfig->GetMaxLevel())
    tell("not every level of a place gives something");
  if (std::ranges::any_of(BattlePetStarUpCosts, [](int cost) { return cost < 1; }))
    tell("a star has no sound price");
  if (DefaultPetSkin && PetSkins && !Contains(PetSkins->Data(), DefaultPetSkin))
    tell("the default skin is missing among all");
  if (BattlePets)
    for (const auto& pet : BattlePets->Data())
      if (!PetShardConversionRates.Contains(pet->Rarity()))
        tell("nothing is said of what a second " + pet->AssetName() + " gives");
  GachaConfig.FindMistakes(tell);
  if (BattlePets)
    for (const auto& tier : GachaConfig.Tiers)
      if (!Contains(BattlePets->Data(), tier.ValidRarity, &BattlePetConfig::Rarity))
        tell("no pet has the rarity of " + tier.Id);
}

}  // namespace game
