#pragma once

#include <array>

#include "engine/assets.h"
#include "engine/ordered_map.h"
#include "game/core/terms/attribute_type.h"

namespace game {

// What a character or an enemy starts with. An attribute that is missing has its default.
class Attributes : public engine::Asset {
 public:
  AUTHORED(engine::Asset, FixedAttributes)
  engine::OrderedMap<AttributeTypeBaseEnum, float> FixedAttributes;
};

// A value that a run imposes on the player.
struct OverriddenAttribute {
  AUTHORED(engine::None, Attribute, Value)
  AttributeTypeBaseEnum Attribute = AttributeTypeBaseEnum::Hp;
  float Value = 0;
};

// The final values of a fighter at one moment. Made without a fighter it holds the defaults.
class AttributesSnapshot {
 public:
  AttributesSnapshot();
  float operator[](const AttributeType& attribute) const { return _values[attribute.Index()]; }
  float& operator[](const AttributeType& attribute) { return _values[attribute.Index()]; }

 private:
  std::array<float, AttributeType::Count> _values;
};

}  // namespace game
