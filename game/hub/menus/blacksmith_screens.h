#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/sound/sound.h"
#include "engine/ui/events.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/gear_items.h"

// What Sorrel does with gear. Each page has a grid of all that the player owns.

namespace game {

class DescribableItemIcon;
class GearAttributeUiHandler;
class GearGridWithTabsUiHandler;
class InventoryItemDescriptionUiHandler;
class LuiButton;
class LuiResourceCostDisplayer;

// Three alike become one that is better.
class BlacksmithMergeMenuUiHandler : public engine::Component {
 public:
  struct ResultPreview {
    AUTHORED(engine::None, Group, Name, Icon, Background, Level, SlotName, SlotIcon, MainAttributeName,
             MainAttributeValue, AttributesParent, AttributeLine, UnknownSetIcon)
    Ref<engine::SceneObject> Group;
    Ref<engine::Label> Name;
    Ref<engine::Image> Icon, Background;
    Ref<engine::Label> Level, SlotName;
    Ref<engine::Image> SlotIcon;
    Ref<engine::Label> MainAttributeName;
    Ref<GearAttributeUiHandler> MainAttributeValue;
    Ref<engine::SceneObject> AttributesParent;
    engine::AssetRef<engine::SceneObject> AttributeLine;
    Ref<engine::Sprite> UnknownSetIcon;
  };
  AUTHORED(engine::Component, _gearGrid, _mainGearIcon, _fodderIcons, _preview, _instructions,
           _lacksFodderMessage, _validateButton, _discardButton, _autoMergeButton, _wrongSelectionSound,
           _gearSelectedSound, _reforgeSound)
  OPERATIONS(engine::Component, OnDiscardButtonClicked, ValidateGearMerge, OnAutoMerge)

  void Initialize(bool scrollToStart);
  void OnGearInGridClicked(const GearPtr& gear);
  void OnDiscardButtonClicked();
  void ValidateGearMerge();
  void OnAutoMerge();
  std::function<void()> OnDestroyCallback;

  void OnCreated() override;
  void OnEnabled() override { Initialize(true); }
  void OnDestroyed() override;

 private:
  Ref<GearGridWithTabsUiHandler> _gearGrid;
  Ref<DescribableItemIcon> _mainGearIcon;
  std::vector<Ref<DescribableItemIcon>> _fodderIcons;  // one for each piece that goes into it
  ResultPreview _preview;
  Ref<engine::SceneObject> _instructions, _lacksFodderMessage;  // while nothing, or too little is chosen
  Ref<LuiButton> _validateButton, _discardButton, _autoMergeButton;
  Ref<engine::SoundEvent> _wrongSelectionSound, _gearSelectedSound, _reforgeSound;

  GearPtr _mainGear;
  std::vector<GearPtr> _fodderGears;

  void UpdateMergeStateDisplay(bool scrollToStart);
  void ShowChoice();
  void ShowPreview();
  Routine Reforge(GearPtr merged, RarityBaseEnum oldRarity);
};

// What nobody will wear again becomes patches.
class BlacksmithRecycleUiHandler : public engine::Component, public engine::ClickListener {
 public:
  AUTHORED(engine::Component, _gearGrid, _instructions, _description, _selectedGearParent, _selectedGearIcon,
           _count, _reward, _recycleButton)
  OPERATIONS(engine::Component, OnRecycle)

  void ResetUi();
  void OnGearClicked(const GearPtr& gear);
  void OnRecycle();
  void OnGearLocked(const InventoryItemGearController& gear);
  void OnPointerClick(engine::PointerEvent& event) override;  // beside the description: it goes

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Ref<GearGridWithTabsUiHandler> _gearGrid;
  Ref<engine::SceneObject> _instructions;               // until something is described
  Ref<InventoryItemDescriptionUiHandler> _description;  // of the piece that was touched last
  Ref<engine::SceneObject> _selectedGearParent;
  engine::AssetRef<engine::SceneObject> _selectedGearIcon;
  Ref<engine::Label> _count, _reward;
  Ref<LuiButton> _recycleButton;

  std::vector<GearPtr> _selectedGear;

  void ShowDescription(bool isShown);
  void RefreshSelection();
  void RefreshSelectedGear();
};

// One attribute of a piece, which can become another.
class BlacksmithRerollAttributeLineUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _attribute, _rerollButton)
  OPERATIONS(engine::Component, OnRerollClicked)

  void Initialize(const IDescribableGear::Attribute& attribute, bool usable, int lineIndex,
                  std::function<bool(int)> onReroll);
  void OnRerollClicked();
  void DisplayParticles();

 private:
  Ref<GearAttributeUiHandler> _attribute;
  Ref<LuiButton> _rerollButton;
  int _lineIndex = 0;
  std::function<bool(int)> _onReroll;  // whether it has happened
};

class BlacksmithRerollAttributesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _gearGrid, _instructions, _selectedGearGroup, _header, _attributesParent,
           _costGroup, _costs, _rerollAllGroup, _rerollAllCosts, _rerollAllButton, _noAttributesMessage)
  OPERATIONS(engine::Component, OnRerollAll)

  void DisplaySelectedGear();
  void OnGearClicked(const GearPtr& gear);
  bool OnRerollSingle(int lineIndex);
  void OnRerollAll();

  void OnCreated() override;
  void OnEnabled() override;

 private:
  using Costs = std::vector<Ref<LuiResourceCostDisplayer>>;

  Ref<GearGridWithTabsUiHandler> _gearGrid;
  Ref<engine::SceneObject> _instructions, _selectedGearGroup;  // one of the two
  Ref<InventoryItemDescriptionUiHandler> _header;
  Ref<engine::SceneObject> _attributesParent, _costGroup;
  Costs _costs;
  Ref<engine::SceneObject> _rerollAllGroup;
  Costs _rerollAllCosts;
  Ref<LuiButton> _rerollAllButton;
  Ref<engine::SceneObject> _noAttributesMessage;

  std::vector<Ref<BlacksmithRerollAttributeLineUiHandler>> _lines;
  GearPtr _selectedGear;
};

}  // namespace game
