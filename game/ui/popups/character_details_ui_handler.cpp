#include "game/ui/popups/character_details_ui_handler.h"

#include <algorithm>

#include "engine/animation/animator.h"
#include "engine/template.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/terms/rarity.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/icon_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(CharacterPlayStyleAttributesUiHandler);
REGISTER_TYPE(CharacterDetailsUiHandler);

void CharacterPlayStyleAttributesUiHandler::Initialize(const ClassPlayStyle& playStyle) {
  auto fill = [](SceneObject& bar, int value) {
    for (int i = 0; const auto& pip : bar.Children()) pip->SetActive(i++ < value);
  };
  fill(*_offenseParent, playStyle.Offense);
  fill(*_survivabilityParent, playStyle.Survivability);
  fill(*_mobilityParent, playStyle.Mobility);
  fill(*_rangeParent, playStyle.Range);
  fill(*_complexityParent, playStyle.Complexity);
}

void CharacterDetailsUiHandler::OnCreated() {
  Managers::CashShop->OnCashShopStateUpdated += {this, &CharacterDetailsUiHandler::ShowHowToGetHim};
}

bool CharacterDetailsUiHandler::IsOwned() const {
  return Managers::Progression->Guild->Characters.At(_character->Id())->IsUnlocked();
}

void CharacterDetailsUiHandler::Initialize(const Ref<CharacterProgressionConfig>& character) {
  _character = character;
  _splash->Sprite = character->SplashArt.Load();
  _name->Text = character->Name();
  _title->Text = character->Title.Text();
  _description->Text = character->Description.Text();
  _playStyleAttributes->Initialize(character->PlayStyle);
  _characterSkillDisplay->Initialize(character->CharacterSkill.Load(), 0);
  SetShown(_passiveSkillDisplay, !character->CharacterStatuses.empty());
  if (!character->CharacterStatuses.empty())
    _passiveSkillDisplay->Initialize(character->CharacterStatuses.front().Load());
  PlayShowcase();
  ShowHowToGetHim();
}

void CharacterDetailsUiHandler::ShowHowToGetHim() {
  bool isOwned = IsOwned(), isSold = _character->CashShopItemSingle || _character->CashShopItemBundle;
  SetShown(_alreadyOwnedParent, isOwned);
  SetShown(_otherObtainingMethodParent, !isOwned && !isSold);
  SetShown(_purchaseParent, !isOwned && isSold);
  _alreadyOwnedTitle->Text = _otherObtainingMethodTitle->Text = _character->Name();
  _otherObtainingMethodDescription->Text = _character->OtherObtainingMethod.Text();
  if (!isOwned && isSold) ShowOffers();
}

// Who has none stands still.
void CharacterDetailsUiHandler::PlayShowcase() {
  auto key = "CharacterShowcases/" + _character->TechnicalName + "Showcase";
  if (Assets::Current().Has(key)) _showcase->SetController(Assets::Current().Load<AnimatorController>(key));
}

void CharacterDetailsUiHandler::ShowOffers() {
  const auto &single = _character->CashShopItemSingle, &bundle = _character->CashShopItemBundle;
  auto withName = [name = _character->Name()](const LocalizedText& text) {
    return text.Text({{"character", name}});
  };
  _purchaseSingleTitle->Text = _character->Name();
  _purchaseSingleDescription->Text = withName(_purchaseSingleDescriptionText);
  _purchaseBundleTitle->Text = withName(_purchaseBundleTitleText);
  _purchaseBundleDescription->Text = withName(_purchaseBundleDescriptionText);

  SetShown(_purchaseSingleButton, static_cast<bool>(single));
  SetShown(_purchaseBundleButton, static_cast<bool>(bundle));
  if (single) InitializePurchaseButton(single, *_purchaseSingleButton);
  if (bundle) InitializePurchaseButton(bundle, *_purchaseBundleButton);
  if (bundle) ShowBundleRewards(*bundle);
}

void CharacterDetailsUiHandler::ShowBundleRewards(const CashShopItemConfig& bundle) {
  const auto& rewards = bundle.BonusRewards();
  for (size_t i = 0; i < _bundleRewards.size(); ++i) {
    SetShown(_bundleRewards[i], i < rewards.size());
    if (i < rewards.size())
      _bundleRewards[i]->InitializeWithReward(
          rewards[i], RewardState::Display, [](auto& icon) { icon.OpenItemDescription(); }, false);
  }
}

// Who lacks crystals is told so when he presses it.
void CharacterDetailsUiHandler::InitializePurchaseButton(const Ref<CashShopItemConfig>& item,
                                                         LuiButton& button) {
  auto product = Managers::CashShop->GetItemController(item);
  const auto& cost = product->GetCostConfig();
  if (cost.PurchaseMethod() == PurchaseMethod::InGameCurrency)
    button.InitializeContentWithCurrency(cost.PurchaseCurrency()->Id(), cost.PurchaseCost(), true, true);
  else if (cost.PurchaseMethod() == PurchaseMethod::RealCurrency)
    button.InitializeContentWithText(product->GetPurchaseCostString(),
                                     Managers::CashShop->GetStoreProduct(*product).has_value());
}

void CharacterDetailsUiHandler::OnPurchaseSingle() { Purchase(_character->CashShopItemSingle, true); }
void CharacterDetailsUiHandler::OnPurchaseBundle() { Purchase(_character->CashShopItemBundle, false); }

void CharacterDetailsUiHandler::Purchase(const Ref<CashShopItemConfig>& item, bool celebrates) {
  Managers::CashShop->InitiatePurchase(item, {this, [this, celebrates](bool isPurchased) {
                                                if (isPurchased && celebrates)
                                                  Managers::Fx->DisplayFullscreenHighlightRarityFx(
                                                      *_fxContainer, _fxContainer->Position(),
                                                      RarityBaseEnum::Epic, true);
                                                OnPurchaseProcessed.Invoke(isPurchased);
                                              }});
}

}  // namespace game
