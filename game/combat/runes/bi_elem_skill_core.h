#pragma once

#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/terms/rarity.h"

namespace game {

class BiElemSkillCore : public SkillCore {
 public:
  AUTHORED(SkillCore, _config, _completionFallbackDelay)

  const Ref<game::BiElemConfig>& BiElemConfig() const { return _config; }
  const std::string& Id() const override { return _config->Id(); }
  std::string AnalyticsName() const override { return _config->AnalyticsName(); }
  Ref<engine::Sprite> Icon() const override { return _config->Icon(); }
  std::vector<School> Schools() const override { return _config->Schools(); }
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::Legendary; }
  LootChoiceKind LootChoice() const override { return LootChoiceKind::BiElem; }

 protected:
  std::string FighterAnimationName() const override { return "BiElem"; }
  std::string WeaponAnimationName() const override { return "BiElem"; }
  float CompletionFallbackDelay() const override { return _completionFallbackDelay; }

 private:
  Ref<game::BiElemConfig> _config;
  float _completionFallbackDelay = 2;
};

}  // namespace game
