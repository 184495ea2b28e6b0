#include "game/training/steering.h"

#include "engine/drawing/screen.h"
#include "engine/input/input.h"
#include "engine/template.h"

using namespace engine;

namespace game {

REGISTER_TYPE(Steering);

namespace {
constexpr float StickRadius = 0.1f;  // in heights of the screen

Vec2 ThumbDirection() {
  auto touches = Input::Current().Touches();
  if (touches.empty() || touches[0].Phase >= TouchPhase::Ended) return {};
  return ((touches[0].Position - touches[0].Start) / (StickRadius * Screen::Current().Size().y)).Shortened(1);
}
}  // namespace

void Steering::OnPhysicsStep() {
  if (_leader) return _agent->SetDestination(_leader->Position());
  Vec2 direction = _move->Vector();
  if (direction == Vec2()) direction = ThumbDirection();
  if (direction != Vec2()) _agent->SetVelocity(direction * _agent->Speed);
}

void Steering::OnUpdate() {
  Vec2 velocity = _agent->Velocity();
  float speed = velocity.Length() / _agent->Speed;
  _animator->SetFloat("Speed", speed);
  if (speed == 0) return;  // it looks where it went
  bool isSideways = std::abs(velocity.x) > std::abs(velocity.y);
  enum { Down, Right, Up, Left };
  _animator->SetFloat("Direction",
                      isSideways ? (velocity.x > 0 ? Right : Left) : (velocity.y > 0 ? Up : Down));
}

}  // namespace game
