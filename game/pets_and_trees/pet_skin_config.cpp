#include "game/pets_and_trees/pet_skin_config.h"

#include "engine/animation/controller.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/player/pet_entity.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"

namespace game {

REGISTER_TYPE(PetSkinConfig);
REGISTER_TYPE(PetSkinsDataTable);

const std::string& PetSkinConfig::Id() const { return _unlocker->Id(); }
void PetSkinConfig::SetId(std::string id) { _unlocker->SetId(std::move(id)); }
std::string PetSkinConfig::Name() const { return _unlocker->Name(); }
std::string PetSkinConfig::Description() const { return _unlocker->Description(); }
std::string PetSkinConfig::AnalyticsName() const { return _unlocker->AnalyticsName(); }
Ref<engine::Sprite> PetSkinConfig::Icon() const { return _unlocker->Icon(); }
RarityBaseEnum PetSkinConfig::Rarity() const { return _unlocker->Rarity(); }

Ref<engine::AnimatorController> PetSkinConfig::FullAnimator() const { return _fullAnimatorController.Load(); }
Ref<engine::AnimatorController> PetSkinConfig::ShowCaseAnimatorController() const {
  return _showCaseAnimatorController.Load();
}

bool PetSkinConfig::IsUnlocked() const {
  return !_unlocker || Managers::Progression->Inventory->HasTracker(_unlocker->Id());
}

void PetSkinConfig::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (!_unlocker) return tell("without an _unlocker no save knows it");
  if (!Icon()) tell(_unlocker->AssetName() + " has no _icon for it");
  if (!_petPrefabReference.HasKey() || !_fullAnimatorController.HasKey() ||
      !_showCaseAnimatorController.HasKey())
    return tell("nobody can see it");
  if (!FullAnimator()->Machine().States.Find("ExitPortal"))
    tell("it has no ExitPortal to come out of the hole");
}

}  // namespace game
