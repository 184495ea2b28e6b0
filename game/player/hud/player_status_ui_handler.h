#pragma once

#include <memory>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/texts/describable.h"

namespace game {

class DescribableItemIcon;
class DisplaySkillDetailsButton;
class InventoryItemResourceConfig;
class LuiButton;
class RunModifierListUiHandler;
class SequenceDisplayerUiHandler;
class SequenceSlot;
class UnlockableMechanicConfig;

// All there is to know about the run so far: what the player fights with, what was found, and how far it
// goes.
class PlayerStatusUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _sequenceDisplayer, _currentGearsParent, _currentBattlePetsParent,
           _characterSkillButton, _passiveButton, _hammerUnlockedUmc, _hammerButton, _hammerAmount,
           _hammerItem, _hammerLockedIcon, _lootGridParent, _lootIconReference, _noLootText,
           _currentSchoolIcon, _areaName, _ascensionLevelParent, _gameModeName, _roomProgress, _timerValue,
           _runModifiersParent)
  OPERATIONS(engine::Component, OnHammerButtonClicked, OnAttributesDetailsClicked)

  void Initialize();
  void SelectDefaultButton();
  void OnGearClicked(const Ref<IDescribableItem>& item);
  void OnPetClicked(const Ref<IDescribableItem>& slot);
  void OnHammerButtonClicked();
  void OnSkillSwapped(int firstSkillIndex, int secondSkillIndex);
  void OnAffixSwapped(int firstSkillIndex, int firstAffixIndex, int secondSkillIndex, int secondAffixIndex);
  void OnAttributesDetailsClicked();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  using Icons = std::vector<Ref<DescribableItemIcon>>;

  Ref<SequenceDisplayerUiHandler> _sequenceDisplayer;
  Ref<engine::SceneObject> _currentGearsParent, _currentBattlePetsParent;
  Ref<DisplaySkillDetailsButton> _characterSkillButton, _passiveButton;
  Ref<UnlockableMechanicConfig> _hammerUnlockedUmc;
  Ref<LuiButton> _hammerButton;
  Ref<engine::Label> _hammerAmount;
  Ref<InventoryItemResourceConfig> _hammerItem;
  Ref<engine::SceneObject> _hammerLockedIcon, _lootGridParent;
  engine::AssetRef<engine::SceneObject> _lootIconReference;
  Ref<engine::SceneObject> _noLootText;
  Ref<engine::Image> _currentSchoolIcon;
  Ref<engine::Label> _areaName;
  Ref<engine::SceneObject> _ascensionLevelParent;
  Ref<engine::Label> _gameModeName, _roomProgress;
  Ref<engine::Label> _timerValue;
  Ref<RunModifierListUiHandler> _runModifiersParent;

  Icons _currentGears, _currentBattlePets;
  std::vector<Ref<engine::Image>> _ascensionLevelNumbers;

  void ShowCharacter();
  void ShowPets();
  void InitializeHammer();
  void ShowLoot();
  void ShowRun();
  static void Celebrate(const std::vector<SequenceSlot*>& swapped);
};

}  // namespace game
