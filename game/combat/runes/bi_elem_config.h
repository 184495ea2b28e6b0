#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/unique_id.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"
#include "game/core/texts/describable.h"

namespace game {

class BiElemSkillCore;

// The skill that two schools have together.
class BiElemConfig : public engine::Asset, public IDescribableItem, public IDescribableFighterItem {
 public:
  AUTHORED(engine::Asset, _icon, _analyticsName, _schools, _biElemPrefab, _name, _description, _skillCharges,
           _skillCooldown)

  const std::string& Id() const { return AssetName(); }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string AnalyticsName() const override { return _analyticsName; }
  std::string Description() const override;  // for the player's fighter
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::Legendary; }
  std::string Name() const override { return _name.Text(); }
  LootChoiceKind LootChoice() const override { return LootChoiceKind::BiElem; }

  const std::vector<School>& Schools() const { return _schools; }
  bool HasSchool(School school) const;
  const engine::AssetRef<BiElemSkillCore>& BiElemPrefab() const { return _biElemPrefab; }
  int SkillCharges() const { return _skillCharges; }
  int SkillCooldown() const { return _skillCooldown; }  // in seconds

 private:
  Ref<engine::Sprite> _icon;
  std::string _analyticsName;
  std::vector<School> _schools;
  engine::AssetRef<BiElemSkillCore> _biElemPrefab;
  engine::LocalizedText _name, _description;
  int _skillCharges = 1, _skillCooldown = 10;
};

// All that there are.
class PlayerBiElemConfigs : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _biElemConfigs)
  using Configs = std::vector<Ref<BiElemConfig>>;

  const Configs& BiElemConfigs() const { return _biElemConfigs; }
  Ref<BiElemConfig> GetBiElemConfig(const std::string& id) const;  // none when there is none
  // What the run may offer: its schools all count in the run, and the player doesn't have it yet.
  Configs GetPossibleBiElemConfigs() const;
  Configs GetBiElemConfigsForSchool(School school) const;
  bool AreSchoolsConverging(School school1, School school2) const;  // two that have something together

 private:
  Configs _biElemConfigs;
};

}  // namespace game
