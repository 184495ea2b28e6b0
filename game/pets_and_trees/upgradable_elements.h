#pragma once

#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/tables/identified_config.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/rewards.h"

namespace game {

// Something that the player improves between runs: a character, or the runes of all schools.
class ElementProgressionConfig : public IdentifiedConfig, public INamedItem {
 public:
  AUTHORED(IdentifiedConfig, _name, AnalyticsName)
  std::string Name() const override { return _name.Text(); }
  std::string AnalyticsName;

 private:
  engine::LocalizedText _name;
};

enum class UpgradeIconType { Basic = 0, Unlock = 1, Improve = 2 };
enum class UpgradeStatus { Purchased = 0, CanBePurchased = 1, CannotBePurchased = 2 };

struct PurchasableUpgrade {
  AUTHORED(engine::None, Id, IconType, PurchaseCurrency, PurchaseCost, Upgrade)
  std::string Id;  // no other in any tree has it
  UpgradeIconType IconType = UpgradeIconType::Basic;
  Ref<InventoryItemResourceConfig> PurchaseCurrency;
  int PurchaseCost = 0;
  GlobalUpgradePtr Upgrade;
};
struct UpgradeStepConfig {
  AUTHORED(engine::None, Upgrades)
  std::vector<PurchasableUpgrade> Upgrades;
};

}  // namespace game
