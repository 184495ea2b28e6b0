#pragma once

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/item_kinds.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

class CashShopItemConfig;
class DescribableItemIcon;
class UnlockableMechanicConfig;

// The fallen hero has some seconds to decide. One decision counts. Whoever still fights hasn't seen the
// question: the ways out are dark, and the time waits, until his hands have rested for a moment.
class PlayerDiedUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _crystalsCurrency, _timerFill, _timerCountdown, _watchAdButton,
           _useCurrenciesButton, _countdownSound, _specialOfferContainer, _specialOfferUmc,
           _specialOfferButton, _reviveSpecialOfferItem, _crystalsRewards, _getUp, _homeButton, _plainLook,
           _mainLook)
  OPERATIONS(engine::Component, BuyReviveWithCrystals, BuyReviveWithAds, OnSpecialOfferTapped, OnClose)

  void BuyReviveWithCrystals();
  void BuyReviveWithAds();
  void OnSpecialOfferTapped();
  void OnClose();

  void OnEnabled() override;

 private:
  Ref<InventoryItemResourceConfig> _crystalsCurrency;
  Ref<engine::Image> _timerFill;
  Ref<engine::Label> _timerCountdown;
  Ref<LuiButton> _watchAdButton, _useCurrenciesButton;
  Ref<engine::SoundEvent> _countdownSound;

  // Crystals for money, and to be as good as new.
  Ref<engine::SceneObject> _specialOfferContainer;
  Ref<UnlockableMechanicConfig> _specialOfferUmc;
  Ref<LuiButton> _specialOfferButton;
  Ref<CashShopItemConfig> _reviveSpecialOfferItem;
  Ref<DescribableItemIcon> _crystalsRewards;

  engine::LocalizedText _getUp;
  Ref<engine::Button> _homeButton;
  Ref<engine::ControlLook> _plainLook, _mainLook;  // of the way home: beside another way, or as the only one

  bool _isDecided = false, _stopTimer = false;
  bool _isWatching = false, _isPaying = false;
  float _waitForStore = 0;
  int _timerValue = 0;
  bool _hasRested = false;

  Routine HandleTimer();
  Routine AwaitRest();
  bool CanChoose() const;
  void UpdateButtons();
  bool Decide();  // false when it is decided already
  void Revive(const std::string& currency, int cost, std::function<void()> pay);
  void ShowSpecialOffer();
  void OnSpecialOfferProcessed(bool isPurchased);
  void GiveUp();
};

}  // namespace game
