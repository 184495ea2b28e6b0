#pragma once

#include <vector>

#include "engine/ui/events.h"
#include "engine/ui/image.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/core/engine_types.h"
#include "game/progression/gear_items.h"

namespace game {

class DescribableItemIcon;
class GearGridWithTabsUiHandler;
class InventoryItemDescriptionUiHandler;
class LuiTooltip;

// What the current character wears, beside all that could be worn. Whatever is touched is described on the
// other side.
class CharacterGearUiHandler : public engine::Component,
                               public engine::ClickListener,
                               public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(engine::Component, _gearGrid, _wornGearParent, _splashArt, _itemDescription, _descriptionTooltip,
           _leftAnchor, _rightAnchor)
  OPERATIONS(engine::Component, HideItemDescription, OnAttributesDetailsButtonClicked)

  void DisplayCurrentGear();
  void RefreshNotificationsInGrid();
  void OnGearClicked(const GearPtr& gear, bool fromWornGear);
  void HideItemDescription();
  void OnAttributesDetailsButtonClicked();
  bool CanDisplayPopupOffer() override;
  void OnPointerClick(engine::PointerEvent& event) override;  // beside the description: it goes

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Ref<GearGridWithTabsUiHandler> _gearGrid;
  Ref<engine::SceneObject> _wornGearParent;
  Ref<engine::Image> _splashArt;
  Ref<InventoryItemDescriptionUiHandler> _itemDescription;
  Ref<LuiTooltip> _descriptionTooltip;
  Ref<engine::SceneObject> _leftAnchor, _rightAnchor;  // for what is worn, and for what is in the grid

  std::vector<Ref<DescribableItemIcon>> _wornGear;  // in the order of the character's places
  GearPtr _describedGear;
  bool _hasBeenDisplayed = false, _hasLeveledGear = false;  // since an offer was last thought of

  void OnDescriptionHiding();
  void UpdateItemDescription(const GearPtr& gear, bool isWorn);
  void EquipOrUnequipGear(const GearPtr& gear);
  void Upgrade(const GearPtr& gear, bool asFarAsPossible);
};

}  // namespace game
