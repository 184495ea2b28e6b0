#include "game/live/idle_rewards_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/live/game_metrics.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(IdleRewardsConfig);

namespace {
constexpr auto Origin = "IdleRewards";

const IdleRewardsUpgradeController& Upgrades() { return Managers::Progression->GlobalUpgrades->IdleRewards; }
auto& ItemAmountUpdated() { return Managers::Progression->Inventory->OnItemAmountUpdated; }

int WithIncrease(int minutes, int percents) {
  return static_cast<int>((int64_t{minutes} * (100 + percents) + 99) / 100);
}
}  // namespace

void IdleRewardsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!RequiredUmc) tell("RequiredUmc is missing");
  for (const auto& type : RewardTypes)
    if (!type.RewardItem)
      tell("a reward has no item");
    else if (!type.AmountPerHourRanges.TryGetValueForRange(0))
      tell(type.RewardItem->AssetName() + " has no amount for beginners");
  for (const auto& cost : RewardBoostsConfig)
    if (cost.PurchaseMethod() != PurchaseMethod::WatchAd && !cost.ResourcesCost().Resource())
      tell("a boost is paid for with an advertisement or with something owned");
}

// One item.

IdleRewardsRewardTypeController::IdleRewardsRewardTypeController(
    IdleRewardsRewardTypeConfig config, const SerializableIdleRewardsRewardTypeState* saved)
    : Config(std::move(config)),
      LastClaimTime(saved ? TimeUtils::Corrected(DateTime::Clamped(saved->LastClaimTime))
                          : GameClock.LocalNow()) {
  if (!IsUnlocked()) ItemAmountUpdated() += {this, &IdleRewardsRewardTypeController::BeginOnceUnlocked};
}

void IdleRewardsRewardTypeController::BeginOnceUnlocked(const IInventoryItemController&, int) {
  if (!IsUnlocked()) return;
  LastClaimTime = GameClock.LocalNow();
  ItemAmountUpdated() -= {this, &IdleRewardsRewardTypeController::BeginOnceUnlocked};
}

bool IdleRewardsRewardTypeController::IsUnlocked() const {
  return !Config.RewardTypeUmc || Config.RewardTypeUmc->IsUnlocked();
}

float IdleRewardsRewardTypeController::GetAmountPerHour() const {
  if (!IsUnlocked()) return 0;
  const auto& range = Config.AmountPerHourRanges.GetValueForCurrentAdventurerLevel();
  const auto& amount = range.Value();
  float rate = amount.AmountPerHour;
  if (amount.ScalesWithLevels)
    rate *= static_cast<float>(amount.PercentIncreasePerLevel) / 100 *
                static_cast<float>(CurrentAdventurerLevel() - range.Start()) +
            1;
  const auto& upgrades = Upgrades();
  const int* ofThisItem =
      upgrades.SpecificRewardGenerationSpeedIncreaseInPercents.Find(Config.RewardItem->Id());
  return (1 + static_cast<float>(upgrades.GlobalGenerationSpeedIncreaseInPercents) / 100 +
          static_cast<float>(ofThisItem ? *ofThisItem : 0) / 100) *
         rate;
}

// What is paid and what is carried over both follow from this, or a unit would be paid twice or never.
double IdleRewardsRewardTypeController::WholeUnitsIn(Duration time) const {
  return std::max(0.0, std::trunc(time.TotalHours() * GetAmountPerHour()));
}

int IdleRewardsRewardTypeController::GetRewardsAmountForTime(Duration time) const {
  return Saturated(static_cast<int64_t>(WholeUnitsIn(time)));
}
int IdleRewardsRewardTypeController::GetRewardsAmountSinceLastClaim(DateTime now, Duration cap) const {
  return GetRewardsAmountForTime(std::min(now - LastClaimTime, cap));
}

void IdleRewardsRewardTypeController::UpdateLastClaimTime(DateTime now) {
  if (double units = WholeUnitsIn(now - LastClaimTime); units > 0)
    LastClaimTime = LastClaimTime + Duration::OfHours(units / GetAmountPerHour());
}

// All of them.

IdleRewardsController::IdleRewardsController(const SerializableIdleRewardsState* saved)
    : Config(Assets::Current().Load<IdleRewardsConfig>("IdleRewardsConfig")),
      LastClaimTime(saved ? TimeUtils::Corrected(DateTime::Clamped(saved->LastClaimTime))
                          : GameClock.LocalNow()),
      _usedRewardBoostsAmount(saved ? std::max(0, saved->UsedRewardBoostsAmount) : 0),
      _lastRewardBoostUseTime(saved ? DateTime::Clamped(saved->LastRewardBoostUseTime)
                                    : GameClock.LocalNow()) {
  ResetBoostsIfNecessary();
  for (const auto& type : Config->RewardTypes) {
    const auto& id = type.RewardItem->Id();
    RewardTypes.Set(
        id, MakeShared<IdleRewardsRewardTypeController>(type, saved ? saved->RewardTypes.Find(id) : nullptr));
  }
  if (!Config->RequiredUmc->IsUnlocked())
    ItemAmountUpdated() += {this, &IdleRewardsController::BeginOnceUnlocked};
}

SerializableIdleRewardsState IdleRewardsController::ToSerializable() const {
  SerializableIdleRewardsState state{
      LastClaimTime.Ticks(), _usedRewardBoostsAmount, _lastRewardBoostUseTime.Ticks(), {}};
  for (const auto& [id, type] : RewardTypes) state.RewardTypes.Set(id, type->ToSerializable());
  return state;
}

void IdleRewardsController::BeginOnceUnlocked(const IInventoryItemController&, int) {
  if (!Config->RequiredUmc->IsUnlocked()) return;
  LastClaimTime = GameClock.LocalNow();
  for (const auto& [id, type] : RewardTypes) type->LastClaimTime = LastClaimTime;
  ItemAmountUpdated() -= {this, &IdleRewardsController::BeginOnceUnlocked};
}

int IdleRewardsController::MaxGenerationTime() const {
  return WithIncrease(Config->MaxGenerationTime, Upgrades().MaxCapTimeIncreaseInPercents);
}
int IdleRewardsController::RewardsBoostTime() const {
  return WithIncrease(Config->RewardsBoostTime, Upgrades().RewardBoostTimeIncreaseInPercents);
}

Duration IdleRewardsController::TimeSinceLastClaim() const { return GameClock.LocalNow() - LastClaimTime; }
Duration IdleRewardsController::CurrentGenerationTime() const {
  return std::clamp(TimeSinceLastClaim(), Duration(), Cap());  // the player's clock may have been set back
}

int IdleRewardsController::GetShardsGenerationPerHour() const {
  const auto* marrow = RewardTypes.Find(Managers::Progression->ShardsCurrency()->Id());
  return marrow ? (*marrow)->GetRewardsAmountForTime(Duration::OfHours(1)) : 0;
}

IdleRewardsController::Rewards IdleRewardsController::GetPendingRewards() const {
  Rewards rewards;
  for (const auto& [id, type] : RewardTypes)
    if (int amount = type->GetRewardsAmountSinceLastClaim(GameClock.LocalNow(), Cap()); amount > 0)
      rewards.emplace_back(type->Config.RewardItem, amount);
  return rewards;
}

IdleRewardsController::Rewards IdleRewardsController::GetRewardsForTime(int minutes) const {
  Rewards rewards;
  for (const auto& [id, type] : RewardTypes)
    if (int amount = type->GetRewardsAmountForTime(Duration::OfMinutes(minutes)); amount > 0)
      rewards.emplace_back(type->Config.RewardItem, amount);
  return rewards;
}

void IdleRewardsController::ClaimRewardsForTime(int minutes, bool showObtainedItemsPopup) const {
  Managers::Progression->ClaimRewards(GetRewardsForTime(minutes), true, Origin, showObtainedItemsPopup);
}

void IdleRewardsController::ClaimPendingRewards() {
  // One moment for all, and the times first: whoever hears of what is granted may ask what is pending.
  LastClaimTime = GameClock.LocalNow();
  Rewards rewards;
  for (const auto& [id, type] : RewardTypes) {
    if (int amount = type->GetRewardsAmountSinceLastClaim(LastClaimTime, Cap()); amount > 0)
      rewards.emplace_back(type->Config.RewardItem, amount);
    type->UpdateLastClaimTime(LastClaimTime);
  }
  Managers::Progression->ClaimRewards(rewards, true, Origin);
  OnClaimed();
  constexpr auto Warning = Duration::OfHours(1);
  Managers::PushNotifications->ScheduleNotification(
      PushNotificationType::IdleRewardsFull, PushReminderPeriod::None, LastClaimTime + Cap() - Warning);
}

void IdleRewardsController::OnClaimed() {
  Managers::GameMetrics->HandleEvent(GameMetricType::ClaimedIdleRewards,
                                     ClaimedIdleRewardsGameMetricSpecifications());
  OnIdleRewardsUpdated.Invoke();
  Managers::SaveManager->SaveCurrentProgressionInLocal();
}

// Boosts.

void IdleRewardsController::ResetBoostsIfNecessary() {
  if (!TimeUtils::WasBeforeDailyReset(_lastRewardBoostUseTime)) return;
  _usedRewardBoostsAmount = 0;
  _lastRewardBoostUseTime = GameClock.LocalNow();
}

int IdleRewardsController::GetRemainingBoostsAmount() {
  ResetBoostsIfNecessary();
  return std::max(0, static_cast<int>(Config->RewardBoostsConfig.size()) - _usedRewardBoostsAmount);
}

const CostConfig* IdleRewardsController::GetNextBoostCost() {
  const auto& costs = Config->RewardBoostsConfig;
  auto next = std::find_if(costs.end() - GetRemainingBoostsAmount(), costs.end(), [](const auto& cost) {
    return cost.PurchaseMethod() != PurchaseMethod::WatchAd || Managers::Ads->CanAccessAdButton();
  });
  return next == costs.end() ? nullptr : &*next;
}

void IdleRewardsController::UseRewardBoost(const std::function<void()>& onBoosted) {
  const auto* cost = GetNextBoostCost();
  if (!cost) return;
  if (cost->PurchaseMethod() == PurchaseMethod::WatchAd) {
    // The save may be loaded anew meanwhile.
    Managers::Ads->ShowRewardedAd(cost->AdPlacement(), [onBoosted] {
      Managers::Progression->IdleRewards->ClaimBoostRewards();
      onBoosted();
    });
  } else if (auto& inventory = *Managers::Progression->Inventory;
             cost->PurchaseMethod() == PurchaseMethod::InGameCurrency &&
             inventory.HasEnoughCurrency(cost->ResourcesCost())) {
    inventory.UpdateItemAmount(cost->ResourcesCost(), false);
    ClaimBoostRewards();
    onBoosted();
  }
}

void IdleRewardsController::ClaimBoostRewards() {
  ResetBoostsIfNecessary();  // an advertisement takes its time
  ++_usedRewardBoostsAmount;
  _lastRewardBoostUseTime = GameClock.LocalNow();
  ClaimRewardsForTime(RewardsBoostTime(), true);
  Managers::GameMetrics->HandleEvent(GameMetricType::UsedIdleRewardsBoosts,
                                     UsedIdleRewardsBoostGameMetricSpecifications());
  OnClaimed();
}

}  // namespace game
