#include "game/app/shop/cash_shop_catalogue.h"

#include <fmt/format.h>

#include <algorithm>

namespace game {

namespace {

class Catalogue {
 public:
  Catalogue() {
    AddNumbered("crystal_refill_{}", 6, Consumable);

    Add("thirty_days_subscription", Consumable);
    for (auto character : {"perfectionist", "paladin", "maruva", "reaper"})
      Add(fmt::format("character_bundle_{}", character), NonConsumable);
    for (auto character : {"perfectionist", "paladin", "maruva"})
      Add(fmt::format("character_{}", character), NonConsumable);
    Add("premium_membership", NonConsumable);
    Add("premium_battle_pass", Consumable);
    Add("monthly_crystals_pack", Consumable);

    AddNumbered("pack_story_mode_{:02}", 12, NonConsumable);
    AddNumbered("pack_nightmare_mode_{:02}", 12, NonConsumable);
    AddNumbered("pack_fracture_mode_{:02}", 16, NonConsumable);
    AddNumbered("pack_biweekly_event_tier_{}", 3, Consumable);
    AddNumbered("pack_event_tier_{}", 3, Consumable);
    for (auto content :
         {"gear_upgrade", "purifiers", "pet_upgrade", "pet_summon", "character_upgrade", "shards"})
      Add(fmt::format("pack_daily_{}", content), Consumable);

    Add("revive_small", Consumable);

    for (auto category : {"capsules", "characters", "gear", "pets"})
      for (int tier = 1; tier <= 3; ++tier)
        for (int option = 1; option <= 2; ++option)
          Add(fmt::format("popup_offer_{}_tier_{:02}_option_{:02}", category, tier, option), Consumable);

    Add("reset_compensation", Consumable);

    // No longer sold.
    AddNumbered("pack_story_{}", 5, NonConsumable);
    AddNumbered("pack_fracture_{:02}", 20, NonConsumable);
    AddNumbered("pack_progress_{}", 4, NonConsumable);
    AddNumbered("premium_battle_pass_season_{}", 5, NonConsumable);
  }
  std::vector<ProductDefinition> Products;

 private:
  static constexpr auto Consumable = ProductType::Consumable, NonConsumable = ProductType::NonConsumable;

  void Add(const std::string& id, ProductType type) {
    Products.push_back({id, type, {{IStore::AppleAppStore, "mg_" + id}, {IStore::GooglePlay, id}}});
  }
  void AddNumbered(const char* pattern, int last, ProductType type) {
    for (int i = 1; i <= last; ++i) Add(fmt::format(fmt::runtime(pattern), i), type);
  }
};

}  // namespace

const std::vector<ProductDefinition>& CashShopCatalogue() {
  static const Catalogue catalogue;
  return catalogue.Products;
}

const ProductDefinition* FindInCatalogue(const std::string& productId) {
  auto found = std::ranges::find(CashShopCatalogue(), productId, &ProductDefinition::Id);
  return found == CashShopCatalogue().end() ? nullptr : &*found;
}

}  // namespace game
