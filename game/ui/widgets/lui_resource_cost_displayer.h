#pragma once

#include <optional>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/inventory_item_config.h"

namespace game {

class IInventoryItemController;

// What something costs, beside how much of it the player owns: in red when that is too little.
class LuiResourceCostDisplayer : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _currentAmount, _cost)

  void Initialize(const Ref<AInventoryItemConfig>& resource, int cost);
  void SetTextSize(float size);
  void UpdateCurrentAmount(int currentAmount);

 private:
  Ref<engine::Image> _icon;
  Ref<engine::Label> _currentAmount, _cost;

  Ref<AInventoryItemConfig> _displayedResource;
  int _currentCost = 0;
  std::optional<engine::Color> _currentAmountBaseColor;
  bool _hasRegisteredCurrencyCallback = false;

  void OnItemAmountUpdated(const IInventoryItemController& item, int oldAmount);
};

}  // namespace game
