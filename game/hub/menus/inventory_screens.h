#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "engine/ordered_map.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/core/engine_types.h"
#include "game/progression/inventory_controller.h"

// What the player owns between two runs, and the bundles that can be washed.

namespace game {

class DescribableItemIcon;
class GearCapsuleConfig;
class InventoryItemDescriptionUiHandler;
class LuiButton;

// A page with a tile for each thing, the rarest first, and a panel that describes the chosen one.
class AInventoryItemsTabUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _gridParent, _itemIcon, _noResourcesGraphics, _itemDescription)
  using Items = std::vector<Ref<IInventoryItemController>>;

  const engine::OrderedMap<std::string, Ref<DescribableItemIcon>>& ItemsById() const { return _itemsById; }
  void SelectFirstItem();
  void OnEnabled() override { SelectFirstItem(); }

 protected:
  void Initialize(const Items& items);
  void InstantiateItem(IInventoryItemController& item);
  void RemoveItem(const std::string& id);
  void OrderItemsByRarity();
  void OnItemClicked(const Ref<IDescribableItem>& item);
  InventoryItemDescriptionUiHandler& ItemDescription() const { return *_itemDescription; }

 private:
  Ref<engine::SceneObject> _gridParent;
  engine::AssetRef<engine::SceneObject> _itemIcon;
  Ref<engine::SceneObject> _noResourcesGraphics;
  Ref<InventoryItemDescriptionUiHandler> _itemDescription;
  engine::OrderedMap<std::string, Ref<DescribableItemIcon>> _itemsById;  // as they are shown

  void ShowItem(DescribableItemIcon& icon, IInventoryItemController& item);
};

// All things of one category, as long as the player has some.
class InventoryBasicItemsTabUiHandler : public AInventoryItemsTabUiHandler {
 public:
  AUTHORED(AInventoryItemsTabUiHandler, _category)
  OPERATIONS(AInventoryItemsTabUiHandler, DevCheatGetItems)

  void DevCheatGetItems();  // one of each kind

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  ItemCategoryType _category = ItemCategoryType::None;
  Ref<InventoryController> _inventory;

  void OnItemAmountUpdated(const IInventoryItemController& item, int oldAmount);
};

// One kind of bundle, opened one by one, many at once, or for an advertisement.
class InventoryCapsuleSlotUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _capsule, _name, _icon, _openWithAd, _openOne, _openMultiple,
           _openOneNotification, _openMultipleNotification, _openWithAdNotification)
  OPERATIONS(engine::Component, OnOpenCapsuleWithAd, OnOpenOneCapsule, OnOpenMultipleCapsules,
             DevCheatOpenCapsules)

  void InitializeButtons();
  void OnOpenCapsuleWithAd();
  void OnOpenOneCapsule();
  void OnOpenMultipleCapsules();
  void DevCheatOpenCapsules();  // ten for nothing
  engine::SafeAction<> OnCapsulesOpened;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<GearCapsuleConfig> _capsule;
  Ref<engine::Label> _name;
  Ref<engine::Image> _icon;
  Ref<LuiButton> _openWithAd, _openOne, _openMultiple;
  Ref<engine::SceneObject> _openOneNotification, _openMultipleNotification, _openWithAdNotification;

  ResourcesCostConfig _openOneCost, _openMultipleCost;
  Ref<InventoryController> _inventory;

  // Soap can also be bought while they are looked at.
  void OnItemAmountUpdated(const IInventoryItemController&, int) { InitializeButtons(); }
  bool TrySetupOpenMultipleButtonWithCost(const ResourcesCostConfig& cost);
  void EndOpening();
};

// What a bundle may hold, and how often.
class RatesForCapsuleUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _capsule, _name, _rates, _line)
  void OnStarted() override;

 private:
  Ref<GearCapsuleConfig> _capsule;
  Ref<engine::Label> _name, _rates;
  engine::LocalizedText _line;
};

class CapsulesUiHandler : public engine::Component, public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(engine::Component, _detailsPopup, _purifierItems)
  OPERATIONS(engine::Component, OnOpenCapsulesDetails)
  void OnOpenCapsulesDetails();
  bool CanDisplayPopupOffer() override;

  void OnCreated() override;
  void OnEnabled() override { _hasBeenDisplayed = true; }

 private:
  engine::AssetRef<engine::SceneObject> _detailsPopup;
  std::vector<Ref<InventoryItemResourceConfig>> _purifierItems;  // what bundles are washed with
  bool _hasBeenDisplayed = false, _hasOpenedCapsules = false;    // since an offer was last thought of

  void OnCapsulesOpened() { _hasOpenedCapsules = true; }
};

}  // namespace game
