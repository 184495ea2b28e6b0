#include "game/fighters/feedback/danger_mark.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/animation/checks.h"
#include "engine/clock.h"
#include "engine/physics/collider.h"
#include "engine/template.h"
#include "game/combat/areas/touched.h"
#include "game/combat/effects/instantiate_aoe_effects.h"
#include "game/core/constants.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DangerMark);

namespace {
constexpr float DarkEdge = 1, Edge = 3;     // pixels from the border
constexpr int Stripe = 2, StripePitch = 5;  // pixels
constexpr float Wash = 0.2f;                // how much the ground between the stripes is coloured

float DistanceToLine(Vec2 point, Vec2 from, Vec2 to) {
  Vec2 way = to - from;
  float length = way.SquaredLength();
  float part = length > 0 ? std::clamp(Dot(point - from, way) / length, 0.f, 1.f) : 0;
  return (point - from - way * part).Length();
}

// How far inside a point lies; below 0 outside.
float Depth(const Shape& shape, Vec2 point) {
  float nearest = std::numeric_limits<float>::max();
  bool isInside = shape.Count > 2;
  for (int i = 0; i < shape.Count; ++i) {
    Vec2 from = shape.Points[i], to = shape.Points[(i + 1) % shape.Count];
    nearest = std::min(nearest, DistanceToLine(point, from, to));
    isInside &= Cross(to - from, point - from) >= 0;
  }
  return shape.Radius + (isInside ? nearest : -nearest);
}
}  // namespace

void DangerMark::OnEnabled() {
  Renderer::OnEnabled();
  _begin = GameClock.now;
  _body = {};
  if (auto hero = CurrentPlayerFighter())
    if (auto* skin = Touched::HurtBox(*hero)) {
      Vec2 feet = hero->Owner().Position();
      _body = {skin->Bounds().min - feet, skin->Bounds().max - feet};
    }
}

void DangerMark::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!Announces && !Find<Collider>()) tell("announces nothing, and has no collider beside it");
  if (Announces && !Announces->StrikesWhereItStands())
    tell("stands where the area doesn't fall: it belongs on the area");
  if (Announces && ClipsMove(Announces->Area(), AnimatedProperty::Scale))
    tell("can't know how large the area is: a clip changes its scale. Let it scale a child that shows it");
}

Transform DangerMark::Place() const {
  auto* fighter = Owner().FindInParents<FighterEntity>();
  return fighter ? Transform{.origin = fighter->Owner().DrawnPlace().origin} : Owner().DrawnPlace();
}

std::vector<Shape> DangerMark::Ground() const { return GroundAt(Place().origin); }

// As wide as the body of whoever stands there with his feet.
std::vector<Shape> DangerMark::GroundAt(Vec2 place) const {
  std::vector<Shape> shapes;
  if (Announces) {
    Announces->AddArea(Owner().FindInParents<FighterEntity>(), shapes);
  } else {
    Transform turned = Place();
    turned.origin = {};
    Get<Collider>().AddShapes(turned, shapes);
  }
  for (auto& shape : shapes) {
    for (int i = 0; i < shape.Count; ++i) shape.Points[i] += place - _body.Center();
    shape.Radius += std::max(_body.Size().x, _body.Size().y) / 2;
  }
  return shapes;
}

void DangerMark::Draw(Canvas& canvas) const {
  Vec2 corner = ToPixels(Place()).origin;
  for (const auto& shape : GroundAt({})) DrawShape(canvas, shape, corner);  // the same wherever it moves
}

void DangerMark::DrawShape(Canvas& canvas, const Shape& shape, Vec2 corner) const {
  Rect bounds = shape.Bounds();
  Vec2 upperLeft = Vec2{bounds.min.x, -bounds.max.y} * PixelsPerUnit, size = bounds.Size() * PixelsPerUnit;
  int left = static_cast<int>(std::floor(upperLeft.x)), top = static_cast<int>(std::floor(upperLeft.y));
  Picture picture(static_cast<int>(size.x) + 2, static_cast<int>(size.y) + 2);

  float middle = Depth(shape, bounds.Center()) * PixelsPerUnit;
  float part = Notice > 0 ? std::min(static_cast<float>(GameClock.now - _begin) / Notice, 1.f) : 1;
  Color color = Constants::ColorThemes().DangerColor;
  const Pixel danger = ToPixel(color), wash = ToPixel(color.WithAlpha(Wash)), dark = 0xFF150E1D;
  for (int y = 0; y < picture.Height; ++y)
    for (int x = 0; x < picture.Width; ++x) {
      int right = left + x, down = top + y;
      Vec2 point{static_cast<float>(right) + 0.5f, -static_cast<float>(down) - 0.5f};
      float depth = Depth(shape, point / PixelsPerUnit) * PixelsPerUnit;
      if (depth < 0) continue;
      bool isOnStripe = (right + down + 1000 * StripePitch) % StripePitch < Stripe;
      bool isReached = depth >= middle * (1 - part);
      picture.Row(y)[x] = depth < DarkEdge          ? dark
                          : depth < Edge            ? danger
                          : isReached && isOnStripe ? danger
                          : isReached               ? wash
                                                    : 0;
    }
  Paint paint;
  paint.IsLit = false;
  canvas.Draw(picture, {.origin = corner + Vec2{static_cast<float>(left), static_cast<float>(top)}}, paint);
}

}  // namespace game
