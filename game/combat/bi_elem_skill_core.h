#pragma once

#include "game/combat/skill_core.h"

namespace game {

// The skill that two schools have together.
class BiElemConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _icon, _analyticsName, _schools)

  const std::string& Id() const { return AssetName(); }
  const Ref<engine::Sprite>& Icon() const { return _icon; }
  const std::string& AnalyticsName() const { return _analyticsName; }
  const std::vector<School>& Schools() const { return _schools; }

 private:
  Ref<engine::Sprite> _icon;
  std::string _analyticsName;
  std::vector<School> _schools;
};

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
