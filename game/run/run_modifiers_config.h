#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/fighters/enemies/enemy_types.h"

namespace game {

class RunModifierUiHandler;
class StatusCore;

class RunModifierConfig {
 public:
  AUTHORED(engine::None, _type, _icon, _description)
  RunModifierType Type() const { return _type; }
  const Ref<engine::Sprite>& Icon() const { return _icon; }
  std::string Description() const { return _description.Text(); }

 private:
  RunModifierType _type = RunModifierType::AoeOnDeath;
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _description;
};

// How run modifiers look, and by what they act.
class RunModifiersConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _configs, _runModifierUiPrefab, _randomModifierDescription, _enrageStatus,
           _aoeOnDeathStatus, _projectileOnEnemiesStatus, _additionalShieldBonus, _additionalShieldCategories,
           _shieldPillarStatus, _bulbStatus)
  using Status = engine::AssetRef<StatusCore>;

  const RunModifierConfig* GetRunModifierConfig(RunModifierType type) const;  // null: it isn't shown
  std::string GetRunModifierDescription(RunModifierType type) const;          // empty then, like the next
  Ref<engine::Sprite> GetRunModifierIcon(RunModifierType type) const;
  std::string RandomRunModifierDescription() const { return _randomModifierDescription.Text(); }
  const engine::AssetRef<RunModifierUiHandler>& RunModifierUiPrefab() const { return _runModifierUiPrefab; }

  // Of the enemies that a fight's waves bring.
  const Status& EnrageStatus() const { return _enrageStatus; }
  const Status& AoeOnDeathStatus() const { return _aoeOnDeathStatus; }
  const Status& ProjectileOnEnemies() const { return _projectileOnEnemiesStatus; }
  float AdditionalShieldBonus(EnemyShieldCategory category) const;  // in percents

  // Of the player.
  const Status& ShieldPillar() const { return _shieldPillarStatus; }
  const Status& Bulb() const { return _bulbStatus; }
  std::vector<Ref<StatusCore>> GetPlayerStatusesForModifiers(
      const std::vector<RunModifierType>& active) const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<RunModifierConfig> _configs;
  engine::AssetRef<RunModifierUiHandler> _runModifierUiPrefab;
  engine::LocalizedText _randomModifierDescription;  // of one that isn't drawn yet
  Status _enrageStatus, _aoeOnDeathStatus, _projectileOnEnemiesStatus;
  float _additionalShieldBonus = 25;
  std::vector<EnemyShieldCategory> _additionalShieldCategories;
  Status _shieldPillarStatus, _bulbStatus;
};

}  // namespace game
