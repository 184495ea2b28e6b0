#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/core/terms/school.h"
#include "game/run/run_stats.h"

namespace game {

class ProgressionLootsConfig;
class RunBonusesConfig;
class RunComponentsConfig;
class RunModifiersConfig;
class RunSetupController;
class StatusCore;
class UnlockableMechanicConfig;
struct SerializableOngoingRunState;

// A status that every enemy of the run starts with.
struct EnemyGlobalStatusEntry {
  Ref<StatusCore> Status;
  int ScalingLevel = 0, Stacks = 1;
  friend bool operator==(const EnemyGlobalStatusEntry&, const EnemyGlobalStatusEntry&) = default;
};

enum class CurrentRunState { None = 0, InRun = 1, Defeat = 2, Victory = 3 };

// How a run begins, beside what it is made from.
struct RunStart {
  int DifficultyAscensionLevel = 0, RewardsAscensionLevel = 0;
  std::optional<int> Seed{};  // else by chance
  bool SkipEnterPortalCutscene = false;
  School StabilizedSchool = School::None;  // comes first
  std::vector<RunModifierType> AddedModifiers{};
  Ref<ProgressionLootsConfig> ProgressionLootsOverride{};  // in place of the run's own
};

// Leads a run from its start through its rooms to its end, and brings home what it gave.
class RunManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _runEndUiUmc, _runBonusesConfig, _runModifiersConfig, _cantBeginMessage)

  // The run.

  // False when there can be no such run. Then nothing has changed, and nobody pays for it.
  bool StartRun(const RunComponentsConfig& config, const RunStart& start);
  bool ResumeRun(const SerializableOngoingRunState& saved);

  virtual game::CurrentRunState CurrentRunState() const { return _state; }
  std::shared_ptr<RunSetupController> RunSetup;  // of the last run that there was; null before the first
  game::RunStats RunStats;
  bool IsResumingRun = false;  // until the saved room stands again
  bool IsLeavingRun = false;   // until the hub has let the player in

  // Its rooms, for whoever builds them.

  void PreRoomInitialization();
  void OnRoomFinished();                          // the player has left it
  std::optional<double> CurrentRoomStartTime;     // none until the player may act in it
  float RunTimer = 0;                             // seconds, in the rooms before this one
  float RunTime() const;                          // seconds, in all: what is shown, saved and told
  virtual void ApplyPlayerRunModifierStatuses();  // once in a run

  // Its end.

  void RunEndWin();
  // A revive that comes before the delay is over saves the run.
  void RunEndDefeat(float delay, bool isRunReset);
  virtual void RunEndDefeat(bool isRunReset);
  void AbandonRun();
  void BookResult();                                     // takes home what the run gave, once
  void ValidateRunResult(bool waitBeforeLeavingScreen);  // and returns to the hub
  void LeaveRunCleanup();                                // of a run that isn't to be counted, too

  // What this run changes of its fights: see fight_rules.cpp.

  const RunSetupController* CurrentRun() const;  // null outside of runs
  virtual const Ref<game::RunBonusesConfig>& RunBonusesConfig() const { return _runBonusesConfig; }
  virtual const Ref<game::RunModifiersConfig>& RunModifiersConfig() const { return _runModifiersConfig; }
  std::vector<EnemyGlobalStatusEntry> EnemyStatuses;

  void LogDamageStats() const { RunStats.LogRoomDamage(RoomType::Fight); }
  void ResetDamageStats() { RunStats = {}; }

  void OnCreated() override;

 private:
  Ref<UnlockableMechanicConfig> _runEndUiUmc;  // of the map and of the screen at the end
  Ref<game::RunBonusesConfig> _runBonusesConfig;
  Ref<game::RunModifiersConfig> _runModifiersConfig;
  engine::LocalizedText _cantBeginMessage;

  game::CurrentRunState _state = game::CurrentRunState::None;
  bool _playerRunModifierStatusesApplied = false;

  bool IsInRun() const { return _state == game::CurrentRunState::InRun; }
  bool HasEnded() const {  // but isn't booked yet
    return _state == game::CurrentRunState::Victory || _state == game::CurrentRunState::Defeat;
  }

  void LeaveFormerRun();
  void InitializeRunClassData();
  void MiscRunInitialization(float runTimer);
  void LoadRunScene(bool skipProgressionScreen);
  void EnterPortal(bool skipProgressionScreen);  // of the hub: see hub_manager.cpp
  void EndRoomTime();
  void GoToNextRoom();
  void BookExploration();
  void ShowRunEndScreenIfNecessary();
  Routine EndInDefeatLater(float delay, bool isRunReset);
};

}  // namespace game
