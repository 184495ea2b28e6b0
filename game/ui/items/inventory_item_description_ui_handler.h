#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/selectable.h"
#include "game/core/engine_types.h"
#include "game/core/texts/describable.h"

namespace engine {
class Animator;
}

namespace game {

class BattlePetController;
class BattlePetSlotController;
class GearAttributeUiHandler;
class GearSetConfig;
class IDescribableGear;
class InventoryItemGearController;
class LuiButton;
class LuiResourceCostDisplayer;
class PetSkinConfig;
class StarUiComponent;
struct PurchasableUpgrade;

// What only gear has.
struct GearDescriptionPart {
  AUTHORED(engine::None, MainInfo, SlotIcon, SlotName, Level, MainAttributeIcon, MainAttributeName,
           MainAttributeValue, LockButton, LockMark, Description, AttributesParent, AttributeLine, SetBonus,
           NoSetEffect, SetName, SetBonusIcon, ActiveSetBonus, InactiveSetBonus, TwoPieces, FourPieces,
           PiecesBonus, SetBonusText)
  Ref<engine::SceneObject> MainInfo;
  Ref<engine::Image> SlotIcon;
  Ref<engine::Label> SlotName, Level;
  Ref<engine::Image> MainAttributeIcon;
  Ref<engine::Label> MainAttributeName;
  Ref<GearAttributeUiHandler> MainAttributeValue;
  Ref<LuiButton> LockButton;
  Ref<engine::SceneObject> LockMark;

  Ref<engine::SceneObject> Description, AttributesParent;
  engine::AssetRef<engine::SceneObject> AttributeLine;
  Ref<engine::SceneObject> SetBonus, NoSetEffect;  // one of the two, by rarity
  Ref<engine::Label> SetName;
  Ref<engine::Image> SetBonusIcon;
  Ref<engine::Sprite> ActiveSetBonus, InactiveSetBonus;
  Ref<engine::Label> TwoPieces, FourPieces, PiecesBonus, SetBonusText;
};

// What only pets have, and their places in the team.
struct PetDescriptionPart {
  AUTHORED(engine::None, MainInfo, LevelGroup, Level, Stars, MainAttributeIcon, MainAttributeName,
           MainAttributeValue, BonusGroup, Bonus)
  Ref<engine::SceneObject> MainInfo, LevelGroup;
  Ref<engine::Label> Level;
  std::vector<Ref<StarUiComponent>> Stars;
  Ref<engine::Image> MainAttributeIcon;
  Ref<engine::Label> MainAttributeName;
  Ref<GearAttributeUiHandler> MainAttributeValue;
  Ref<engine::SceneObject> BonusGroup;
  Ref<engine::Label> Bonus;
};

// The buttons below gear.
struct UpgradeButtonsPart {
  AUTHORED(engine::None, Group, CostGroup, Costs, UpgradeOnce, NoUpgrade, UpgradeMax, EquipOrUnequip,
           EquipLook, UnequipLook)
  Ref<engine::SceneObject> Group, CostGroup;
  Ref<engine::SceneObject> NoUpgrade;  // so that nothing else comes under the finger that upgraded
  std::vector<Ref<LuiResourceCostDisplayer>> Costs;  // of what all places cost, and of the place's own
  Ref<LuiButton> UpgradeOnce, UpgradeMax, EquipOrUnequip;
  Ref<engine::ControlLook> EquipLook, UnequipLook;
};

// The panel that describes whatever the player owns. Each Show... replaces what it said before, and takes the
// buttons away; whoever wants some sets them up afterwards. A template leaves out what its screen never
// shows.
class InventoryItemDescriptionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _animatedIcon, _background, _titleBackground, _name, _rarity,
           _basicDescription, _unlockIcon, _improveIcon, _actionButton, _gear, _pet, _buttons)
  OPERATIONS(engine::Component, OnActionButtonClicked, OnEquipOrUnequipButtonClicked,
             OnUpgradeOnceButtonClicked, OnUpgradeMaxButtonClicked, OnGearLockButtonClicked)
  using OnItem = std::function<void(const Ref<IDescribableItem>&)>;
  using OnGear = std::function<void(InventoryItemGearController&)>;
  using OnPet = std::function<void(BattlePetController&)>;
  using OnPetSlot = std::function<void(BattlePetSlotController&)>;

  const Ref<IDescribableItem>& DisplayedItem() const { return _displayedItem; }

  void ClearItemDescription();
  void ShowItemDescription(const Ref<IDescribableItem>& item);
  void ShowGearHeader(const Ref<IDescribableGear>& gear);
  void ShowGearDescription(const Ref<FighterEntity>& fighter, const Ref<IDescribableGear>& gear,
                           int equippedGearsOfSet, OnGear onLock = {});
  void ShowPetSkinDescription(const Ref<PetSkinConfig>& skin);
  void ShowBattlePetDescription(BattlePetController& pet);
  void ShowBattlePetSlotDescription(BattlePetSlotController& slot);  // of one that isn't empty
  void ShowTechTreeUpgradeDescription(const PurchasableUpgrade& upgrade);

  void SetupGearButtons(const InventoryItemGearController& gear, OnGear onEquipOrUnequip,
                        OnGear onUpgradeOnce, OnGear onUpgradeMax);
  void SetupGearEquipOrUnequipButton(const InventoryItemGearController& gear, OnGear onEquipOrUnequip);

  // Of a place with a pet in it: the second button gives back what its levels cost.
  void SetupPetSlotUpgradeButtons(BattlePetSlotController& slot, OnPet onEquipOrUnequip,
                                  OnPetSlot onUpgradeOnce, OnPetSlot onRefund);
  void SetupBattlePetEquipButton(bool isEquipped, OnPet onEquipOrUnequip);
  void SetupBattlePetStarUpButton(BattlePetController& pet, OnPet onStarUp);

  void DisableActionButton();
  void InitializeActionButtonWithCurrency(const std::string& currencyId, int cost, OnItem onClick,
                                          bool usable);
  void InitializeActionButtonWithText(const std::string& text, OnItem onClick, bool usable);
  void InitializeActionButtonWithTextAndCurrency(const std::string& text, const std::string& currencyId,
                                                 int cost, OnItem onClick);

  void OnActionButtonClicked();
  void OnEquipOrUnequipButtonClicked();
  void OnUpgradeOnceButtonClicked();
  void OnUpgradeMaxButtonClicked();
  void OnGearLockButtonClicked();

 private:
  Ref<engine::Image> _icon, _background, _titleBackground;
  Ref<engine::Animator> _animatedIcon;  // in place of the other, for pets
  Ref<engine::Label> _name, _rarity, _basicDescription;
  Ref<engine::SceneObject> _unlockIcon, _improveIcon;  // of upgrades
  Ref<LuiButton> _actionButton;
  GearDescriptionPart _gear;
  PetDescriptionPart _pet;
  UpgradeButtonsPart _buttons;

  Ref<IDescribableItem> _displayedItem;
  OnItem _onActionButton;
  OnGear _onEquipOrUnequip, _onUpgradeOnce, _onUpgradeMax, _onLock;
  OnPet _onEquipOrUnequipPet, _onStarUpPet;
  OnPetSlot _onUpgradePetSlot, _onRefundPetSlot;

  void ShowAttributeLines(const IDescribableGear& gear);
  void ShowSetBonus(const Ref<FighterEntity>& fighter, const GearSetConfig& set, int equippedGearsOfSet);
  void ShowOnlyEquipButton(bool isEquipped);
  void ShowActionButton(OnItem onClick);
  bool TellOfGear(const OnGear& callback);  // false when it shows none
};

}  // namespace game
