#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/unique_id.h"

namespace game {

class FighterEntity;
class PassiveConfig;
class StatusCore;

// Another status in place of the usual one, for a player who holds a passive.
struct StatusModifier {
  AUTHORED(engine::None, PassiveCondition, ModifiedStatusReference)
  Ref<PassiveConfig> PassiveCondition;
  engine::AssetRef<engine::SceneObject> ModifiedStatusReference;
};

class StatusConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _id, _baseStatusReference, _modifiers)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }

  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;  // a template
  Ref<StatusCore> GetStatusForPassive(const Ref<PassiveConfig>& passive) const;

 private:
  std::string _id;
  engine::AssetRef<engine::SceneObject> _baseStatusReference;
  std::vector<StatusModifier> _modifiers;
};

// How content names a status.
class StatusPicker {
 public:
  AUTHORED(engine::None, _useStatusConfig, _statusCore, _statusReference, _statusConfig)

  StatusPicker() = default;
  explicit StatusPicker(Ref<StatusCore> status) : _statusCore(status) {}

  bool UseStatusConfig() const { return _useStatusConfig; }
  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;  // a template
  Ref<StatusCore> GetStatusForPassive(const Ref<PassiveConfig>& passive) const;

 private:
  bool _useStatusConfig = false;
  Ref<StatusCore> _statusCore;
  engine::AssetRef<engine::SceneObject> _statusReference;
  Ref<StatusConfig> _statusConfig;
};

}  // namespace game
