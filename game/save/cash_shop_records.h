#pragma once

#include "game/save/bytes.h"

// What the cash shop remembers. All times are raw ticks of the player's own clock.

namespace game {

struct SerializableCashShopItemState {
  std::string ItemId;
  int64_t LastResetDate = 0;  // start of the current purchase period
  int64_t LastPurchaseDate = 0;
  int32_t PurchasesDuringCurrentPeriod = 0;
  bool HasBeenSeen = false;
  bool HasBeenPushedAsPopup = false;
  SAVED(ItemId, LastResetDate, LastPurchaseDate, PurchasesDuringCurrentPeriod, HasBeenSeen,
        HasBeenPushedAsPopup)
};

struct SerializablePopupOfferCategoryState {
  int64_t LastOfferDate = 0;
  SAVED(LastOfferDate)
};
struct SerializablePopupOffersState {
  int32_t LatestOfferProgress = 0;  // index into the offers of each category
  engine::OrderedMap<std::string, SerializablePopupOfferCategoryState> Categories;
  SAVED(LatestOfferProgress, Categories)
};

// Of purchases with real money, by item.
using PurchasesDates = engine::OrderedMap<std::string, std::vector<int64_t>>;

struct SerializableCashShopState {
  std::vector<SerializableCashShopItemState> CashShopItems;
  game::PurchasesDates PurchasesDates;
  std::optional<SerializablePopupOffersState> PopupOffers;
  SAVED(CashShopItems, PurchasesDates, PopupOffers)
};

}  // namespace game
