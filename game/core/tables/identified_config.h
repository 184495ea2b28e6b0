#pragma once

#include <string>

#include "engine/assets.h"
#include "game/core/tables/unique_id.h"

namespace game {

// A config that saves and tables know by a text of its own, which never changes.
class IdentifiedConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _id)
  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }

 private:
  std::string _id;
};

}  // namespace game
