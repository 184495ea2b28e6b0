#pragma once

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/unique_id.h"

namespace game {

class FighterEntity;
class StatusCore;

// A status that may differ from fighter to fighter.
class StatusConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _id, _baseStatusReference)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }

  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;  // a template

 private:
  std::string _id;
  engine::AssetRef<StatusCore> _baseStatusReference;
};

// How content names a status.
class StatusPicker {
 public:
  AUTHORED(engine::None, _useStatusConfig, _statusCore, _statusReference, _statusConfig)

  StatusPicker() = default;
  explicit StatusPicker(Ref<StatusCore> status) : _statusCore(status) {}

  bool UseStatusConfig() const { return _useStatusConfig; }
  Ref<StatusCore> GetStatus(const Ref<FighterEntity>& fighter) const;  // a template

 private:
  bool _useStatusConfig = false;
  Ref<StatusCore> _statusCore;
  engine::AssetRef<StatusCore> _statusReference;
  Ref<StatusConfig> _statusConfig;
};

}  // namespace game
