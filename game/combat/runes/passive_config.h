#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/tables/data_table.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"
#include "game/core/texts/describable.h"

namespace game {

enum class PassiveType { Generic = 0, Special = 1 };

// A bonus for the whole run. It may give the player a status, and statuses may be replaced by others while
// the player has it.
class PassiveConfig : public engine::Asset,
                      public IUniquelyIdentifiedObject,
                      public IDescribableItem,
                      public IDescribableFighterItem {
 public:
  AUTHORED(engine::Asset, _id, _name, _icon, _description, _linkedStatuses, _analyticsName, _school,
           _passiveType, _applyStatusOnFighter, _statusPicker)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  std::string Name() const override { return _name.Text(); }
  Ref<engine::Sprite> Icon() const override { return _icon; }
  std::string AnalyticsName() const override { return _analyticsName.empty() ? _id : _analyticsName; }
  std::string Description() const override;  // for the player's fighter
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::Epic; }
  LootChoiceKind LootChoice() const override { return LootChoiceKind::Passive; }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  std::vector<Ref<StatusCore>> GetLinkedStatuses(const Ref<FighterEntity>& fighter) const;

  game::School School() const { return _school; }
  game::PassiveType PassiveType() const { return _passiveType; }
  bool ApplyStatusOnFighter() const { return _applyStatusOnFighter; }
  const StatusPicker& Status() const { return _statusPicker; }

  friend bool operator==(const PassiveConfig& a, const PassiveConfig& b) { return a._id == b._id; }

 private:
  std::string _id;
  engine::LocalizedText _name;
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _description;
  std::vector<StatusPicker> _linkedStatuses;  // that the description names
  std::string _analyticsName;                 // its id, if it has none
  game::School _school = game::School::None;
  game::PassiveType _passiveType = game::PassiveType::Generic;
  bool _applyStatusOnFighter = false;
  StatusPicker _statusPicker;
};

class FighterPassivesDataTable : public DataTable<PassiveConfig> {};

// All that runs can offer, and the two of each school.
class PlayerPassivesConfig : public engine::Asset {
 public:
  struct PlayerPassiveConfig {
    AUTHORED(engine::None, _school, _genericPassive, _specialPassive)
    game::School _school = game::School::None;
    Ref<PassiveConfig> _genericPassive, _specialPassive;
  };
  AUTHORED(engine::Asset, _passives, _playerPassiveConfigs)

  const std::vector<Ref<PassiveConfig>>& Passives() const { return _passives; }
  Ref<PassiveConfig> GetPassive(School school, PassiveType passiveType) const;  // throws when there is none
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<Ref<PassiveConfig>> _passives;
  std::vector<PlayerPassiveConfig> _playerPassiveConfigs;
};

}  // namespace game
