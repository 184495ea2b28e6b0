#include "game/floors/interactables/merchant_entity.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/run_screens/loot_element_screens.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MerchantChoiceStand);
REGISTER_TYPE(MerchantEntity);

namespace {

constexpr float RemarkTime = 2.5f;

// Another ware may have taken the place that it needs.
bool IsOfUse(const IDescribableItem& item) {
  const auto& sequence = *CurrentPlayer()->Sequence;
  if (auto* passive = dynamic_cast<const PassiveConfig*>(&item))
    return sequence.HasFreePassiveSlot() && !sequence.HasPassive(*passive);
  if (auto* affix = dynamic_cast<const AffixContext*>(&item))
    return !Contains(sequence.GetEquippedAffixesIds(), affix->AffixConfig->Id());
  return true;
}

}  // namespace

std::string MerchantResourceReward::Name() const {
  return fmt::format("{} x{}", Reward.RewardItem()->Name(), Reward.RewardAmount());
}
Ref<Sprite> MerchantResourceReward::Icon() const {
  auto* resource = dynamic_cast<const InventoryItemResourceConfig*>(Reward.RewardItem().Get());
  return resource && resource->PixelIcon() ? resource->PixelIcon() : Reward.RewardItem()->Icon();
}

// Stands.

void MerchantChoiceStand::InitializeForSale(MerchantEntity& merchant, MerchantChoicePtr choice) {
  _merchant = &merchant;
  _choice = std::move(choice);
  _describableTooltip->ShowItemDescription(*_choice->Item);

  auto& visual =
      World::Current().Instantiate(*_choice->ChoiceConfig.RewardObject().Load(), _rewardParent.Get());
  Reward = &visual.Get<RoomReward>();
  Reward->Initialize(School::None, _choice->Item->Icon(), false, false, &_choice->ChoiceConfig);
  Reward->SetAdditionalIcon(_choice->Item->Icon());

  _costParent->SetActive(true);
  _costText->Text = std::to_string(_choice->Cost);
  SetAvailableForSale(_choice->Available);
  _lockIcon->SetActive(false);
}

void MerchantChoiceStand::LockChoiceStand() {
  _isLocked = true;
  _costParent->SetActive(false);
  SetAvailableForSale(false);
  _lockIcon->SetActive(true);
}

void MerchantChoiceStand::SetAvailableForSale(bool isAvailable) {
  ToggleInteractionTrigger(isAvailable);
  ToggleItemDisplay(isAvailable);
}

void MerchantChoiceStand::ToggleTooltip(bool show) {
  if (!_isLocked) _describableTooltip->Owner().SetActive(show);
}

void MerchantChoiceStand::UpdateEnoughMoneyIndicator(int playerCurrencyAmount) {
  if (_isLocked) return;
  bool isEnough = playerCurrencyAmount >= _choice->Cost;
  _costText->Color = Constants::ColorThemes().GetTextColor(isEnough ? TextColorsType::PrimaryWhite
                                                                    : TextColorsType::UnavailableRed);
}

void MerchantChoiceStand::OnInteractedWith() { _merchant->OnChoiceBought(_choice, *this); }

void MerchantChoiceStand::OnPlayerEnterInteractRange() {
  ActionButtonInteractable::OnPlayerEnterInteractRange();
  ToggleTooltip(true);
  _merchant->OnPlayerInStandRange(*this);
}

void MerchantChoiceStand::OnPlayerExitInteractRange() {
  ActionButtonInteractable::OnPlayerExitInteractRange();
  ToggleTooltip(false);
}

// The merchant.

void MerchantEntity::OnStarted() {
  Managers::Player->InRunInventory->OnItemAmountUpdated += {this, &MerchantEntity::OnItemAmountUpdated};
}
void MerchantEntity::OnDestroyed() {
  Managers::Player->InRunInventory->OnItemAmountUpdated -= {this, &MerchantEntity::OnItemAmountUpdated};
}

void MerchantEntity::Initialize(std::vector<MerchantChoicePtr> choices) {
  Choices = std::move(choices);
  UpdateChoices();
}

void MerchantEntity::UpdateChoices() {
  for (size_t i = 0; i < _choiceStands.size(); ++i) {
    auto& stand = *_choiceStands[i];
    if (stand.Reward) Destroy(stand.Reward->Owner());
    if (i < Choices.size())
      stand.InitializeForSale(*this, Choices[i]);
    else
      stand.LockChoiceStand();
  }
  const auto* owned = Managers::Player->InRunInventory->StackableItems.Find(_currency->Id());
  UpdatePriceTagIndicators(owned ? owned->get() : nullptr);
}

// None is for a player who never had any money.
void MerchantEntity::UpdatePriceTagIndicators(const IInventoryItemController* item) {
  if (item && item->Id() != _currency->Id()) return;
  for (const auto& stand : _choiceStands) stand->UpdateEnoughMoneyIndicator(item ? item->Amount() : 0);
}

void MerchantEntity::OnPlayerInStandRange(const MerchantChoiceStand& stand) {
  for (const auto& other : _choiceStands)
    if (other.Get() != &stand) other->ToggleTooltip(false);
}

void MerchantEntity::OnChoiceBought(const MerchantChoicePtr& choice, MerchantChoiceStand& stand) {
  if (!choice->Available) return;
  auto& purse = *Managers::Player->InRunInventory;
  if (!purse.HasEnoughCurrency(_currency->Id(), choice->Cost)) {
    Sound::PlayOnce(_notEnoughMoneySound);
    StartRoutine(DisplaySpeechBubble(_notEnoughMoneyText.Text(), RemarkTime));
    return;
  }
  purse.UpdateItemAmount(_currency->Id(), -choice->Cost, false);
  choice->Available = false;
  stand.ToggleInteractionTrigger(false);
  _animator->SetTrigger("Interaction");
  StartRoutine(HandOver(choice, &stand));
}

Routine MerchantEntity::HandOver(MerchantChoicePtr choice, Ref<MerchantChoiceStand> stand) {
  co_await stand->Reward->PlayInteractionAnimation(choice->ChoiceConfig.RewardType());
  Grant(choice->Item);
  stand->ToggleItemDisplay(false);
}

void MerchantEntity::Grant(const RunUpgrade& item) {
  auto& loot = *CurrentPlayer()->Loot();
  auto onEquipped = [merchant = Ref(this)] {
    if (merchant) merchant->TakeBackWhatIsOfNoUse();
  };
  if (auto bonus = std::dynamic_pointer_cast<IRunBonusController>(item)) {
    loot.GrantRunBonus(bonus, {});
  } else if (auto context = std::dynamic_pointer_cast<ICombatEffectsApplierContext>(item)) {
    loot.ObtainCombatEffectsApplier(onEquipped, context);
  } else if (auto* passive = dynamic_cast<PassiveConfig*>(item.get())) {
    Managers::GlobalUi->ShowSceneView(LuiViewType::PassiveLoot);
    Managers::GlobalUi->GetSceneView(LuiViewType::PassiveLoot)
        .Owner()
        .GetInChildren<PassiveLootUiHandler>()
        .Initialize(passive, [onEquipped](const Ref<PassiveConfig>& shown) {
          CurrentPlayer()->Loot()->EquipPassive(shown, onEquipped);
        });
  } else if (auto* resource = dynamic_cast<MerchantResourceReward*>(item.get())) {
    loot.ObtainInventoryItemWithLootIndicator(resource->Reward.ItemId(), resource->Reward.RewardAmount(), {},
                                              false, "");
  }
}

// Nobody shall pay for nothing.
void MerchantEntity::TakeBackWhatIsOfNoUse() {
  for (size_t i = 0; i < std::min(Choices.size(), _choiceStands.size()); ++i)
    if (auto& choice = *Choices[i]; choice.Available && !IsOfUse(*choice.Item)) {
      choice.Available = false;
      _choiceStands[i]->SetAvailableForSale(false);
    }
}

void MerchantEntity::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_currency) tell("a merchant needs a _currency");
  if (_choiceStands.empty()) tell("a merchant needs _choiceStands");
  if (!CanSpeak()) tell("a merchant needs a speech bubble");
}

}  // namespace game
