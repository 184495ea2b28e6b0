#include "engine/navigation/navigation.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/tiles/room_ground.h"
#include "engine/world.h"

namespace engine {

REGISTER_TYPE(NavSurface);

namespace {
Surface SurfaceFor(NavKind kind, const RoomMap& map, float agentRadius, Vec2 origin) {
  auto isWalkable = [&](int x, int y) {
    TileKind tile = map.At(x, y);
    return tile == TileKind::Floor || (tile == TileKind::Hole && kind == NavKind::Flyers);
  };
  float margin = std::clamp(agentRadius, 0.05f, 0.45f);
  return Surface(map.Width(), map.Height(), origin, margin, isWalkable);
}
}  // namespace

void NavSurface::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Map) return FindMistakesOf(*Map, tell);
  if (!Owner().FindInParents<RoomGround>()) tell("it has no map");
}

void NavSurface::FindMistakesOf(const RoomMap& map, const FunctionRef<const std::string&>& tell) const {
  Surface surface = SurfaceFor(NavKind::Grounded, map, AgentRadius, {});
  int region = 0;  // of the first marker that somebody can stand on
  for (const auto& marker : map.Markers()) {
    int own = surface.RegionAt(marker.Position);
    if (own && region && own != region) tell("nobody can walk to its " + marker.Name);
    if (!region) region = own;
  }
}

void NavSurface::OnEnabled() {
  if (!Navigation::Exists()) return;
  Navigation::Current()._rooms.push_back(this);
  Navigation::Current().Bake();
}

void NavSurface::OnDisabled() {
  if (!Navigation::Exists()) return;
  std::erase(Navigation::Current()._rooms, this);
  Navigation::Current().Bake();
}

namespace {
constexpr float Give = 0.8f;        // elbows don't count, or two would wait for each other at a door
constexpr float Acceleration = 40;  // quick, but nobody twitches in a crowd
}  // namespace

Navigation::Navigation() { World::Current().At(FramePhase::Navigation) += {this, &Navigation::Step}; }

void Navigation::Bake() {
  _surfaces = {};
  for (auto* agent : _agents) agent->_path.reset();
  if (_rooms.empty() || !_rooms.back()->Map) return;
  const auto& room = *_rooms.back();
  for (auto kind : {NavKind::Grounded, NavKind::Flyers})
    _surfaces[static_cast<int>(kind)] =
        SurfaceFor(kind, *room.Map, room.AgentRadius, room.Owner().Position());
}

std::optional<Vec2> Navigation::Nearest(Vec2 point, float distance) const {
  return _surfaces[static_cast<int>(NavKind::Flyers)].Nearest(point, distance);
}

void Navigation::Step() {
  ListMovers();
  for (auto& mover : _movers)
    if (!mover.isLed) mover.wanted = FollowPath(mover);
  for (auto& mover : _movers) {
    if (mover.isLed) continue;
    Vec2 chosen = GoAround(mover);
    Vec2 change = (chosen - mover.before).Shortened(Acceleration * Clock::PhysicsStep);
    mover.velocity = (mover.before + change).Shortened(mover.wanted.Length());
  }
  for (auto& mover : _movers) {
    mover.position = mover.surface->Slide(mover.start, mover.start + mover.velocity * Clock::PhysicsStep);
    mover.agent->_velocity = (mover.position - mover.start) / Clock::PhysicsStep;
  }
  Separate();
  for (auto& mover : _movers)
    if (mover.position != mover.start) mover.agent->Owner().SetPosition(mover.position);
}

void Navigation::ListMovers() {
  _movers.clear();
  for (auto* agent : _agents) {
    const Surface& surface = SurfaceOf(*agent);
    bool isLed = std::exchange(agent->_isVelocityWritten, false);
    Vec2 before = std::exchange(agent->_velocity, {});
    auto stand = surface.Nearest(agent->Owner().Position(), Surface::Near);
    if (stand) _movers.push_back({agent, &surface, *stand, *stand, before, isLed ? before : Vec2{}, isLed});
  }
}

Vec2 Navigation::FollowPath(const Mover& mover) const {
  constexpr float Braking = 20;
  NavAgent& agent = *mover.agent;
  auto* path = agent.FindPath();
  if (!path || agent.IsStopped) return {};
  Surface::Lead lead{path->goal, Distance(mover.start, path->goal)};
  if (!mover.surface->IsStraight(mover.start, path->goal)) {
    if (!path->route) path->route = RouteTo(path->goal, *mover.surface);
    lead = mover.surface->Follow(*path->route, mover.start);
  }
  float left = lead.length - agent.StoppingDistance, toNext = Distance(mover.start, lead.next);
  if (left <= 0 || toNext == 0) return {};
  float speed = std::min(agent.Speed, std::min(left, toNext) / Clock::PhysicsStep);
  if (agent.AutoBraking) speed = std::min(speed, std::sqrt(2 * Braking * left));
  return (lead.next - mover.start) / toNext * speed;
}

// Many hunt the same prey.
std::shared_ptr<const Surface::Route> Navigation::RouteTo(Vec2 goal, const Surface& surface) const {
  for (auto* agent : _agents)
    if (agent->_path && agent->_path->route && agent->_path->surface == &surface &&
        agent->_path->goal == goal)
      return agent->_path->route;
  return surface.RouteTo(goal);
}

namespace {
// When two discs that near each other by this velocity will touch.
float SecondsUntilTouch(Vec2 way, float reach, Vec2 velocity) {
  float nearing = Dot(way, velocity), gap = way.SquaredLength() - reach * reach;
  if (nearing <= 0) return Surface::Anywhere;
  if (gap <= 0) return 0;
  float square = velocity.SquaredLength(), root = nearing * nearing - square * gap;
  return root < 0 ? Surface::Anywhere : (nearing - std::sqrt(root)) / square;
}
}  // namespace

// Two who wait for each other, each in the other's way, squeeze past.
bool Navigation::MeetHeadOn(const Mover& a, const Mover& b) {
  constexpr float Hesitating = 1;  // a first step doesn't end the waiting, or they would tremble there
  Vec2 way = b.start - a.start;
  if (Dot(way, a.wanted) <= 0 || Dot(way, b.wanted) >= 0 || Dot(a.wanted, b.wanted) >= 0) return false;
  float distance = way.Length(), reach = (a.agent->Radius + b.agent->Radius) * Give;
  bool isWaiting = std::max(a.before.Length(), b.before.Length()) < Hesitating;
  return (isWaiting || distance < reach) && std::min(a.agent->WayLeft(), b.agent->WayLeft()) > distance;
}

// Turns aside in time, and waits where it could only push or turn back: the best of a few velocities.
Vec2 Navigation::GoAround(const Mover& mover) {
  constexpr float Foresight = 0.5f;  // seconds
  // What speaks against a velocity, next to how far it is from the wanted one, which counts 1 for its length.
  constexpr float Standing = 1.5f, Habit = 0.25f, Touching = 3;
  Vec2 wanted = mover.wanted;
  float speed = wanted.Length(), radius = mover.agent->Radius;
  if (speed == 0 || radius == 0) return wanted;
  _near.clear();
  for (const auto& other : _movers) {
    if (&other == &mover || other.IsFlung() || other.agent->Radius == 0) continue;
    Vec2 way = other.start - mover.start;
    float reach = radius + other.agent->Radius, sight = reach + speed * Foresight;
    if (way.SquaredLength() < sight * sight && !MeetHeadOn(mover, other))
      _near.push_back({way, other.before, reach * Give});
  }
  if (_near.empty()) return wanted;

  Vec2 best;  // it can always stand still
  float lowest = Standing + Habit * mover.before.Length() / speed;
  auto consider = [&](Vec2 velocity) {
    constexpr float Step = Clock::PhysicsStep;  // walls may turn it
    velocity = (mover.surface->Slide(mover.start, mover.start + velocity * Step) - mover.start) / Step;
    float effort = Distance(velocity, wanted) / speed + Habit * Distance(velocity, mover.before) / speed;
    float cost = effort;
    for (const auto& other : _near) {
      if (cost >= lowest) return;  // others only add to it
      float touch = SecondsUntilTouch(other.way, other.reach, velocity - other.velocity);
      float danger = 1 - std::min(touch, Foresight) / Foresight;
      cost = std::max(cost, effort + Touching * danger * danger);
    }
    if (cost >= lowest) return;
    lowest = cost;
    best = velocity;
  };
  for (float angle : {0, 15, -15, 30, -30, 45, -45, 60, -60, 75, -75}) consider(wanted.Rotated(angle));
  for (float part : {0.5f, 0.25f}) consider(wanted * part);
  return best;
}

// Who stands in another is moved out gently, and who walks gives way to who stands.
void Navigation::Separate() {
  constexpr float Speed = 2, Step = Speed * Clock::PhysicsStep;
  for (size_t i = 0; i < _movers.size(); ++i)
    for (size_t j = 0; j < i; ++j) {
      Mover &a = _movers[i], &b = _movers[j];
      float reach = (a.agent->Radius + b.agent->Radius) * Give;
      if (a.agent->Radius == 0 || b.agent->Radius == 0 || a.IsFlung() || b.IsFlung()) continue;
      Vec2 way = b.position - a.position;
      float overlap = reach - way.Length();
      if (overlap <= 0 || MeetHeadOn(a, b)) continue;
      Vec2 apart = (way == Vec2{} ? Vec2{1, 0} : way.Normalized()) * std::min(overlap, Step);
      auto weight = [](const Mover& mover) { return mover.velocity == Vec2{} ? 0.2f : 1.f; };
      float part = weight(a) / (weight(a) + weight(b));
      a.position = a.surface->Slide(a.position, a.position - apart * part);
      b.position = b.surface->Slide(b.position, b.position + apart * (1 - part));
    }
}

}  // namespace engine
