#include "game/ui/items/describable_item_icon.h"

#include <fmt/format.h>

#include "engine/drawing/font.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/gear_items.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/star_widgets.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(DescribableItemIcon);

namespace {
Ref<Sprite> OwnOrOfRarity(const Ref<Sprite>& own, RarityBaseEnum rarity) {
  return own ? own : Rarity::GetFromBaseEnumValue(rarity).Background();
}
Ref<Sprite> BackgroundOf(const IDescribableItem& item) {
  Ref<Sprite> own;
  if (auto* config = dynamic_cast<const AInventoryItemConfig*>(&item)) own = config->CustomBackground();
  if (auto* owned = dynamic_cast<const IInventoryItemController*>(&item)) own = owned->Background();
  return OwnOrOfRarity(own, item.Rarity());
}
}  // namespace

// What every tile shows.

void DescribableItemIcon::Reset() {
  SetShown(_icon, true);
  _icon->Color = {1, 1, 1, 1};
  SetShown(_amountParent, true);
  SetShown(_amount, true);
  SetShown(_rarityText, false);
  if (!_petStars.empty()) _petStars.front()->Owner().Parent()->SetActive(false);
  for (auto* mark : {&_lockGraphics, &_gearEquippedGraphics, &_gearLockedGraphics, &_checkmarkGraphics,
                     &_highlightedGraphics, &_notification, &_unavailableGraphics, &_claimableParticles})
    SetShown(*mark, false);
}

void DescribableItemIcon::CommonInitialization(const Ref<IDescribableItem>& item,
                                               const std::optional<std::string>& itemInfo, bool isEquipped,
                                               OnItemClick onClick) {
  Reset();
  Item = item;
  _icon->Sprite = item->Icon();
  _background->Sprite = Rarity::GetFromBaseEnumValue(item->Rarity()).Background();
  InitializeBottomInfo(itemInfo);
  ShowRarityLetter();
  if (onClick) _onClickBehaviour = OnClickBehaviourType::ScriptCallback;
  _onClickScriptCallback = std::move(onClick);
  UpdateEquippedStatus(isEquipped);
}

void DescribableItemIcon::ShowRarityLetter() {
  bool isNeeded = Managers::Settings->GetColorblindMode();
  if (!_rarityText || !isNeeded || Item->Rarity() == RarityBaseEnum::None) return;
  SetShown(_rarityText, true);
  std::string name = Managers::Localization->GetRarityLocalizedName(Item->Rarity());
  std::string_view rest = name;
  TakeLetter(rest);
  _rarityText->Text = name.substr(0, name.size() - rest.size());
}

void DescribableItemIcon::InitializeBottomInfo(const std::optional<std::string>& text) {
  SetShown(_amountParent, text.has_value());
  if (!_amountParent || !_amount) return;
  SetShown(_amount, true);
  _amount->Text = text.value_or("");
}

void DescribableItemIcon::UpdateAmount(int newAmount) { InitializeBottomInfo(std::to_string(newAmount)); }

void DescribableItemIcon::ShowLevel(int level) {
  InitializeBottomInfo(fmt::format("{} {}", TextOf(BasicCallToActions::AbbreviatedLvl), level));
}

void DescribableItemIcon::UpdateEquippedStatus(bool isEquipped) {
  SetShown(_gearEquippedGraphics, isEquipped);
}
void DescribableItemIcon::UpdateGearLockedStatus(bool isLocked) { SetShown(_gearLockedGraphics, isLocked); }
void DescribableItemIcon::UpdateCheckmarkStatus(bool isChecked) { SetShown(_checkmarkGraphics, isChecked); }
void DescribableItemIcon::UpdateHighlightStatus(bool isLit) { SetShown(_highlightedGraphics, isLit); }
void DescribableItemIcon::UpdateNotificationStatus(bool hasNews) { SetShown(_notification, hasNews); }
void DescribableItemIcon::UpdateParticleStatus(bool isShown) { SetShown(_claimableParticles, isShown); }
void DescribableItemIcon::UpdateAvailableStatus(bool isAvailable) {
  SetShown(_unavailableGraphics, !isAvailable);
}

// What it can show.

void DescribableItemIcon::Initialize(const Ref<IDescribableItem>& item, int amount, OnItemClick onClick) {
  CommonInitialization(item, std::to_string(amount), false, std::move(onClick));
  _background->Sprite = BackgroundOf(*item);
}

void DescribableItemIcon::InitializeWithGear(const Ref<IDescribableGear>& gear, bool isEquipped,
                                             OnItemClick onClick, bool showAmount,
                                             const Ref<GearRarityConfig>& overriddenRarity) {
  Ref<IDescribableItem> item = &dynamic_cast<IDescribableItem&>(*gear);
  CommonInitialization(item, showAmount ? std::optional<std::string>("1") : std::nullopt, isEquipped,
                       std::move(onClick));
  _background->Sprite = overriddenRarity ? Rarity::GetFromBaseEnumValue(overriddenRarity->Rarity).Background()
                                         : OwnOrOfRarity(gear->Background(), item->Rarity());
  UpdateGearLockedStatus(gear->IsLocked());
}

void DescribableItemIcon::InitializeWithGearSlot(const Ref<IDescribableGear>& gear,
                                                 const GearSlotConfig& slot, bool isEquipped,
                                                 OnItemClick onClick,
                                                 const Ref<GearRarityConfig>& overriddenRarity) {
  if (gear)
    InitializeWithGear(gear, isEquipped, std::move(onClick), false, overriddenRarity);
  else
    DisplayEmpty(slot.Icon);
  ShowLevel(Managers::Progression->Gear->LevelOf(slot));
}

void DescribableItemIcon::DisplayEmpty(const Ref<Sprite>& icon, OnItemClick onClick) {
  Reset();
  Item = nullptr;
  _icon->Sprite = icon;
  _icon->Color.a = 0.5f;
  _background->Sprite = Rarity::None.Background();
  InitializeBottomInfo("- -");
  _onClickBehaviour = onClick ? OnClickBehaviourType::ScriptCallback : OnClickBehaviourType::HalcyonEvent;
  _onClickScriptCallback = std::move(onClick);
}

void DescribableItemIcon::InitializeWithBattlePet(BattlePetController& pet, bool isEquipped, bool isUnlocked,
                                                  OnItemClick onClick) {
  CommonInitialization(&pet, pet.Name(), isEquipped, std::move(onClick));
  SetShown(_amount, false);
  ShowStars(pet.CurrentStarLevel());
  UpdateAvailableStatus(isUnlocked);
}

// Who has no star yet shows the first one.
void DescribableItemIcon::ShowStars(int starLevel) {
  if (_petStars.empty()) return;
  _petStars.front()->Owner().Parent()->SetActive(true);
  for (size_t i = 0; i < _petStars.size(); ++i) {
    _petStars[i]->ToggleStar(StarState::Filled);
    SetShown(_petStars[i], static_cast<int>(i) <= starLevel);
  }
}

void DescribableItemIcon::InitializeWithBattlePet(BattlePetConfig& pet, OnItemClick onClick) {
  CommonInitialization(&pet, {}, false, std::move(onClick));
}

void DescribableItemIcon::InitializeWithBattlePetSlot(BattlePetSlotController& slot,
                                                      const Ref<Sprite>& emptySlotSprite,
                                                      OnItemClick onClick) {
  if (auto pet = slot.EquippedBattlePet())
    InitializeWithBattlePet(*pet, true, true, std::move(onClick));
  else
    DisplayEmpty(emptySlotSprite, std::move(onClick));
  ShowLevel(slot.CurrentLevel);
  Item = &slot;  // the place is what is clicked
}

void DescribableItemIcon::InitializeWithPetSkin(const PetSkinConfig& skin, bool isEquipped, bool isUnlocked,
                                                OnItemClick onClick) {
  CommonInitialization(skin.Unlocker(), skin.Unlocker()->Name(), isEquipped, std::move(onClick));
  UpdateAvailableStatus(isUnlocked);
}

void DescribableItemIcon::InitializeWithReward(const RewardConfig& reward, RewardState state,
                                               OnRewardClick onClick, bool showClaimableParticles) {
  Reward = reward;
  _showClaimableParticles = showClaimableParticles;
  auto tell = [self = Ref(this), onClick = std::move(onClick)](const Ref<IDescribableItem>&) {
    if (self) onClick(*self);
  };
  if (auto* gear = dynamic_cast<PreGeneratedInventoryItemGearConfig*>(reward.RewardItem().Get()))
    InitializeWithGear(gear, false, std::move(tell));
  else
    Initialize(reward.RewardItem(), reward.RewardAmount(), std::move(tell));
  UpdateRewardState(state);
}

void DescribableItemIcon::UpdateRewardState(RewardState state) {
  SetShown(_lockGraphics, state == RewardState::Locked);
  UpdateHighlightStatus(state == RewardState::Claimable);
  UpdateParticleStatus(state == RewardState::Claimable && _showClaimableParticles);
  UpdateCheckmarkStatus(state == RewardState::Claimed);
}

// Clicks.

void DescribableItemIcon::OnClick() {
  switch (_onClickBehaviour) {
    case OnClickBehaviourType::OpenItemDescription:
      return OpenItemDescription();
    case OnClickBehaviourType::ScriptCallback:
      if (auto callback = _onClickScriptCallback) callback(Item);  // it may fill the tile anew
      return;
    case OnClickBehaviourType::HalcyonEvent:
      return RunAll(_onClickHalcyonEvent, Owner());
  }
  throw ArgumentOutOfRange("_onClickBehaviour", _onClickBehaviour);
}

void DescribableItemIcon::OpenItemDescription() {
  Managers::GlobalUi->OpenItemDescription(Item, false, 0, {});
}

}  // namespace game
