#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/tables/unique_id.h"

namespace game {

class FighterEntity;
class PassiveConfig;
class StatusCore;

// A status that is replaced by another one while the player has a certain passive.
class StatusConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  struct StatusModifier {
    AUTHORED(engine::None, _passiveCondition, _modifiedStatusReference)
    Ref<PassiveConfig> _passiveCondition;
    engine::AssetRef<StatusCore> _modifiedStatusReference;
  };
  AUTHORED(engine::Asset, _id, _baseStatusReference, _modifiers)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }

  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;  // a template
  Ref<StatusCore> GetStatusForPassive(const Ref<const PassiveConfig>& passive) const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::string _id;
  engine::AssetRef<StatusCore> _baseStatusReference;
  std::vector<StatusModifier> _modifiers;  // the first that fits counts

  template <class Condition>
  Ref<StatusCore> Modified(const Condition& hasPassive) const;
};

// How content names a status.
class StatusPicker {
 public:
  AUTHORED(engine::None, _useStatusConfig, _statusCore, _statusReference, _statusConfig)

  StatusPicker() = default;
  explicit StatusPicker(Ref<StatusCore> status) : _statusCore(status) {}

  bool UseStatusConfig() const { return _useStatusConfig; }
  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;                  // a template
  Ref<StatusCore> GetStatusForPassive(const Ref<const PassiveConfig>& passive) const;  // as if one had it
  // For the FindMistakes of whoever can't do without a status.
  void CheckThatItPicks(const char* field, const engine::FunctionRef<const std::string&>& tell) const;

 private:
  bool _useStatusConfig = false;
  Ref<StatusCore> _statusCore;
  engine::AssetRef<StatusCore> _statusReference;
  Ref<StatusConfig> _statusConfig;
};

}  // namespace game
