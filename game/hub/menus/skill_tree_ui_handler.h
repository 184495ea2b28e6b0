#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"

// The Stairs, flight by flight.

namespace game {

class AdventurerLevelUiHandler;
class LuiButton;
class SkillTreeUiHandler;

// One upgrade, and the way on from it to the next one in its line.
class SkillTreeUpgradeUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _upgradeParent, _icon, _lockedParent, _purchasedParent, _purchasableParent,
           _chosenParent, _background, _lockedBackground, _purchasableBackground, _purchasedBackground, _link,
           _unlockedLink, _lockedLink)
  OPERATIONS(engine::Component, OnUpgradeSelectionButtonClicked)

  void Initialize(SkillTreeUiHandler& stairs, const SkillTreeProgressionStep& step, int tierIndex,
                  int stepIndex, SkillTreeUpgradePosition position);
  void OnUpgradeSelectionButtonClicked();
  void Select();
  Vec2 Center() const { return _icon->Owner().Position(); }
  void ToggleChosen(bool isChosen) { _chosenParent->SetActive(isChosen); }

 private:
  Ref<engine::SceneObject> _upgradeParent;
  Ref<engine::Image> _icon;
  Ref<engine::SceneObject> _lockedParent, _purchasedParent, _purchasableParent, _chosenParent;
  Ref<engine::Image> _background;
  Ref<engine::Sprite> _lockedBackground, _purchasableBackground, _purchasedBackground;
  Ref<engine::Image> _link;
  Ref<engine::Sprite> _unlockedLink, _lockedLink;

  const SkillTreeProgressionUpgrade* _upgrade = nullptr;  // the config outlasts it
  Ref<SkillTreeUiHandler> _skillTreeUiHandler;
  SkillTreeUpgradeState _state{};

  void SetLinkState(bool hasUpgrade, int tierIndex, int stepIndex, SkillTreeUpgradePosition position);
};

class SkillTreeUpgradeStepUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _topUiHandler, _midUiHandler, _botUiHandler)

  void Initialize(SkillTreeUiHandler& stairs, const SkillTreeProgressionStep& step, int tierIndex,
                  int stepIndex);
  Ref<SkillTreeUpgradeUiHandler> GetUpgradeUiHandler(SkillTreeUpgradePosition position) const;

 private:
  Ref<SkillTreeUpgradeUiHandler> _topUiHandler, _midUiHandler, _botUiHandler;
};

// A flight, which opens with the guild rank.
class SkillTreeTierUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _adventurerLevel, _lockedGraphicsParent, _lockAndMessageParent,
           _unlockMessageText, _unlockMessageLocalization, _skillTreeUpgradeStepPrefab, _stepsParent)

  std::vector<Ref<SkillTreeUpgradeStepUiHandler>> Steps;
  void Initialize(SkillTreeUiHandler& stairs, const SkillTreeTier& tier, int tierIndex);

 private:
  Ref<AdventurerLevelUiHandler> _adventurerLevel;
  Ref<engine::SceneObject> _lockedGraphicsParent, _lockAndMessageParent;
  Ref<engine::Label> _unlockMessageText;
  engine::LocalizedText _unlockMessageLocalization;
  engine::AssetRef<engine::SceneObject> _skillTreeUpgradeStepPrefab;
  Ref<engine::SceneObject> _stepsParent;
};

class SkillTreeUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _skillTreeUpgradeTierPrefab, _tiersParent, _scrollRect, _purchaseButton,
           _descriptionParent, _description)
  OPERATIONS(engine::Component, OnUpgradePurchaseButtonClicked)

  void Initialize();
  void InitializeDescription();  // of what can be bought next, else of what was bought last
  void ShowDescription(const SkillTreeProgressionUpgrade& upgrade, SkillTreeUpgradeUiHandler& cell,
                       SkillTreeUpgradeState state);
  void HideDescription();
  void OnUpgradePurchaseButtonClicked();

  void OnEnabled() override;
  void OnLateUpdate() override;
  void OnDisabled() override;

 private:
  using Place = SkillTreeProgressionController::Place;

  engine::AssetRef<engine::SceneObject> _skillTreeUpgradeTierPrefab;
  Ref<engine::SceneObject> _tiersParent;
  Ref<engine::ScrollView> _scrollRect;
  Ref<LuiButton> _purchaseButton;
  Ref<engine::SceneObject> _descriptionParent;
  Ref<engine::Label> _description;

  std::vector<Ref<SkillTreeTierUiHandler>> _tiers;
  const SkillTreeProgressionUpgrade* _upgrade = nullptr;
  Ref<SkillTreeUpgradeUiHandler> _upgradeUi;
  engine::RoutineHandle _scrollToCurrentProgressionCoroutine;

  Place TryGetLastPurchasedUpgrade() const;
  int GetFirstLockedTierStartStepIndex() const;  // -1: all flights are open
  const engine::LayoutRect& GetStepUiTransform(int allStepsIndex) const;
  int CurrentStepIndex() const;
  void PlaceDescription();
  float TargetScrollPosition() const;
  Routine ScrollToCurrentProgression();
};

}  // namespace game
