#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/core/engine_types.h"
#include "game/progression/gear_items.h"

namespace game {

class DescribableItemIcon;
class GearGridWithTabsUiHandler;
class InventoryItemDescriptionUiHandler;

// What the current character wears, beside all that could be worn. Whatever is touched is described in place
// of the figure.
class CharacterGearUiHandler : public engine::Component, public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(engine::Component, _gearGrid, _wornGearParent, _splashArt, _figure, _descriptionPanel,
           _itemDescription)
  OPERATIONS(engine::Component, HideItemDescription, OnAttributesDetailsButtonClicked)

  void DisplayCurrentGear();
  void RefreshNotificationsInGrid();
  void OnGearClicked(const GearPtr& gear, bool fromWornGear);
  void HideItemDescription();
  void OnAttributesDetailsButtonClicked();
  bool CanDisplayPopupOffer() override;

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Ref<GearGridWithTabsUiHandler> _gearGrid;
  Ref<engine::SceneObject> _wornGearParent;
  Ref<engine::Image> _splashArt;
  Ref<engine::SceneObject> _figure, _descriptionPanel;  // one of the two
  Ref<InventoryItemDescriptionUiHandler> _itemDescription;

  std::vector<Ref<DescribableItemIcon>> _wornGear;  // in the order of the character's places
  GearPtr _describedGear;
  bool _hasBeenDisplayed = false, _hasLeveledGear = false;  // since an offer was last thought of

  void UpdateItemDescription(const GearPtr& gear, bool isWorn);
  void EquipOrUnequipGear(const GearPtr& gear);
  void Upgrade(const GearPtr& gear, bool asFarAsPossible);
};

}  // namespace game
