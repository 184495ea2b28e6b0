#include "engine/navigation/nav_agent.h"

#include "engine/log.h"
#include "engine/navigation/navigation.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(NavAgent);

void NavAgent::OnEnabled() {
  if (Navigation::Exists()) Navigation::Current()._agents.push_back(this);
}

void NavAgent::OnDisabled() {
  ClearPath();
  _velocity = {};
  _isVelocityWritten = false;
  if (Navigation::Exists()) std::erase(Navigation::Current()._agents, this);
}

void NavAgent::SetDestination(Vec2 destination) {
  if (!destination.IsFinite()) return Log::Warning("a destination that is not finite was refused", Name());
  if (_destination == destination) return;
  _destination = destination;
  _path.reset();
}

void NavAgent::ClearPath() {
  _destination.reset();
  _path.reset();
}

NavAgent::Path* NavAgent::FindPath() const {
  if (!_destination || !Navigation::Exists()) return nullptr;
  const Surface& surface = Navigation::Current().SurfaceOf(*this);
  auto stand = surface.Nearest(Owner().Position(), Surface::Near);
  if (!stand) return nullptr;
  int region = surface.RegionAt(*stand);
  if (!_path || _path->surface != &surface || _path->region != region) {
    std::optional<Vec2> goal;
    for (float distance = Surface::Near; !goal; distance *= 4)
      goal = surface.Nearest(*_destination, distance, region);
    _path = {&surface, region, *goal, nullptr};
  }
  return &*_path;
}

bool NavAgent::HasCompletePath() const {
  auto* path = FindPath();
  return path && Distance(path->goal, *_destination) <= Surface::Near;
}

bool NavAgent::HasArrived() const {
  constexpr float Tolerance = 0.1f;  // others may stand close by
  auto* path = FindPath();
  return path && Distance(Owner().Position(), path->goal) <= StoppingDistance + Tolerance;
}

float NavAgent::WayLeft() const {
  auto* path = FindPath();
  if (!path) return Surface::Anywhere;
  Vec2 place = Owner().Position();
  if (path->surface->IsStraight(place, path->goal)) return Distance(place, path->goal);
  if (!path->route) path->route = path->surface->RouteTo(path->goal);
  return path->surface->Follow(*path->route, place).length;
}

bool NavAgent::CanReach(Vec2 place) const {
  if (!Navigation::Exists()) return false;
  const Surface& surface = Navigation::Current().SurfaceOf(*this);
  auto stand = surface.Nearest(Owner().Position(), Surface::Near);
  return stand && surface.Nearest(place, Surface::Near, surface.RegionAt(*stand));
}

void NavAgent::Warp(Vec2 position) {
  ClearPath();
  if (Navigation::Exists())
    position = Navigation::Current().SurfaceOf(*this).Nearest(position, Surface::Near).value_or(position);
  Owner().SetPosition(position);
}

bool NavAgent::IsOnSurface() const {
  return IsActiveAndEnabled() && Navigation::Exists() &&
         Navigation::Current().SurfaceOf(*this).Nearest(Owner().Position(), Surface::Near);
}

void NavAgent::SetVelocity(Vec2 velocity) {
  if (!velocity.IsFinite()) return Log::Warning("a velocity that is not finite was refused", Name());
  _velocity = velocity;
  _isVelocityWritten = true;
}

}  // namespace engine
