#include "game/ui/items/inventory_item_description_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "engine/animation/animator.h"
#include "engine/template.h"
#include "engine/ui/scroll_view.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/upgradable_elements.h"
#include "game/progression/gear_items.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/items/gear_attribute_ui_handler.h"
#include "game/ui/items/star_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(InventoryItemDescriptionUiHandler);

namespace {
std::string LevelText(int level) {
  return fmt::format("{} {}", TextOf(BasicCallToActions::AbbreviatedLvl), level);
}
Color RoleColor(TextColorsType role) { return Constants::ColorThemes().GetTextColor(role); }
bool ShowsPercents(AttributeTypeBaseEnum attribute) {
  return AttributeType::GetFromBaseEnumValue(attribute).DisplayPercentageSign();
}
}  // namespace

void InventoryItemDescriptionUiHandler::ClearItemDescription() {
  _displayedItem = nullptr;
  SetShown(_icon, false);
  SetShown(_animatedIcon, false);
  SetShown(_background, false);
  SetShown(_titleBackground, false);
  SetShown(_name, false);
  SetShown(_rarity, false);
  SetShown(_basicDescription, false);
  DisableActionButton();
  for (auto* part : {&_gear.MainInfo, &_gear.Description, &_pet.MainInfo, &_pet.BonusGroup, &_buttons.Group})
    SetShown(*part, false);
  SetShown(_gear.LockButton, false);
  SetShown(_unlockIcon, false);
  SetShown(_improveIcon, false);
}

void InventoryItemDescriptionUiHandler::ShowItemDescription(const Ref<IDescribableItem>& item) {
  ClearItemDescription();
  _displayedItem = item;
  for (auto* image : {&_icon, &_background, &_titleBackground}) SetShown(*image, true);
  for (auto* label : {&_name, &_basicDescription}) SetShown(*label, true);
  auto rarity = item->Rarity();
  _icon->Sprite = item->Icon();
  _background->Sprite = Rarity::GetFromBaseEnumValue(rarity).Banner();
  if (_titleBackground) _titleBackground->Sprite = Rarity::GetFromBaseEnumValue(rarity).TitleBanner();
  if (auto* scroll = Owner().FindInParents<ScrollView>(); scroll && _name->Text != item->Name())
    scroll->SetVerticalPosition(1);  // what is new is read from its beginning
  _name->Text = item->Name();
  if (_basicDescription) _basicDescription->Text = item->Description();
  if (!_rarity || rarity == RarityBaseEnum::None) return;
  SetShown(_rarity, true);
  _rarity->Text = Managers::Localization->GetRarityLocalizedName(rarity);
  _rarity->Color = Constants::ColorThemes().GetTextRarityColor(rarity);
}

void InventoryItemDescriptionUiHandler::ShowTechTreeUpgradeDescription(const PurchasableUpgrade& upgrade) {
  ClearItemDescription();
  for (auto* image : {&_icon, &_background, &_titleBackground}) SetShown(*image, true);
  for (auto* label : {&_name, &_basicDescription}) SetShown(*label, true);
  const auto& described = dynamic_cast<const ADescribedGlobalUpgradeConfig&>(*upgrade.Upgrade);
  const auto& rarity = Rarity::GetFromBaseEnumValue(RarityBaseEnum::None);
  _icon->Sprite = described.Icon();
  _background->Sprite = rarity.Banner();
  if (_titleBackground) _titleBackground->Sprite = rarity.TitleBanner();
  _name->Text = described.GenerateName();
  _basicDescription->Text = described.GenerateDescription();
  SetShown(_unlockIcon, upgrade.IconType == UpgradeIconType::Unlock);
  SetShown(_improveIcon, upgrade.IconType == UpgradeIconType::Improve);
}

// Gear.

void InventoryItemDescriptionUiHandler::ShowGearHeader(const Ref<IDescribableGear>& gear) {
  ShowItemDescription(&dynamic_cast<IDescribableItem&>(*gear));
  SetShown(_gear.MainInfo, true);
  _gear.SlotIcon->Sprite = gear->Slot()->Icon;
  _gear.SlotName->Text = gear->Slot()->SlotName.Text();
  _gear.Level->Text = LevelText(gear->CurrentLevel());
  auto [attribute, value] = gear->GetMainAttribute(gear->CurrentLevel());
  _gear.MainAttributeIcon->Sprite = Constants::UiAttributeIconWhite(attribute);
  _gear.MainAttributeName->Text = LocalizedNameOf(attribute);
  _gear.MainAttributeValue->Initialize(value, {}, ShowsPercents(attribute));
}

void InventoryItemDescriptionUiHandler::ShowGearDescription(const Ref<FighterEntity>& fighter,
                                                            const Ref<IDescribableGear>& gear,
                                                            int equippedGearsOfSet, OnGear onLock) {
  ShowGearHeader(gear);
  _onLock = std::move(onLock);
  SetShown(_basicDescription, false);
  SetShown(_gear.Description, true);
  SetShown(_gear.LockButton, dynamic_cast<InventoryItemGearController*>(gear.Get()) != nullptr);
  SetShown(_gear.LockMark, gear->IsLocked());
  ShowAttributeLines(*gear);

  auto set = gear->Set();
  bool hasSetEffects = set && gear->GearRarity()->HasSetEffects;
  SetShown(_gear.SetBonus, hasSetEffects);
  SetShown(_gear.NoSetEffect, !hasSetEffects);
  if (hasSetEffects) ShowSetBonus(fighter, *set, equippedGearsOfSet);
}

void InventoryItemDescriptionUiHandler::ShowAttributeLines(const IDescribableGear& gear) {
  auto attributes = gear.GetSecondaryAttributes();
  std::ranges::copy(gear.GetPolishAttributes(), std::back_inserter(attributes));
  _gear.AttributesParent->SetActive(!attributes.empty());
  auto lines = UiUtils::EnsureChildrenElementsAmount<GearAttributeUiHandler>(
      *_gear.AttributesParent, _gear.AttributeLine, static_cast<int>(attributes.size()));
  for (size_t i = 0; i < lines.size(); ++i)
    lines[i]->Initialize(attributes[i].first, attributes[i].second, {}, true, true,
                         RoleColor(TextColorsType::Blue));
}

void InventoryItemDescriptionUiHandler::ShowSetBonus(const Ref<FighterEntity>& fighter,
                                                     const GearSetConfig& set, int pieces) {
  Color given = RoleColor(TextColorsType::GearSetGreen), missing = RoleColor(TextColorsType::DarkGrey);
  bool isActive = pieces >= 2;
  _gear.SetName->Text = fmt::format("{}: ({})", set.GearSetName.Text(), pieces);
  _gear.SetBonusIcon->Sprite = isActive ? _gear.ActiveSetBonus : _gear.InactiveSetBonus;
  _gear.SetBonusIcon->Color = _gear.PiecesBonus->Color = _gear.SetBonusText->Color =
      isActive ? given : missing;
  _gear.TwoPieces->Color = pieces == 2 || pieces == 3 ? given : missing;
  _gear.FourPieces->Color = pieces >= 4 ? given : missing;
  auto effect = set.SetEffect.Load();
  _gear.SetBonusText->Text = DescriptionUtils::InsertGearSetEffects(
      effect->GetDescription(fighter), effect->DescriptionSubTokens(fighter), *effect, pieces);
}

// Pets.

void InventoryItemDescriptionUiHandler::ShowPetSkinDescription(const Ref<PetSkinConfig>& skin) {
  ShowItemDescription(skin);
  if (!_animatedIcon) return;
  SetShown(_icon, false);
  SetShown(_animatedIcon, true);
  _animatedIcon->SetController(skin->ShowCaseAnimatorController());
}

void InventoryItemDescriptionUiHandler::ShowBattlePetDescription(BattlePetController& pet) {
  ShowPetSkinDescription(pet.Config()->Skin());
  _displayedItem = &pet;
  SetShown(_pet.MainInfo, true);
  SetShown(_pet.LevelGroup, false);
  for (size_t i = 0; i < _pet.Stars.size(); ++i)
    _pet.Stars[i]->ToggleStar(pet.CurrentStarLevel() >= static_cast<int>(i) ? StarState::Filled
                                                                            : StarState::Empty);
  auto attribute = pet.Config()->MainAttributeBonus();
  _pet.MainAttributeIcon->Sprite = Constants::UiAttributeIconWhite(attribute);
  _pet.MainAttributeName->Text = LocalizedNameOf(attribute);
  _pet.MainAttributeValue->ToggleValueVisibility(false);
  SetShown(_pet.BonusGroup, true);
  _pet.Bonus->Text = pet.GetDescription(nullptr);
}

void InventoryItemDescriptionUiHandler::ShowBattlePetSlotDescription(BattlePetSlotController& slot) {
  ShowBattlePetDescription(*slot.EquippedBattlePet());
  _displayedItem = &slot;
  SetShown(_pet.LevelGroup, true);
  _pet.Level->Text = LevelText(slot.CurrentLevel);
  auto [attribute, value] = slot.GetCurrentLevelAttributeBonus();
  _pet.MainAttributeValue->ToggleValueVisibility(true);
  _pet.MainAttributeValue->Initialize(value, {}, ShowsPercents(attribute));
}

// Buttons.

void InventoryItemDescriptionUiHandler::ShowOnlyEquipButton(bool isEquipped) {
  SetShown(_buttons.Group, true);
  SetShown(_buttons.EquipOrUnequip, true);
  SetShown(_buttons.UpgradeOnce, false);
  SetShown(_buttons.NoUpgrade, false);
  SetShown(_buttons.UpgradeMax, false);
  SetShown(_buttons.CostGroup, false);
  _buttons.EquipOrUnequip->Button()->Look = isEquipped ? _buttons.UnequipLook : _buttons.EquipLook;
  _buttons.EquipOrUnequip->InitializeContentWithText(
      TextOf(isEquipped ? BasicCallToActions::Unequip : BasicCallToActions::Equip), true);
  _buttons.EquipOrUnequip->MustBeMeant = isEquipped;
}

void InventoryItemDescriptionUiHandler::SetupGearEquipOrUnequipButton(const InventoryItemGearController& gear,
                                                                      OnGear onEquipOrUnequip) {
  _onEquipOrUnequip = std::move(onEquipOrUnequip);
  auto worn = Managers::Progression->Guild->CurrentCharacter()->EquippedGears();
  ShowOnlyEquipButton(std::ranges::any_of(worn, [&](auto& piece) { return *piece == gear; }));
}

void InventoryItemDescriptionUiHandler::SetupGearButtons(const InventoryItemGearController& gear,
                                                         OnGear onEquipOrUnequip, OnGear onUpgradeOnce,
                                                         OnGear onUpgradeMax) {
  SetupGearEquipOrUnequipButton(gear, std::move(onEquipOrUnequip));
  _onUpgradeOnce = std::move(onUpgradeOnce);
  _onUpgradeMax = std::move(onUpgradeMax);
  if (gear.CurrentLevel() >= gear.MaxLevel()) return;
  SetShown(_buttons.UpgradeOnce, true);
  SetShown(_buttons.UpgradeMax, true);
  SetShown(_buttons.CostGroup, true);

  auto& gears = *Managers::Progression->Gear;
  auto slot = gear.Slot();
  bool canBeUpgraded = gears.CanBeUpgraded(gear);
  _buttons.UpgradeOnce->InitializeContentWithText(TextOf(BasicCallToActions::LevelUp), canBeUpgraded);
  _buttons.UpgradeMax->InitializeContentWithText(TextOf(BasicCallToActions::UpgradeMax), canBeUpgraded);
  auto [common, specific] = gears.GetUpgradeGearSlotOnceCost(*slot);
  _buttons.Costs.at(0)->Initialize(gears.Config->GearLevelUpCostConfig->CommonLevelUpResource, common);
  SetShown(_buttons.Costs.at(1), true);
  _buttons.Costs.at(1)->Initialize(slot->SpecificLevelUpResource, specific);
}

void InventoryItemDescriptionUiHandler::SetupBattlePetEquipButton(bool isEquipped, OnPet onEquipOrUnequip) {
  _onEquipOrUnequipPet = std::move(onEquipOrUnequip);
  ShowOnlyEquipButton(isEquipped);
}

// At the last level there is no price to show.
void InventoryItemDescriptionUiHandler::SetupPetSlotUpgradeButtons(BattlePetSlotController& slot,
                                                                   OnPet onEquipOrUnequip,
                                                                   OnPetSlot onUpgradeOnce,
                                                                   OnPetSlot onRefund) {
  SetupBattlePetEquipButton(true, std::move(onEquipOrUnequip));
  _onUpgradePetSlot = std::move(onUpgradeOnce);
  _onRefundPetSlot = std::move(onRefund);
  SetShown(_buttons.UpgradeMax, true);
  _buttons.UpgradeMax->InitializeContentWithText(TextOf(BasicCallToActions::Refund), slot.CurrentLevel > 0);
  bool canGrow = slot.CurrentLevel < slot.MaxLevel();
  SetShown(_buttons.UpgradeOnce, canGrow);
  SetShown(_buttons.NoUpgrade, !canGrow);
  if (!canGrow) return;
  SetShown(_buttons.CostGroup, true);
  _buttons.UpgradeOnce->InitializeContentWithText(TextOf(BasicCallToActions::LevelUp), slot.CanLevelUp());
  auto costs = slot.GetCostForNextLevel();
  for (size_t i = 0; i < _buttons.Costs.size(); ++i) {
    SetShown(_buttons.Costs[i], i < costs.size());
    if (i < costs.size()) _buttons.Costs[i]->Initialize(costs[i].Resource(), costs[i].Cost());
  }
}

void InventoryItemDescriptionUiHandler::SetupBattlePetStarUpButton(BattlePetController& pet, OnPet onStarUp) {
  _onStarUpPet = std::move(onStarUp);
  bool canGrow = pet.CurrentStarLevel() < pet.MaxStarLevel();
  SetShown(_buttons.Group, canGrow);
  SetShown(_buttons.CostGroup, canGrow);
  SetShown(_buttons.UpgradeMax, canGrow);
  SetShown(_buttons.EquipOrUnequip, false);
  SetShown(_buttons.UpgradeOnce, false);
  SetShown(_buttons.NoUpgrade, false);
  if (!canGrow) return;
  _buttons.Costs.at(0)->Initialize(
      pet.Config()->SpecificCurrency(),
      Managers::Progression->Pets->Config->BattlePetStarUpCosts.at(pet.CurrentStarLevel()));
  SetShown(_buttons.Costs.at(1), false);
  _buttons.UpgradeMax->InitializeContentWithText(TextOf(BasicCallToActions::StarUp), pet.CanStarUp());
}

void InventoryItemDescriptionUiHandler::DisableActionButton() {
  SetShown(_actionButton, false);
  _onActionButton = nullptr;
}
void InventoryItemDescriptionUiHandler::ShowActionButton(OnItem onClick) {
  SetShown(_actionButton, true);
  _onActionButton = std::move(onClick);
}
void InventoryItemDescriptionUiHandler::InitializeActionButtonWithCurrency(const std::string& currencyId,
                                                                           int cost, OnItem onClick,
                                                                           bool usable) {
  ShowActionButton(std::move(onClick));
  _actionButton->InitializeContentWithCurrency(currencyId, cost, usable, false);
}
void InventoryItemDescriptionUiHandler::InitializeActionButtonWithText(const std::string& text,
                                                                       OnItem onClick, bool usable) {
  ShowActionButton(std::move(onClick));
  _actionButton->InitializeContentWithText(text, usable);
  _actionButton->MustBeMeant = false;  // it costs nothing
}
void InventoryItemDescriptionUiHandler::InitializeActionButtonWithTextAndCurrency(
    const std::string& text, const std::string& currencyId, int cost, OnItem onClick) {
  ShowActionButton(std::move(onClick));
  _actionButton->InitializeContentWithTextAndCurrency(text, currencyId, cost, true, false);
}

void InventoryItemDescriptionUiHandler::OnActionButtonClicked() {
  if (auto onClick = _onActionButton) onClick(_displayedItem);
}

bool InventoryItemDescriptionUiHandler::TellOfGear(const OnGear& callback) {
  auto* gear = dynamic_cast<InventoryItemGearController*>(_displayedItem.Get());
  if (auto tell = callback; tell && gear) tell(*gear);
  return gear != nullptr;
}

void InventoryItemDescriptionUiHandler::OnEquipOrUnequipButtonClicked() {
  if (TellOfGear(_onEquipOrUnequip)) return;
  Ref<BattlePetController> pet = dynamic_cast<BattlePetController*>(_displayedItem.Get());
  if (auto* slot = dynamic_cast<BattlePetSlotController*>(_displayedItem.Get()))
    pet = slot->EquippedBattlePet();
  if (auto tell = _onEquipOrUnequipPet; tell && pet) tell(*pet);
}
void InventoryItemDescriptionUiHandler::OnUpgradeOnceButtonClicked() {
  if (TellOfGear(_onUpgradeOnce)) return;
  auto* slot = dynamic_cast<BattlePetSlotController*>(_displayedItem.Get());
  if (auto tell = _onUpgradePetSlot; tell && slot) tell(*slot);
}
void InventoryItemDescriptionUiHandler::OnUpgradeMaxButtonClicked() {
  if (TellOfGear(_onUpgradeMax)) return;
  auto* slot = dynamic_cast<BattlePetSlotController*>(_displayedItem.Get());
  auto* pet = dynamic_cast<BattlePetController*>(_displayedItem.Get());
  if (auto tell = _onRefundPetSlot; tell && slot) tell(*slot);
  if (auto tell = _onStarUpPet; tell && pet) tell(*pet);
}

void InventoryItemDescriptionUiHandler::OnGearLockButtonClicked() {
  auto* gear = dynamic_cast<InventoryItemGearController*>(_displayedItem.Get());
  if (!gear) return;
  gear->SetLocked(!gear->IsLocked());
  SetShown(_gear.LockMark, gear->IsLocked());
  TellOfGear(_onLock);
}

}  // namespace game
