#pragma once

#include "engine/component.h"
#include "game/run/run_manager.h"

namespace game {

// A run that is what the test says, and writes down what it is told.
class TestRun : public engine::Component, public RunManager {
 public:
  AUTHORED(engine::Component)

  std::optional<int> EnemyDamage;
  bool IsDeathPrevented = false;
  std::vector<RunModifierType> Modifiers;
  StatusPicker ModifierStatus;
  std::vector<std::string> Counted;

  void OnCreated() override;
  std::optional<int> OverriddenEnemyDamage() const override { return EnemyDamage; }
  bool PreventsDeath() const override { return IsDeathPrevented; }
  const std::vector<RunModifierType>& ActiveRunModifiers() const override { return Modifiers; }
  float AdditionalShieldBonus(EnemyShieldCategory) const override { return 0; }
  StatusPicker StatusOf(RunModifierType) const override { return ModifierStatus; }
  int EnemiesLevel() const override { return 0; }
  int DifficultyAscensionLevel() const override { return 0; }
  float GetScaledEnemyHp(float baseHp, int level) const override;
  bool IsInFirstRoomOfSubArea() const override { return false; }
  void CountDamageToPlayer(const std::string& enemy, int damage) override;
  void CountDamageByPlayer(const std::string& source, DamageSourceType type, int damage) override;
  void CountStatusStacksByPlayer(const std::string&, int) override {}
};

}  // namespace game
