#pragma once

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/combat/skills/skill_context.h"
#include "game/core/terms/rarity.h"

namespace game {

// A skill as players read of it. Its schools are those of whoever has it.
class DescribedSkill : public engine::Component, public ICombatEffectsApplier {
 public:
  AUTHORED(engine::Component, _id, _analyticsName, _icon, _localizedName, _localizedDescription, _lootRarity)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string AnalyticsName() const override { return _analyticsName.empty() ? _id : _analyticsName; }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string Name() const override { return _localizedName.Text(); }
  std::string Description() const override { return _localizedDescription.Text(); }
  std::string GetDescription(Ref<FighterEntity>) const override { return Description(); }
  RarityBaseEnum Rarity() const override { return _lootRarity; }
  std::vector<School> Schools() const override { return {School::None}; }

 private:
  std::string _id, _analyticsName;  // the second only where they differ
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _localizedName, _localizedDescription;
  RarityBaseEnum _lootRarity = RarityBaseEnum::None;
};

}  // namespace game
