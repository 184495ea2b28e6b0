#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/combat/effects/value_scaling.h"
#include "game/core/tables/complete_data_table.h"
#include "game/pets_and_trees/upgradable_elements.h"

// What a character of the guild is made of.

namespace engine {
class AnimatorController;
}

namespace game {

class AffixConfig;
class Attributes;
class BiElemConfig;
class CashShopItemConfig;
class GearSlotConfig;
class InventoryItemTrackerConfig;
class PlayerSkillsDataTable;
class SkillCore;
class StatusCore;
class UnlockableMechanicConfig;

struct SequenceInitialAffixSlotConfig {
  AUTHORED(engine::None, Affix, AffixLevel)
  Ref<AffixConfig> Affix;
  int AffixLevel = 0;
};
struct SequenceInitialSkillSlotConfig {
  AUTHORED(engine::None, Skill, SkillLevel, AffixSlots)
  engine::AssetRef<SkillCore> Skill;
  int SkillLevel = 0;
  std::vector<SequenceInitialAffixSlotConfig> AffixSlots;
};
// What a run begins with in hand.
class PlayerInitialSequenceConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _skillSlots, _biElemConfig)
  const std::vector<SequenceInitialSkillSlotConfig>& SkillSlots() const { return _skillSlots; }
  const Ref<game::BiElemConfig>& BiElemConfig() const { return _biElemConfig; }

 private:
  std::vector<SequenceInitialSkillSlotConfig> _skillSlots;
  Ref<game::BiElemConfig> _biElemConfig;
};

// A sequence to try out, with the runes that one may have had before.
class PlayerSequenceConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, SequenceConfig, LowerRarityConfig)
  Ref<PlayerInitialSequenceConfig> SequenceConfig;
  std::vector<Ref<PlayerSequenceConfig>> LowerRarityConfig;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (!SequenceConfig) tell("a sequence needs its SequenceConfig");
  }
};

// Loaded only while the character is played.
class CharacterInGameElements : public engine::Asset {
 public:
  AUTHORED(engine::Asset, AnimatorController, WeaponPrefab, ClassSkills, NonLootableSkills, BaseSequence,
           SequenceDisplayerUi, SoundBank, OnHitEvent)
  Ref<engine::AnimatorController> AnimatorController;
  engine::AssetRef<engine::SceneObject> WeaponPrefab;
  Ref<PlayerSkillsDataTable> ClassSkills;
  std::vector<engine::AssetRef<SkillCore>> NonLootableSkills;
  Ref<PlayerInitialSequenceConfig> BaseSequence;
  engine::AssetRef<engine::SceneObject> SequenceDisplayerUi;
  std::string SoundBank;
  Ref<engine::SoundEvent> OnHitEvent;

  bool CanBeLooted(const SkillCore& skill) const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// From 1 to 5, for whoever has to choose.
struct ClassPlayStyle {
  AUTHORED(engine::None, Offense, Survivability, Mobility, Range, Complexity)
  int Offense = 3, Survivability = 3, Mobility = 3, Range = 3, Complexity = 3;
};

class CharacterProgressionConfig : public ElementProgressionConfig {
 public:
  AUTHORED(ElementProgressionConfig, TechnicalName, IsPlayableClass, Description, Title, CharacterPortrait,
           SplashArt, ShowCaseAnimatorController, _overriddenNpcAnimator, PlayStyle, StarUpgrades,
           UnlockerItem, PurchasableCharacterUmc, CashShopItemSingle, CashShopItemBundle,
           OtherObtainingMethod, Greeting, StartingAttributes, CharacterSkill, CharacterSkillCooldown,
           CharacterSkillCharges, CharacterStatuses, CriticalHitSound, AvailableGearSlots,
           InGameElementsReference, IdleRewardsCharacterAnimation)
  std::string TechnicalName;
  bool IsPlayableClass = true;
  engine::LocalizedText Description, Title;
  Ref<engine::Sprite> CharacterPortrait;
  engine::AssetRef<engine::Sprite> SplashArt;
  engine::AssetRef<engine::AnimatorController> ShowCaseAnimatorController;
  Ref<engine::AnimatorController> NpcAnimator() const;  // for whom the player meets it as
  ClassPlayStyle PlayStyle;

  std::vector<GlobalUpgradePtr> StarUpgrades;    // one for each star
  Ref<InventoryItemTrackerConfig> UnlockerItem;  // none: always there
  Ref<UnlockableMechanicConfig> PurchasableCharacterUmc;
  Ref<CashShopItemConfig> CashShopItemSingle, CashShopItemBundle;
  engine::LocalizedText OtherObtainingMethod;  // of one that isn't sold
  engine::LocalizedText Greeting;              // for whoever chooses

  Ref<Attributes> StartingAttributes;
  engine::AssetRef<SkillCore> CharacterSkill;
  LevelScalableFloat CharacterSkillCooldown;
  LevelScalableInt CharacterSkillCharges;
  std::vector<engine::AssetRef<StatusCore>> CharacterStatuses;
  Ref<engine::SoundEvent> CriticalHitSound;
  std::vector<Ref<GearSlotConfig>> AvailableGearSlots;
  engine::AssetRef<CharacterInGameElements> InGameElementsReference;
  engine::AssetRef<engine::SceneObject> IdleRewardsCharacterAnimation;  // beside the Pot

 private:
  engine::AssetRef<engine::AnimatorController> _overriddenNpcAnimator;  // else that of its in-game elements
};

class ClassesProgressionConfigDataTable : public CompleteDataTable<CharacterProgressionConfig> {};

}  // namespace game
