#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/combat/rarity.h"
#include "game/core/engine_types.h"

namespace game {

class IDescribableItem;

// A panel that describes anything a run offers or holds.
class DescribableItemTooltipUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _itemType, _icon, _name, _description, _rarity, _imagesToTintWithRarityColor)

  void ShowItemDescription(const IDescribableItem& item);  // fills the panel, and shows nothing by itself
  void SetRarity(RarityBaseEnum rarity);

 private:
  Ref<engine::Label> _itemType, _name, _description, _rarity;  // the type may be missing
  Ref<engine::Image> _icon;
  std::vector<Ref<engine::Image>> _imagesToTintWithRarityColor;
};

}  // namespace game
