#include "engine/drawing/room_light.h"

#include <cmath>

#include "engine/clock.h"
#include "engine/drawing/drawing.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(RoomLight);

void RoomLight::OnEnabled() {
  if (Drawing::Exists()) Drawing::Current().Add(*this);
}

float RoomLight::CurrentIntensity() const {
  if (Flicker == 0) return Intensity;
  // Waves that never meet again in the same way; each flame has its own start.
  double time = GameClock.now + Id().slot * 7.3;
  double wave = std::sin(time * 7.1) * 0.5 + std::sin(time * 11.7) * 0.3 + std::sin(time * 23.9) * 0.2;
  return Intensity * (1 + Flicker * static_cast<float>(wave));
}

}  // namespace engine
