#pragma once

#include <string>

#include "engine/assets.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"
#include "game/core/tables/data_table.h"
#include "game/core/texts/describable.h"

namespace engine {
class AnimatorController;
}

namespace game {

class InventoryItemTrackerConfig;
class PetEntity;

enum class PetIdleSpecialType { None = 0, Loop = 1, OneShot = 2 };

// How a pet that follows the player looks and sounds. What unlocks it gives it its id, name and icon.
class PetSkinConfig : public engine::Asset, public IDescribableItem, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _unlocker, _petPrefabReference, _fullAnimatorController,
           _showCaseAnimatorController, _idleSpecialType, _idleSpecialOneShotDuration, _petSoundBank,
           _petSoundEvent, _hasSpecificCelebrateSound)

  const std::string& Id() const override;
  void SetId(std::string id) override;
  std::string Name() const override;
  std::string Description() const override;
  std::string AnalyticsName() const override;
  Ref<engine::Sprite> Icon() const override;
  RarityBaseEnum Rarity() const override;

  const Ref<InventoryItemTrackerConfig>& Unlocker() const { return _unlocker; }
  bool IsUnlocked() const;

  const engine::AssetRef<PetEntity>& PetPrefab() const { return _petPrefabReference; }
  Ref<engine::AnimatorController> FullAnimator() const;
  Ref<engine::AnimatorController> ShowCaseAnimatorController() const;  // in menus
  PetIdleSpecialType IdleSpecialType() const { return _idleSpecialType; }
  float IdleSpecialOneShotDuration() const { return _idleSpecialOneShotDuration; }
  const std::string& PetSoundBank() const { return _petSoundBank; }
  const Ref<engine::SoundEvent>& PetSoundEvent() const { return _petSoundEvent; }
  bool HasSpecificCelebrateSound() const { return _hasSpecificCelebrateSound; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<InventoryItemTrackerConfig> _unlocker;  // who owns it has the skin
  engine::AssetRef<PetEntity> _petPrefabReference;
  engine::AssetRef<engine::AnimatorController> _fullAnimatorController, _showCaseAnimatorController;
  PetIdleSpecialType _idleSpecialType = PetIdleSpecialType::None;  // what it does when it is bored
  float _idleSpecialOneShotDuration = 1;                           // in seconds
  std::string _petSoundBank;
  Ref<engine::SoundEvent> _petSoundEvent;
  bool _hasSpecificCelebrateSound = false;  // in the clip
};

class PetSkinsDataTable : public DataTable<PetSkinConfig> {};

}  // namespace game
