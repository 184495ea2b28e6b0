#include "game/fighters/feedback/ui_particle.h"

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "engine/world.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UiParticle);
REGISTER_TYPE(UiHighlight, LayoutRect);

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

void UiHighlight::Initialize(Color color, float size) {
  constexpr float Small = 0.4f, GrowingTime = 0.25f, FadingTime = 0.6f, Alpha = 0.7f;
  Get<LayoutRect>().Size = {size, size};
  _image->Color = color.WithAlpha(Alpha);
  Owner().SetLocalScale({Small, Small});
  ScaleTo(Owner(), 1, GrowingTime)
      .Append(TweenTo(*_image, &Graphic::Color, color.WithAlpha(0), FadingTime))
      .OnRealTime()
      .OnComplete({this, &UiHighlight::Vanish});
}

void UiHighlight::Vanish() { Destroy(Owner()); }

}  // namespace game
