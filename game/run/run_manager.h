#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ordered_map.h"
#include "game/combat/effects/applier_context.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/enemies/enemy_types.h"
#include "game/run/run_modifier_type.h"

namespace game {

class RunBiomeConfig;
class RunBonusesConfig;
class RunSetupController;

// A status that every enemy of the run starts with.
struct EnemyGlobalStatusEntry {
  Ref<StatusCore> Status;
  int ScalingLevel = 0, Stacks = 1;
  friend bool operator==(const EnemyGlobalStatusEntry&, const EnemyGlobalStatusEntry&) = default;
};

enum class CurrentRunState { None = 0, InRun = 1, Defeat = 2, Victory = 3 };

// Who or what dealt damage or gave stacks, as the statistics of a run count them.
enum class DamageSourceType { Skill, Affix, BiElem, Status };

// A run through the floors, as far as its fights ask for it. Outside of a run there is none.
class RunManager {
 public:
  virtual ~RunManager() = default;

  virtual game::CurrentRunState CurrentRunState() const = 0;
  virtual const Ref<game::RunBonusesConfig>& RunBonusesConfig() const = 0;
  std::shared_ptr<RunSetupController> RunSetup;  // of the last run that there was; null before the first
  virtual float RunTime() const = 0;             // seconds, in all: what is shown, saved and told

  virtual void RunEndDefeat(bool isRunReset) = 0;
  virtual void ApplyPlayerRunModifierStatuses() = 0;  // once in a run

  // What this kind of run changes.
  virtual std::optional<int> OverriddenEnemyDamage() const = 0;
  virtual bool PreventsDeath() const = 0;
  virtual const std::vector<RunModifierType>& ActiveRunModifiers() const = 0;
  virtual float AdditionalShieldBonus(EnemyShieldCategory category) const = 0;  // of MoreShieldEnemies
  virtual StatusPicker StatusOf(RunModifierType modifier) const = 0;            // that enemies of a wave get

  // How much of each school there is in what the player fights with.
  virtual const engine::OrderedMap<School, int>& SchoolsAffinities() const = 0;
  virtual School MajorSchool() const = 0;  // of the current area
  virtual Ref<RunBiomeConfig> CurrentBiome() const = 0;
  virtual bool IsInFightRoom() const = 0;  // not between two rooms
  virtual bool IsInBossRoom() const = 0;
  virtual int EnemiesLevel() const = 0;  // in the current room
  virtual int DifficultyAscensionLevel() const = 0;
  virtual int RewardsAscensionLevel() const = 0;
  virtual float GetScaledEnemyHp(float baseHp, int level) const = 0;
  virtual bool IsInFirstRoomOfSubArea() const = 0;  // of the area's first one

  // Statistics.
  virtual void CountDamageToPlayer(const std::string& enemy, int damage) = 0;
  virtual void CountDamageByPlayer(const std::string& source, DamageSourceType type, int damage) = 0;
  virtual void CountStatusStacksByPlayer(const std::string& source, int stacks) = 0;

  std::vector<EnemyGlobalStatusEntry> EnemyStatuses;
};

}  // namespace game
