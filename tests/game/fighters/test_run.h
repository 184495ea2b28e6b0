#pragma once

#include "engine/enum_names.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/run/run_manager.h"

namespace game {

// A run as long as it exists, with what a test wants to change of it and what it has heard.
struct TestRun : RunManager {
  TestRun() { Managers::Run = this; }

  std::optional<int> EnemyDamage;
  bool IsDeathPrevented = false;
  std::vector<RunModifierType> Modifiers;
  StatusPicker ModifierStatus;
  bool IsInFirstRoom = false;
  engine::OrderedMap<School, int> Affinities;
  game::CurrentRunState State = game::CurrentRunState::InRun;
  bool IsFight = false, IsBoss = false;
  std::vector<std::string> Counted;  // "source 3"
  Ref<game::RunBonusesConfig> Bonuses;

  game::CurrentRunState CurrentRunState() const override { return State; }
  const Ref<game::RunBonusesConfig>& RunBonusesConfig() const override { return Bonuses; }
  Ref<RunBiomeConfig> CurrentBiome() const override { return {}; }
  bool IsInFightRoom() const override { return IsFight; }
  bool IsInBossRoom() const override { return IsBoss; }
  int RewardsAscensionLevel() const override { return 0; }
  std::optional<int> OverriddenEnemyDamage() const override { return EnemyDamage; }
  bool PreventsDeath() const override { return IsDeathPrevented; }
  const std::vector<RunModifierType>& ActiveRunModifiers() const override { return Modifiers; }
  float AdditionalShieldBonus(EnemyShieldCategory) const override { return 0; }
  StatusPicker StatusOf(RunModifierType) const override { return ModifierStatus; }
  const engine::OrderedMap<School, int>& SchoolsAffinities() const override { return Affinities; }
  School MajorSchool() const override { return School::None; }
  int EnemiesLevel() const override { return 0; }
  int DifficultyAscensionLevel() const override { return 0; }
  float GetScaledEnemyHp(float health, int level) const override {
    return FightersManager::GetScaledEnemyHp({0, 40, 80}, 30, health, level);
  }
  bool IsInFirstRoomOfSubArea() const override { return IsInFirstRoom; }
  void RunEndDefeat(bool) override { State = CurrentRunState::Defeat; }
  void ApplyPlayerRunModifierStatuses() override {}
  void CountDamageToPlayer(const std::string& enemy, int damage) override { Count(enemy, damage); }
  void CountDamageByPlayer(const std::string& source, RunStatsDamageOriginType type, int damage) override {
    Count(std::string(engine::NameOf(type)) + " " + source, damage);
  }
  void CountStatusStacksByPlayer(const std::string& source, int stacks) override { Count(source, stacks); }

 private:
  void Count(const std::string& source, int amount) {
    Counted.push_back(source + " " + std::to_string(amount));
  }
};

}  // namespace game
