#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/event.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/core/engine_types.h"
#include "game/core/tables/identified_config.h"
#include "game/progression/rewards.h"
#include "game/save/game_mode_records.h"

namespace game {

class IInventoryItemController;
class InventoryItemTrackerConfig;
class PreGeneratedInventoryItemGearConfig;
class UnlockableMechanicConfig;
enum class RewardState;

// One season follows the other, from the first day on. The first is season 0, and so is all time before it.
class BattlePassSeasonsConfig {
 public:
  AUTHORED(engine::None, BattlePassSeason1StartingDate, seasonDurationInDays, gearRewardBySeason)

  int GetCurrentSeason() const;
  engine::Duration GetTimeLeftForCurrentSeason() const;
  bool WasInPastSeason(engine::DateTime date) const;
  bool LiesFarAhead(int season) const;  // nobody can have played in it, unless his clock was wrong
  std::optional<RewardConfig> GetGearRewardForCurrentSeason() const;  // in turn

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const;

 private:
  std::string BattlePassSeason1StartingDate;
  int seasonDurationInDays = 0;
  std::vector<Ref<PreGeneratedInventoryItemGearConfig>> gearRewardBySeason;

  engine::Duration SinceFirstDay() const;
  engine::DateTime StartOf(int season) const;
};

struct BattlePassLevelConfig {
  AUTHORED(engine::None, FreeRewards, PremiumRewards)
  std::vector<RewardConfig> FreeRewards, PremiumRewards;
};

class BattlePassConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, BattlePassUmc, XpItem, XpPerLevel, Seasons, PremiumUnlockerItem,
           PremiumCashShopProduct, BattlePassLevels)
  Ref<UnlockableMechanicConfig> BattlePassUmc;
  Ref<InventoryItemResourceConfig> XpItem;
  int XpPerLevel = 0;
  BattlePassSeasonsConfig Seasons;
  Ref<InventoryItemTrackerConfig> PremiumUnlockerItem;
  Ref<CashShopItemConfig> PremiumCashShopProduct;
  std::vector<BattlePassLevelConfig> BattlePassLevels;

  int Season() const { return Seasons.GetCurrentSeason(); }
  engine::Duration TimeLeftForCurrentSeason() const { return Seasons.GetTimeLeftForCurrentSeason(); }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

class BattlePassController;

class BattlePassRewardController {
 public:
  BattlePassRewardController(RewardConfig config, int rewardLevel, bool isPremium, bool isClaimed)
      : Config(std::move(config)), RewardLevel(rewardLevel), IsPremium(isPremium), _isClaimed(isClaimed) {}
  SerializableBattlePassRewardState ToSerializable() const { return {_isClaimed}; }

  const RewardConfig Config;
  const int RewardLevel;  // counted from 0
  const bool IsPremium;

  RewardState GetCurrentRewardState(const BattlePassController& pass) const;
  bool IsRewardClaimed() const { return _isClaimed; }
  void SetRewardAsClaimed() { _isClaimed = true; }

 private:
  bool _isClaimed;
};
using BattlePassRewardPtr = std::shared_ptr<BattlePassRewardController>;
using BattlePassRewards = std::vector<BattlePassRewardPtr>;

struct BattlePassLevelController {
  BattlePassRewards FreeRewards, PremiumRewards;

  BattlePassRewards GetAllRewards() const;  // the free ones first
  BattlePassRewards GetClaimableRewards(const BattlePassController& pass) const;
  SerializableBattlePassLevelState ToSerializable() const;
};

// The season book. What has been done in a season opens its pages, one after the other; half of what lies in
// them is for those who have bought the season. A new season begins with an empty book. The old one is kept
// until the first stamps of the new one, which are a day's work: the clock may only have been ahead.
class BattlePassController : public engine::Object {
 public:
  BattlePassController(const SerializableBattlePassState* saved,
                       const engine::AssetRef<BattlePassConfig>& config);
  void Dispose();
  SerializableBattlePassState ToSerializable() const;

  const Ref<BattlePassConfig> Config;
  std::vector<BattlePassLevelController> Levels;
  engine::SafeAction<BattlePassController&> OnBattlePassStateUpdated;

  int CurrentTotalXp() const;
  int CurrentLevel() const;
  int CurrentLevelProgression() const;  // towards the next one
  int XpPerLevel() const { return Config->XpPerLevel; }
  int Season() const { return Config->Season(); }
  int SavedSeason() const { return _savedSeason; }  // that stamps and claims belong to

  bool HasBoughtPremium() const;
  bool HasLevelRewardsToClaim() const { return !GetClaimableRewards().empty(); }
  void ClaimLevelReward(const BattlePassRewardPtr& reward);
  void ClaimAllAvailableLevelRewards();
  void CheckIfNewSeason();  // nothing watches the clock

 private:
  int _savedSeason = 0;
  int _shownSeason = 0;  // whose gear lies on the last page

  void InitializeAsNew(int xp);
  void LeaveSeasonAhead();  // that only a wrong clock has shown
  void BuildLevels(const SerializableBattlePassState* saved);
  BattlePassRewards GetClaimableRewards() const;
  void Claim(const BattlePassRewards& rewards);
  void OnXpEarned(const IInventoryItemController& item, int previousAmount);
  void OnPremiumUnlocked(const IInventoryItemController& item, int previousAmount);
};

}  // namespace game
