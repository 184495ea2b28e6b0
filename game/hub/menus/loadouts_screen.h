#pragma once

#include <string>
#include <vector>

#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/gear_items.h"
#include "game/progression/loadouts_controller.h"

namespace game {

class BattlePetController;
class DescribableItemIcon;
class LoadoutsUiHandler;
class LuiButton;

// One place of the chosen loadout.
class LoadoutDescribableItemUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _equipped, _unequipped, _empty, _icon)

  void InitializeWithGear(const GearPtr& gear, const GearSlotConfig& slot, LoadoutState state);
  void InitializeWithPet(const Ref<BattlePetController>& pet, int slotIndex, LoadoutState state,
                         const Ref<engine::Sprite>& emptyIcon);

 private:
  Ref<engine::SceneObject> _equipped, _unequipped, _empty;
  Ref<DescribableItemIcon> _icon;
  void InitializeState(LoadoutState state);
};

// One loadout in the list. Its name can be written right there.
class LoadoutSelectorUiHandler : public engine::Component, public engine::SelectListener {
 public:
  AUTHORED(engine::Component, _name, _number, _selectedLook, _selectButton, _moveUpButton, _moveDownButton,
           _startRenamingButton, _nameInput)
  OPERATIONS(engine::Component, OnMoveUp, OnMoveDown, OnStartRenaming, OnLoadoutSelected)

  const LoadoutPtr& Loadout() const { return _loadout; }
  void InitializeSelector(const Ref<LoadoutsUiHandler>& screen, const LoadoutPtr& loadout, int index,
                          int count);
  void SetSelected(bool isSelected, bool takesFocus);

  void OnMoveUp();
  void OnMoveDown();
  void OnStartRenaming();
  void OnEditEnded(const std::string& text);
  void OnLoadoutSelected();
  void OnSelect() override { OnLoadoutSelected(); }

  void OnCreated() override;

 private:
  Ref<engine::Label> _name, _number;
  Ref<engine::SceneObject> _selectedLook;
  Ref<engine::Selectable> _selectButton;
  Ref<LuiButton> _moveUpButton, _moveDownButton, _startRenamingButton;
  Ref<engine::TextInput> _nameInput;
  Ref<LoadoutsUiHandler> _screen;
  LoadoutPtr _loadout;

  void ShowName(bool isWritten);
};

// Everything that is put on together, and kept under a name.
class LoadoutsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _rowsParent, _rowPrefab, _items, _emptyPetSlotIcon, _saveButton, _createButton,
           _deleteButton, _equipButton, _message)
  OPERATIONS(engine::Component, OnCreateNewLoadoutButtonClicked, OnSaveCurrentLoadout, OnEquipCurrentLoadout,
             OnDeleteCurrentLoadout)

  void Initialize();
  void SelectDefaultLoadout();
  void SelectLoadout(const LoadoutPtr& loadout, bool takesFocus = true);
  void OnCreateNewLoadoutButtonClicked();
  void OnSaveCurrentLoadout();
  void OnEquipCurrentLoadout();
  void OnDeleteCurrentLoadout();
  void OnMoveLoadoutUp(const LoadoutPtr& loadout);
  void OnMoveLoadoutDown(const LoadoutPtr& loadout);
  void OnLoadoutRenamed(const LoadoutPtr& loadout) { SelectLoadout(loadout, false); }

  void OnEnabled() override;

 private:
  Ref<engine::SceneObject> _rowsParent;
  engine::AssetRef<engine::SceneObject> _rowPrefab;
  std::vector<Ref<LoadoutDescribableItemUiHandler>> _items;  // for gear first, then for pets
  Ref<engine::Sprite> _emptyPetSlotIcon;
  Ref<LuiButton> _saveButton, _createButton, _deleteButton, _equipButton;
  Ref<engine::SceneObject> _message;  // that all of it is worn

  std::vector<Ref<LoadoutSelectorUiHandler>> _rows;
  LoadoutPtr _selectedLoadout;

  void InitializeSelectedLoadoutItems();
  void ShowMoved(const LoadoutPtr& loadout);
};

}  // namespace game
