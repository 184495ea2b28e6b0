#include "game/live/battle_pass_controller.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/time/authored_dates.h"
#include "game/core/time/time_utils.h"
#include "game/live/former_period.h"
#include "game/live/missions/mission_controller.h"
#include "game/progression/gear_configs.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BattlePassConfig);

// Seasons.

Duration BattlePassSeasonsConfig::SinceFirstDay() const {
  return GameClock.LocalNow() - DateTime::Parse(BattlePassSeason1StartingDate);
}

int BattlePassSeasonsConfig::GetCurrentSeason() const {
  return seasonDurationInDays > 0 ? std::max(SinceFirstDay().Days(), 0) / seasonDurationInDays : 0;
}

Duration BattlePassSeasonsConfig::GetTimeLeftForCurrentSeason() const {
  return Duration::OfDays(seasonDurationInDays * (GetCurrentSeason() + 1)) - SinceFirstDay();
}

DateTime BattlePassSeasonsConfig::StartOf(int season) const {
  return DateTime::Parse(BattlePassSeason1StartingDate).AddDays(season * seasonDurationInDays);
}

bool BattlePassSeasonsConfig::WasInPastSeason(DateTime date) const {
  int season = GetCurrentSeason();
  return season > 0 && date < StartOf(season);
}

bool BattlePassSeasonsConfig::LiesFarAhead(int season) const {
  DateTime start = StartOf(season);
  return season > GetCurrentSeason() && TimeUtils::Corrected(start) != start;
}

std::optional<RewardConfig> BattlePassSeasonsConfig::GetGearRewardForCurrentSeason() const {
  if (gearRewardBySeason.empty()) return {};
  return RewardConfig(&*gearRewardBySeason[GetCurrentSeason() % gearRewardBySeason.size()], 1);
}

void BattlePassSeasonsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  CheckDate(BattlePassSeason1StartingDate, tell);
  if (seasonDurationInDays < 1) tell("a season lasts a day at least");
  if (gearRewardBySeason.empty()) tell("gearRewardBySeason has no gear");
}

void BattlePassConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  Seasons.FindMistakes(tell);
  if (!BattlePassUmc || !XpItem || !PremiumUnlockerItem || !PremiumCashShopProduct)
    tell("BattlePassUmc, XpItem, PremiumUnlockerItem or PremiumCashShopProduct is missing");
  if (XpPerLevel < 1) tell("XpPerLevel has to be above 0");
  if (BattlePassLevels.empty()) tell("BattlePassLevels has no level");
}

// Levels.

RewardState BattlePassRewardController::GetCurrentRewardState(const BattlePassController& pass) const {
  if (IsPremium && !pass.HasBoughtPremium()) return RewardState::Locked;
  if (RewardLevel >= pass.CurrentLevel()) return RewardState::Locked;
  return _isClaimed ? RewardState::Claimed : RewardState::Claimable;
}

BattlePassRewards BattlePassLevelController::GetAllRewards() const {
  auto all = FreeRewards;
  std::ranges::copy(PremiumRewards, std::back_inserter(all));
  return all;
}

BattlePassRewards BattlePassLevelController::GetClaimableRewards(const BattlePassController& pass) const {
  auto rewards = GetAllRewards();
  std::erase_if(rewards, [&](const auto& reward) {
    return reward->GetCurrentRewardState(pass) != RewardState::Claimable;
  });
  return rewards;
}

SerializableBattlePassLevelState BattlePassLevelController::ToSerializable() const {
  SerializableBattlePassLevelState state;
  for (const auto& reward : FreeRewards) state.FreeRewards.push_back(reward->ToSerializable());
  for (const auto& reward : PremiumRewards) state.PremiumRewards.push_back(reward->ToSerializable());
  return state;
}

// The book.

BattlePassController::BattlePassController(const SerializableBattlePassState* saved,
                                           const AssetRef<BattlePassConfig>& config)
    : Config(config.Load()) {
  if (saved) {
    _savedSeason = saved->Season;
    BuildLevels(saved);
  } else {
    InitializeAsNew(0);
  }
  auto& updated = Managers::Progression->Inventory->OnItemAmountUpdated;
  updated += {this, &BattlePassController::OnXpEarned};
  updated += {this, &BattlePassController::OnPremiumUnlocked};
}

void BattlePassController::Dispose() {
  auto& updated = Managers::Progression->Inventory->OnItemAmountUpdated;
  updated -= {this, &BattlePassController::OnXpEarned};
  updated -= {this, &BattlePassController::OnPremiumUnlocked};
}

SerializableBattlePassState BattlePassController::ToSerializable() const {
  SerializableBattlePassState state{_savedSeason, {}};
  for (const auto& level : Levels) state.Levels.push_back(level.ToSerializable());
  return state;
}

// The season comes first: that the old experience goes is heard here, too.
void BattlePassController::InitializeAsNew(int xp) {
  _savedSeason = Season();
  BuildLevels(nullptr);
  if (CurrentTotalXp() != xp)
    Managers::Progression->Inventory->SetItemAmount(Config->XpItem->Id(), xp, false);
}

void BattlePassController::BuildLevels(const SerializableBattlePassState* saved) {
  using SavedRewards = std::vector<SerializableBattlePassRewardState>;
  auto build = [](const std::vector<RewardConfig>& configs, const SavedRewards& states, int level,
                  bool isPremium) {
    BattlePassRewards rewards;
    for (size_t i = 0; i < configs.size(); ++i)
      rewards.push_back(std::make_shared<BattlePassRewardController>(
          configs[i], level, isPremium, i < states.size() && states[i].IsRewardClaimed));
    return rewards;
  };

  _shownSeason = Season();
  Levels.clear();
  const auto& configs = Config->BattlePassLevels;
  for (size_t i = 0; i < configs.size(); ++i) {
    auto premium = configs[i].PremiumRewards;
    if (i + 1 == configs.size())
      if (auto gear = Config->Seasons.GetGearRewardForCurrentSeason()) premium.push_back(*gear);
    auto state = saved && i < saved->Levels.size() ? saved->Levels[i] : SerializableBattlePassLevelState();
    int level = static_cast<int>(i);
    Levels.push_back({build(configs[i].FreeRewards, state.FreeRewards, level, false),
                      build(premium, state.PremiumRewards, level, true)});
  }
}

namespace {
using FormerBook = FormerPeriod<SerializableBattlePassState>;
constexpr auto FormerBookKey = "former-season-book";

void ClaimAgain(const BattlePassRewards& rewards,
                const std::vector<SerializableBattlePassRewardState>& former) {
  for (size_t i = 0; i < std::min(rewards.size(), former.size()); ++i)
    if (former[i].IsRewardClaimed) rewards[i]->SetRewardAsClaimed();
}
}  // namespace

// What was done in it counts in the present one, on top of what that had before.
void BattlePassController::LeaveSeasonAhead() {
  if (!Config->Seasons.LiesFarAhead(_savedSeason)) return;
  _savedSeason = Season();
  auto former = FormerBook::Take(FormerBookKey);
  if (!former || former->State.Season != Season()) return;
  const auto& levels = former->State.Levels;
  for (size_t i = 0; i < std::min(Levels.size(), levels.size()); ++i) {
    ClaimAgain(Levels[i].FreeRewards, levels[i].FreeRewards);
    ClaimAgain(Levels[i].PremiumRewards, levels[i].PremiumRewards);
  }
  Managers::Progression->Inventory->UpdateItemAmount(Config->XpItem->Id(), former->Currency, false);
  SaveCurrentProgression();  // it is kept nowhere else any more
}

void BattlePassController::CheckIfNewSeason() {
  LeaveSeasonAhead();
  if (_shownSeason == Season()) return;
  auto kept = ToSerializable();
  BuildLevels(&kept);
  OnBattlePassStateUpdated.Invoke(*this);
}

int BattlePassController::CurrentTotalXp() const {
  if (_savedSeason < Season()) return 0;
  return Managers::Progression->Inventory->AmountOf(Config->XpItem->Id());
}
int BattlePassController::CurrentLevel() const {
  return XpPerLevel() > 0
             ? std::min(CurrentTotalXp() / XpPerLevel(), static_cast<int>(Config->BattlePassLevels.size()))
             : 0;
}
int BattlePassController::CurrentLevelProgression() const {
  return std::min(CurrentTotalXp() - CurrentLevel() * XpPerLevel(), XpPerLevel());
}

bool BattlePassController::HasBoughtPremium() const {
  const auto* unlocker = dynamic_cast<const InventoryItemTrackerController*>(
      Managers::Progression->Inventory->Find(Config->PremiumUnlockerItem->Id()));
  if (!unlocker) return false;
  auto bought = Managers::CashShop->GetItemController(Config->PremiumCashShopProduct)->LastPurchaseDate;
  return !Config->Seasons.WasInPastSeason(std::max(unlocker->ObtainingTime(), bought));
}

BattlePassRewards BattlePassController::GetClaimableRewards() const {
  BattlePassRewards rewards;
  for (const auto& level : Levels)
    std::ranges::copy(level.GetClaimableRewards(*this), std::back_inserter(rewards));
  return rewards;
}

void BattlePassController::ClaimLevelReward(const BattlePassRewardPtr& reward) {
  if (reward->GetCurrentRewardState(*this) == RewardState::Claimable) Claim({reward});
}
void BattlePassController::ClaimAllAvailableLevelRewards() { Claim(GetClaimableRewards()); }

void BattlePassController::Claim(const BattlePassRewards& rewards) {
  std::vector<RewardConfig> granted;
  for (const auto& reward : rewards) {
    reward->SetRewardAsClaimed();
    granted.push_back(reward->Config);
  }
  Managers::Progression->ClaimRewards(granted, true, fmt::format("battlePass_{}", Season()));
  CheckIfNewSeason();
  OnBattlePassStateUpdated.Invoke(*this);
}

void BattlePassController::OnXpEarned(const IInventoryItemController& item, int previousAmount) {
  if (item.Id() != Config->XpItem->Id()) return;
  if (int earned = item.Amount() - previousAmount; earned > 0) {
    if (_savedSeason < Season()) {
      FormerBook{ToSerializable(), previousAmount}.Keep(FormerBookKey);
      InitializeAsNew(earned);
    }
  }
  CheckIfNewSeason();
  OnBattlePassStateUpdated.Invoke(*this);
}
void BattlePassController::OnPremiumUnlocked(const IInventoryItemController& item, int) {
  if (item.Id() == Config->PremiumUnlockerItem->Id()) OnBattlePassStateUpdated.Invoke(*this);
}

}  // namespace game
