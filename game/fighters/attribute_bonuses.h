#pragma once

#include <map>

namespace game {

enum class AttributeTypeBaseEnum;

// What something adds to attributes: points, or percents of them.
using AttributeBonuses = std::map<AttributeTypeBaseEnum, float>;

}  // namespace game
