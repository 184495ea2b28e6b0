#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/sound/sound.h"
#include "engine/ui/label.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/progression/rewards.h"
#include "game/run/room_reward_config.h"
#include "game/run/upgrades/run_upgrade_categories.h"

namespace game {

class DescribableItemTooltipUiHandler;
class IInventoryItemController;
class InventoryItemResourceConfig;
class MerchantEntity;
class RoomReward;

// A ware.
struct MerchantChoice {
  const RoomRewardConfig& ChoiceConfig;  // how it looks
  int Cost;
  RunUpgrade Item;  // or a MerchantResourceReward
  bool Available = true;
};
using MerchantChoicePtr = std::shared_ptr<MerchantChoice>;

// So many of an item, as a ware.
class MerchantResourceReward : public IDescribableItem {
 public:
  explicit MerchantResourceReward(RewardConfig reward) : Reward(std::move(reward)) {}
  const RewardConfig Reward;

  std::string Name() const override;
  Ref<engine::Sprite> Icon() const override;  // as it lies in the world, if it does
  std::string AnalyticsName() const override { return Reward.RewardItem()->AnalyticsName(); }
  std::string Description() const override { return Reward.RewardItem()->Description(); }
  RarityBaseEnum Rarity() const override { return Reward.RewardItem()->Rarity(); }
};

// Holds one ware. Whoever stands near reads what it is, and can buy it.
class MerchantChoiceStand : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _itemContainer, _interactionTrigger, _rewardParent, _describableTooltip,
           _costParent, _costText, _lockIcon)

  Ref<RoomReward> Reward;

  void InitializeForSale(MerchantEntity& merchant, MerchantChoicePtr choice);
  void LockChoiceStand();  // there is no ware for it
  void SetAvailableForSale(bool isAvailable);
  void ToggleTooltip(bool show);
  void UpdateEnoughMoneyIndicator(int playerCurrencyAmount);
  void ToggleInteractionTrigger(bool toggle) { _interactionTrigger->SetEnabled(toggle); }
  void ToggleItemDisplay(bool toggle) { _itemContainer->SetActive(toggle); }

  void OnInteractedWith() override;
  void OnPlayerEnterInteractRange() override;
  void OnPlayerExitInteractRange() override;

 private:
  Ref<engine::SceneObject> _itemContainer;
  Ref<engine::Collider> _interactionTrigger;
  Ref<engine::SceneObject> _rewardParent;
  Ref<DescribableItemTooltipUiHandler> _describableTooltip;
  Ref<engine::SceneObject> _costParent;
  Ref<engine::Label> _costText;
  Ref<engine::SceneObject> _lockIcon;

  MerchantChoicePtr _choice;
  Ref<MerchantEntity> _merchant;
  bool _isLocked = false;
};

// Sells what stands around him.
class MerchantEntity : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _currency, _notEnoughMoneyText, _notEnoughMoneySound, _animator,
           _choiceStands)

  std::vector<MerchantChoicePtr> Choices;

  void Initialize(std::vector<MerchantChoicePtr> choices);
  void UpdateChoices();
  void OnPlayerInStandRange(const MerchantChoiceStand& stand);
  void OnChoiceBought(const MerchantChoicePtr& choice, MerchantChoiceStand& stand);
  void OnInteractedWith() override {}  // he himself isn't for sale

  void OnStarted() override;
  void OnDestroyed() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<InventoryItemResourceConfig> _currency;
  engine::LocalizedText _notEnoughMoneyText;
  Ref<engine::SoundEvent> _notEnoughMoneySound;
  Ref<engine::Animator> _animator;
  std::vector<Ref<MerchantChoiceStand>> _choiceStands;

  void UpdatePriceTagIndicators(const IInventoryItemController* item);
  void OnItemAmountUpdated(const IInventoryItemController& item, int) { UpdatePriceTagIndicators(&item); }
  Routine HandOver(MerchantChoicePtr choice, Ref<MerchantChoiceStand> stand);
  void Grant(const RunUpgrade& item);
  void TakeBackWhatIsOfNoUse();
};

}  // namespace game
