#pragma once

#include <string>

#include "engine/text/localized_text.h"
#include "game/fighters/attribute_type.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/progression/item_kinds.h"

namespace game {

class StatusCore;

// A pet that helps in fights. It is known by what unlocks its skin, which also names it.
class BattlePetConfig : public engine::Asset, public IRewardItem {
 public:
  AUTHORED(engine::Asset, _mainAttributeBonus, _statusBonus, _bonusDescription, _specificCurrency, _skin)

  const std::string& Id() const override { return Unlocker().Id(); }
  void SetId(std::string id) override { Unlocker().SetId(std::move(id)); }
  std::string Name() const override { return Unlocker().Name(); }
  std::string Description() const override { return Unlocker().Description(); }
  std::string AnalyticsName() const override { return Unlocker().AnalyticsName(); }
  Ref<engine::Sprite> Icon() const override { return Unlocker().Icon(); }
  RarityBaseEnum Rarity() const override { return Unlocker().Rarity(); }

  AttributeTypeBaseEnum MainAttributeBonus() const { return _mainAttributeBonus; }
  const engine::AssetRef<StatusCore>& StatusBonus() const { return _statusBonus; }
  const engine::LocalizedText& BonusDescription() const { return _bonusDescription; }
  const Ref<InventoryItemResourceConfig>& SpecificCurrency() const { return _specificCurrency; }
  const Ref<PetSkinConfig>& Skin() const { return _skin; }

 private:
  AttributeTypeBaseEnum _mainAttributeBonus{};  // that its place in the team raises
  engine::AssetRef<StatusCore> _statusBonus;
  engine::LocalizedText _bonusDescription;             // with {petEffectValue}
  Ref<InventoryItemResourceConfig> _specificCurrency;  // its own treats
  Ref<PetSkinConfig> _skin;

  InventoryItemTrackerConfig& Unlocker() const { return *_skin->Unlocker(); }
};

class BattlePetsDataTable : public DataTable<BattlePetConfig> {};

}  // namespace game
