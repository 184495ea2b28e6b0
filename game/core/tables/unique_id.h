#pragma once

#include <string>

#include "engine/fields.h"

namespace game {

// What tables, saves and servers name by a text of its own.
class IUniquelyIdentifiedObject {
 public:
  virtual ~IUniquelyIdentifiedObject() = default;
  virtual const std::string& Id() const = 0;
  virtual void SetId(std::string id) = 0;
};

}  // namespace game
