#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"
#include "game/pets_and_trees/upgradable_elements.h"

// Osk's board: a column of upgrades for each school.

namespace game {

class AffixesMenuUi;
class InventoryItemDescriptionUiHandler;
class TechTreeController;
class UpgradeUiHandler;

class SchoolUpgradesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _schoolIcon, _upgradesParent, _upgradePrefabReference, _lockedGraphics,
           _unlockObjective)

  void Initialize(School school, std::shared_ptr<TechTreeController> techTree,
                  Ref<InventoryItemDescriptionUiHandler> descriptionHandler);
  void UpdateStatus();
  void SelectUpgrade(UpgradeUiHandler& cell);
  bool SelectFirstPurchasableUpgrade();  // if there is one
  void SelectFirstUpgrade();
  void PurchaseUpgrade();
  bool FocusSelectedUpgrade();  // if it is one of these
  void ClearUpgradeSelection();
  std::function<void()> OnDestroyCallback;

  void OnEnabled() override;
  void OnDestroyed() override;

 private:
  Ref<engine::Image> _schoolIcon;
  Ref<engine::SceneObject> _upgradesParent;
  engine::AssetRef<engine::SceneObject> _upgradePrefabReference;
  Ref<engine::SceneObject> _lockedGraphics;
  Ref<engine::Label> _unlockObjective;

  School _school{};
  std::shared_ptr<TechTreeController> _techTree;
  Ref<InventoryItemDescriptionUiHandler> _descriptionHandler;
  std::vector<Ref<UpgradeUiHandler>> _upgradeUiHandlers;
  Ref<UpgradeUiHandler> _currentlySelectedUpgrade;
  Ref<AffixesMenuUi> _affixesMenuUi;
};

class AffixesMenuUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _schoolUpgradesParent, _schoolUpgradesPrefabReference, _descriptionHandler,
           _purchased, _notYet)

  void ClearUpgradeSelection();
  void ShowStatus(UpgradeStatus status);
  void FocusSelectedUpgrade();
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::SceneObject> _schoolUpgradesParent;
  engine::AssetRef<engine::SceneObject> _schoolUpgradesPrefabReference;
  Ref<InventoryItemDescriptionUiHandler> _descriptionHandler;
  Ref<engine::SceneObject> _purchased, _notYet;  // why the chosen one is not for sale
  std::vector<Ref<SchoolUpgradesUiHandler>> _schoolUpgradeHandlers;
};

}  // namespace game
