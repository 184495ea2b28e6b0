#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"

namespace game {

enum class AttributeTypeBaseEnum;
enum class RunBonusType;

// How a kind of run bonus is shown.
class RunBonusConfig {
 public:
  AUTHORED(engine::None, _runBonusType, _name, _description, _icon)
  game::RunBonusType RunBonusType() const { return _runBonusType; }
  std::string Name() const { return _name.Text(); }
  std::string Description() const { return _description.Text(); }
  const Ref<engine::Sprite>& Icon() const { return _icon; }

 private:
  game::RunBonusType _runBonusType{};
  engine::LocalizedText _name, _description;
  Ref<engine::Sprite> _icon;
};

// How much run bonuses give, in percents. Each is offered only at the rarities that stand here.
class RunBonusesConfig : public engine::Asset {
 public:
  struct BonusByAttribute {
    AUTHORED(engine::None, _attribute, _bonusPercent)
    AttributeTypeBaseEnum _attribute{};
    int _bonusPercent = 0;
  };
  struct AttributeBonusesForRarity {
    AUTHORED(engine::None, _rarity, _bonusesByAttribute)
    RarityBaseEnum _rarity = RarityBaseEnum::Common;
    std::vector<BonusByAttribute> _bonusesByAttribute;
  };
  struct SchoolDamageAmountForRarity {
    AUTHORED(engine::None, _rarity, _schoolDamageAmount)
    RarityBaseEnum _rarity = RarityBaseEnum::Common;
    int _schoolDamageAmount = 0;
  };
  struct HealAmountForRarity {
    AUTHORED(engine::None, _rarity, _healAmount)
    RarityBaseEnum _rarity = RarityBaseEnum::Common;
    int _healAmount = 0;
  };
  AUTHORED(engine::Asset, _attributeBonusesByRarity, _schoolDamageBonusByRarity, _healAmountByRarity,
           _lootChoiceConfigs)

  // 0 for what isn't listed.
  int AttributeBonus(RarityBaseEnum rarity, AttributeTypeBaseEnum attribute) const;
  int SchoolDamageBonus(RarityBaseEnum rarity) const;
  int HealAmount(RarityBaseEnum rarity) const;
  const RunBonusConfig* GetBonusConfig(RunBonusType type) const;  // null when there is none
  bool HasBonusesOf(RarityBaseEnum rarity) const;

  const std::vector<AttributeBonusesForRarity>& AttributeBonusesByRarity() const {
    return _attributeBonusesByRarity;
  }
  const std::vector<SchoolDamageAmountForRarity>& SchoolDamageBonusByRarity() const {
    return _schoolDamageBonusByRarity;
  }
  const std::vector<HealAmountForRarity>& HealAmountByRarity() const { return _healAmountByRarity; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<AttributeBonusesForRarity> _attributeBonusesByRarity;
  std::vector<SchoolDamageAmountForRarity> _schoolDamageBonusByRarity;
  std::vector<HealAmountForRarity> _healAmountByRarity;
  std::vector<RunBonusConfig> _lootChoiceConfigs;
};

}  // namespace game
