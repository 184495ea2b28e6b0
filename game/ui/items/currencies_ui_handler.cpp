#include "game/ui/items/currencies_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CurrencyDisplayerUiHandler);
REGISTER_TYPE(CurrenciesUiHandler);

void CurrencyDisplayerUiHandler::InitializeDisplayer(const AInventoryItemConfig& currency, int currentAmount,
                                                     const Ref<CashShopItemConfig>& refillItem) {
  _currencyIcon->Sprite = currency.Icon();
  _refillerCashShopItem = refillItem;
  UiUtils::SetShown(_refillButton, static_cast<bool>(refillItem));
  if (refillItem) {
    UpdateRefillButton();
    Managers::CashShop->OnCashShopStateUpdated += {this, &CurrencyDisplayerUiHandler::UpdateRefillButton};
  }
  UpdateCurrencyAmount(currency, currentAmount);
}

void CurrencyDisplayerUiHandler::UpdateCurrencyAmount(const AInventoryItemConfig& currency,
                                                      int currentAmount) {
  auto* resource = dynamic_cast<const InventoryItemResourceConfig*>(&currency);
  _currentAmount->Text = resource && resource->IsRechargingResource()
                             ? fmt::format("{}/{}", currentAmount, resource->MaxAmount())
                             : std::to_string(currentAmount);
}

void CurrencyDisplayerUiHandler::UpdateRefillButton() {
  _refillButton->SetUsable(
      Managers::CashShop->GetItemController(_refillerCashShopItem)->IsAvailableToPurchase());
}

void CurrencyDisplayerUiHandler::OnRefillItem() {
  Managers::CashShop->InitiatePurchase(_refillerCashShopItem);
}

InventoryController* CurrenciesUiHandler::CurrentInventory() const {
  switch (_currenciesToTrackType) {
    case CurrenciesToTrackType::Progression:
      return Managers::Progression ? Managers::Progression->Inventory.Shared().get() : nullptr;
    case CurrenciesToTrackType::InRun:
      return Managers::Player->InRunInventory.get();
  }
  throw ArgumentOutOfRange("_currenciesToTrackType", _currenciesToTrackType);
}

void CurrenciesUiHandler::Bind(InventoryController* inventory) {
  if (_inventory) _inventory->OnItemAmountUpdated -= {this, &CurrenciesUiHandler::OnItemAmountUpdated};
  _inventory = inventory;
  if (_inventory) _inventory->OnItemAmountUpdated += {this, &CurrenciesUiHandler::OnItemAmountUpdated};
}

void CurrenciesUiHandler::OnEnabled() { Rebuild(); }

// Each run has an inventory of its own.
void CurrenciesUiHandler::OnUpdate() {
  if (_inventory.Get() != CurrentInventory()) Rebuild();
  if (_frame) _frame->SetEnabled(!_displayers.empty());
}

void CurrenciesUiHandler::Rebuild() {
  while (!_currenciesListParent->Children().empty()) Destroy(*_currenciesListParent->Children().front());
  _displayers.Clear();
  Bind(CurrentInventory());
  if (!_inventory) return;
  _currenciesToTrackType == CurrenciesToTrackType::InRun ? ShowRun() : ShowProgression();
}

void CurrenciesUiHandler::ShowProgression() {
  for (auto& currency : _currenciesToDisplay) InitializeCurrency(currency->Id());
  for (auto& currency : _currenciesToDisplayIfObtained)
    if (_inventory->Find(currency->Id())) InitializeCurrency(currency->Id());
  if (_showCurrentlyEquippedClassCurrency)
    InitializeCurrency(Managers::Progression->Guild->Config->StarUpCosts.StarUpResource->Id());
  for (auto& refillable : _refillableCurrenciesToDisplay)
    InitializeCurrency(refillable.Currency->Id(), refillable.RefillCashShopItem);
}

void CurrenciesUiHandler::ShowRun() {
  auto run = Managers::Run ? Managers::Run->RunSetup : nullptr;
  if (!run || !run->SpecificConfig) return;
  for (auto& currency : run->SpecificConfig->InRunCurrenciesToDisplay()) InitializeCurrency(currency->Id());
}

void CurrenciesUiHandler::InitializeCurrency(const std::string& currencyId,
                                             const Ref<CashShopItemConfig>& refillItem) {
  auto config = FindItemConfig(currencyId);
  if (!config) throw ArgumentInvalid("there is no currency '" + currencyId + "'");
  auto& displayer = Instantiate(*_currencyDisplayerPrefab.Load(), _currenciesListParent.Get())
                        .Get<CurrencyDisplayerUiHandler>();
  _displayers[currencyId] = &displayer;
  displayer.InitializeDisplayer(*config, _inventory->AmountOf(currencyId), refillItem);
}

void CurrenciesUiHandler::OnItemAmountUpdated(const IInventoryItemController& item, int) {
  if (auto* displayer = _displayers.Find(item.Id()))
    return (*displayer)->UpdateCurrencyAmount(*item.GetConfig(), item.Amount());
  bool isAwaited = std::ranges::any_of(_currenciesToDisplayIfObtained,
                                       [&](auto& currency) { return currency->Id() == item.Id(); });
  if (isAwaited && item.Amount() > 0) InitializeCurrency(item.Id());
}

}  // namespace game
