#include "game/ui/widgets/ui_particle.h"

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "engine/world.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UiParticle);

void UiParticle::Initialize(Ref<Sprite> sprite, Vec2 endPosition, float travelTime) {
  constexpr float ScalingTime = 0.2f;
  _image->Sprite = sprite;
  MoveTo(Owner(), endPosition, travelTime)
      .Join(ScaleTo(Owner(), 1, ScalingTime))
      .Append(ScaleTo(Owner(), 0, ScalingTime))
      .OnRealTime()
      .OnComplete({this, &UiParticle::Vanish});
}

void UiParticle::Vanish() { Destroy(Owner()); }

}  // namespace game
