#pragma once

#include <vector>

#include "engine/animation/animator.h"
#include "engine/drawing/renderer.h"
#include "engine/world.h"
#include "game/core/engine_types.h"

namespace game {

class IInventoryItemController;
class PetEntity;
class PetSkinConfig;
class PetsController;
class UnlockableMechanicConfig;
enum class School;

// A basket in which one of the pets sleeps.
class HubDisplayedPet : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void DisplayPet(const Ref<PetSkinConfig>& pet);  // none: the basket is empty
  void ReleaseDisplayedPet();

 private:
  Ref<PetSkinConfig> _currentlyDisplayedPet;
  Ref<PetEntity> _displayedPetEntity;
};

// Who of the team stays at home.
class HubDisplayedPets : public engine::Component {
 public:
  AUTHORED(engine::Component, _petSpots)
  void OnCreated() override;
  void OnStarted() override;

 private:
  std::vector<Ref<HubDisplayedPet>> _petSpots;

  void UpdateDisplayedPets(PetsController& pets);
};

// Looks otherwise once the player is so far.
class HubUnlockableElement : public engine::Component {
 public:
  AUTHORED(engine::Component, _unlockConfig, _lockedVersion, _unlockedVersion)
  void OnCreated() override;

 private:
  Ref<UnlockableMechanicConfig> _unlockConfig;
  Ref<engine::SceneObject> _lockedVersion, _unlockedVersion;  // either may be missing

  void SetUnlockedState();
  void OnItemAmountUpdated(const IInventoryItemController&, int) { SetUnlockedState(); }
};

// Wears the colours of one school after another.
class AffixTable : public engine::Component {
 public:
  AUTHORED(engine::Component)
  OPERATIONS(engine::Component, ApplyRandomSchoolColor)
  void ApplyRandomSchoolColor();

 private:
  std::vector<School> _availableSchools;  // that are still to come before any comes again
};

// Plays the flute when one hears it.
class Bard : public engine::Component {
 public:
  AUTHORED(engine::Component, _animator)
  void OnUpdate() override;

 private:
  Ref<engine::Animator> _animator;
  float _lastMusicCheckTime = 0;
};

}  // namespace game
