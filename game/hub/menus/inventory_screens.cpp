#include "game/hub/menus/inventory_screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/core/managers.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(InventoryBasicItemsTabUiHandler);
REGISTER_TYPE(InventoryCapsuleSlotUiHandler);
REGISTER_TYPE(RatesForCapsuleUiHandler);
REGISTER_TYPE(CapsulesUiHandler);

// Things.

void AInventoryItemsTabUiHandler::ShowItem(DescribableItemIcon& icon, IInventoryItemController& item) {
  icon.Initialize(&item, item.Amount(), [tab = Ref(this)](auto& clicked) { tab->OnItemClicked(clicked); });
  icon.Owner().FindOrAdd<LuiScrollRectCellNavigation>();
  icon.Find<LuiButton>()->TriggerClickCallbackOnSelect = true;
  _itemsById.Set(item.Id(), &icon);
}

void AInventoryItemsTabUiHandler::Initialize(const Items& items) {
  _itemsById.Clear();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(*_gridParent, _itemIcon,
                                                                          static_cast<int>(items.size()));
  for (size_t i = 0; i < icons.size(); ++i) ShowItem(*icons[i], *items[i]);
  SetShown(_noResourcesGraphics, items.empty());
  OrderItemsByRarity();
}

void AInventoryItemsTabUiHandler::InstantiateItem(IInventoryItemController& item) {
  ShowItem(*Instantiate(*_itemIcon.Load(), _gridParent.Get()).Find<DescribableItemIcon>(), item);
  SetShown(_noResourcesGraphics, false);
  OrderItemsByRarity();
}

void AInventoryItemsTabUiHandler::RemoveItem(const std::string& id) {
  Destroy(_itemsById.At(id)->Owner());
  _itemsById.Remove(id);
  SetShown(_noResourcesGraphics, _itemsById.size() == 0);
}

void AInventoryItemsTabUiHandler::OrderItemsByRarity() {
  std::vector<std::pair<std::string, Ref<DescribableItemIcon>>> icons(_itemsById.begin(), _itemsById.end());
  std::ranges::stable_sort(icons, std::ranges::greater(),
                           [](auto& entry) { return OrderOf(entry.second->Item->Rarity()); });
  _itemsById.Clear();
  int rank = 0;
  for (auto& [id, icon] : icons) {
    _itemsById.Set(id, icon);
    icon->Owner().SetSiblingIndex(rank++);
  }
}

void AInventoryItemsTabUiHandler::SelectFirstItem() {
  if (_itemsById.size() == 0) return _itemDescription->ClearItemDescription();
  auto first = _itemsById.begin()->second;
  first->Find<Selectable>()->Select();
  OnItemClicked(first->Item);
}

void AInventoryItemsTabUiHandler::OnItemClicked(const Ref<IDescribableItem>& item) {
  for (const auto& [id, icon] : _itemsById) icon->UpdateHighlightStatus(icon->Item == item);
  if (auto* gear = dynamic_cast<IDescribableGear*>(item.Get()))
    _itemDescription->ShowGearDescription(CurrentPlayerFighter(), gear, 0);
  else
    _itemDescription->ShowItemDescription(item);
}

void InventoryBasicItemsTabUiHandler::OnCreated() {
  _inventory = &*Managers::Progression->Inventory;
  Items owned;
  for (const auto& config : Managers::DataTables->InventoryItems->Data()) {
    auto* item = config && config->Category() == _category ? _inventory->Find(config->Id()) : nullptr;
    if (item && item->Amount() > 0) owned.emplace_back(item);
  }
  Initialize(owned);
  _inventory->OnItemAmountUpdated += {this, &InventoryBasicItemsTabUiHandler::OnItemAmountUpdated};
}

void InventoryBasicItemsTabUiHandler::OnDestroyed() {
  if (_inventory)
    _inventory->OnItemAmountUpdated -= {this, &InventoryBasicItemsTabUiHandler::OnItemAmountUpdated};
}

void InventoryBasicItemsTabUiHandler::OnItemAmountUpdated(const IInventoryItemController& item, int) {
  if (auto* icon = ItemsById().Find(item.Id())) {
    if (item.Amount() > 0) return (*icon)->UpdateAmount(item.Amount());
    bool wasDescribed = ItemDescription().DisplayedItem() == (*icon)->Item;
    RemoveItem(item.Id());
    if (wasDescribed && Owner().IsActive()) SelectFirstItem();
  } else if (item.GetConfig()->Category() == _category && item.Amount() > 0) {
    if (auto* owned = _inventory->Find(item.Id())) InstantiateItem(*owned);
  }
}

void InventoryBasicItemsTabUiHandler::DevCheatGetItems() {
  for (const auto& config : Managers::DataTables->InventoryItems->Data())
    if (config && config->Category() == _category) _inventory->UpdateItemAmount(config->Id(), 1, false);
}

// Bundles.

namespace {
constexpr int MostAtOnce = 100, ManyAtOnce = 10, FewestAtOnce = 3;

int AffordableCapsules(const ResourcesCostConfig& cost) {
  if (!cost.Resource() || cost.Cost() <= 0) return 0;
  int affordable = Managers::Progression->Inventory->AmountOf(cost.Resource()->Id()) / cost.Cost();
  return affordable >= MostAtOnce ? MostAtOnce : std::min(affordable, ManyAtOnce);
}
std::string OpenText(int amount) { return fmt::format("{} {}", TextOf(BasicCallToActions::Open), amount); }
}  // namespace

void InventoryCapsuleSlotUiHandler::OnEnabled() {
  _icon->Sprite = _capsule->Icon();
  _name->Text = _capsule->Name();
  InitializeButtons();
  _inventory = &*Managers::Progression->Inventory;
  _inventory->OnItemAmountUpdated += {this, &InventoryCapsuleSlotUiHandler::OnItemAmountUpdated};
}
void InventoryCapsuleSlotUiHandler::OnDisabled() {
  if (_inventory)
    _inventory->OnItemAmountUpdated -= {this, &InventoryCapsuleSlotUiHandler::OnItemAmountUpdated};
}

void InventoryCapsuleSlotUiHandler::InitializeButtons() {
  const auto &primary = _capsule->PrimaryOpeningCost(), &fallback = _capsule->FallbackOpeningCost();
  bool hasPrimary = Managers::Progression->Inventory->HasEnoughCurrency(primary);
  SetShown(_openOneNotification, hasPrimary);
  SetShown(_openMultipleNotification, hasPrimary);
  SetShown(_openWithAd, _capsule->CanBeOpenedWithAd());
  SetShown(_openWithAdNotification, Managers::Ads->CanAccessAdButton());
  _openWithAd->InitializeWatchAdsButton(OpenText(1), true);

  _openOneCost = hasPrimary || !fallback.Resource() ? primary : fallback;
  _openOne->InitializeContentWithTextAndCurrency(OpenText(1), _openOneCost.Resource()->Id(),
                                                 _openOneCost.Cost(), true, true);
  if (!TrySetupOpenMultipleButtonWithCost(primary) && !TrySetupOpenMultipleButtonWithCost(fallback))
    SetShown(_openMultiple, false);
}

bool InventoryCapsuleSlotUiHandler::TrySetupOpenMultipleButtonWithCost(const ResourcesCostConfig& cost) {
  int amount = AffordableCapsules(cost);
  if (amount < FewestAtOnce) return false;
  SetShown(_openMultiple, true);
  _openMultiple->InitializeContentWithTextAndCurrency(OpenText(amount), cost.Resource()->Id(),
                                                      amount * cost.Cost(), true, false);
  _openMultipleCost = cost;
  return true;
}

void InventoryCapsuleSlotUiHandler::OnOpenOneCapsule() {
  if (auto cost = _openOneCost; Managers::Progression->Inventory->HasEnoughCurrency(cost)) {
    Managers::Progression->Gear->OpenCapsules(_capsule, cost, 1, false);
    return EndOpening();
  }
  Managers::GlobalUi->OpenYesNoPopup(
      TextOf(BasicCallToActions::PurchaseMoreCrystals),
      [] { CashShopUiHandler::InCurrentScene()->OpenTab(CashShopUiHandler::CrystalsTab); }, {});
}

void InventoryCapsuleSlotUiHandler::OnOpenMultipleCapsules() {
  auto cost = _openMultipleCost;
  int amount = AffordableCapsules(cost);
  if (amount <= 0) return;
  Managers::Progression->Gear->OpenCapsules(_capsule, cost, amount, false);
  EndOpening();
}

void InventoryCapsuleSlotUiHandler::EndOpening() {
  InitializeButtons();
  OnCapsulesOpened.Invoke();
}

void InventoryCapsuleSlotUiHandler::OnOpenCapsuleWithAd() {
  if (!_capsule->CanBeOpenedWithAd()) return;
  SetShown(_openWithAd, false);
  auto placement =
      _capsule->AdOpeningPeriod() == PeriodType::Weekly ? AdsManager::RareCapsule : AdsManager::CommonCapsule;
  Managers::Ads->ShowRewardedAd(
      placement,
      [slot = Ref(this), capsule = _capsule] {
        Managers::Progression->Gear->OpenCapsulesWithAds(capsule, 1, false);
        if (slot) slot->EndOpening();
      },
      [slot = Ref(this)] {
        if (slot) slot->InitializeButtons();
      });
}

void InventoryCapsuleSlotUiHandler::DevCheatOpenCapsules() {
  for (int i = 0; i < 10; ++i) Managers::Progression->Gear->GetGearFromCapsule(_capsule);
}

void RatesForCapsuleUiHandler::OnStarted() {
  _name->Text = _capsule->Name() + ":";
  std::string rates;
  for (const auto& slot : _capsule->CapsuleGearRarityLootPool()->Lootables())
    rates += (rates.empty() ? "" : "\n") +
             _line.Text({{"rarity", Managers::Localization->LocalizeRarityWithColor(slot.Loot->Rarity)},
                         {"percentChances", fmt::format("{}", slot.LootProbability)}});
  _rates->Text = rates;
}

void CapsulesUiHandler::OnCreated() {
  for (auto* slot : Owner().FindAll<InventoryCapsuleSlotUiHandler>())
    slot->OnCapsulesOpened += {this, &CapsulesUiHandler::OnCapsulesOpened};
}

// Strictly, to whoever has just spent the last of all soaps.
bool CapsulesUiHandler::CanDisplayPopupOffer() {
  if (!std::exchange(_hasBeenDisplayed, false)) return false;
  return !IsStrict() || (std::exchange(_hasOpenedCapsules, false) &&
                         std::ranges::all_of(_purifierItems, [](const auto& item) {
                           const auto* owned = Managers::Progression->Inventory->Find(item->Id());
                           return owned && owned->Amount() == 0;
                         }));
}

void CapsulesUiHandler::OnOpenCapsulesDetails() { Managers::GlobalUi->InstantiatePopup(_detailsPopup); }

}  // namespace game
