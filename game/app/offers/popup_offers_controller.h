#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/drawing/sprite.h"
#include "game/core/engine_types.h"
#include "game/core/tables/identified_config.h"

// Offers that come up when the player leaves certain screens: two goods side by side, for some hours.

namespace game {

class CashShopItemConfig;
class UnlockableMechanicConfig;
struct SerializablePopupOfferCategoryState;
struct SerializablePopupOffersState;

struct PopupOfferConfig {
  AUTHORED(engine::None, FirstOptionConfig, SecondOptionConfig)
  Ref<CashShopItemConfig> FirstOptionConfig, SecondOptionConfig;
};

// What is offered about one thing, cheapest first.
class PopupOfferCategoryConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, Offers, PopupReference, ButtonIcon)
  std::vector<PopupOfferConfig> Offers;
  engine::AssetRef<engine::SceneObject> PopupReference;
  Ref<engine::Sprite> ButtonIcon;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

struct PopupOffersConfig {
  AUTHORED(engine::None, PopupOffersUmc, HoursBetweenTwoOffers, HoursCooldownForSameOffer,
           HoursCooldownAfterPurchase, HoursOfOfferAvailability, CategoriesConfig)
  Ref<UnlockableMechanicConfig> PopupOffersUmc;
  int HoursBetweenTwoOffers = 24, HoursCooldownForSameOffer = 72, HoursCooldownAfterPurchase = 168;
  int HoursOfOfferAvailability = 24;
  std::vector<Ref<PopupOfferCategoryConfig>> CategoriesConfig;
};

class PopupOfferCategoryController : public engine::Object {
 public:
  PopupOfferCategoryController(Ref<PopupOfferCategoryConfig> config,
                               const SerializablePopupOfferCategoryState* saved);
  SerializablePopupOfferCategoryState ToSerializable() const;

  Ref<PopupOfferCategoryConfig> Config;
  engine::DateTime LastOfferDate;             // year 1 when it never was
  engine::DateTime LastPurchaseDate() const;  // of any of its goods

  const PopupOfferConfig& GetConfigForProgress(int tier) const;  // the last one for any beyond it
  void DisplayPopup(int tier, bool updateLastOfferDate, bool usePopupQueue);

 private:
  Ref<engine::SceneObject> OpenPopup(int tier);
};

class PopupOffersController : public engine::Object {
 public:
  PopupOffersController(const PopupOffersConfig& config, const SerializablePopupOffersState* saved);
  SerializablePopupOffersState ToSerializable() const;

  const PopupOffersConfig& Config;
  int LatestOfferProgress = 0;  // the tier that was offered last

  bool CanDisplayOffer(const PopupOfferCategoryConfig& category) const;
  void DisplayOffer(const PopupOfferCategoryConfig& category);
  // Whose offer still runs, or null. Buying ends it.
  PopupOfferCategoryController* GetActiveOfferCategory() const;
  engine::Duration RemainingTime(const PopupOfferCategoryController& category) const;

 private:
  std::vector<std::unique_ptr<PopupOfferCategoryController>> _categories;

  PopupOfferCategoryController& CategoryOf(const PopupOfferCategoryConfig& config) const;
  PopupOfferCategoryController& LatestOffered() const;  // the first of those with the same date
};

// On the kitchen's HUD, if that is there: see hub_hud_ui_handler.cpp.
void ShowOfferInHub(PopupOfferCategoryController& category);
void HideOfferInHub();

}  // namespace game
