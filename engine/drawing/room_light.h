#pragma once

#include "engine/component.h"
#include "engine/vec.h"

namespace engine {

// A lamp, or with radius 0 the light that is everywhere. A scene without any light is fully lit.
class RoomLight : public Component {
 public:
  AUTHORED(Component, Intensity, Color, Radius, Flicker)

  float Intensity = 1;
  engine::Color Color;
  float Radius = 0;
  float Flicker = 0;  // how much of the light a flame plays with

  float CurrentIntensity() const;
  void OnEnabled() override;
};

}  // namespace engine
