#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/combat/effects_origin.h"
#include "game/combat/skill_context.h"

namespace game {

class SkillBehaviour;

// An extra action of an enemy: behaviours that clips or a boss fight call, beside whatever it is casting.
class LiteSkillCore : public engine::Component, public ICombatEffectsApplier {
 public:
  AUTHORED(engine::Component, _id, _analyticsName, _icon, _localizedName, _localizedDescription, _lootRarity)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string AnalyticsName() const override { return _analyticsName; }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string Name() const override { return _localizedName.Text(); }
  std::string Description() const override { return _localizedDescription.Text(); }
  std::string GetDescription(Ref<FighterEntity>) const override { return Description(); }
  RarityBaseEnum Rarity() const override { return _lootRarity; }
  std::vector<School> Schools() const override { return {School::None}; }

  void InitializeWithContext(const SkillContextPtr& context);

  bool CanBeUsed() const { return !_areSkillBehavioursRunning; }
  void Cast();  // at the nearest opponent; nothing while it is still at it

  void OnDisabled() override { _areSkillBehavioursRunning = false; }  // and what ran is gone

 private:
  std::string _id, _analyticsName;
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _localizedName, _localizedDescription;
  RarityBaseEnum _lootRarity = RarityBaseEnum::None;

  Ref<FighterEntity> _fighter, _target;
  OriginPtr _effectsOriginExtraData;
  std::vector<Ref<SkillBehaviour>> _skillBehaviours;
  size_t _nextBehaviour = 0;
  uint32_t _step = 0;  // what ended before means nothing to it
  bool _areSkillBehavioursRunning = false;

  void ApplyNextQueuedSkillBehaviours();
};

}  // namespace game
