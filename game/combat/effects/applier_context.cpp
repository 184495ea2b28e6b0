#include "game/combat/effects/applier_context.h"

#include "engine/scene_object.h"
#include "game/combat/texts/description_utils.h"
#include "game/fighters/fighter_entity.h"

namespace game {

CombatEffectsApplierContext::CombatEffectsApplierContext(Ref<FighterEntity> caster,
                                                         CombatEffectsApplierType applierType,
                                                         int scalingLevel)
    : _caster(caster), _applierType(applierType), _scalingLevel(scalingLevel) {
  if (caster) _casterIdentity = caster->Identity();
}

std::string CombatEffectsApplierContext::Name() const { return Applier()->Name(); }
Ref<engine::Sprite> CombatEffectsApplierContext::Icon() const { return Applier()->Icon(); }
LootChoiceKind CombatEffectsApplierContext::LootChoice() const { return Applier()->LootChoice(); }
std::string CombatEffectsApplierContext::AnalyticsName() const {
  auto applier = Applier();
  return applier ? applier->AnalyticsName() : "";
}

std::string CombatEffectsApplierContext::GetDescription(Ref<FighterEntity> fighter) const {
  if (_descriptionTokens.empty()) _descriptionTokens = CollectDescriptionTokens({ApplierObject()}, fighter);
  return DescriptionUtils::InsertTokens(Applier()->GetDescription(fighter), _descriptionTokens, this);
}

}  // namespace game
