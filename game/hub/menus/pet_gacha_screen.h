#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/core/engine_types.h"
#include "game/core/texts/describable.h"
#include "game/pets_and_trees/pet_banner_controller.h"

// Where Pip whistles for pets.

namespace game {

class CashShopItemConfig;
class LuiButton;
class LuiView;
class PetBannerUiHandler;
class PetPullUiManager;

// A page for each banner. It stands on the screen itself, which nobody leaves while pets come.
class PetGachaUiHandler : public engine::Component, public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(engine::Component, _pullUi, _bannersAndTabsParent, _hideDuringPullSequence, _bannersParent,
           _tabButtonsParent, _tabButtonReference, _capsuleKeyCashShopItem, _capsuleKeyRefillPopup,
           _rulesPopup, _historyPopup, _missingKeys)

  void ShowPullResult(const PetPullResultState& result);
  void NameTabs();
  void DisplayRules(const PetBannerController& banner);
  void DisplayHistory(const PetBannerController& banner);
  void OpenCapsuleKeyRefillPopup(int requiredAmount);
  bool CanDisplayPopupOffer() override { return true; }

  void OnCreated() override;
  void OnEnabled() override;
  void OnStarted() override { ShowWhatSceneIsAbout(); }  // the tabs come after the screen

 private:
  Ref<PetPullUiManager> _pullUi;
  Ref<LuiView> _bannersAndTabsParent;
  std::vector<Ref<engine::SceneObject>> _hideDuringPullSequence;
  Ref<engine::SceneObject> _bannersParent, _tabButtonsParent;
  Ref<CashShopItemConfig> _capsuleKeyCashShopItem;
  engine::AssetRef<engine::SceneObject> _tabButtonReference, _capsuleKeyRefillPopup, _rulesPopup,
      _historyPopup;
  engine::LocalizedText _missingKeys;       // that aren't for sale; with {missingKeysAmount}
  std::deque<PetPullResultState> _results;  // the first one is on show

  void ShowBanners(bool areShown);
  void ShowWhatSceneIsAbout();
  void Reveal();
  Routine GoOnSoon();
  Routine BlockBackNavigation(bool isBlocked);
  void OnConfirmCapsuleKeyRefill(int amountToRefill);
};

class PetBannerUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _bannerName, _bannerDescription, _bannerSubname, _featuredLegendaryPetsParent,
           _petIconReference, _remainingTime, _openCapsuleWithAdButton, _openOneCapsuleButton,
           _openMultipleCapsulesButton, _pullsUntilLegendaryPity, _pullsUntilLegendaryPityLabel,
           _pullsUntilEpicPity, _pullsUntilEpicPityLabel, _pityText, _question)
  OPERATIONS(engine::Component, OnRules, OnHistory, OnOpenCapsuleWithAd, OnOpenOneCapsule,
             OnOpenMultipleCapsules)

  void Initialize(PetBannerController& banner, PetGachaUiHandler& gachaUiHandler);
  void Refresh();

  void OnRules();
  void OnHistory();
  void OnOpenCapsuleWithAd();
  void OnOpenOneCapsule();
  void OnOpenMultipleCapsules();

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::Label> _bannerName, _bannerDescription, _bannerSubname;  // each may be missing
  Ref<engine::SceneObject> _featuredLegendaryPetsParent;
  engine::AssetRef<engine::SceneObject> _petIconReference;
  Ref<engine::Label> _remainingTime;  // of the one that changes; may be missing
  Ref<LuiButton> _openCapsuleWithAdButton, _openOneCapsuleButton, _openMultipleCapsulesButton;
  Ref<engine::Label> _pullsUntilLegendaryPity, _pullsUntilLegendaryPityLabel, _pullsUntilEpicPity,
      _pullsUntilEpicPityLabel;
  engine::LocalizedText _pityText;  // with {rarity}
  engine::LocalizedText _question;  // for whoever may not know what he presses

  Ref<PetBannerController> _bannerController;
  Ref<PetGachaUiHandler> _gachaUiHandler;

  void ShowBanner();
  Routine RefreshAfterScene();
  void ShowPity(RarityBaseEnum rarity, engine::Label& label, engine::Label& pulls) const;
  void OpenOneCapsule();
  void ShowResult(const std::optional<PetPullResultState>& result);
  void SelectDefaultButton();
};

// A line of the rules, with the odds that are drawn.
class PetGachaRulesText : public engine::Component {
 public:
  AUTHORED(engine::Component, _localizedText)
  void Fill(const std::vector<DescriptionToken>& tokens);

 private:
  engine::LocalizedText _localizedText;
};

// Who has come so far, the last one first.
class PetGachaHistoryUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _maxEntriesPerPage, _entriesParent, _entryComponent, _previousPageButton,
           _nextPageButton, _pageCounter, _emptyMessage)
  OPERATIONS(engine::Component, OnPreviousPage, OnNextPage)

  void Initialize(const PetBannerController& petBanner);
  void OnPreviousPage() { ShowPage(_currentPage - 1); }
  void OnNextPage() { ShowPage(_currentPage + 1); }

 private:
  int _maxEntriesPerPage = 8;
  Ref<engine::SceneObject> _entriesParent;
  engine::AssetRef<engine::SceneObject> _entryComponent;
  Ref<LuiButton> _previousPageButton, _nextPageButton;
  Ref<engine::Label> _pageCounter;
  Ref<engine::SceneObject> _emptyMessage;

  Ref<const PetBannerController> _petBanner;
  int _currentPage = 0;

  void ShowPage(int page);
};

class PetGachaHistoryEntryUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _result, _date, _dateFormat)
  void Initialize(const PetsGachaHistoryEntryState& entry);

 private:
  Ref<engine::Label> _result, _date;
  engine::LocalizedText _dateFormat;  // with {day}, {month}, {year} and {time}
};

}  // namespace game
