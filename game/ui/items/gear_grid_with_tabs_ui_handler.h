#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/action_hint.h"
#include "game/ui/controls/scheme_followers.h"
#include "game/ui/items/gear_list.h"
#include "game/ui/items/item_tiles.h"

namespace game {

// Shows only gear of one place; without a place, all of it.
class CharacterGearSlotTabButtonUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _slotIcon, _allSlots, _graphicsToTint, _normalColor, _toggledColor)
  OPERATIONS(engine::Component, OnClick)
  using OnSlotTabClicked = std::function<void(const Ref<GearSlotConfig>&)>;

  const Ref<GearSlotConfig>& GearSlot() const { return _slot; }
  void Initialize(const Ref<GearSlotConfig>& slot, OnSlotTabClicked onClick);
  void SetSlotActive(bool isActive);
  void OnClick();

 private:
  Ref<engine::Image> _slotIcon;
  Ref<engine::SceneObject> _allSlots;  // in place of the icon; may be missing
  std::vector<Ref<engine::Image>> _graphicsToTint;
  engine::Color _normalColor, _toggledColor;
  Ref<GearSlotConfig> _slot;
  OnSlotTabClicked _onClick;
};

// The player's gear, as every screen shows it that is about gear. The screen says what is left out, in what
// order the rest comes, and which pieces bear a mark; its list has cells only for what can be seen.
class GearGridWithTabsUiHandler : public SchemeFollower,
                                  public engine::CellSource,
                                  public engine::CellDataSource {
 public:
  AUTHORED(SchemeFollower, _slotTabButtonsParent, _slotTabButtonReference, _describableItemReference,
           _showOnlyEquippedClassItems, _loopScrollRect, _previousTab, _nextTab, _emptyMessage)
  using Action = std::function<void()>;
  using OnGear = std::function<void(const GearPtr&)>;
  using Gears = std::vector<GearPtr>;
  using Ids = std::vector<std::string>;

  void Initialize(Action onSlotTabClicked, OnGear onGearClicked, Action onInitializationOver = {});

  // These are heard with the next RefreshGrid.
  void ResetFilteringAndSortingCriteria();
  void UpdateGearFilter(GearFilterCriteria criteria, GearFilterBehaviour behaviour, const Ids& ids);
  void UpdateGearSortingPriority(GearSortingCriteria criteria, GearSortingOrder order, int priority,
                                 const Ids& ids = {});
  void RemoveGearSortingPriority(GearSortingCriteria criteria);

  void RefreshGrid(bool scrollToStart, bool selectFirstCell);
  void RefreshDisplayedGear();

  // Marks.
  void SetCheckmarks(Gears gears) { _gearWithCheckmarks = std::move(gears); }
  void SetHighlights(Gears gears) { _gearWithHighlights = std::move(gears); }
  void SetNotifications(Gears gears) { _gearWithNotifications = std::move(gears); }
  void UpdateEquippedGears();

  void SelectFirstElement();
  void SelectGear(const GearPtr& gear);  // wherever it is now
  const Gears& GearToDisplay() const { return _gearToDisplay; }
  const GearPtr& GetGear(int index) const { return _gearToDisplay.at(index); }
  void OnSlotTabClicked(const Ref<GearSlotConfig>& slot);

  engine::SceneObject& GetObject(int index) override;
  void ReturnObject(engine::SceneObject& cell) override;
  void ProvideData(engine::SceneObject& cell, int index) override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnStarted() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  Ref<engine::SceneObject> _slotTabButtonsParent;
  engine::AssetRef<engine::SceneObject> _slotTabButtonReference, _describableItemReference;
  bool _showOnlyEquippedClassItems = false;  // and only the places of the one who is played
  Ref<engine::RecyclingList> _loopScrollRect;
  ActionHint _previousTab, _nextTab;
  Ref<engine::SceneObject> _emptyMessage;  // may be missing

  std::vector<Ref<CharacterGearSlotTabButtonUiHandler>> _slotTabButtons;  // the first is for all places
  Gears _gearToDisplay;
  ItemTiles _tiles;
  Action _onSlotTabClicked, _onInitializationOver;
  OnGear _onGearClicked;
  std::string _parentScreenName;
  Ref<GearSlotConfig> _currentlySelectedSlot;  // none: all
  std::vector<GearFilter> _filters;
  std::vector<GearSortingPriority> _sortingPriorities;
  Gears _gearWithCheckmarks, _gearWithHighlights, _gearWithNotifications, _equippedGears;

  std::vector<Ref<GearSlotConfig>> Slots() const;
  void InitializeTabs();
  void SetGearSlotTabButtonsActive(const Ref<GearSlotConfig>& slot);
  void Step(int direction);
  void OnGoToPreviousTab(const engine::InputContext& context);
  void OnGoToNextTab(const engine::InputContext& context);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
  Routine ShowAfterLayout(bool scrollToStart, bool selectFirstCell);
};

}  // namespace game
