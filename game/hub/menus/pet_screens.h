#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"
#include "game/core/texts/describable.h"
#include "game/ui/items/item_tiles.h"

// Pip's pages: who comes along into a run, who grows, and who walks beside the player.

namespace game {

class BattlePetController;
class BattlePetSlotController;
class DescribableItemIcon;
class InventoryItemDescriptionUiHandler;
class LuiTooltip;
class PetSkinConfig;
class PetsController;

// A page with a tile for each pet, and a panel that describes the chosen one.
class APetsPageUiHandler : public engine::Component,
                           public engine::CellSource,
                           public engine::CellDataSource {
 public:
  AUTHORED(engine::Component, _grid, _petIcon, _detailsPanel)

  engine::SceneObject& GetObject(int index) override;
  void ReturnObject(engine::SceneObject& cell) override;
  void ProvideData(engine::SceneObject& cell, int index) override;
  void SelectFirstElement() { ItemTiles::SelectFirst(*_grid); }

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 protected:
  virtual void FillTile(DescribableItemIcon& tile, int index) = 0;
  virtual bool DescribesSelection() const { return true; }  // on a gamepad, without a press

  static PetsController& Pets();
  InventoryItemDescriptionUiHandler& Details() const { return *_detailsPanel; }
  void RefreshGrid(size_t total, bool fromStart);  // and selects the first one, from the start

 private:
  Ref<engine::RecyclingList> _grid;
  engine::AssetRef<engine::SceneObject> _petIcon;
  Ref<InventoryItemDescriptionUiHandler> _detailsPanel;
  ItemTiles _tiles;

  Routine ShowAfterLayout(bool fromStart);
};

// A place in the team, and what its pet does there.
class PetSlotAndEffectsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _petSlot, _effects)

  const Ref<DescribableItemIcon>& PetSlot() const { return _petSlot; }
  void Initialize(BattlePetSlotController& slot, const Ref<engine::Sprite>& emptySlotIcon,
                  std::function<void(const Ref<IDescribableItem>&)> onClick);
  void SetHighlight(bool isHighlighted);

 private:
  Ref<DescribableItemIcon> _petSlot;
  Ref<engine::Label> _effects;
};

// The team. Whoever is to join it waits until a place is chosen.
class BattlePetsUiHandler : public APetsPageUiHandler {
 public:
  AUTHORED(APetsPageUiHandler, _currentPetSlots, _detailsTooltip, _rightSideDetailsAnchor)
  OPERATIONS(APetsPageUiHandler, OnPressedOutside, OnAttributesDetailsButtonClicked)

  void OnPressedOutside();
  void OnAttributesDetailsButtonClicked();
  void OnEnabled() override;

 private:
  std::vector<Ref<PetSlotAndEffectsUiHandler>> _currentPetSlots;
  Ref<LuiTooltip> _detailsTooltip;
  Ref<engine::SceneObject> _rightSideDetailsAnchor;

  std::vector<Ref<BattlePetController>> _availableBattlePets;
  Ref<BattlePetController> _currentlySelectedPet;  // at most one of the two
  Ref<BattlePetSlotController> _currentlySelectedPetSlot;
  bool _isSelectingSlotToEquip = false;

  void FillTile(DescribableItemIcon& tile, int index) override;
  bool DescribesSelection() const override { return false; }

  void Refresh(bool fromStart);
  void RefreshCurrentPetSlots();
  void HighlightSlots(bool isHighlighted);
  void OnPetInGridClicked(BattlePetController& pet);
  void OnEquippedPetSlotClicked(BattlePetSlotController& slot);
  void DisplayCurrentlySelectedPet(bool onlyRefresh);
  void EquipOrUnequipBattlePet();
  void Unequip(const BattlePetSlotController& slot);
  void RefreshPetLevel();
};

// Their stars.
class PetStarsUiHandler : public APetsPageUiHandler {
 public:
  AUTHORED(APetsPageUiHandler)
  void OnEnabled() override;

 private:
  std::vector<Ref<BattlePetController>> _availableBattlePets;

  void FillTile(DescribableItemIcon& tile, int index) override;
  void Refresh(bool fromStart);
  void ShowPet(BattlePetController& pet);
  void OnStarUpPet(BattlePetController& pet);
};

// How the one looks that follows the player.
class PetSkinsUiHandler : public APetsPageUiHandler {
 public:
  AUTHORED(APetsPageUiHandler)
  void OnEnabled() override;

 private:
  std::vector<Ref<PetSkinConfig>> _availablePetSkins;

  void FillTile(DescribableItemIcon& tile, int index) override;
  void Refresh(bool fromStart);
  void ShowSkin(const Ref<PetSkinConfig>& skin);
  void OnEquipPetSkin(const Ref<PetSkinConfig>& skin);
};

}  // namespace game
