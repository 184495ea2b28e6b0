#include "game/progression/gear_configs.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"

namespace game {

REGISTER_TYPE(GearAttributesPoolConfig);
REGISTER_TYPE(GearSlotConfig);
REGISTER_TYPE(GearRarityConfig);
REGISTER_TYPE(GearRarityLootPool);
REGISTER_TYPE(GearSecondaryAttributesConfig);
REGISTER_TYPE(GearSetConfig);
REGISTER_TYPE(InventoryItemGearConfig);
REGISTER_TYPE(GearsDataTable);
REGISTER_TYPE(GearSlotsDataTable);
REGISTER_TYPE(GearSetsDataTable);
REGISTER_TYPE(GearRaritiesDataTable);
REGISTER_TYPE(PreGeneratedInventoryItemGearConfig);

namespace {
using Attribute = IDescribableGear::Attribute;

Ref<GearSecondaryAttributesConfig> Values() {
  return engine::Assets::Current().Load<GearSecondaryAttributesConfig>("GearSecondaryAttributesConfig");
}

// What is fixed has a value for each of its attributes.
template <class List>
const auto& EntryOf(const List& list, AttributeTypeBaseEnum attribute) {
  auto entry = std::ranges::find_if(list, [&](const auto& known) { return known.Attribute == attribute; });
  if (entry == list.end()) throw engine::ArgumentOutOfRange("attribute", attribute);
  return *entry;
}
std::vector<Attribute> WithValues(const std::vector<AttributeTypeBaseEnum>& attributes,
                                  const std::vector<GearSecondaryAttributeConfig>& values) {
  std::vector<Attribute> result;
  for (auto attribute : attributes) result.emplace_back(attribute, EntryOf(values, attribute).Value);
  return result;
}
}  // namespace

const std::string& PreGeneratedInventoryItemGearConfig::Id() const {
  if (_id.empty())
    _id = fmt::format("{}_{}_{}_{}", Slot()->Id(), Set() ? Set()->Id() : "", _gearRarity->Id(),
                      engine::NameOf(MainAttribute));
  return _id;
}
Attribute PreGeneratedInventoryItemGearConfig::GetMainAttribute(int level) const {
  return {MainAttribute, EntryOf(_gearRarity->MainAttributesConfig, MainAttribute).ComputeForLevel(level)};
}
std::vector<Attribute> PreGeneratedInventoryItemGearConfig::GetSecondaryAttributes() const {
  return WithValues(SecondaryAttributes, Values()->SecondaryAttributesConfig);
}
std::vector<Attribute> PreGeneratedInventoryItemGearConfig::GetPolishAttributes() const {
  return WithValues(PolishAttributes, Values()->PolishAttributesConfig);
}
void PreGeneratedInventoryItemGearConfig::FindMistakes(
    const engine::FunctionRef<const std::string&>& tell) const {
  if (!GearConfig || !_gearRarity) return tell("a fixed piece of gear needs a model and a rarity");
  GetMainAttribute(0);
  GetSecondaryAttributes();
  GetPolishAttributes();
}

void GearSetConfig::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  StatusCore::CheckThatItLasts(SetEffect, tell);
  if (SetEffect.HasKey() &&
      !Contains(SetEffect->DescriptionSubTokens(nullptr), "setEffectValue", &DescriptionToken::TokenName))
    tell(SetEffect.Key() + " has no token setEffectValue for its description");
}

}  // namespace game
