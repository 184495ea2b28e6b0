#include "engine/drawing/renderer.h"

#include <cmath>

#include "engine/drawing/drawing.h"
#include "engine/drawing/sprite.h"

namespace engine {

void Renderer::OnEnabled() {
  if (Drawing::Exists()) Drawing::Current().Add(*this);
}

const Material* Renderer::CurrentMaterial() const { return _own ? _own.get() : _material.Get(); }

void Renderer::SetMaterial(Ref<Material> shared) {
  _material = shared;
  _own.reset();
}

Material& Renderer::OwnMaterial() {
  if (!_own) _own = _material ? _material->Copy() : std::make_unique<Material>();
  return *_own;
}

Paint Renderer::PaintWith(Color tint) const {
  Paint paint{.Tint = tint};
  if (const Material* material = CurrentMaterial()) {
    const auto& look = material->CurrentLook();
    paint.Flash = look.FlashColor.WithAlpha(look.Flash);
    paint.Luminosity = look.Luminosity;
    paint.IsLit = material->IsLit && look.Flash < 0.5f;  // a blow is seen in the dark too
    paint.Glows = material->Glows;
  }
  return paint;
}

void Renderer::DrawSprite(Canvas& canvas, const Sprite& sprite, const Transform& place,
                          const Paint& paint) const {
  const Material* material = CurrentMaterial();
  const Material::Look look = material ? material->CurrentLook() : Material::Look();
  const Sprite& shown = material && material->MainTexture ? *material->MainTexture : sprite;

  // Down the screen in the world's pixels. Objects stand on whole pixels, so that nothing wavers as they
  // move.
  constexpr float Scale = PixelsPerUnit;
  Vec2 origin{std::floor(place.origin.x * Scale + 0.5f), std::floor(-place.origin.y * Scale + 0.5f)};
  bool isUpright =
      place.right.y == 0 && place.up.x == 0 && std::abs(place.right.x) == 1 && std::abs(place.up.y) == 1;
  auto draw = [&](const Picture& picture, Vec2 pivot, Paint with) {
    Vec2 size{static_cast<float>(picture.Width), static_cast<float>(picture.Height)};
    if (with.FlipX) pivot.x = size.x - pivot.x;
    if (with.FlipY) pivot.y = size.y - pivot.y;
    if (isUpright) {
      if (place.right.x < 0) with.FlipX = !with.FlipX, pivot.x = size.x - pivot.x;
      if (place.up.y < 0) with.FlipY = !with.FlipY, pivot.y = size.y - pivot.y;
      Vec2 corner = origin - pivot;
      canvas.Draw(picture, static_cast<int>(std::floor(corner.x)), static_cast<int>(std::floor(corner.y)),
                  with);
    } else {
      Transform turned{{place.right.x, -place.right.y}, {-place.up.x, place.up.y}, origin};
      turned.origin = turned.Point(-pivot);
      canvas.Draw(picture, turned, with);
    }
  };
  if (look.Outline > 0) {
    Paint rim = paint;
    rim.Tint = look.OutlineColor.WithAlpha(look.Outline * paint.Tint.a);
    rim.Flash.a = rim.Luminosity = 0;
    draw(shown.Rim(), shown.Pivot() + Vec2{1, 1}, rim);
  }
  draw(shown.Recolored(look.Recoloring), shown.Pivot(), paint);
}

}  // namespace engine
