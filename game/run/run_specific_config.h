#pragma once

#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/core/terms/game_mode.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/core/terms/school.h"
#include "game/fighters/attributes.h"
#include "game/progression/rewards.h"

namespace game {

class BossConfigsByBiome;
class CharacterProgressionConfig;
class PlayerInitialSequenceConfig;
class ProgressionLootsConfig;
class RoomSetupConfig;
class SkillCore;
class StatusCore;

// A room, and the one that takes its place where the player may choose anew.
class RerollableSkillConfig {
 public:
  AUTHORED(engine::None, _baseReward, _rerollableReward)
  const Ref<RoomSetupConfig>& BaseReward() const { return _baseReward; }
  const Ref<RoomSetupConfig>& RerollableReward() const { return _rerollableReward; }

 private:
  Ref<RoomSetupConfig> _baseReward, _rerollableReward;
};
class RerollableRewardsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _rerollableRewardsConfig)
  const std::vector<RerollableSkillConfig>& Config() const { return _rerollableRewardsConfig; }

 private:
  std::vector<RerollableSkillConfig> _rerollableRewardsConfig;
};

class BlacklistedSkillsByCharacter {
 public:
  AUTHORED(engine::None, _character, _skills)
  const Ref<CharacterProgressionConfig>& Character() const { return _character; }
  const std::vector<engine::AssetRef<SkillCore>>& Skills() const { return _skills; }

 private:
  Ref<CharacterProgressionConfig> _character;
  std::vector<engine::AssetRef<SkillCore>> _skills;
};

class OverriddenInitialSequence {
 public:
  AUTHORED(engine::None, _character, _initialSequence, _sequenceUiObject)
  const Ref<CharacterProgressionConfig>& Character() const { return _character; }
  const Ref<PlayerInitialSequenceConfig>& InitialSequence() const { return _initialSequence; }
  const engine::AssetRef<engine::SceneObject>& SequenceUiObject() const { return _sequenceUiObject; }

 private:
  Ref<CharacterProgressionConfig> _character;
  Ref<PlayerInitialSequenceConfig> _initialSequence;
  engine::AssetRef<engine::SceneObject> _sequenceUiObject;  // that shows it
};

// What a run is played for, what it brings, and how it differs from others of its shape. Two with the same id
// are the same.
class RunSpecificConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _analyticsName, _name, _description, _modifiersDescription, _gameMode,
           _forceSchoolOrder, _schoolsOrder, _bossConfigsByBiome, _rerollableSkillsAmount,
           _rerollableRewardsConfig, _progressionLoots, _attemptRewards, _completionRewards,
           _inRunCurrenciesToDisplay, _disableProgressionScreen, _disableRunEndScreen, _modifiers,
           _additionalRandomModifiersAmount, _randomModifiersPool, _overrideFountainHealing,
           _overriddenFountainHealing, _preventDeath, _forceCharacter, _forcedCharacter, _disablePet,
           _blacklistedSkills, _overrideInitialSequence, _overriddenSequences, _overrideInitialAttributes,
           _overriddenAttributes, _playerStatuses, _overrideEnemyDamage, overriddenEnemyDamage,
           _randomizeSkills)

  const std::string& AnalyticsName() const { return _analyticsName.empty() ? Id() : _analyticsName; }
  std::string Name() const { return TextOrError(_name); }
  std::string Description() const { return TextOrError(_description); }
  std::string ModifiersDescription() const { return _modifiersDescription.Text(); }
  game::GameMode GameMode() const { return _gameMode; }

  // What its rooms hold.
  bool ForceSchoolOrder() const { return _forceSchoolOrder; }  // else by chance
  const std::vector<School>& SchoolsOrder() const { return _schoolsOrder; }
  const Ref<game::BossConfigsByBiome>& BossConfigsByBiome() const { return _bossConfigsByBiome; }
  int RerollableSkillsAmount() const { return _rerollableSkillsAmount; }  // of rooms
  const Ref<game::RerollableRewardsConfig>& RerollableRewardsConfig() const {
    return _rerollableRewardsConfig;
  }

  // What it brings home.
  const Ref<ProgressionLootsConfig>& ProgressionLoots() const { return _progressionLoots; }  // may be missing
  const std::vector<RewardConfig>& AttemptRewards() const { return _attemptRewards; }  // however it ends
  const std::vector<RewardConfig>& CompletionRewards() const { return _completionRewards; }  // with a victory
  const std::vector<Ref<AInventoryItemConfig>>& InRunCurrenciesToDisplay() const {
    return _inRunCurrenciesToDisplay;
  }

  bool DisableProgressionScreen() const { return _disableProgressionScreen; }
  bool DisableRunEndScreen() const { return _disableRunEndScreen; }

  const std::vector<RunModifierType>& RunModifiers() const { return _modifiers; }
  int AdditionalRandomModifiersAmount() const { return _additionalRandomModifiersAmount; }
  const std::vector<RunModifierType>& RunModifiersPool() const { return _randomModifiersPool; }

  bool OverrideFountainHealing() const { return _overrideFountainHealing; }
  int OverriddenFountainHealing() const { return _overriddenFountainHealing; }  // percents of all health
  bool ShowAdsOnFountains() const { return false; }
  bool PreventDeath() const { return _preventDeath; }
  bool OverrideEnemyDamage() const { return _overrideEnemyDamage; }
  int OverriddenEnemyDamage() const { return overriddenEnemyDamage; }  // of each hit

  // Who plays it, and with what.
  bool ForceCharacter() const { return _forceCharacter; }
  const Ref<CharacterProgressionConfig>& ForcedCharacter() const { return _forcedCharacter; }
  bool DisablePet() const { return _disablePet; }
  const std::vector<BlacklistedSkillsByCharacter>& BlacklistedSkills() const { return _blacklistedSkills; }
  bool OverrideInitialSequence() const { return _overrideInitialSequence; }
  // Null for a character that begins with its own.
  const OverriddenInitialSequence* OverriddenInitialSequenceForCharacter(
      const std::string& characterId) const;
  bool OverrideInitialAttributes() const { return _overrideInitialAttributes; }
  const std::vector<OverriddenAttribute>& OverriddenAttributes() const { return _overriddenAttributes; }
  const std::vector<engine::AssetRef<StatusCore>>& PlayerStatuses() const { return _playerStatuses; }
  bool RandomizeSkills() const { return _randomizeSkills; }  // each cast is a surprise

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  friend bool operator==(const RunSpecificConfig& a, const RunSpecificConfig& b) { return a.Id() == b.Id(); }

 private:
  std::string _analyticsName;  // its id, if it has none
  engine::LocalizedText _name, _description, _modifiersDescription;
  game::GameMode _gameMode{};
  bool _forceSchoolOrder = false;
  std::vector<School> _schoolsOrder;
  Ref<game::BossConfigsByBiome> _bossConfigsByBiome;
  int _rerollableSkillsAmount = 0;
  Ref<game::RerollableRewardsConfig> _rerollableRewardsConfig;
  Ref<ProgressionLootsConfig> _progressionLoots;
  std::vector<RewardConfig> _attemptRewards, _completionRewards;
  std::vector<Ref<AInventoryItemConfig>> _inRunCurrenciesToDisplay;
  bool _disableProgressionScreen = false, _disableRunEndScreen = false;
  std::vector<RunModifierType> _modifiers;
  int _additionalRandomModifiersAmount = 0;
  std::vector<RunModifierType> _randomModifiersPool;
  bool _overrideFountainHealing = false;
  int _overriddenFountainHealing = 0;
  bool _preventDeath = false;
  bool _forceCharacter = false;
  Ref<CharacterProgressionConfig> _forcedCharacter;
  bool _disablePet = false;
  std::vector<BlacklistedSkillsByCharacter> _blacklistedSkills;
  bool _overrideInitialSequence = false;
  std::vector<OverriddenInitialSequence> _overriddenSequences;
  bool _overrideInitialAttributes = false;
  std::vector<OverriddenAttribute> _overriddenAttributes;
  std::vector<engine::AssetRef<StatusCore>> _playerStatuses;
  bool _overrideEnemyDamage = false;
  int overriddenEnemyDamage = 0;
  bool _randomizeSkills = false;

  static std::string TextOrError(const engine::LocalizedText& text) {
    return text.IsSet() ? text.Text() : "Error - no description";
  }
};

class RunSpecificsConfigDataTable : public CompleteDataTable<RunSpecificConfig> {};

}  // namespace game
