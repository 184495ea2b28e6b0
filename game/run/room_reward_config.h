#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"

// What the player can get in a room.

namespace game {

class AffixConfig;
class BiElemConfig;
class CutsceneConfig;
class PassiveConfig;
class SkillCore;
class UnlockableMechanicConfig;
enum class AttributeTypeBaseEnum;
enum class RunBonusType;

enum class RoomRewardType {
  Skill = 0,
  Affix = 1,
  Passive = 2,
  FullSequenceBuilder = 3,
  BiElem = 4,
  MerchantGold = 7,
  MaxHp = 22,
  Heal = 23,
  Chest = 29,
  Resource = 31,  // a merchant's ware; as the reward of a room it gives nothing
  RunBonus = 40,
  RandomRunUpgrade = 50,
  AttributePillar = 51,
  SchoolBonusPillar = 52
};

// How the school of a rune or passive is found.
enum class RewardSchool {
  AnySchool = 0,
  MainSchool = 1,
  FirstInBuild = 2,
  InBuild = 5,
  NotInBuild = 6,
  BiElemSynergy = 10,
  OtherSchool = 20
};

enum class RandomRunUpgradeCategory { SequenceElement = 0, RunBonus = 1 };
enum class ForcedRandomRunUpgradeCategory { Skill = 0, Affix = 1, Passive = 2, BiElem = 3, RunBonus = 4 };

// Which pools of a whole build the player may choose from.
enum class FullSequenceBuilderLoot {
  Standard = 0,
  WeeklyStandard = 3,
  WeeklyBossRush = 4,
  WinterEventStart = 5,
  WinterEventMiddle = 6
};

// One choice that isn't left to chance, or not wholly.
class ForcedRandomRunUpgradeConfig {
 public:
  AUTHORED(engine::None, _category, _forceSpecific, _forcedSkill, _forcedAffix, _forcedPassive, _forcedBiElem,
           _sequenceElementRarity, _sequenceElementSchoolType, _runBonusType, _runBonusRarity,
           _runBonusAttributeType, _runBonusSchool)

  ForcedRandomRunUpgradeCategory Category() const { return _category; }

  // A certain skill, rune, passive or twin skill: one of these is set. A twin skill is never drawn.
  bool ForceSpecific() const { return _forceSpecific; }
  const engine::AssetRef<SkillCore>& ForcedSkill() const { return _forcedSkill; }
  const Ref<AffixConfig>& ForcedAffix() const { return _forcedAffix; }
  const Ref<PassiveConfig>& ForcedPassive() const { return _forcedPassive; }
  const Ref<BiElemConfig>& ForcedBiElem() const { return _forcedBiElem; }

  // A skill, rune or passive that is drawn, and by what.
  RarityBaseEnum SequenceElementRarity() const { return _sequenceElementRarity; }
  RewardSchool SequenceElementSchoolType() const { return _sequenceElementSchoolType; }

  // A run bonus.
  game::RunBonusType RunBonusType() const { return _runBonusType; }
  RarityBaseEnum RunBonusRarity() const { return _runBonusRarity; }
  AttributeTypeBaseEnum RunBonusAttributeType() const { return _runBonusAttributeType; }
  School RunBonusSchool() const { return _runBonusSchool; }

 private:
  ForcedRandomRunUpgradeCategory _category = ForcedRandomRunUpgradeCategory::Skill;
  bool _forceSpecific = false;
  engine::AssetRef<SkillCore> _forcedSkill;
  Ref<AffixConfig> _forcedAffix;
  Ref<PassiveConfig> _forcedPassive;
  Ref<BiElemConfig> _forcedBiElem;
  RarityBaseEnum _sequenceElementRarity = RarityBaseEnum::Common;
  RewardSchool _sequenceElementSchoolType = RewardSchool::AnySchool;
  game::RunBonusType _runBonusType{};
  RarityBaseEnum _runBonusRarity = RarityBaseEnum::Common;
  AttributeTypeBaseEnum _runBonusAttributeType{};
  School _runBonusSchool{};
};

// One set of choices.
class RandomRunUpgradeConfig {
 public:
  AUTHORED(engine::None, _upgradeCategory, _skipRevealAnimation, _forcedRandomRunUpgrades)

  RandomRunUpgradeCategory UpgradeCategory() const { return _upgradeCategory; }
  bool SkipRevealAnimation() const { return _skipRevealAnimation; }
  // Then the set is exactly these, and can't be rerolled.
  bool HasForcedRandomRunUpgrades() const { return !_forcedRandomRunUpgrades.empty(); }
  const std::vector<ForcedRandomRunUpgradeConfig>& ForcedRandomRunUpgrades() const {
    return _forcedRandomRunUpgrades;
  }

 private:
  RandomRunUpgradeCategory _upgradeCategory = RandomRunUpgradeCategory::SequenceElement;
  bool _skipRevealAnimation = false;
  std::vector<ForcedRandomRunUpgradeConfig> _forcedRandomRunUpgrades;
};

// Its type decides which fields count.
class RoomRewardConfig {
 public:
  AUTHORED(engine::None, _rewardType, _rewardObject, _rewardSchool, _validRarities, _forceLootedSkill,
           _forcedLootedSkill, _forceLootedAffix, _forcedAffixLoot, _runBonusType, _randomRunUpgrades,
           _fullSequenceBuilderType, _showCutsceneWhenInstantiated, _preventCutsceneShowingUmc,
           _cutsceneWhenInstantiated)

  RoomRewardType RewardType() const { return _rewardType; }
  // What stands in the room, or on a merchant's stand.
  const engine::AssetRef<engine::SceneObject>& RewardObject() const { return _rewardObject; }

  game::RewardSchool RewardSchool() const { return _rewardSchool; }
  const std::vector<RarityBaseEnum>& ValidRarities() const { return _validRarities; }
  bool ForceLootedSkill() const { return _forceLootedSkill; }
  const engine::AssetRef<SkillCore>& ForcedLootedSkill() const { return _forcedLootedSkill; }
  bool ForceLootedAffix() const { return _forceLootedAffix; }
  const Ref<AffixConfig>& ForcedAffixLoot() const { return _forcedAffixLoot; }

  game::RunBonusType RunBonusType() const { return _runBonusType; }
  const std::vector<RandomRunUpgradeConfig>& RandomRunUpgrades() const { return _randomRunUpgrades; }
  FullSequenceBuilderLoot FullSequenceBuilderType() const { return _fullSequenceBuilderType; }

  bool ShowCutsceneWhenInstantiated() const;
  const engine::AssetRef<CutsceneConfig>& CutsceneWhenInstantiated() const {
    return _cutsceneWhenInstantiated;
  }

 private:
  RoomRewardType _rewardType = RoomRewardType::Skill;
  engine::AssetRef<engine::SceneObject> _rewardObject;
  game::RewardSchool _rewardSchool = game::RewardSchool::AnySchool;
  std::vector<RarityBaseEnum> _validRarities;
  bool _forceLootedSkill = false;
  engine::AssetRef<SkillCore> _forcedLootedSkill;
  bool _forceLootedAffix = false;
  Ref<AffixConfig> _forcedAffixLoot;
  game::RunBonusType _runBonusType{};
  std::vector<RandomRunUpgradeConfig> _randomRunUpgrades;  // offered one after another
  FullSequenceBuilderLoot _fullSequenceBuilderType = FullSequenceBuilderLoot::Standard;
  bool _showCutsceneWhenInstantiated = false;
  Ref<UnlockableMechanicConfig> _preventCutsceneShowingUmc;  // once it is unlocked
  engine::AssetRef<CutsceneConfig> _cutsceneWhenInstantiated;
};

}  // namespace game
