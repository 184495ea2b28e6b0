#include "game/hub/menus/blacksmith_screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <optional>

#include "engine/template.h"
#include "engine/ui/layout_rect.h"
#include "game/app/saves/save_manager.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/gear_attribute_ui_handler.h"
#include "game/ui/items/gear_grid_with_tabs_ui_handler.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(BlacksmithMergeMenuUiHandler);
REGISTER_TYPE(BlacksmithRecycleUiHandler);
REGISTER_TYPE(BlacksmithRerollAttributeLineUiHandler);
REGISTER_TYPE(BlacksmithRerollAttributesUiHandler);

namespace {
using enum GearSortingOrder;

void HighlightRarity(const Component& element, RarityBaseEnum rarity) {
  Managers::Fx->DisplayBigHighlightRarityFx(element.Owner(), element.Owner().Position(), rarity, false);
}
}  // namespace

// Merging.

void BlacksmithMergeMenuUiHandler::OnCreated() {
  _gearGrid->Initialize({}, [panel = Ref(this)](auto& gear) { panel->OnGearInGridClicked(gear); });
}

void BlacksmithMergeMenuUiHandler::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

void BlacksmithMergeMenuUiHandler::Initialize(bool scrollToStart) {
  _mainGear = nullptr;
  _fodderGears.clear();
  _gearGrid->ResetFilteringAndSortingCriteria();
  _gearGrid->RemoveGearSortingPriority(GearSortingCriteria::IsEquippedByAnyCharacter);
  _gearGrid->RemoveGearSortingPriority(GearSortingCriteria::IsEquippedByCurrentCharacter);
  UpdateMergeStateDisplay(scrollToStart);
}

void BlacksmithMergeMenuUiHandler::UpdateMergeStateDisplay(bool scrollToStart) {
  auto mergeable = Managers::Progression->Gear->MergeableGears();
  SetShown(_autoMergeButton, std::ranges::any_of(mergeable, [](auto& gear) {
             return gear->Rarity() == RarityBaseEnum::Common;
           }));
  SetShown(_mainGearIcon, _mainGear != nullptr);
  SetShown(_preview.Group, _mainGear != nullptr);
  SetShown(_instructions, !_mainGear);
  SetShown(_lacksFodderMessage, _mainGear && _fodderGears.size() < _fodderIcons.size());
  _discardButton->SetUsable(_mainGear != nullptr);
  if (_mainGear) return ShowChoice();

  _fodderGears.clear();
  for (auto& icon : _fodderIcons) SetShown(icon, false);
  _validateButton->SetUsable(false);
  int priority = 0;
  for (auto criteria : {GearSortingCriteria::HasEnoughGearToFuse, GearSortingCriteria::RarityCanBeFused,
                        GearSortingCriteria::Rarity, GearSortingCriteria::Slot, GearSortingCriteria::Set})
    _gearGrid->UpdateGearSortingPriority(criteria, Descending, priority++);
  _gearGrid->SetCheckmarks({});
  _gearGrid->SetHighlights({});
  _gearGrid->SetNotifications(std::move(mergeable));
  _gearGrid->RefreshGrid(scrollToStart, scrollToStart);
}

void BlacksmithMergeMenuUiHandler::ShowChoice() {
  auto ignoreClicks = [](auto&) {};
  _mainGearIcon->InitializeWithGear(_mainGear.get(), false, ignoreClicks);
  for (size_t i = 0; i < _fodderIcons.size(); ++i) {
    SetShown(_fodderIcons[i], i < _fodderGears.size());
    if (i < _fodderGears.size())
      _fodderIcons[i]->InitializeWithGear(_fodderGears[i].get(), false, ignoreClicks);
  }
  ShowPreview();
  _validateButton->SetUsable(_fodderGears.size() == _fodderIcons.size());

  auto chosen = _fodderGears;
  chosen.insert(chosen.begin(), _mainGear);
  std::vector<GearPtr> alike;
  for (const auto& [id, gear] : Managers::Progression->Gear->Gears)
    if (BlacksmithUtils::CanBeFodderFor(*gear, *_mainGear)) alike.push_back(gear);
  _gearGrid->SetCheckmarks(std::move(chosen));
  _gearGrid->SetHighlights(std::move(alike));
  _gearGrid->RefreshDisplayedGear();
}

void BlacksmithMergeMenuUiHandler::ShowPreview() {
  const auto& gear = *_mainGear;
  auto rarity = gear.GearRarity(), better = rarity->MergeRarityResult;
  auto set = gear.Set();
  bool isDrawnAgain = set && set->MergeType == GearSetConfig::GearSetMergeType::RandomSet;
  _preview.Name->Text = isDrawnAgain ? "???" : gear.Name();
  _preview.Icon->Sprite = isDrawnAgain ? _preview.UnknownSetIcon : gear.Icon();
  _preview.Background->Sprite = Rarity::GetFromBaseEnumValue(better->Rarity).Banner();
  // Its place may have more levels than the old one could use.
  int level = std::min(Managers::Progression->Gear->LevelOf(*gear.Slot()), better->MaxLevel);
  _preview.Level->Text = fmt::format("{} {}", TextOf(BasicCallToActions::AbbreviatedLvl), level);
  _preview.SlotName->Text = gear.Slot()->SlotName.Text();
  _preview.SlotIcon->Sprite = gear.Slot()->Icon;

  auto [attribute, value] = gear.GetMainAttribute(gear.CurrentLevel());
  auto future = std::ranges::find(better->MainAttributesConfig, attribute, &AttributeBonusConfig::Attribute);
  std::optional<float> futureValue;
  if (future != better->MainAttributesConfig.end()) futureValue = future->ComputeForLevel(level);
  _preview.MainAttributeName->Text = LocalizedNameOf(attribute);
  _preview.MainAttributeValue->Initialize(
      value, futureValue, AttributeType::GetFromBaseEnumValue(attribute).DisplayPercentageSign());

  // What it has stays; what comes to it is drawn by the merge.
  std::vector<std::optional<IDescribableGear::Attribute>> lines;
  auto add = [&](const auto& attributes, int more) {
    std::ranges::copy(attributes, std::back_inserter(lines));
    lines.resize(lines.size() + std::max(more, 0));
  };
  add(gear.GetSecondaryAttributes(), better->SecondaryAttributesAmount - rarity->SecondaryAttributesAmount);
  add(gear.GetPolishAttributes(), better->PolishAttributesAmount - rarity->PolishAttributesAmount);
  auto shown = UiUtils::EnsureChildrenElementsAmount<GearAttributeUiHandler>(
      *_preview.AttributesParent, _preview.AttributeLine, static_cast<int>(lines.size()));
  auto blue = Constants::ColorThemes().GetTextColor(TextColorsType::Blue);
  for (size_t i = 0; i < shown.size(); ++i)
    if (lines[i])
      shown[i]->Initialize(lines[i]->first, lines[i]->second, {}, true, true, blue);
    else
      shown[i]->InitializeAsUnknown(TextColorsType::AccentGold);
}

void BlacksmithMergeMenuUiHandler::OnGearInGridClicked(const GearPtr& gear) {
  bool isWrong = _mainGear ? _fodderGears.size() >= _fodderIcons.size() || Contains(_fodderGears, gear) ||
                                 !BlacksmithUtils::CanBeFodderFor(*gear, *_mainGear)
                           : !gear->GearRarity()->MergeRarityResult;
  if (isWrong) return Sound::PlayOnce(_wrongSelectionSound);
  if (_mainGear)
    _fodderGears.push_back(gear);
  else
    _mainGear = gear;
  UpdateMergeStateDisplay(false);
  Sound::PlayOnce(_gearSelectedSound);
}

void BlacksmithMergeMenuUiHandler::OnDiscardButtonClicked() {
  _mainGear = nullptr;
  _fodderGears.clear();
  UpdateMergeStateDisplay(false);
}

void BlacksmithMergeMenuUiHandler::ValidateGearMerge() {
  if (!_mainGear || _fodderGears.size() != _fodderIcons.size()) return;
  auto merged = _mainGear;
  auto oldRarity = merged->Rarity();
  if (!merged->ImproveRarity()) return;
  for (const auto& gear : std::exchange(_fodderGears, {}))
    Managers::Progression->Gear->UnequipAndDestroyGear(gear);
  Managers::Progression->UpdatePlayerAttributes();
  Managers::GameMetrics->HandleEvent(GameMetricType::ReforgeGear, ReforgeGearGameMetricSpecifications());
  SaveCurrentProgression();
  StartRoutine(Reforge(merged, oldRarity));
}

Routine BlacksmithMergeMenuUiHandler::Reforge(GearPtr merged, RarityBaseEnum oldRarity) {
  InputsHold pause(UiInputsState::NoInputs);  // while something is being sewn
  Sound::PlayOnce(_reforgeSound);
  HighlightRarity(*_mainGearIcon, oldRarity);
  co_await RealSeconds(0.5);
  HighlightRarity(*_preview.Icon, merged->Rarity());
  co_await RealSeconds(0.5);
  pause.Release();
  // The popup holds it until it is closed.
  Managers::GlobalUi->OpenItemDescription(Ref<IDescribableItem>(merged.get()), true, 0, [merged] {});
  Initialize(false);
}

void BlacksmithMergeMenuUiHandler::OnAutoMerge() {
  Managers::Progression->Gear->AutoMergeGear(RarityBaseEnum::Common, true);
  Managers::Progression->UpdatePlayerAttributes();
  SaveCurrentProgression();
  Initialize(true);
}

// Recycling.

void BlacksmithRecycleUiHandler::OnCreated() {
  _gearGrid->Initialize({}, [panel = Ref(this)](auto& gear) { panel->OnGearClicked(gear); });
}

void BlacksmithRecycleUiHandler::OnEnabled() {
  _gearGrid->ResetFilteringAndSortingCriteria();
  _gearGrid->UpdateGearSortingPriority(GearSortingCriteria::IsLocked, Ascending, 1);
  _gearGrid->UpdateGearSortingPriority(GearSortingCriteria::IsEquippedByAnyCharacter, Ascending, 2);
  ResetUi();
  _gearGrid->RefreshGrid(true, true);
}

void BlacksmithRecycleUiHandler::ResetUi() {
  _selectedGear.clear();
  ShowDescription(false);
  RefreshSelection();
}

void BlacksmithRecycleUiHandler::ShowDescription(bool isShown) {
  SetShown(_description, isShown);
  SetShown(_instructions, !isShown);
}

void BlacksmithRecycleUiHandler::OnGearClicked(const GearPtr& gear) {
  bool wasSelected = std::erase(_selectedGear, gear) > 0;
  ShowDescription(!wasSelected);
  if (!wasSelected) {
    if (!gear->IsLocked()) _selectedGear.push_back(gear);
    _description->ShowGearDescription(CurrentPlayerFighter(), gear.get(), 0,
                                      [panel = Ref(this)](auto& locked) { panel->OnGearLocked(locked); });
  }
  RefreshSelection();
}

void BlacksmithRecycleUiHandler::RefreshSelection() {
  _gearGrid->SetCheckmarks(_selectedGear);
  _gearGrid->RefreshDisplayedGear();
  _count->Text = std::to_string(_selectedGear.size());
  int64_t reward = 0;
  for (const auto& gear : _selectedGear) reward += gear->GearRarity()->RecycleReward.RewardAmount();
  _reward->Text = MiscMath::ToReadableString(Saturated(reward), 4, true);
  _recycleButton->SetUsable(!_selectedGear.empty());
  RefreshSelectedGear();
}

void BlacksmithRecycleUiHandler::RefreshSelectedGear() {
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_selectedGearParent, _selectedGearIcon, static_cast<int>(_selectedGear.size()));
  for (size_t i = 0; i < icons.size(); ++i)
    icons[i]->InitializeWithGear(_selectedGear[i].get(), false,
                                 [panel = Ref(this), gear = _selectedGear[i]](auto&) {
                                   if (Contains(panel->_selectedGear, gear)) panel->OnGearClicked(gear);
                                 });
}

void BlacksmithRecycleUiHandler::OnRecycle() {
  if (_selectedGear.empty()) return;
  Managers::Progression->Gear->RecycleGear(_selectedGear);
  ResetUi();
  _gearGrid->RefreshGrid(true, true);
}

void BlacksmithRecycleUiHandler::OnGearLocked(const InventoryItemGearController& gear) {
  std::erase_if(_selectedGear, [&](auto& selected) { return *selected == gear; });
  RefreshSelection();
}

// A long description is partly scrolled out of sight.
void BlacksmithRecycleUiHandler::OnPointerClick(PointerEvent& event) {
  auto& description = _description->Owner();
  for (const auto* part : {&description, description.Parent()})
    if (!LayoutRect::Of(*part)->ContainsOnScreen(event.Position)) ShowDescription(false);
}

// Rerolling.

void BlacksmithRerollAttributeLineUiHandler::Initialize(const IDescribableGear::Attribute& attribute,
                                                        bool usable, int lineIndex,
                                                        std::function<bool(int)> onReroll) {
  _attribute->Initialize(attribute.first, attribute.second, {}, true, true);
  _rerollButton->SetUsable(usable);
  _rerollButton->ChangeMeaning();  // it would change what nobody has read yet
  _lineIndex = lineIndex;
  _onReroll = std::move(onReroll);
}
void BlacksmithRerollAttributeLineUiHandler::OnRerollClicked() {
  if (auto reroll = _onReroll; reroll && reroll(_lineIndex)) DisplayParticles();
}
void BlacksmithRerollAttributeLineUiHandler::DisplayParticles() {
  Managers::Fx->DisplaySmallHighlightRarityFx(_attribute->Owner(), _attribute->IconPosition(),
                                              RarityBaseEnum::Common);
}

void BlacksmithRerollAttributesUiHandler::OnCreated() {
  for (auto* line : _attributesParent->FindAll<BlacksmithRerollAttributeLineUiHandler>())
    _lines.emplace_back(line);
  _gearGrid->Initialize({}, [panel = Ref(this)](auto& gear) { panel->OnGearClicked(gear); });
  _gearGrid->UpdateGearSortingPriority(GearSortingCriteria::IsLocked, Descending, 1);
}

void BlacksmithRerollAttributesUiHandler::OnEnabled() {
  OnGearClicked(nullptr);
  _gearGrid->RefreshGrid(true, true);
}

void BlacksmithRerollAttributesUiHandler::OnGearClicked(const GearPtr& gear) {
  _selectedGear = gear;
  _gearGrid->SetHighlights(gear ? std::vector{gear} : std::vector<GearPtr>());
  _gearGrid->RefreshDisplayedGear();
  DisplaySelectedGear();
}

void BlacksmithRerollAttributesUiHandler::DisplaySelectedGear() {
  SetShown(_selectedGearGroup, _selectedGear != nullptr);
  SetShown(_instructions, !_selectedGear);
  if (!_selectedGear) return;
  _header->ShowGearHeader(_selectedGear.get());
  auto attributes = _selectedGear->GetSecondaryAttributes();
  std::ranges::copy(_selectedGear->GetPolishAttributes(), std::back_inserter(attributes));
  SetShown(_attributesParent, !attributes.empty());
  SetShown(_costGroup, !attributes.empty());
  SetShown(_noAttributesMessage, attributes.empty());
  SetShown(_rerollAllGroup, attributes.size() >= 2);

  const auto& rarity = *_selectedGear->GearRarity();
  const auto& inventory = *Managers::Progression->Inventory;
  const auto& single = rarity.RerollSingleSecondaryAttributeCost;
  bool isAffordable = inventory.HasEnoughCurrencies(single);
  for (size_t i = 0; i < _lines.size(); ++i) {
    SetShown(_lines[i], i < attributes.size());
    if (i < attributes.size())
      _lines[i]->Initialize(attributes[i], isAffordable, static_cast<int>(i),
                            [panel = Ref(this)](int line) { return panel->OnRerollSingle(line); });
  }
  auto show = [](const Costs& displays, const std::vector<ResourcesCostConfig>& costs) {
    for (size_t i = 0; i < displays.size(); ++i) {
      SetShown(displays[i], i < costs.size());
      if (i < costs.size()) displays[i]->Initialize(costs[i].Resource(), costs[i].Cost());
    }
  };
  show(_costs, single);
  show(_rerollAllCosts, rarity.RerollAllSecondaryAttributesCost);
  _rerollAllButton->SetUsable(inventory.HasEnoughCurrencies(rarity.RerollAllSecondaryAttributesCost));
  _rerollAllButton->ChangeMeaning();
}

bool BlacksmithRerollAttributesUiHandler::OnRerollSingle(int lineIndex) {
  auto before = std::pair(_selectedGear->SecondaryAttributes, _selectedGear->PolishAttributes);
  _selectedGear->RerollSingleSecondaryAttribute(lineIndex);
  bool hasChanged = before != std::pair(_selectedGear->SecondaryAttributes, _selectedGear->PolishAttributes);
  DisplaySelectedGear();
  return hasChanged;
}

void BlacksmithRerollAttributesUiHandler::OnRerollAll() {
  if (!_selectedGear || !Managers::Progression->Inventory->HasEnoughCurrencies(
                            _selectedGear->GearRarity()->RerollAllSecondaryAttributesCost))
    return;
  _selectedGear->RerollAllSecondaryAttributes();
  DisplaySelectedGear();
  for (auto& line : _lines)
    if (line->Owner().IsActive()) line->DisplayParticles();
}

}  // namespace game
