#include "game/combat/areas/link_area_of_effects_behaviour.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LinkAreaOfEffectsBehaviour);
REGISTER_TYPE(BreakableLinkAreaOfEffectsBehaviour);

void LinkAreaOfEffectsBehaviour::OnCreated() {
  AreaOfEffectsBehaviour::OnCreated();
  if (_lineRendererPrefab) _lineRendererPrefab->Owner().SetActive(false);
}

void LinkAreaOfEffectsBehaviour::OnPoolRelease() {
  for (auto& line : _lines)
    if (line.Renderer) Destroy(line.Renderer->Owner());
  _lines.clear();
  _targets.clear();
  AreaOfEffectsBehaviour::OnPoolRelease();
}

Routine LinkAreaOfEffectsBehaviour::Behaviour() {
  LinkTargets();
  Ref<SceneObject> from = _targets.empty() ? nullptr : StartAnchor();
  for (const auto& target : _targets) {
    Ref<SceneObject> to = &target->GraphicsCenterTransform(GraphicsHeight::Torso);
    if (from && _lineRendererPrefab) {
      auto& line = Instantiate(_lineRendererPrefab->Owner(), &Owner());
      line.SetActive(true);
      _lines.push_back({line.Find<LineRenderer>(), from, to});
    }
    from = to;
  }
  bool hasEnd = EndCondition() == AoeEndCondition::Duration;
  for (double start = GameClock.now; !hasEnd || GameClock.now - start < Lifetime(); co_await NextFrame())
    DrawLines();
  DestroyAoe();
}

void LinkAreaOfEffectsBehaviour::LinkTargets() {
  auto next = Target() ? Target() : NearestUnlinked(Position());
  while (next) {
    _targets.push_back(next);
    bool isLong = static_cast<int>(_targets.size()) >= LinkedAmounts.Scaled(*Origin());
    next = isLong ? nullptr : NearestUnlinked(next->Owner().Position());
  }
}

Ref<FighterEntity> LinkAreaOfEffectsBehaviour::NearestUnlinked(Vec2 origin) const {
  for (const auto& enemy : EnemiesWithin(MaxDistanceToLink.Scaled(*Origin()), origin))
    if (!Contains(_targets, enemy)) return enemy;
  return {};
}

// None joins only the fighters to each other.
Ref<SceneObject> LinkAreaOfEffectsBehaviour::StartAnchor() const {
  bool isAlone = _targets.size() == 1;
  auto start = isAlone ? _laserStartIfOneTarget : _laserStart;
  switch (start) {
    case LaserStart::Target:
      return isAlone ? &_targets.front()->GraphicsCenterTransform(GraphicsHeight::Torso) : nullptr;
    case LaserStart::Caster:
      return Caster() ? &Caster()->GraphicsCenterTransform(GraphicsHeight::Torso) : nullptr;
    case LaserStart::AreaObject:
      return &Owner();
  }
  throw ArgumentOutOfRange("_laserStart", start);
}

// An end whose fighter is gone stays where it was.
void LinkAreaOfEffectsBehaviour::DrawLines() {
  for (auto& [line, from, to] : _lines) {
    if (!line) continue;
    line->Points.resize(2, Position());
    if (from) line->Points[0] = from->Position();
    if (to) line->Points[1] = to->Position();
  }
}

void LinkAreaOfEffectsBehaviour::ApplyOnHitEffects() {
  uint32_t version = PoolCheckoutVersion();
  for (const auto& target : std::vector(_targets)) {
    if (!IsCurrentCheckout(version)) return;
    OnHit(target);
  }
}

void BreakableLinkAreaOfEffectsBehaviour::OnCreated() {
  AreaOfEffectsBehaviour::OnCreated();
  _lineRenderer = Find<LineRenderer>();
}

void BreakableLinkAreaOfEffectsBehaviour::OnPoolRelease() {
  if (_lineRenderer) _lineRenderer->Points.clear();
  AreaOfEffectsBehaviour::OnPoolRelease();
}

Routine BreakableLinkAreaOfEffectsBehaviour::Behaviour() {
  auto held = Target();
  if (!held)
    for (const auto& enemy : EnemiesWithin(MaxDistanceToLink.Scaled(*Origin()), Position()))
      if (!held) held = enemy;
  if (!held) {  // and it never will
    DestroyAoe();
    co_return;
  }

  uint32_t version = PoolCheckoutVersion();
  for (double start = GameClock.now;; co_await NextFrame()) {
    bool isOver = !Lives(held) || GameClock.now - start >= Lifetime();
    if (isOver) break;
    Vec2 end = held->Owner().Position();
    if (_lineRenderer) _lineRenderer->Points = {Position(), end};
    if (Distance(Position(), end) <= MaxDistanceToLink.Scaled(*Origin())) continue;
    OnHit(held);
    break;
  }
  if (IsCurrentCheckout(version)) DestroyAoe();
}

}  // namespace game
