#pragma once

#include <string>

#include "engine/assets.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"

namespace game {

class InventoryItemTrackerConfig;
class PetEntity;

enum class PetIdleSpecialType { None = 0, Loop = 1, OneShot = 2 };

// How a pet that follows the player looks and sounds.
class PetSkinConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _unlocker, _petPrefabReference, _idleSpecialType, _idleSpecialOneShotDuration,
           _petSoundBank, _petSoundEvent, _hasSpecificCelebrateSound)

  const Ref<InventoryItemTrackerConfig>& Unlocker() const { return _unlocker; }
  const engine::AssetRef<PetEntity>& PetPrefab() const { return _petPrefabReference; }
  PetIdleSpecialType IdleSpecialType() const { return _idleSpecialType; }
  float IdleSpecialOneShotDuration() const { return _idleSpecialOneShotDuration; }
  const std::string& PetSoundBank() const { return _petSoundBank; }
  const Ref<engine::SoundEvent>& PetSoundEvent() const { return _petSoundEvent; }
  bool HasSpecificCelebrateSound() const { return _hasSpecificCelebrateSound; }

 private:
  Ref<InventoryItemTrackerConfig> _unlocker;  // who owns it has the skin, which is known by its id
  engine::AssetRef<PetEntity> _petPrefabReference;
  PetIdleSpecialType _idleSpecialType = PetIdleSpecialType::None;  // what it does when it is bored
  float _idleSpecialOneShotDuration = 1;                           // in seconds
  std::string _petSoundBank;
  Ref<engine::SoundEvent> _petSoundEvent;
  bool _hasSpecificCelebrateSound = false;  // in the clip
};

}  // namespace game
