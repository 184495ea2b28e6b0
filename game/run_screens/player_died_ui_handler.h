#pragma once

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/item_kinds.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

// The fallen hero has some seconds to decide. One decision counts.
class PlayerDiedUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _crystalsCurrency, _timerFill, _timerCountdown, _watchAdButton,
           _useCurrenciesButton, _countdownSound, _specialOfferContainer, _getUp)
  OPERATIONS(engine::Component, BuyReviveWithCrystals, BuyReviveWithAds, OnClose)

  void BuyReviveWithCrystals();
  void BuyReviveWithAds();
  void OnClose();

  void OnEnabled() override;

 private:
  Ref<InventoryItemResourceConfig> _crystalsCurrency;
  Ref<engine::Image> _timerFill;
  Ref<engine::Label> _timerCountdown;
  Ref<LuiButton> _watchAdButton, _useCurrenciesButton;
  Ref<engine::SoundEvent> _countdownSound;
  Ref<engine::SceneObject> _specialOfferContainer;  // nothing is sold there while there is no shop

  engine::LocalizedText _getUp;

  bool _isDecided = false, _stopTimer = false;
  int _timerValue = 0;

  Routine HandleTimer();
  void SetButtonsUsable(bool usable);
  bool Decide();  // false when it is decided already
  void Revive(const std::string& currency, int cost, std::function<void()> pay);
  void GiveUp();
};

}  // namespace game
