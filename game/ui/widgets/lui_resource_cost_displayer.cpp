#include "game/ui/widgets/lui_resource_cost_displayer.h"

#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"

namespace game {

REGISTER_TYPE(LuiResourceCostDisplayer);

namespace {
std::string Readable(int amount) { return MiscMath::ToReadableString(amount, 4); }
}  // namespace

void LuiResourceCostDisplayer::Initialize(const Ref<AInventoryItemConfig>& resource, int cost) {
  auto& inventory = *Managers::Progression->Inventory;
  if (!_currentAmountBaseColor) _currentAmountBaseColor = _currentAmount->Color;
  if (!std::exchange(_hasRegisteredCurrencyCallback, true))
    inventory.OnItemAmountUpdated += {this, &LuiResourceCostDisplayer::OnItemAmountUpdated};
  _displayedResource = resource;
  _currentCost = cost;
  _icon->Sprite = resource->Icon();
  _cost->Text = Readable(cost);
  UpdateCurrentAmount(inventory.AmountOf(resource->Id()));
}

void LuiResourceCostDisplayer::SetTextSize(float size) { _currentAmount->Size = _cost->Size = size; }

void LuiResourceCostDisplayer::UpdateCurrentAmount(int currentAmount) {
  _currentAmount->Text = Readable(currentAmount);
  _currentAmount->Color = currentAmount < _currentCost
                              ? Constants::ColorThemes().GetTextColor(TextColorsType::UnavailableRed)
                              : *_currentAmountBaseColor;
}

void LuiResourceCostDisplayer::OnItemAmountUpdated(const IInventoryItemController& item, int) {
  if (item.Id() == _displayedResource->Id()) UpdateCurrentAmount(item.Amount());
}

}  // namespace game
