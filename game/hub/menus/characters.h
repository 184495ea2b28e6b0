#pragma once

#include <memory>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/core/engine_types.h"

// The guild's characters: who is played, and how good he is.

namespace game {

class CharacterProgressionController;
class CharacterStarUpgradeUi;
class DisplaySkillDetailsButton;
class LuiButton;
class LuiView;
class StarUiComponent;

// One looks at all of them, or at the one that is played.
class CharactersUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _classDetailsView, _classSelectionView)
  OPERATIONS(engine::Component, ShowClassSelection)

  void ShowClassSelection();
  void ShowClassDetails();
  void OnEnabled() override { ShowClassSelection(); }

 private:
  Ref<LuiView> _classDetailsView, _classSelectionView;
};

// They stand in the hub, and the camera goes from one to the next.
class CharacterSelectionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _charactersUiHandler, _moreInfoButton, _selectButton, _splashArt, _name,
           _description)
  OPERATIONS(engine::Component, SelectNextClass, SelectPreviousClass, OnLearnMoreButtonClicked,
             OnClassSelectedButtonClicked, OnClassSelectionCancelButtonClicked)

  void SelectNextClass();
  void SelectPreviousClass();
  void OnLearnMoreButtonClicked();
  void OnClassSelectedButtonClicked();
  void OnClassSelectionCancelButtonClicked();
  void SelectDefaultButton();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<CharactersUiHandler> _charactersUiHandler;
  Ref<LuiButton> _moreInfoButton, _selectButton;
  Ref<engine::Image> _splashArt;
  Ref<engine::Label> _name, _description;

  std::shared_ptr<CharacterProgressionController> _displayedCharacter;
  bool _isSelecting = false;

  void InitializeContent();
  void GoOnWith(std::shared_ptr<CharacterProgressionController> character);
  void OnShopUpdated();
  void EndSelection();
};

// Whose pages these are.
class CharacterTabsMenuUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _name, _title)
  void OnEnabled() override;

 private:
  Ref<engine::Label> _name, _title;
};

// The stars: those that he has, what they give, and the price of the next.
class CharacterProgressionUiHandler : public engine::Component, public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(engine::Component, _splashArt, _starPrefab, _starsParent, _upgradeButton, _starUpgradePrefab,
           _starUpgradesParent, _characterSkill, _characterPassive)
  OPERATIONS(engine::Component, OnUpgradeButtonClicked)

  void OnUpgradeButtonClicked();
  void UpdateUpgradeButton();
  bool CanDisplayPopupOffer() override;
  void OnEnabled() override;

 private:
  Ref<engine::Image> _splashArt;
  engine::AssetRef<engine::SceneObject> _starPrefab;
  Ref<engine::SceneObject> _starsParent;
  Ref<LuiButton> _upgradeButton;
  engine::AssetRef<engine::SceneObject> _starUpgradePrefab;
  Ref<engine::SceneObject> _starUpgradesParent;
  Ref<DisplaySkillDetailsButton> _characterSkill, _characterPassive;

  std::shared_ptr<CharacterProgressionController> _displayedCharacter;
  std::vector<Ref<StarUiComponent>> _stars;
  std::vector<Ref<CharacterStarUpgradeUi>> _starUpgrades;
  bool _hasStarredUp = false;  // since an offer was last thought of
};

}  // namespace game
