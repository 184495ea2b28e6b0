#include "engine/drawing/renderer.h"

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
    paint.Flash = look.FlashColor.WithAlpha(look.Flash * look.FlashColor.a);
    paint.Luminosity = look.Luminosity;
    paint.IsLit = material->IsLit && paint.Flash.a < 0.5f;  // a blow is seen in the dark too
    paint.Glows = material->Glows;
  }
  return paint;
}

void Renderer::DrawSprite(Canvas& canvas, const Sprite& sprite, const Transform& place,
                          const Paint& paint) const {
  const Material* material = CurrentMaterial();
  const Material::Look look = material ? material->CurrentLook() : Material::Look();
  const Sprite& shown = material && material->MainTexture ? *material->MainTexture : sprite;

  Transform pixels = ToPixels(place);
  auto draw = [&](const Picture& picture, Vec2 pivot, const Paint& with) {
    if (with.FlipX) pivot.x = static_cast<float>(picture.Width) - pivot.x;
    if (with.FlipY) pivot.y = static_cast<float>(picture.Height) - pivot.y;
    canvas.Draw(picture, {pixels.right, pixels.up, pixels.Point(-pivot)}, with);
  };
  if (look.Outline > 0) {
    Paint rim = paint;
    rim.Tint = look.OutlineColor.WithAlpha(look.Outline * paint.Tint.a);
    rim.Flash.a = rim.Luminosity = 0;
    rim.IsLit = false;
    draw(shown.Rim(), shown.Pivot() + Vec2{1, 1}, rim);
  }
  draw(shown.Recolored(look.Recoloring), shown.Pivot(), paint);
}

}  // namespace engine
