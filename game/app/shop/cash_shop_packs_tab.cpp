#include "game/app/shop/cash_shop_packs_tab.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/ui.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PackUiHandler);
REGISTER_TYPE(CashShopPacksTab);

// A card.

void PackUiHandler::Initialize(const std::shared_ptr<CashShopItemController>& pack, int authoredIndex) {
  _pack = pack;
  _name->Text = pack->Config->Name(authoredIndex + 1);
  ShowIllustration();
  ShowRewards();
  RefreshState();
}

void PackUiHandler::ShowIllustration() {
  if (!_illustration) return;
  const auto& config = *_pack->Config;
  if (_illustrationParent)
    for (auto& old : _illustrationParent->Children())
      if (old.get() != &_illustration->Owner()) Destroy(*old);
  SetShown(_illustration, !config.HasCompositeIcon());
  if (config.HasCompositeIcon())
    Instantiate(*config.CompositeIcon().Load(), _illustrationParent.Get());
  else
    _illustration->Sprite = config.Icon();
}

void PackUiHandler::ShowRewards() {
  const auto& rewards = _pack->Config->Rewards();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_rewardsParent, _rewardsPrefabReference, static_cast<int>(rewards.size()));
  for (size_t i = 0; i < icons.size(); ++i) {
    icons[i]->InitializeWithReward(
        rewards[i], RewardState::Display, [](DescribableItemIcon& icon) { icon.OpenItemDescription(); },
        false);
    icons[i]->Owner().FindOrAdd<LuiScrollRectCellNavigation>().OverriddenCellObject = LayoutRect::Of(Owner());
  }
}

void PackUiHandler::RefreshState() {
  _cost = &_pack->GetCostConfig();
  bool isPaid = _cost->PurchaseMethod() == PurchaseMethod::RealCurrency, isSoldOut = _pack->IsSoldOut();
  auto limit = PurchaseLimitText(*_pack, *_cost);
  SetShown(_purchaseLimitParent, !limit.empty());
  if (_purchaseLimitValue) _purchaseLimitValue->Text = limit;
  SetShown(_notification, _pack->HasNotSeenNotification() || _pack->HasFreePurchaseNotification());
  _purchaseButton->InitializeContentForCashShopItem(*_pack, _pack->IsAvailableToPurchase());
  SetShown(_unavailableGraphics, isPaid && !Managers::CashShop->CanMakePurchases());
  SetShown(_soldOutGraphics, isSoldOut);
  SetShown(_valueParent, !isSoldOut && isPaid && _cost->PercentValue() > 0);
  if (_percentValue) _percentValue->Text = fmt::format("{}%", _cost->PercentValue());
}

void PackUiHandler::OnPurchase() {
  if (_pack->IsAvailableToPurchase()) Managers::CashShop->InitiatePurchase(_pack->Config, _cost);
}

// The page.

std::vector<CashShopPacksTab::IndexedPack> CashShopPacksTab::ValidPacks() const {
  std::vector<IndexedPack> packs;
  for (size_t i = 0; i < _packsToDisplay.size(); ++i)
    if (auto pack = Managers::CashShop->GetItemController(_packsToDisplay[i]); pack->IsDisplayable())
      packs.emplace_back(pack, static_cast<int>(i));
  std::ranges::stable_partition(packs, [](auto& pack) { return pack.first->IsAvailableToPurchase(); });
  return packs;
}

bool CashShopPacksTab::HasPurchasablePacks() const {
  return std::ranges::any_of(ValidPacks(), [](auto& pack) { return pack.first->IsAvailableToPurchase(); });
}

void CashShopPacksTab::InitializePacks(const std::vector<Ref<CashShopItemConfig>>& packs) {
  _packsToDisplay = packs;
  RefreshIfShown();
}

// A new pack shows its mark the first time: all are drawn before one counts as seen.
void CashShopPacksTab::Refresh() {
  auto packs = ValidPacks();
  auto cards = UiUtils::EnsureChildrenElementsAmount<PackUiHandler>(*_packsParent, _packPrefabReference,
                                                                    static_cast<int>(packs.size()));
  _packUiHandlers.assign(cards.begin(), cards.end());
  for (size_t i = 0; i < packs.size(); ++i) cards[i]->Initialize(packs[i].first, packs[i].second);
  SetShown(_noPacksGraphics, packs.empty());
  Ui::Current().Layout();
  if (auto* scroll = _packsParent->FindInParents<ScrollView>()) scroll->SetHorizontalPosition(0);
  for (const auto& [pack, index] : packs) pack->SetHasBeenSeen(true);
}

// Each stays where it is.
void CashShopPacksTab::Update() {
  for (const auto& card : _packUiHandlers) card->RefreshState();
}

Selectable* CashShopPacksTab::FirstProduct() const {
  for (const auto& pack : _packUiHandlers)
    if (pack->PurchaseButton()->Interactable()) return pack->PurchaseButton()->Button();
  return _packUiHandlers.empty() ? nullptr : _packUiHandlers.front()->PurchaseButton()->Button();
}

}  // namespace game
