#include "game/fighters/feedback/seen_through.h"

#include <cmath>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SeenThrough);

namespace {
// A sprite where it is drawn, in the world's pixels.
class Figure {
 public:
  explicit Figure(const SpriteRenderer& body)
      : _image(body.Sprite->Image()), _isFlipped(body.FlipX), _place(ToPixels(body.Owner().DrawnPlace())) {
    Vec2 pivot = body.Sprite->Pivot();
    if (_isFlipped) pivot.x = static_cast<float>(_image.Width) - pivot.x;
    _place.origin = _place.Point(-pivot);
  }

  int Width() const { return _image.Width; }
  int Height() const { return _image.Height; }
  const Transform& Place() const { return _place; }
  Vec2 Middle(int x, int y) const {
    return _place.Point({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
  }
  Pixel At(Vec2 point) const {
    point = _place.InversePoint(point);
    int x = static_cast<int>(std::floor(point.x)), y = static_cast<int>(std::floor(point.y));
    return _image.At(_isFlipped ? _image.Width - 1 - x : x, y);
  }

 private:
  const Picture& _image;
  bool _isFlipped;
  Transform _place;
};

bool IsSeen(const FighterEntity& fighter) {
  const auto& body = fighter.BodySprite;
  return body && body->Sprite && body->IsActiveAndEnabled();
}
}  // namespace

void SeenThrough::Draw(Canvas& canvas) const {
  const auto& fighter = *Owner().FindInParents<FighterEntity>();
  if (!Managers::Fighters || !IsSeen(fighter)) return;
  Figure own(*fighter.BodySprite);
  Picture hidden;
  for (const auto& other : Managers::Fighters->Fighters()) {
    bool isBefore = other && IsSeen(*other) && other->Owner().Position().y < fighter.Owner().Position().y;
    if (!isBefore) continue;
    Figure cover(*other->BodySprite);
    if (cover.Height() <= own.Height()) continue;
    if (!hidden.Width) hidden = Picture(own.Width(), own.Height());
    for (int y = 0; y < own.Height(); ++y)
      for (int x = 0; x < own.Width(); ++x)
        if (Vec2 point = own.Middle(x, y); cover.At(point)) hidden.Row(y)[x] = own.At(point);
  }
  if (!hidden.Width) return;
  Paint paint;
  paint.Tint.a = _opacity;
  paint.IsLit = false;
  canvas.Draw(hidden, own.Place(), paint);
}

}  // namespace game
