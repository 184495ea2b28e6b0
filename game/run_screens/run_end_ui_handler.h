#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class AdventurerLevelUiHandler;
class BonusLootBuffUiHandler;
class DescribableItemIcon;
class IInventoryItemController;
class LuiButton;
class LuiView;
class UnlockableMechanicConfig;

// What winning a run may open. The end of a run tells it.
class RunEndMechanicUnlockUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _umc)
  const Ref<UnlockableMechanicConfig>& Umc() const { return _umc; }

 private:
  Ref<UnlockableMechanicConfig> _umc;
};

// The end of a run: how far it went, what the victory pays, what comes home, and what it has opened. It goes
// from stage to stage, never back. What it adds to the loot of the run is booked with it.
class RunEndUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _titleAndCharacterView, _areaReachedTitle, _corruptionLevelParent,
           _newRecordText, _victoryTitle, _background, _defeatColor, _floatingCharacter, _floatingPet,
           _victoryParticles, _defeatParticles, _victoryRewardsView, _victoryLootsNextButton,
           _victoryLootsGridParent, _lootsView, _noLootText, _lootsGridParent, _lootIconReference,
           _bonusLootParent, _bonusLootUiPrefab, _lootsNextButton, _lootsDoubleRewardsButton, _lootSound,
           _corruptionUnlockedView, _corruptionUnlockedParent, _levelUiHandler, _corruptionUnlockedSound,
           _corruptionFxParent, _mechanicUnlocksParent, _lootIconPunchDuration, _lootIconPunchScale,
           _lootIconPunchVibrato, _lootIconPunchElasticity)
  OPERATIONS(engine::Component, OnExitVictoryRewards, ExitLoots, OnDoubleLoots)

  std::function<void()> OnDestroyCallback;

  void OnExitVictoryRewards();
  void ExitLoots();
  void OnDoubleLoots();

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  using ItemPtr = std::shared_ptr<IInventoryItemController>;

  Ref<LuiView> _titleAndCharacterView;
  Ref<engine::Label> _areaReachedTitle;
  Ref<engine::SceneObject> _corruptionLevelParent;
  Ref<engine::Label> _newRecordText;
  engine::LocalizedText _victoryTitle;
  Ref<engine::Image> _background;
  engine::Color _defeatColor;
  Ref<engine::Animator> _floatingCharacter, _floatingPet;
  std::vector<Ref<engine::SceneObject>> _victoryParticles, _defeatParticles;
  Ref<LuiView> _victoryRewardsView;
  Ref<LuiButton> _victoryLootsNextButton;
  Ref<engine::SceneObject> _victoryLootsGridParent;
  Ref<LuiView> _lootsView;
  Ref<engine::SceneObject> _noLootText, _lootsGridParent;
  engine::AssetRef<engine::SceneObject> _lootIconReference;
  Ref<engine::SceneObject> _bonusLootParent;
  engine::AssetRef<BonusLootBuffUiHandler> _bonusLootUiPrefab;
  Ref<LuiButton> _lootsNextButton, _lootsDoubleRewardsButton;
  Ref<engine::SoundEvent> _lootSound;
  Ref<LuiView> _corruptionUnlockedView;
  Ref<engine::SceneObject> _corruptionUnlockedParent;
  Ref<AdventurerLevelUiHandler> _levelUiHandler;
  Ref<engine::SoundEvent> _corruptionUnlockedSound;
  Ref<engine::SceneObject> _corruptionFxParent, _mechanicUnlocksParent;
  float _lootIconPunchDuration = 0.2f, _lootIconPunchScale = 0.15f;
  int _lootIconPunchVibrato = 1;
  float _lootIconPunchElasticity = 0;

  bool _opensNewLevel = false;                       // which can't be seen any more once the run is booked
  std::vector<Ref<DescribableItemIcon>> _lootIcons;  // of the current stage
  InputsHold _inputs;                                // on the way home

  void ShowLootBonuses();
  void ShowTitle(bool isVictory);
  void ShowCharacterAndPet(bool isVictory);

  void GoToVictoryRewards();
  Routine HandleVictoryRewardsApparition();

  void GoToLoots();
  Routine HandleLootsApparitionAnimation();
  void LayOutIcons(engine::SceneObject& grid, size_t amount, size_t alreadyShown);
  Routine InitializeLootIcons(std::vector<ItemPtr> loots);
  void PlayLootIconPunch(DescribableItemIcon& lootIcon, float delay);
  void SetLootButtonsUsable(bool usable);
  Routine DoubleLoots();

  bool HasBeatenNewLevel() const;
  RunEndMechanicUnlockUiHandler* UnlockedMechanic() const;
  Routine GoToUnlocks();
  Routine BackToHub();
};

}  // namespace game
