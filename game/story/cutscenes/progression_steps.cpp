#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/rewards.h"
#include "game/story/cutscenes/cutscene_action.h"

// Steps of cutscenes: what the player keeps. It is saved when the scene is over.

namespace game {

using namespace engine;

// So that the player can pay for what the scene is about to explain.
class EnsureMinimumCurrencyCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _itemConfig, _minimumAmount)

  Routine ExecuteAction() override {
    auto& inventory = *Managers::Progression->Inventory;
    int missing = _minimumAmount - inventory.AmountOf(_itemConfig->Id());
    if (missing > 0) inventory.UpdateItemAmount(_itemConfig->Id(), missing, false);
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_itemConfig) tell("_itemConfig is missing");
  }

 private:
  Ref<AInventoryItemConfig> _itemConfig;
  int _minimumAmount = 0;
};
CUTSCENE_ACTION(EnsureMinimumCurrency, EnsureMinimumCurrencyCutsceneActionConfig);

class GiveRewardCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _reward, _displayPopup)

  Routine ExecuteAction() override {
    Managers::Progression->ClaimReward(_reward, true, "cutscene", _displayPopup);
    co_return;
  }
  bool OpensPopup() const override { return _displayPopup; }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_reward.RewardItem()) tell("_reward is missing");
  }

 private:
  RewardConfig _reward;
  bool _displayPopup = false;
};
CUTSCENE_ACTION(GiveReward, GiveRewardCutsceneActionConfig);

// For a boss who is beaten by the story, so that missions count it all the same.
class TriggerBossKilledMetricActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _bossEnemy)

  Routine ExecuteAction() override {
    Managers::GameMetrics->HandleEvent(GameMetricType::EnemyKilled,
                                       EnemyKilledGameMetricSpecifications(_bossEnemy));
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_bossEnemy) tell("_bossEnemy is missing");
  }

 private:
  Ref<EnemyConfig> _bossEnemy;
};
CUTSCENE_ACTION(TriggerBossKilledMetric, TriggerBossKilledMetricActionConfig);

class ResetBeginnerJourneyStepCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _stepIndex, _setAsValidated)

  Routine ExecuteAction() override {
    Managers::Progression->BeginnerJourney->ResetStep(_stepIndex, _setAsValidated);
    co_return;
  }

 private:
  int _stepIndex = 0;
  bool _setAsValidated = false;
};
CUTSCENE_ACTION(ResetBeginnerJourneyStep, ResetBeginnerJourneyStepCutsceneActionConfig);

}  // namespace game
