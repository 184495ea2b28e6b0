#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/combat/effects/effect_chain.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/tables/data_table.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/skill_types.h"

namespace game {

class AffixContext;
class AffixCore;
struct HitDescription;

// A rune that can be set into a skill.
class AffixConfig : public engine::Asset, public IUniquelyIdentifiedObject, public IDescribableItem {
 public:
  AUTHORED(engine::Asset, _id, _icon, _analyticsName, _affix, _rarity, _school, _name, _description)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string AnalyticsName() const override { return _analyticsName.empty() ? _id : _analyticsName; }
  std::string Description() const override { return _description.Text(); }
  RarityBaseEnum Rarity() const override { return _rarity; }
  std::string Name() const override { return _name.Text(); }
  LootChoiceKind LootChoice() const override { return LootChoiceKind::Affix; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  game::School School() const { return _school; }
  Ref<AffixCore> Affix() const { return _affix.Load(); }  // a template

 private:
  std::string _id;
  Ref<engine::Sprite> _icon;
  std::string _analyticsName;  // its id, if it has none
  engine::AssetRef<AffixCore> _affix;
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
  game::School _school = game::School::None;
  engine::LocalizedText _name, _description;
};

// All that there are.
class AffixesDataTable : public DataTable<AffixConfig> {};

// Runs the effects below it, one after another, when its affix says so.
class AffixBehaviour : public engine::Component {
 public:
  enum class AffixApplyConditions {
    None = 0,
    SkillHitIsCritical = 1,
    StackAmountCaster = 2,
    StackAmountTarget = 3
  };
  enum class OverrideTargetType { ClosestEnemy = 0 };

  AUTHORED(engine::Component, _applyConditions, _delay, _status, _minStackAmount, _maxStackAmount,
           _overrideTarget, _overrideTargetType, _maxDistanceToTarget, _closestEnemyRank)

  // False when its condition doesn't hold.
  bool StartBehaviour(const Ref<FighterEntity>& caster, Ref<FighterEntity> target, const OriginPtr& origin);

  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  AffixApplyConditions _applyConditions = AffixApplyConditions::None;
  float _delay = -1;                             // seconds
  StatusPicker _status;                          // whose stacks the condition counts
  int _minStackAmount = 0, _maxStackAmount = 0;  // both count
  bool _overrideTarget = false;                  // takes another one than the skill's
  OverrideTargetType _overrideTargetType = OverrideTargetType::ClosestEnemy;
  float _maxDistanceToTarget = 0;
  int _closestEnemyRank = 0;  // 0 is the nearest

  std::vector<Ref<CombatEffect>> _effects;

  Ref<FighterEntity> OtherTarget(const FighterEntity& caster) const;  // none when nobody is near
  bool HasStacks(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& carrier) const;
  bool CanApply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                const OriginPtr& origin) const;
  Routine StartLater(EffectApplication application);
};

// What an affix adds to a skill: before each cast, on its hits, and after it.
class AffixCore : public engine::Component, public ICombatEffectsApplier {
 public:
  AUTHORED(engine::Component, _id, _icon, _preSkillBehavioursParent, _onHitBehavioursParent,
           _postSkillBehavioursParent, _affixType, _linkedStatus)

  Ref<AffixConfig> Config;
  std::shared_ptr<AffixContext> Context;  // of an instance

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string AnalyticsName() const override { return Config->AnalyticsName(); }
  std::string Description() const override { return Config->Description(); }
  std::string GetDescription(Ref<FighterEntity>) const override { return Description(); }
  RarityBaseEnum Rarity() const override { return Config->Rarity(); }
  std::string Name() const override { return Config->Name(); }
  LootChoiceKind LootChoice() const override { return LootChoiceKind::Affix; }
  std::vector<School> Schools() const override { return {AffixSchool()}; }

  School AffixSchool() const { return Config->School(); }
  game::AffixType AffixType() const { return _affixType; }
  std::vector<Ref<StatusCore>> GetLinkedStatuses(const Ref<FighterEntity>& fighter) const;

  // The hooks of its skill.
  void PreSkillStartBehaviour(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                              const OriginPtr& skillOrigin);
  void OnSkillHitBehaviour(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                           const std::shared_ptr<const HitDescription>& hit, const OriginPtr& skillOrigin);
  void PostSkillEndBehaviour(Ref<FighterEntity> caster, const OriginPtr& skillOrigin);

  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  using Behaviours = std::vector<Ref<AffixBehaviour>>;

  std::string _id;
  Ref<engine::Sprite> _icon;
  Ref<engine::SceneObject> _preSkillBehavioursParent, _onHitBehavioursParent, _postSkillBehavioursParent;
  game::AffixType _affixType = game::AffixType::OnHit;
  std::vector<StatusPicker> _linkedStatus;  // that the description names

  Behaviours _preSkillBehaviours, _onHitBehaviours, _postSkillBehaviours;
  int _onHitCounter = 0;  // since the cast began

  // Whether there was anything to do.
  bool Start(const Behaviours& behaviours, const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) const;
};

// An affix that somebody has, or may get.
class AffixContext : public CombatEffectsApplierContext, public std::enable_shared_from_this<AffixContext> {
 public:
  // Works only once its applier is instantiated.
  AffixContext(Ref<FighterEntity> caster, Ref<game::AffixConfig> affixConfig, int scalingLevel);

  void InstantiateApplier();  // a copy of the template, below the caster's skills
  std::shared_ptr<AffixContext> Copy(bool instantiateApplier) const;

  Ref<game::AffixConfig> AffixConfig;
  Ref<AffixCore> Affix;  // the template until it is instantiated

  Ref<ICombatEffectsApplier> Applier() const override { return Affix; }
  RarityBaseEnum Rarity() const override { return AffixConfig->Rarity(); }
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  std::vector<School> ScalingSchools() const override { return {AffixConfig->School()}; }

 protected:
  Ref<engine::SceneObject> ApplierObject() const override { return &Affix->Owner(); }
};
using AffixContextPtr = std::shared_ptr<AffixContext>;

}  // namespace game
